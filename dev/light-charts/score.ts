/** What the lights know and hear of a practice song, by its score: to play it would take many seconds. */
import type { MixAnalysis, SongMapRecord } from '../../src/page/facades/dj';
import type { SoundLevels } from '../../src/page/lights/light-core/hearing-state';
import type { SectionType, Song } from '../server/music/catalogue';
import { styles } from '../server/music/styles';
import { analysisOf } from '../server/routes/dj/song-analysis';
import { STEP } from './whole-show';

const NAMES = {
  intro: 'intro',
  groove: 'main',
  break: 'break',
  build: 'build',
  drop: 'drop',
  outro: 'outro',
} as const;

/** How loud the kick and everything together are, and how much bass and melody there is. */
const PARTS: Readonly<Record<SectionType, Readonly<Record<'kick' | 'loud' | 'bass' | 'lead', number>>>> = {
  intro: { kick: 0.8, loud: 0.3, bass: 0.8, lead: 0.1 },
  groove: { kick: 0.9, loud: 0.5, bass: 0.95, lead: 0.7 },
  break: { kick: 0, loud: 0.4, bass: 0.6, lead: 0.8 },
  build: { kick: 0.6, loud: 0.55, bass: 0.75, lead: 0.8 },
  drop: { kick: 1, loud: 0.6, bass: 0.95, lead: 0.9 },
  outro: { kick: 0.8, loud: 0.4, bass: 0.9, lead: 0.1 },
};

export interface Score {
  map: SongMapRecord;
  analysis: MixAnalysis;
  levels: SoundLevels[];
}

export function scoreOf(song: Song): Score {
  const off = song.beatOffsetMs / 1000;
  const beat = 60 / song.bpm;
  const partAt = (time: number) =>
    song.sections.find(({ endMs }) => time * 1000 < endMs - 1)?.type ?? 'outro';
  const beats = Math.round(((song.sections.at(-1)?.endMs ?? 0) / 1000 - off) / beat);
  const text = (valueAt: (part: SectionType, beat: number) => number) =>
    Array.from({ length: beats }, (_, i) =>
      String.fromCharCode(Math.round(255 * valueAt(partAt(off + i * beat), i))),
    ).join('');
  const barOf = (ms: number) => Math.round((ms / 1000 - off) / (4 * beat));
  const low = text(() => 0);

  const { kick } = styles[song.style].drums;
  /** Seconds since the last bass drum. */
  const sinceKick = (time: number) => {
    const place = ((time - off) / beat) * 4;
    for (let step = Math.floor(place); step > place - 16; step--) {
      const at = ((step % kick.length) + kick.length) % kick.length;
      if (kick[at] !== '.') return ((place - step) * beat) / 4;
    }
    return 4 * beat;
  };
  return {
    analysis: analysisOf(song),
    map: {
      v: 2,
      name: song.trackName,
      at: 0,
      bpm: song.bpm,
      off,
      beats,
      shift: 0,
      gaps: [],
      cues: [],
      sections: song.sections.map(({ type, startMs, endMs }) => ({
        s: barOf(startMs),
        e: barOf(endMs),
        type: NAMES[type],
        raw: false,
        en: PARTS[type].loud / 0.6,
      })),
      s: low,
      t: low,
      c: low,
      h: low,
      d: text((part) => PARTS[part].loud),
      k: text((part) => PARTS[part].kick),
      o: text((part, i) => (i % 3 === 0 ? 0.3 : PARTS[part].bass)),
      l: text((part) => PARTS[part].lead),
    },
    levels: Array.from({ length: Math.floor(song.durationMs / 1000 / STEP) }, (_, step) => {
      const time = step * STEP;
      const part = PARTS[partAt(time)];
      const hit = Math.exp(-sinceKick(time) / 0.1);
      return {
        bass: part.bass * (0.8 + 0.2 * hit),
        mid: 0.3 + 0.4 * part.lead,
        high: 0.5 * part.loud,
        loud: part.loud * (0.8 + 0.3 * hit),
        kick: 0.03 + part.kick * hit,
      };
    }),
  };
}
