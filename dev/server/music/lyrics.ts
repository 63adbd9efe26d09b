/** Sets words to time: which syllable is sung when, and how it sounds. */
export interface Syllable {
  readonly startMs: number;
  readonly endMs: number;
  /** The consonant before the vowel, the vowel, and the consonant after it, as written; each may be empty. */
  readonly onset: string;
  readonly vowel: string;
  readonly coda: string;
}

export interface Word {
  readonly text: string;
  readonly startMs: number;
  readonly endMs: number;
  readonly syllables: readonly Syllable[];
}

export interface LyricsLine {
  readonly text: string;
  readonly startMs: number;
  readonly endMs: number;
  readonly words: readonly Word[];
}

type Sound = Pick<Syllable, 'onset' | 'vowel' | 'coda'>;

export type Language = 'de' | 'en';

/** Splits a word at its vowels; close enough for a synthesiser that is understood with goodwill. */
export function syllablesOf(word: string, language: Language): Sound[] {
  const written = word.toLowerCase().replace(/[^a-zäöüß]/g, '');
  const letters =
    language === 'de' ? written : written.replace(/^y/, 'j').replace(/([aeiouy][^aeiouy]+)e([sd]?)$/, '$1$2');
  const parts = [...letters.matchAll(/([^aeiouyäöü]*)([aeiouyäöü]+)/g)];
  const rest = letters.slice(parts.reduce((length, [whole]) => length + whole.length, 0));
  return parts.map(([, onset = '', vowel = ''], i) => {
    const next = parts[i + 1]?.[1];
    return {
      onset: i === 0 ? onset : onset.slice(-1),
      vowel,
      coda: next === undefined ? rest : next.slice(0, -1),
    };
  });
}

/**
 * A line fills `beats` beats from `startMs` on: its halves begin on strong beats, each syllable takes a half,
 * a quarter or a whole beat, and the last one of each half is held.
 */
export function singLine(
  text: string,
  language: Language,
  startMs: number,
  beats: number,
  beatMs: number,
): LyricsLine {
  const words = text.split(' ').map((word) => ({ text: word, sounds: syllablesOf(word, language) }));
  const total = words.reduce((sum, { sounds }) => sum + sounds.length, 0);
  let sung = 0;
  const split = words.findIndex(({ sounds }) => {
    sung += sounds.length;
    return sung >= total / 2;
  });
  const half = beats / 2;
  const timed = [words.slice(0, split + 1), words.slice(split + 1)].flatMap((part, index) => {
    const count = part.reduce((sum, { sounds }) => sum + sounds.length, 0);
    const pace =
      [1, 0.5, 0.25].find((step) => count * step <= half - 0.5) ?? (half - 0.5) / Math.max(1, count);
    const held = Math.min(pace * 3, half - 0.25 - (count - 1) * pace);
    let position = 0;
    const msAt = (beat: number) => Math.round(startMs + (index * half + beat) * beatMs);
    return part.map(({ text: written, sounds }): Word => {
      const syllables = sounds.map((sound): Syllable => {
        const start = position * pace;
        position += 1;
        const end = position === count ? start + held : position * pace;
        return { ...sound, startMs: msAt(start), endMs: msAt(end) };
      });
      return {
        text: written,
        startMs: syllables[0]?.startMs ?? msAt(position * pace),
        endMs: syllables.at(-1)?.endMs ?? msAt(position * pace),
        syllables,
      };
    });
  });
  return { text, startMs: timed[0]?.startMs ?? startMs, endMs: timed.at(-1)?.endMs ?? startMs, words: timed };
}
