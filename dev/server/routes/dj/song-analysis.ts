/** What the server's analysis says of a sample song, read from its score instead of its sound. */
import type { MixAnalysis } from '../../../../src/page/facades/dj';
import { clamp } from '../../../../src/shared/clamp';
import type { SectionType, Song } from '../../music/catalogue';
import { type StyleName, styles } from '../../music/styles';

const STYLES: Readonly<Record<StyleName, NonNullable<MixAnalysis['style']>>> = {
  ballad: 'chill',
  hipHop: 'hiphop',
  synthPop: 'pop',
  funk: 'pop',
  deepHouse: 'edm',
  house: 'edm',
  techno: 'edm',
  trance: 'edm',
  breakbeat: 'edm',
  drumAndBass: 'edm',
};

/** Kick and lead in a bar of each section, from 0 to 9; where somebody sings, the lead is at its highest. */
const LEVELS: Readonly<Record<SectionType, readonly [kick: number, lead: number]>> = {
  intro: [6, 1],
  groove: [6, 4],
  break: [0, 4],
  build: [4, 5],
  drop: [9, 6],
  outro: [6, 1],
};
const SUNG = 9;

export function analysisOf(song: Song): MixAnalysis {
  const bar = 240 / song.bpm;
  const start = song.beatOffsetMs / 1000;
  const sections = song.sections.map(({ type, startMs, endMs }) => ({
    type,
    start: startMs / 1000,
    end: endMs / 1000,
  }));
  const main = sections.filter(({ type }) => type !== 'intro' && type !== 'outro');
  const [mainStart = start, mainEnd = start] = [main[0]?.start, main.at(-1)?.end];
  const end = sections.at(-1)?.end ?? start;
  const barsIn = (seconds: number) => Math.round(seconds / bar);

  const levels = Array.from({ length: barsIn(end - start) }, (_, i) => {
    const middle = start + (i + 0.5) * bar;
    const section = sections.find((one) => middle < one.end);
    const [kick, lead] = LEVELS[section?.type ?? 'outro'];
    const isSung = song.lyrics.some(({ startMs, endMs }) => startMs < middle * 1000 && middle * 1000 < endMs);
    return { kick, lead: isSung ? SUNG : lead };
  });
  const { kick = '.' } = styles[song.style].drums;
  const kicksInBar = (kick.replaceAll('.', '').length / kick.length) * 16;

  return {
    v: 6,
    src: 'server',
    bpm: song.bpm,
    confidence: 1,
    beatOffset: start % bar,
    introStart: start,
    dropStart: sections.find(({ type }) => type === 'drop')?.start ?? mainStart,
    outroStart: mainEnd,
    end,
    duration: song.durationMs / 1000,
    loudness: song.loudness,
    key: song.key.camelot,
    keyConf: 1,
    energy: clamp((song.loudness + 20) / 14),
    bass: 0.5,
    bright: 0.02,
    kicks: kicksInBar / bar,
    style: STYLES[song.style],
    cueIn: start,
    beatStart: start,
    mainStart,
    mainEnd,
    mainEnds: main.filter(({ type }) => type === 'drop').map((drop) => drop.end),
    phraseAnchor: start,
    introBars: barsIn(mainStart - start),
    outroBars: barsIn(end - mainEnd),
    introKind: 'dj',
    outroKind: 'dj',
    introLead: LEVELS.intro[1] / 9,
    outroLead: LEVELS.outro[1] / 9,
    bars: { K: levels.map(({ kick }) => kick), L: levels.map(({ lead }) => lead), t0: start, len: bar },
    stable: true,
  };
}
