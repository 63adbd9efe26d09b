/** The song that the lights follow, as a strip: its sections, beats and cues, and where it stands. */
import { formatTime, t, tf } from '../../../core/text';
import { sectionAt, valueAt } from '../../../dj/song-map/map-values';
import { isBeingMapped } from '../../../dj/song-map/song-map';
import type { SongMapRecord, SongMapSection } from '../../../facades/dj';
import type { LightCue, MusicState } from '../../../facades/lights';
import { html } from '../../../ui/markup/markup';
import { redraw, redrawText } from '../../../ui/markup/redraw';
import { CUE_TYPES } from '../../light-core/hearing/light-cues';
import { lightMapOf } from '../../light-show/light-song-maps';
import { getCues } from '../../light-show/own-cues';
import { rig } from '../../light-show/show-rig';
import { SEC_COL, SEC_NAME } from '../light-studio-tables';
import { part, root } from '../light-studio-window';

/** The strip's own units. */
export const [WIDTH, HEIGHT] = [760, 128];
const WAVE_BARS = 40;
/** A kick below this isn't drawn. */
const FAINT = 0.1;
/** In bars. */
const PHRASE = 8;
/** A drop that is nearer than this many seconds has come. */
const NOW = 0.5;

const CUE_POINTS: Readonly<Record<string, string>> = { drop: '#ff2d55', build: '#ff9f1c' };
const CUE_GROUPS = { mode: '#7dd3fc', fx: '#ffd60a', col: '#ffd60a' } as const;

/** Minutes and whole seconds, such as 1:05. */
export const fmtT = (time: number): string => formatTime(1000 * Math.round(time));

const kindOf = ({ type, raw }: SongMapSection) => (type === 'drop' && raw ? 'drop_raw' : type);
const sectionName = (section: SongMapSection) => t(SEC_NAME[kindOf(section)] ?? section.type);

/** Where on the strip a time of the song lies, from 0 to 1, and the other way round. */
export const shareAt = ({ bpm, off, beats }: SongMapRecord, time: number): number =>
  ((time - off) * bpm) / 60 / beats;
export const timeAt = ({ bpm, off, beats }: SongMapRecord, share: number): number =>
  off + (share * beats * 60) / bpm;

type Context = CanvasRenderingContext2D;

/** Tells that the song is being analysed. */
function drawWave(context: Context): void {
  const step = WIDTH / WAVE_BARS;
  for (let bar = 0; bar < WAVE_BARS; bar++) {
    const crest = Math.max(0, Math.sin(performance.now() / 600 - 0.3 * bar));
    context.fillStyle = `rgb(0 212 255 / ${0.15 + 0.35 * crest})`;
    context.fillRect(bar * step + 2, 0.3 * HEIGHT, step - 4, 0.4 * HEIGHT);
  }
}

function drawSections(context: Context, { sections, beats }: SongMapRecord): void {
  context.font = `600 19px ${getComputedStyle(context.canvas).fontFamily}`;
  for (const section of sections) {
    const [from, to] = [section.s, section.e].map((bar) => ((4 * bar) / beats) * WIDTH) as [number, number];
    const height = HEIGHT * (0.25 + 0.6 * (section.en ?? 0.3));
    context.fillStyle = SEC_COL[kindOf(section)] ?? '#555';
    context.globalAlpha = 0.28;
    context.fillRect(from, 0, to - from, HEIGHT);
    context.globalAlpha = 0.55;
    context.fillRect(from, HEIGHT - height, to - from - 1, height);
    context.globalAlpha = 1;
    context.fillStyle = 'rgb(255 255 255 / 0.9)';
    const name = sectionName(section);
    if (to - from > context.measureText(name).width + 10) context.fillText(name, from + 6, 22);
  }
}

function drawKicks(context: Context, map: SongMapRecord): void {
  const width = Math.max(1, Math.max(1, WIDTH / map.beats) - 0.5);
  context.fillStyle = 'rgb(255 255 255 / 0.55)';
  for (let beat = 0; beat < map.beats; beat += Math.ceil(map.beats / WIDTH)) {
    const height = valueAt(map, 'k', beat) * 0.35 * HEIGHT;
    if (height > FAINT * 0.35 * HEIGHT) {
      context.fillRect((beat / map.beats) * WIDTH, HEIGHT - 4 - height, width, height);
    }
  }
}

function drawCuePoints(context: Context, map: SongMapRecord): void {
  for (const { t: time, type } of map.cues) {
    const x = shareAt(map, time) * WIDTH;
    context.fillStyle = CUE_POINTS[type] ?? '#a78bfa';
    context.beginPath();
    context.moveTo(x - 6, 0);
    context.lineTo(x + 6, 0);
    context.lineTo(x, 9);
    context.fill();
  }
}

function drawOwnCue(context: Context, map: SongMapRecord, { t: time, type, v: color }: LightCue): void {
  const kind = Object.hasOwn(CUE_TYPES, type) ? CUE_TYPES[type] : undefined;
  if (!kind) return;
  const x = shareAt(map, time) * WIDTH;
  if (kind.dur) {
    context.fillStyle = type.startsWith('black') ? 'rgb(0 0 0 / 0.8)' : 'rgb(255 255 255 / 0.6)';
    context.fillRect(x, 30, Math.max(3, (kind.dur / map.beats) * WIDTH), HEIGHT - 30);
  }
  context.fillStyle = (type === 'color' && color) || CUE_GROUPS[kind.g];
  context.fillRect(x - 1.5, 0, 3, HEIGHT);
  context.fillStyle = '#fff';
  context.font = '20px sans-serif';
  context.fillText(kind.i, Math.min(WIDTH - 24, x + 4), HEIGHT - 10);
}

function drawMap(context: Context, map: SongMapRecord, music: MusicState): void {
  drawSections(context, map);
  drawKicks(context, map);
  drawCuePoints(context, map);
  for (const cue of getCues(music.track)) drawOwnCue(context, map, cue);
  if (!music.playing || !music.map) return;
  context.fillStyle = '#fff';
  context.fillRect(((music.beatNo + music.phase) / map.beats) * WIDTH - 1.5, 0, 3, HEIGHT);
}

function nextDrop({ cues, bpm, off }: SongMapRecord, { beatNo, phase }: MusicState): string {
  const position = ((beatNo + phase) * 60) / bpm + off;
  const drop = cues.find(({ type, t: time }) => type === 'drop' && time > position + NOW);
  return drop ? tf('Nächster Drop in {0}', fmtT(drop.t - position)) : '';
}

function tellMap(map: SongMapRecord, music: MusicState): void {
  const bar = Math.floor(music.beatNo / 4);
  const section = music.map ? sectionAt(map, bar) : null;
  if (!section) {
    tell(tf('Song-Karte: {0} Abschnitte · {1} BPM', map.sections.length, Math.round(map.bpm)));
    return;
  }
  const { s, e } = section;
  const place = tf('Takt {0} von {1}', bar - s + 1, e - s);
  const phrase = tf('Phrase {0}', Math.floor((bar - s) / PHRASE) + 1);
  redraw(part('#liMapL'), html`<b>${sectionName(section)}</b> · ${place} · ${phrase}`);
  redrawText(part('#liMapR'), nextDrop(map, music));
}

function tell(text: string): void {
  redraw(part('#liMapL'), html`${text}`);
  redrawText(part('#liMapR'), '');
}

/** Names beginning with "~" stand for other sounds, which have no map. */
export const isSong = (track: string): boolean => track !== '' && !track.startsWith('~');

function whyNoMap(track: string, isPending: boolean): string {
  if (rig.settings.songMap === false) return t('Song-Analyse ist aus');
  if (!isSong(track)) return t('Song-Karte: startet mit dem nächsten Song');
  return t(isPending ? 'Song wird analysiert …' : 'Song-Karte: wird beim Abspielen erstellt');
}

/** None while the show doesn't use it, since the user's cues play by it, too. */
export const shownMap = (): SongMapRecord | null =>
  rig.settings.songMap === false ? null : lightMapOf(rig.music.track);

/** Does nothing while the strip isn't there. */
export function drawSongMap(): void {
  const context = root.querySelector<HTMLCanvasElement>('#liMap')?.getContext('2d');
  if (!context) return;
  const { music } = rig;
  const map = shownMap();
  context.clearRect(0, 0, WIDTH, HEIGHT);
  if (map) {
    drawMap(context, map, music);
    tellMap(map, music);
    return;
  }
  context.fillStyle = 'rgb(255 255 255 / 0.04)';
  context.fillRect(0, 0, WIDTH, HEIGHT);
  const isPending = isSong(music.track) && isBeingMapped(music.track);
  if (isPending) drawWave(context);
  tell(whyNoMap(music.track, isPending));
}
