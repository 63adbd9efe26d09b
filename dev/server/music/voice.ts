/**
 * The singer: a buzzing tone through the resonances of a mouth (formants), with hisses and bursts for the
 * consonants. It sings in the centre, in mono.
 */
import type { LyricsLine, Syllable } from './lyrics';
import { randomFrom } from './random';
import { frequencyOf, RATE, sawStep } from './synth';

export interface Singer {
  /** The note around which the melody moves, as a MIDI number. */
  readonly centre: number;
  /** The size of the mouth: 1 for a man, about 1.17 for a woman. */
  readonly formants: number;
  /** 0 clear, 1 mostly air. */
  readonly breath: number;
}

type Mouth = readonly [first: number, second: number, third: number];

const vowels: Readonly<Record<string, Mouth>> = {
  a: [730, 1200, 2500],
  e: [430, 2050, 2650],
  i: [280, 2250, 3000],
  o: [430, 800, 2500],
  u: [310, 750, 2350],
  ä: [560, 1800, 2500],
  ö: [400, 1450, 2350],
  ü: [280, 1750, 2300],
  y: [290, 2100, 2900],
};

/** Pairs that sound different from their letters: the mouth moves from the first vowel to the second. */
const glides: Readonly<Record<string, string>> = {
  ie: 'i',
  ee: 'i',
  ea: 'i',
  oo: 'u',
  ou: 'au',
  ow: 'au',
  ei: 'ai',
  ey: 'e',
  eu: 'oi',
  äu: 'oi',
  oa: 'o',
  ue: 'u',
};

/** How a consonant sounds: level of the voice, level and pitch of the hiss. */
type Consonant = readonly [voice: number, hiss: number, pitch: number];

const consonants: readonly (readonly [RegExp, Consonant])[] = [
  [/sch|sh|ch|ti/, [0, 0.5, 2900]],
  [/[szßxc]/, [0, 0.55, 6500]],
  [/[fv]/, [0.05, 0.2, 4500]],
  [/[tkpq]/, [0, 0.45, 3600]],
  [/[bdg]/, [0.15, 0.12, 1800]],
  [/h/, [0.05, 0.2, 1500]],
  [/[mnlrwj]/, [0.45, 0, 1000]],
];

const soundOf = (letters: string): Consonant | undefined =>
  consonants.find(([pattern]) => pattern.test(letters))?.[1];

/** What the mouth does from a sample on. */
interface Pose {
  readonly from: number;
  readonly midi: number;
  readonly mouth: Mouth;
  readonly voice: number;
  readonly hiss: number;
  readonly pitch: number;
}

function posesOf(syllable: Syllable, origin: number, midi: number, legato: boolean): Pose[] {
  const start = Math.round((syllable.startMs * RATE) / 1000) - origin;
  const end = Math.round((syllable.endMs * RATE) / 1000) - origin;
  const spoken = glides[syllable.vowel] ?? syllable.vowel;
  const first = vowels[spoken.charAt(0)] ?? [500, 1500, 2500];
  const second = vowels[spoken.charAt(1)] ?? first;
  const closed: Mouth = [270, first[1] * 0.8 + 200, 2400];
  const poses: Pose[] = [];
  const quick = Math.min(0.07 * RATE, (end - start) / 4);
  const onset = soundOf(syllable.onset);
  const coda = soundOf(syllable.coda);
  const open = onset === undefined ? start : start + quick;
  const close = end - (coda === undefined ? 0 : quick);
  const pose = (from: number, mouth: Mouth, [voice, hiss, pitch]: Consonant) =>
    poses.push({ from, midi, mouth, voice, hiss, pitch });
  if (onset !== undefined) pose(start, closed, onset);
  pose(open, first, [1, 0, 1000]);
  if (second !== first) pose(open + (close - open) * 0.6, second, [0.9, 0, 1000]);
  if (coda !== undefined) pose(close, closed, coda);
  if (!legato) pose(end, second, [0, 0, 1000]);
  return poses;
}

const CONTROL = 64;

/** One resonance of the mouth; its numbers follow the pose every few samples. */
class Formant {
  private a1 = 0;
  private a2 = 0;
  private a3 = 0;
  private one = 0;
  private two = 0;
  private gain = 0;

  tune(frequency: number, width: number): void {
    const g = Math.tan((Math.PI * frequency) / RATE);
    const k = width / frequency;
    this.a1 = 1 / (1 + g * (g + k));
    this.a2 = g * this.a1;
    this.a3 = g * this.a2;
    this.gain = k;
  }

  next(input: number): number {
    const rest = input - this.two;
    const band = this.a1 * this.one + this.a2 * rest;
    const low = this.two + this.a2 * this.one + this.a3 * rest;
    this.one = 2 * band - this.one;
    this.two = 2 * low - this.two;
    return band * this.gain;
  }
}

/** Sings a line into `target`, which begins at the song's sample `origin`; `melody` has a MIDI note for each syllable. */
export function sing(
  target: Float32Array,
  origin: number,
  line: LyricsLine,
  melody: readonly number[],
  singer: Singer,
  gain: number,
): void {
  const syllables = line.words.flatMap(({ syllables }) => syllables);
  const poses = syllables.flatMap((syllable, i) =>
    posesOf(syllable, origin, melody[i] ?? singer.centre, syllables[i + 1]?.startMs === syllable.endMs),
  );
  const [opening] = poses;
  if (opening === undefined) return;

  const random = randomFrom(line.text);
  const formants = [new Formant(), new Formant(), new Formant()] as const;
  const [f1, f2, f3] = formants;
  const singing = new Formant();
  const hissing = new Formant();
  singing.tune(3300 * singer.formants, 500);
  let current = opening;
  let next = 0;
  let { midi, mouth } = opening;
  let voice = 0;
  let hiss = 0;
  let phase = 0;
  let soft = 0;
  let noteStart = opening.from;
  const last = poses.at(-1)?.from ?? 0;
  const end = Math.min(target.length, Math.round(last + 0.12 * RATE));
  for (let block = Math.round(opening.from); block < end; block += CONTROL) {
    while (next < poses.length && (poses[next]?.from ?? 0) <= block) {
      const pose = poses[next] ?? current;
      if (pose.midi !== current.midi) noteStart = block;
      current = pose;
      hissing.tune(pose.pitch, pose.pitch * 0.5);
      next += 1;
    }
    midi += (current.midi - midi) * 0.05;
    mouth = [
      mouth[0] + (current.mouth[0] - mouth[0]) * 0.09,
      mouth[1] + (current.mouth[1] - mouth[1]) * 0.09,
      mouth[2] + (current.mouth[2] - mouth[2]) * 0.09,
    ];
    f1.tune(mouth[0] * singer.formants, 90);
    f2.tune(mouth[1] * singer.formants, 120);
    f3.tune(mouth[2] * singer.formants, 180);
    const seconds = block / RATE;
    const vibrato =
      0.28 * Math.min(1, (block - noteStart) / (0.5 * RATE)) * Math.sin(2 * Math.PI * 5.4 * seconds);
    const step = frequencyOf(midi + vibrato) / RATE;
    const stop = Math.min(end, block + CONTROL);
    for (let i = block; i < stop; i++) {
      voice += (current.voice - voice) * 0.0022;
      hiss += (current.hiss - hiss) * 0.004;
      const air = random() * 2 - 1;
      const buzz = 2 * phase - 1 - sawStep(phase, step);
      soft += (buzz - soft) * 0.35;
      phase += step;
      if (phase >= 1) phase -= 1;
      const throat = (soft + air * singer.breath * 0.3) * voice + 1e-15;
      const sound =
        f1.next(throat) * 1.5 + f2.next(throat) * 1.2 + f3.next(throat) * 0.8 + singing.next(throat) * 0.5;
      target[i] = (target[i] ?? 0) + (sound + soft * voice * 0.05 + hissing.next(air) * hiss * 0.35) * gain;
    }
  }
}
