/** What the light studio tells of the music and the lights while they run. */
import { clamp } from '../../../shared/clamp';
import { t } from '../../core/text';
import type { MusicState } from '../../facades/lights';
import { html } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { output } from '../light-show/lamp-output';
import { ext } from '../light-show/outside-sound';
import { rig } from '../light-show/show-rig';
import { drawMonitor, drawOutputLine } from './connection/output-display';
import { studio } from './light-studio-state';
import { LV, SEC_NAME } from './light-studio-tables';
import { drawSteps, part, root } from './light-studio-window';
import { padState } from './show/light-pads';
import { drawSrc } from './show/music-source';
import { progState } from './show/program-chips';
import { drawSongMap } from './show/song-strip';

/** Milliseconds between two looks at what moves with the beat, at texts, and at the output's pace. */
const [BEAT_PACE, TEXT_PACE, RATE_PACE] = [60, 250, 1500];
/** Pixels of a meter's bar. */
const [LOWEST, HIGHEST] = [2, 30];

const share = (value: number) => clamp(value, 0, 1);

/** The moment of the music in a word or two. */
function secName({ drop, build, map, sec, raw, level }: MusicState): string {
  if (drop > 0.5) return t('Drop!');
  if (build > 0.3) return t('Aufbau zum Drop');
  const section = map && SEC_NAME[sec === 'drop' && raw ? 'drop_raw' : sec];
  return t(section || LV[level]);
}

function drawSource(): void {
  const level = root.querySelector<HTMLElement>('#liSrcLv');
  if (!level) return;
  level.style.setProperty('--at', share(ext.level * 1.6).toFixed(2));
  redrawText(
    part('#liSrcSt'),
    !ext.on ? t('aus') : rig.music.playing ? `● ${t('hört mit')}` : t('wartet auf Ton …'),
  );
}

function drawBeat(): void {
  const dots = root.querySelector('#liDots');
  if (!dots) return;
  const { settings, music } = rig;
  const isActive = settings.show && music.playing;
  const beat = ((music.beatNo % 4) + 4) % 4;
  for (const [index, dot] of [...dots.children].entries()) {
    dot.classList.toggle('on', isActive && index === beat && music.phase < 0.5);
  }
  const levels = [Math.max(music.bass * 0.8, music.kick), music.mid, music.high];
  for (const [index, bar] of [...part('#liMet').children].entries()) {
    const value = isActive ? share((levels[index] ?? 0) * 1.3) : 0;
    (bar as HTMLElement).style.height = `${Math.round(LOWEST + (HIGHEST - LOWEST) * value)}px`;
  }
}

function tempoText(): string {
  const { settings, music } = rig;
  if (!settings.show || !music.playing) return '';
  const source = music.map ? 'Song-Karte' : music.grid ? 'Takt aus der Analyse' : 'Takt live erkannt';
  return `${Math.round(music.bpm)} BPM · ${t(source)}`;
}

function drawMoment(): void {
  const { settings, music, manual } = rig;
  const quiet = !settings.show ? t('Show ist aus') : !music.playing ? t('Musik pausiert') : '';
  const moment = secName(music);
  const tempo = `♪ ${Math.round(music.bpm)} BPM${music.grid ? '' : ' ~'}`;
  redraw(part('#liNow'), quiet ? html`${quiet}` : html`${tempo} · <b>${moment}</b>`);
  const level = root.querySelector('#liLv');
  if (!level) return;
  const isDemo = manual.demo && music.track === '~demo';
  redrawText(level, quiet || (isDemo ? `${moment} · ${t('Probelauf')}` : moment));
  redrawText(part('#liBpm'), tempoText());
}

/** Calls back when what `of` tells has changed since the last look. */
function watch(of: () => unknown[], changed: () => void): () => void {
  let last = '';
  return () => {
    const now = of().join('|');
    if (now === last) return;
    last = now;
    changed();
  };
}
const watchPrograms = watch(
  () => [rig.programs.par, rig.programs.mh, rig.settings.show, rig.music.playing],
  progState,
);
const watchSteps = watch(
  () => [rig.settings.fixtures.length, output.status.connected, rig.settings.show, rig.settings.iface.type],
  drawSteps,
);
/** The phone and the stream's chat play these, too. */
const watchPads = watch(
  () => [rig.manual.fx, rig.manual.blackout, rig.manual.flash, rig.manual.strobe, rig.manual.fog],
  padState,
);
const watchDevice = watch(
  () => [rig.music.remote],
  () => void drawSrc(),
);

const last = { beat: 0, text: 0, rate: 0 };

function isDue(what: keyof typeof last, pace: number, now: number): boolean {
  if (now - last[what] <= pace) return false;
  last[what] = now;
  return true;
}

/** To be called on every frame. */
export function readOut(now: number): void {
  if (studio.tab === 'show' && isDue('beat', BEAT_PACE, now)) {
    drawSongMap();
    drawSource();
    drawBeat();
  }
  if (isDue('text', TEXT_PACE, now)) {
    drawMoment();
    watchPrograms();
    watchSteps();
    watchPads();
    watchDevice();
    if (studio.tab === 'conn') drawMonitor();
  }
  if (studio.tab === 'conn' && isDue('rate', RATE_PACE, now)) drawOutputLine();
}
