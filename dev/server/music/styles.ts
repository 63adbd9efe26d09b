/**
 * How each kind of music is played: its sounds and its patterns. A pattern is one bar or more of sixteen steps:
 * drums "X" loud, "x" medium, "o" soft; chords "x" struck; bass 1, 3, 5, 8 as intervals above the chord's root;
 * arpeggios the number of the chord's note; "-" holds, "." rests.
 */
import type { Drum, KickSound } from './drums';
import type { Timbre } from './synth';
import type { Singer } from './voice';

/**
 * A part's pattern and its timbre are independent, so one timbre serves many lines. `pluck` alone
 * plays the arpeggios of seven styles, at gains from 0.26 to 0.36.
 */
export interface Part {
  readonly sound: Timbre;
  /**
   * The compiler checks neither length nor characters. A digit's meaning depends on the field that
   * holds the part: 5 is an interval in `bass`, but a chord note's number in `arp`, where lines
   * use 0 to 5.
   */
  readonly line: string;
  readonly gain: number;
}

export interface Style {
  readonly kick: KickSound;
  /**
   * A style names just the drums it uses, so a reader must expect missing ones. Lengths may differ
   * within a style: hip-hop has a kick of 32 steps over a snare of 16.
   */
  readonly drums: Readonly<Partial<Record<Drum, string>>>;
  /** How late every second sixteenth comes, in sixteenths. */
  readonly swing: number;
  readonly bass: Part;
  readonly chords: Part;
  readonly arp: Part;
  /**
   * A number alone, from 0.1 in funk to 0.36 in the ballad: a style sets neither pattern nor
   * timbre for its pad.
   */
  readonly pad: number;
  /** How far bass and harmony duck at each kick, 0 to 1. */
  readonly pump: number;
  readonly roomSeconds: number;
  readonly singer: Singer;
}

/**
 * Note 67 is about 392 Hz. `sing` multiplies the vowels' resonances by `formants`, so the first
 * one of "a" moves from 730 to about 854 Hz.
 */
const woman: Singer = { centre: 67, formants: 1.17, breath: 0.25 };
/**
 * Note 57 is 220 Hz, and a size of 1 leaves the vowel table as it stands. Styles that need another
 * range copy this and replace `centre` alone.
 */
const man: Singer = { centre: 57, formants: 1, breath: 0.15 };

/**
 * Without `detune`, `note` renders one buffer and uses it for both sides, which keeps the bass in
 * the centre. Here `sub` adds a sine at 0.1 beside the triangle's 0.5.
 */
const subBass: Timbre = {
  wave: 'triangle',
  attack: 0.006,
  decay: 0.6,
  sustain: 0.7,
  release: 0.06,
  bright: 900,
  dark: 260,
  sub: 0.2,
  drive: 1,
};
/**
 * The pluck comes mostly from the filter: after the 0.22 s of `decay` it has fallen from 2600 to
 * about 357 Hz, while the level still approaches 0.45.
 */
const pluckBass: Timbre = {
  wave: 'saw',
  attack: 0.003,
  decay: 0.22,
  sustain: 0.45,
  release: 0.04,
  bright: 2600,
  dark: 240,
  resonance: 1.6,
  drive: 1,
};
const funkBass: Timbre = {
  wave: 'square',
  attack: 0.002,
  decay: 0.18,
  sustain: 0.4,
  release: 0.03,
  bright: 3200,
  dark: 420,
  resonance: 2.2,
  drive: 0.8,
};
/**
 * Drive acts after the filter, so the overtones it adds aren't filtered away. At 2.5 a sample of
 * 0.1 becomes about 0.18 while 0.5 stays near 0.51, which evens out the level.
 */
const growlBass: Timbre = {
  wave: 'saw',
  attack: 0.008,
  decay: 0.5,
  sustain: 0.8,
  release: 0.05,
  bright: 1500,
  dark: 380,
  resonance: 1.8,
  sub: 0.7,
  drive: 2.5,
};

/**
 * The bell wave's bright strike fades at a fixed rate, whatever `decay` says; `decay` shapes just
 * the level and the filter.
 */
const electricPiano: Timbre = {
  wave: 'bell',
  attack: 0.003,
  decay: 1.1,
  sustain: 0.15,
  release: 0.25,
  bright: 6000,
  dark: 1800,
  detune: 5,
};
/**
 * A detune of 14 puts the left side's oscillators at +14 and -9.8 cents and the right side's at
 * about -15.8 and +11.1, so the two sides never match.
 */
const stab: Timbre = {
  wave: 'saw',
  attack: 0.003,
  decay: 0.25,
  sustain: 0.25,
  release: 0.12,
  bright: 5200,
  dark: 900,
  resonance: 1.1,
  detune: 14,
};
const clavinet: Timbre = {
  wave: 'square',
  attack: 0.002,
  decay: 0.12,
  sustain: 0.15,
  release: 0.05,
  bright: 5200,
  dark: 1100,
  resonance: 2,
  detune: 7,
};
/**
 * With `dark` at 4200 and a sustain of 0.7 a held chord stays bright and loud, hence the low gains
 * at which styles play it.
 */
const superSaw: Timbre = {
  wave: 'saw',
  attack: 0.01,
  decay: 0.5,
  sustain: 0.7,
  release: 0.12,
  bright: 9000,
  dark: 4200,
  detune: 19,
};
const pluck: Timbre = {
  wave: 'saw',
  attack: 0.002,
  decay: 0.16,
  sustain: 0.08,
  release: 0.12,
  bright: 6500,
  dark: 700,
  resonance: 1.3,
  detune: 11,
};
/**
 * With a sustain of 0 the note dies away however long it is held: after one second about 0.25 % of
 * its level is left.
 */
const glass: Timbre = {
  wave: 'bell',
  attack: 0.002,
  decay: 0.5,
  sustain: 0,
  release: 0.3,
  bright: 9000,
  dark: 3000,
  detune: 6,
};

/**
 * Here `bright` lies below `dark`, so the filter opens slowly from 1500 towards 2100 Hz instead of
 * closing. A note held for less than the attack of 0.35 s begins its release before reaching full
 * level.
 */
export const padSound: Timbre = {
  wave: 'saw',
  attack: 0.35,
  decay: 2,
  sustain: 0.85,
  release: 0.5,
  bright: 1500,
  dark: 2100,
  detune: 16,
};

/**
 * Hits on steps 0, 4, 8 and 12, which are the four beats of the bar.
 */
const fourToTheFloor = 'X...X...X...X...';
/**
 * Hits on steps 4 and 12, the second and fourth beats.
 */
const backbeat = '....X.......X...';

/**
 * `satisfies` checks each entry against `Style` but keeps the literal keys, from which `StyleName`
 * is derived. A type annotation would widen them to any string.
 */
export const styles = {
  ballad: {
    kick: { body: 46, length: 0.3, click: 0.15 },
    drums: {
      kick: 'X.......x.x.....',
      rim: '........X.......',
      hat: 'x...o...x...o...',
      shaker: 'o.o.x.o.o.o.x.o.',
      ride: 'x...x...x...x...',
    },
    swing: 0,
    bass: { sound: subBass, line: '1-------1---5---', gain: 0.6 },
    chords: { sound: electricPiano, line: 'x-------x-----x-', gain: 0.5 },
    arp: { sound: glass, line: '0...2...4...3...1...2...4...5...', gain: 0.3 },
    pad: 0.36,
    pump: 0.15,
    roomSeconds: 2.8,
    singer: woman,
  },
  hipHop: {
    kick: { body: 44, length: 0.34, click: 0.35 },
    drums: {
      kick: 'X......x..X.....X.....x...X..x..',
      snare: backbeat,
      hat: 'x.x.x.x.x.x.xox.',
      openHat: '..............o.',
      shaker: '..o...o...o...o.',
    },
    swing: 0.28,
    bass: { sound: subBass, line: '1------1..1-....1------5..8-3-..', gain: 0.75 },
    chords: { sound: electricPiano, line: 'x-----x---......', gain: 0.55 },
    arp: { sound: pluck, line: '....2.......4...', gain: 0.28 },
    pad: 0.14,
    pump: 0.3,
    roomSeconds: 1.1,
    singer: { ...man, centre: 52 },
  },
  synthPop: {
    kick: { body: 50, length: 0.24, click: 0.5 },
    drums: {
      kick: 'X...X...X...X.x.',
      snare: backbeat,
      clap: backbeat,
      hat: 'x.o.x.o.x.o.x.oo',
      openHat: '..............x.',
    },
    swing: 0,
    bass: { sound: pluckBass, line: '1.1.8.1.1.1.8.5.', gain: 0.62 },
    chords: { sound: superSaw, line: 'x-----x-----x---', gain: 0.26 },
    arp: { sound: pluck, line: '0.2.4.2.3.2.4.5.', gain: 0.32 },
    pad: 0.2,
    pump: 0.35,
    roomSeconds: 1.7,
    singer: woman,
  },
  funk: {
    kick: { body: 54, length: 0.2, click: 0.6 },
    drums: {
      kick: 'X.....x...X..o..',
      snare: '....X..o.o..X..o',
      hat: 'x.x.x.x.x.x.x.x.',
      openHat: '......x.........',
      shaker: 'xoxoxoxoxoxoxoxo',
    },
    swing: 0.14,
    bass: { sound: funkBass, line: '1-.1..8.1.3.5.8.1-.1..8...5.3.1.', gain: 0.55 },
    chords: { sound: clavinet, line: '..x..x.x..x..xx.', gain: 0.42 },
    arp: { sound: stab, line: '4-......5-..4...', gain: 0.24 },
    pad: 0.1,
    pump: 0.15,
    roomSeconds: 0.9,
    singer: { ...man, centre: 60 },
  },
  deepHouse: {
    kick: { body: 48, length: 0.26, click: 0.3 },
    drums: {
      kick: fourToTheFloor,
      clap: backbeat,
      openHat: '..x...x...x...x.',
      hat: 'o..oo..oo..oo..o',
      shaker: 'o.xoo.xoo.xoo.xo',
      rim: '...x......x.....',
    },
    swing: 0.18,
    bass: { sound: subBass, line: '..1-..1-.1..5-8.', gain: 0.75 },
    chords: { sound: electricPiano, line: 'x--..x--..x-....', gain: 0.5 },
    arp: { sound: pluck, line: '...2..4....3..5.', gain: 0.26 },
    pad: 0.24,
    pump: 0.55,
    roomSeconds: 1.8,
    singer: woman,
  },
  house: {
    kick: { body: 51, length: 0.24, click: 0.6 },
    drums: {
      kick: fourToTheFloor,
      clap: backbeat,
      openHat: '..X...X...X...X.',
      hat: 'x.oxx.oxx.oxx.ox',
      ride: 'x.x.x.x.x.x.x.x.',
    },
    swing: 0.08,
    bass: { sound: pluckBass, line: '..1.1.1...1.8.5.', gain: 0.68 },
    chords: { sound: stab, line: 'x..x..x...x..x..', gain: 0.34 },
    arp: { sound: pluck, line: '0.24.2.40.25.4.2', gain: 0.26 },
    pad: 0.16,
    pump: 0.6,
    roomSeconds: 1.4,
    singer: { ...man, centre: 59 },
  },
  techno: {
    kick: { body: 47, length: 0.32, click: 0.9 },
    drums: {
      kick: fourToTheFloor,
      rim: '...x..x....x..x.',
      openHat: '..X...X...X...X.',
      hat: 'oxoxoxoxoxoxoxox',
      ride: 'x...x...x...x...',
      clap: '............x...',
    },
    swing: 0,
    bass: { sound: growlBass, line: '..11..11..11..18', gain: 0.5 },
    chords: { sound: stab, line: '...x.....x......', gain: 0.34 },
    arp: { sound: pluck, line: '0..0.2..0..3.0..', gain: 0.36 },
    pad: 0.14,
    pump: 0.65,
    roomSeconds: 2.2,
    singer: man,
  },
  trance: {
    kick: { body: 52, length: 0.22, click: 0.8 },
    drums: {
      kick: fourToTheFloor,
      clap: backbeat,
      openHat: '..X...X...X...X.',
      hat: 'xoxoxoxoxoxoxoxo',
      ride: '..x...x...x...x.',
    },
    swing: 0,
    bass: { sound: pluckBass, line: '.111.111.111.118', gain: 0.62 },
    chords: { sound: superSaw, line: 'x--x--x--x--x-x-', gain: 0.27 },
    arp: { sound: pluck, line: '0245424504254245', gain: 0.3 },
    pad: 0.24,
    pump: 0.6,
    roomSeconds: 2.4,
    singer: woman,
  },
  breakbeat: {
    kick: { body: 52, length: 0.2, click: 0.7 },
    drums: {
      kick: 'X.x.......X.....X.x.......Xx....',
      snare: '....X..o.o..X...',
      hat: 'x.x.x.x.x.x.x.x.',
      openHat: '..............x.',
      ride: 'x...x...x...x...',
    },
    swing: 0.06,
    bass: { sound: growlBass, line: '1---..1.3-..5-8.', gain: 0.5 },
    chords: { sound: stab, line: 'x..x..x.........', gain: 0.36 },
    arp: { sound: pluck, line: '0.4.2.5.0.4.3.2.', gain: 0.28 },
    pad: 0.16,
    pump: 0.3,
    roomSeconds: 1.2,
    singer: { ...man, centre: 60 },
  },
  drumAndBass: {
    kick: { body: 55, length: 0.18, click: 0.8 },
    drums: {
      kick: 'X.........X.....',
      snare: '....X..o.o..X..o',
      hat: 'x.x.x.x.x.x.x.x.',
      ride: 'x...x...x...x...',
      shaker: 'oxoooxoooxoooxoo',
    },
    swing: 0.05,
    bass: { sound: growlBass, line: '1-----..1--.3-5-1-----..8--.5-3-', gain: 0.55 },
    chords: { sound: stab, line: 'x-----....x-....', gain: 0.3 },
    arp: { sound: glass, line: '0...4...2...5...', gain: 0.3 },
    pad: 0.3,
    pump: 0.3,
    roomSeconds: 2,
    singer: woman,
  },
} satisfies Record<string, Style>;

/**
 * Follows the table by itself: adding or renaming a style changes this union, and code that uses
 * an old name stops compiling.
 */
export type StyleName = keyof typeof styles;
