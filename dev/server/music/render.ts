/** Plays a song: drums, bass, voice and the rest, each on its own track, and the mix of all four. */
import { BARS_PER_PHRASE, type SectionType, type Song } from './catalogue';
import { type Drum, drumKit } from './drums';
import { Echo, masterCurve, Peaks, Pump, Reverb, toSamples } from './effects';
import type { LyricsLine } from './lyrics';
import { randomFrom } from './random';
import { type Part, padSound, type Style, styles } from './styles';
import { Filter, mixStereo, note, RATE, type Stereo, silence, type Timbre } from './synth';
import { sing } from './voice';

export const stemNames = ['vocals', 'drums', 'bass', 'other'] as const;
export type StemName = (typeof stemNames)[number];

/** The finished samples of one file. */
export interface Recording {
  readonly left: Int16Array;
  readonly right: Int16Array;
}

/** Each layer's eight bars are played once and then mixed in wherever a phrase needs them. */
const layers = ['kick', 'beat', 'tops', 'ride', 'bass', 'chords', 'arp', 'pad'] as const;
type Layer = (typeof layers)[number];

/** How loud each layer plays in each kind of section; what isn't named is silent. */
const arrangement: Readonly<Record<SectionType, Readonly<Partial<Record<Layer, number>>>>> = {
  intro: { kick: 0.85, tops: 0.6, arp: 0.45, pad: 0.7 },
  groove: { kick: 0.85, beat: 0.75, tops: 0.7, bass: 0.75, chords: 0.55, pad: 0.5 },
  break: { chords: 0.55, arp: 0.5, pad: 0.85 },
  build: { kick: 0.6, chords: 0.7, arp: 0.8, pad: 0.8 },
  drop: { kick: 1.05, beat: 1.05, tops: 1.1, ride: 1, bass: 1.05, chords: 1.25, arp: 1.2, pad: 0.9 },
  outro: { kick: 0.85, tops: 0.6, bass: 0.6, pad: 0.6 },
};

type Sweep = readonly [from: number, to: number];

/** How far the harmony's low-pass filter opens or closes over a section, in Hz. */
const sweeps: Readonly<Record<SectionType, Sweep>> = {
  intro: [450, 4500],
  groove: [5000, 7000],
  break: [1800, 6500],
  build: [600, 15000],
  drop: [17000, 17000],
  outro: [9000, 500],
};

const drumsOf: Readonly<Partial<Record<Layer, readonly Drum[]>>> = {
  kick: ['kick'],
  beat: ['snare', 'clap', 'rim'],
  tops: ['hat', 'openHat', 'shaker'],
  ride: ['ride'],
};

const loudnessOfStep: Readonly<Record<string, number>> = { X: 1, x: 0.7, o: 0.38 };
const drumGains: Readonly<Partial<Record<Drum, number>>> = {
  kick: 0.95,
  snare: 0.62,
  clap: 0.5,
  rim: 0.32,
  hat: 0.26,
  openHat: 0.24,
  shaker: 0.2,
  ride: 0.16,
};

const intervals: Readonly<Record<string, number>> = { '1': 0, '3': 2, '5': 4, '8': 7 };

const PHRASE_STEPS = BARS_PER_PHRASE * 16;
/** Snare hits in the last bar before a new section. */
const fill = [
  [10, 0.25],
  [12, 0.35],
  [13, 0.3],
  [14, 0.45],
  [15, 0.5],
] as const;
const centre = (sound: Float32Array): Stereo => ({ left: sound, right: sound });

/** Even, because the reverb takes two samples at a time. */
const sampleAt = (ms: number): number => 2 * Math.round((ms * RATE) / 2000);

/** How long a sound may ring on after its phrase, in seconds. */
const TAIL = 3;

/** Plays phrase after phrase on four tracks that are only as long as a phrase, which keeps memory small. */
class Performance {
  private readonly style: Style;
  private readonly kit: Record<Drum, Stereo>;
  /** Samples in a sixteenth. */
  private readonly step: number;
  private readonly notes = new Map<string, Stereo>();
  private readonly loops: readonly (readonly [Layer, Stereo])[];
  private readonly tracks: Readonly<Record<StemName, Stereo>>;
  private readonly treat: (
    length: number,
    kicks: readonly number[],
    cutoffAt: (sample: number) => number,
  ) => void;

  constructor(private readonly song: Song) {
    this.style = styles[song.style];
    this.step = (60 / song.bpm / 4) * RATE;
    const phraseSeconds = (PHRASE_STEPS * this.step) / RATE;
    this.kit = drumKit(this.style.kick, phraseSeconds);
    const track = () => silence(phraseSeconds + TAIL);
    this.tracks = {
      vocals: centre(track()),
      drums: { left: track(), right: track() },
      bass: centre(track()),
      other: { left: track(), right: track() },
    };
    this.loops = layers.map((layer) => [layer, this.loopOf(layer)]);
    this.treat = this.effects();
  }

  /** Hands over each finished piece with the sample at which it begins; each begins where the last one ended. */
  play(take: (tracks: Readonly<Record<StemName, Stereo>>, start: number, length: number) => void): void {
    const { song } = this;
    const phraseMs = (PHRASE_STEPS * this.step * 1000) / RATE;
    const finish = (startMs: number, endMs: number, kicks: readonly number[], [from, to]: Sweep) => {
      const start = sampleAt(startMs);
      const length = sampleAt(endMs) - start;
      this.treat(length, kicks, (sample) => from * (to / from) ** (sample / length));
      take(this.tracks, start, length);
      for (const { left, right } of Object.values(this.tracks))
        for (const side of new Set([left, right])) side.copyWithin(0, length).fill(0, side.length - length);
    };
    let nowMs = song.beatOffsetMs;
    for (const { type, startMs, endMs } of song.sections) {
      const phrases = Math.round((endMs - startMs) / phraseMs);
      const [from, to] = sweeps[type];
      const cutoff = (phrase: number) => from * (to / from) ** (phrase / phrases);
      for (let phrase = 0; phrase < phrases; phrase++) {
        const nextMs = nowMs + phraseMs;
        const kicks = this.loops.flatMap(([layer, loop]) => this.playLayer(layer, loop, type, phrase === 0));
        this.decorate(type, phrase === 0, phrase === phrases - 1);
        for (const line of song.lyrics)
          if (line.startMs >= nowMs - 1 && line.startMs < nextMs - 1) this.singLine(line, sampleAt(nowMs));
        finish(nowMs, nextMs, kicks, [cutoff(phrase), cutoff(phrase + 1)]);
        nowMs = nextMs;
      }
    }
    finish(nowMs, song.durationMs, [], [500, 500]);
  }

  private offsetOf(step: number): number {
    return Math.round((step + (step % 2 === 1 ? this.style.swing : 0)) * this.step);
  }

  /** Answers where the kick drum sounds. */
  private playLayer(layer: Layer, loop: Stereo, type: SectionType, first: boolean): number[] {
    const gain = arrangement[type][layer];
    if (gain === undefined) return [];
    // An intro begins without the hats, and a build-up holds its breath before the drop.
    const from = type === 'intro' && layer === 'tops' && first ? this.offsetOf(PHRASE_STEPS / 2) : 0;
    const to = type === 'build' && layer === 'kick' ? this.offsetOf(PHRASE_STEPS - 8) : loop.left.length;
    const track = this.tracks[layer === 'bass' ? 'bass' : drumsOf[layer] === undefined ? 'other' : 'drums'];
    mixStereo(
      track,
      from,
      { left: loop.left.subarray(from, to), right: loop.right.subarray(from, to) },
      gain,
    );
    if (layer !== 'kick') return [];
    return this.stepsOf(this.style.drums.kick)
      .map((step) => this.offsetOf(step))
      .filter((hit) => hit < to);
  }

  /** What belongs to the seams between sections: crashes, fills, the snare roll and the riser. */
  private decorate(type: SectionType, first: boolean, last: boolean): void {
    const hit = (drum: Drum, step: number, gain: number) =>
      mixStereo(this.tracks.drums, this.offsetOf(step), this.kit[drum], gain);
    if (first && type === 'drop') hit('impact', 0, 0.5);
    if (first && type !== 'intro' && type !== 'build') hit('crash', 0, type === 'drop' ? 0.36 : 0.2);
    if (!last) return;
    if (type === 'build') {
      hit('riser', 0, 0.75);
      const every = (step: number) => (step < PHRASE_STEPS / 2 ? 4 : step < PHRASE_STEPS - 32 ? 2 : 1);
      for (let step = 0; step < PHRASE_STEPS - 2; step += every(step))
        hit('snare', step, 0.1 + (0.32 * step) / PHRASE_STEPS);
    } else if (type === 'groove' || type === 'drop')
      for (const [step, gain] of fill) hit('snare', PHRASE_STEPS - 16 + step, gain);
  }

  private loopOf(layer: Layer): Stereo {
    const track = () => silence((PHRASE_STEPS * this.step) / RATE + 1.5);
    const left = track();
    const loop = { left, right: layer === 'bass' ? left : track() };
    const drums = drumsOf[layer];
    if (drums === undefined) this.playHarmony(loop, layer);
    else
      for (const drum of drums) {
        const pattern = this.style.drums[drum];
        for (const step of this.stepsOf(pattern)) {
          const strength = loudnessOfStep[pattern?.charAt(step % pattern.length) ?? ''] ?? 0;
          mixStereo(loop, this.offsetOf(step), this.kit[drum], strength * (drumGains[drum] ?? 0));
        }
      }
    return loop;
  }

  /** The steps of a phrase at which a drum is struck. */
  private stepsOf(pattern = '.'): number[] {
    const steps = Array.from({ length: PHRASE_STEPS }, (_, step) => step);
    return steps.filter((step) => pattern.charAt(step % pattern.length) !== '.');
  }

  private playHarmony(loop: Stereo, layer: Layer): void {
    const { style, song } = this;
    const chordSteps = PHRASE_STEPS / song.chords.length;
    for (const [i, chord] of song.chords.entries()) {
      const first = i * chordSteps;
      const voices = [0, 2, 4].map((third) => 55 + ((this.midiOf(chord + third) - 55 + 120) % 12));
      voices.sort((a, b) => a - b);
      if (layer === 'pad') {
        for (const midi of voices) this.strike(loop, padSound, midi, first, chordSteps, style.pad * 0.6);
        // The keynote lies under every chord, so that the ear knows where home is.
        this.strike(loop, padSound, 48 + song.key.tonic, first, chordSteps, style.pad * 0.4);
      } else if (layer === 'chords') this.playPart(loop, style.chords, first, chordSteps, () => voices);
      else if (layer === 'arp')
        this.playPart(loop, style.arp, first, chordSteps, (mark) => [
          (voices[Number(mark) % 3] ?? 60) + 12 * (1 + Math.floor(Number(mark) / 3)),
        ]);
      else {
        const root = 29 + ((this.midiOf(chord) - 29 + 120) % 12);
        const above = (mark: string) => this.midiOf(chord + (intervals[mark] ?? 0)) - this.midiOf(chord);
        this.playPart(loop, style.bass, first, chordSteps, (mark) => [root + above(mark)]);
      }
    }
  }

  private playPart(
    loop: Stereo,
    { line, sound, gain }: Part,
    first: number,
    steps: number,
    notesOf: (mark: string) => readonly number[],
  ): void {
    for (let step = first; step < first + steps; step++) {
      const markAt = (later: number) => line.charAt((step + later) % line.length);
      const mark = markAt(0);
      if (mark === '.' || mark === '-') continue;
      let length = 1;
      while (markAt(length) === '-' && step + length < first + steps) length += 1;
      for (const midi of notesOf(mark)) this.strike(loop, sound, midi, step, length, gain);
    }
  }

  /** A step of the song's scale as a MIDI number; 0 is the tonic. */
  private midiOf(degree: number): number {
    const { minor, tonic } = this.song.key;
    const scale = minor ? [0, 2, 3, 5, 7, 8, 10] : [0, 2, 4, 5, 7, 9, 11];
    return 48 + tonic + 12 * Math.floor(degree / 7) + (scale[((degree % 7) + 7) % 7] ?? 0);
  }

  private strike(loop: Stereo, sound: Timbre, midi: number, step: number, steps: number, gain: number): void {
    const id = `${midi} ${steps} ${JSON.stringify(sound)}`;
    const made = this.notes.get(id) ?? note(sound, midi, (steps * this.step * 0.94) / RATE);
    this.notes.set(id, made);
    mixStereo(loop, this.offsetOf(step), made, gain);
  }

  /** The tune is made from the words: the same line always has the same tune. */
  private singLine(line: LyricsLine, origin: number): void {
    const { song, style } = this;
    const random = randomFrom(`${song.id} ${line.text}`);
    const beatMs = 60_000 / song.bpm;
    const base = Math.round(((style.singer.centre - this.midiOf(0)) / 12) * 7);
    let degree = base;
    const melody = line.words
      .flatMap(({ syllables }) => syllables)
      .map(({ startMs }) => {
        const beat = (startMs - song.beatOffsetMs) / beatMs;
        const phrase = (beat / 4) % BARS_PER_PHRASE;
        const chord = song.chords[Math.floor((phrase + 0.01) / (BARS_PER_PHRASE / song.chords.length))] ?? 0;
        degree += Math.floor(random() * 4) - (degree > base ? 2 : 1);
        const strong = Math.abs(beat - Math.round(beat)) < 0.02;
        // On the beat the tune comes to rest on a note of the chord.
        const home = degree > base ? -1 : 1;
        while (strong && ![0, 2, 4].includes((((degree - chord) % 7) + 7) % 7)) degree += home;
        return this.midiOf(degree);
      });
    sing(this.tracks.vocals.left, origin, line, melody, style.singer, 0.36);
  }

  /** The effects remember what was before, so that nothing is heard of the seams between phrases. */
  private effects(): typeof this.treat {
    const { style, tracks } = this;
    const { vocals, drums, bass, other } = tracks;
    const step = this.step / RATE;
    const sides = [other.left, other.right].map((sound, i) => ({
      sound,
      filter: new Filter('low', 0.9),
      pump: new Pump(step * 3.6, style.pump),
      reverb: new Reverb(style.roomSeconds, 0.5, i * 23),
    }));
    const drumRooms = [drums.left, drums.right].map((sound, i) => ({
      sound,
      reverb: new Reverb(0.5, 0.07, i * 23),
    }));
    const bassPump = new Pump(step * 3, Math.min(0.9, style.pump * 1.3));
    const echo = new Echo(step * 3, 0.24);
    const voiceEcho = new Echo(step * 3, 0.16);
    const voiceRoom = new Reverb(style.roomSeconds, 0.28);
    return (length, kicks, cutoffAt) => {
      for (const { sound, filter, pump } of sides) {
        filter.run(sound, length, cutoffAt);
        pump.run(sound, length, kicks);
      }
      echo.run(other, length);
      for (const { sound, reverb } of [...sides, ...drumRooms]) reverb.run(sound, length);
      bassPump.run(bass.left, length, kicks);
      voiceEcho.run(vocals, length);
      voiceRoom.run(vocals.left, length);
    };
  }
}

/** Renders the whole song, or the tracks of it that are asked for; all four add up to the whole. */
export function render(song: Song): Recording;
export function render(song: Song, parts: readonly StemName[]): Recording[];
export function render(song: Song, parts: readonly StemName[] = []): Recording | Recording[] {
  const track = () => new Float32Array(sampleAt(song.durationMs));
  const mix = { left: track(), right: track() };
  const peaks = new Peaks(mix.left.length);
  const stems = parts.map((name) => {
    const left = track();
    return { name, left, right: name === 'vocals' || name === 'bass' ? left : track() };
  });
  new Performance(song).play((tracks, start, length) => {
    const piece = ({ left, right }: Stereo): Stereo => {
      const part = left.subarray(0, length);
      return { left: part, right: left === right ? part : right.subarray(0, length) };
    };
    for (const name of stemNames) {
      const stem = piece(tracks[name]);
      mixStereo(mix, start, stem, 1);
      for (const side of new Set([stem.left, stem.right])) peaks.collect(side, start);
    }
    for (const stem of stems) mixStereo(stem, start, piece(tracks[stem.name]), 1);
  });
  peaks.collect(mix.left, 0);
  peaks.collect(mix.right, 0);
  const curve = masterCurve(mix, peaks, song.loudness);
  const finished = ({ left, right }: Stereo): Recording => {
    const samples = toSamples(left, curve);
    return { left: samples, right: left === right ? samples : toSamples(right, curve) };
  };
  return parts.length === 0 ? finished(mix) : stems.map(finished);
}
