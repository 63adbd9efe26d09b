/** Shows how loud each channel and the whole broadcast are, while somebody can see it. */
import { clamp } from '../../../../shared/clamp';
import { startPoll } from '../../../core/poll';
import { byId } from '../../../ui/markup/elements';
import { html, type Markup } from '../../../ui/markup/markup';
import { redrawText } from '../../../ui/markup/redraw';
import { onManager } from '../manager-events';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';
import { CHANNELS } from './broadcast-mixer';

const METERS = ['master', ...CHANNELS] as const;
type MeterKey = (typeof METERS)[number];

const SILENCE = -120;
/** The scale's lower end. */
const FLOOR = -60;
/** Decibels a second by which the bar sinks. */
const FALL = 26;
const PEAK_STAYS = 1500;
const LAMP_STAYS = 600;
const PACE = 100;

const samples = new Float32Array(1024);

/** The loudest of an analyser's last samples, in decibels below full scale. */
function peakDb(analyser: AnalyserNode): number {
  analyser.getFloatTimeDomainData(samples);
  let loudest = 0;
  for (const sample of samples) loudest = Math.max(loudest, Math.abs(sample));
  return loudest > 0.00001 ? 20 * Math.log10(loudest) : SILENCE;
}

/** Where a level lies on the scale, from 0 to 1. */
export const dbPos = (db: number): number => clamp((db - FLOOR) / -FLOOR);

export interface Level {
  show: number;
  peak: number;
  peakAt: number;
  at: number;
}
export const silent = (): Level => ({ show: SILENCE, peak: SILENCE, peakAt: 0, at: 0 });

/** The bar jumps up with the sound and sinks slowly; its highest point stays for a moment. */
export function follow({ show, peak, peakAt, at }: Level, db: number, now: number): Level {
  const isPeak = db >= peak || now - peakAt > PEAK_STAYS;
  return {
    show: Math.max(db, show - (FALL * (now - at)) / 1000),
    peak: isPeak ? db : peak,
    peakAt: isPeak ? now : peakAt,
    at: now,
  };
}

export const inDecibels = (db: number): string => String(Math.round(db)).replace('-', '−');

/** A level that nobody hears has no number. */
export const levelText = (db: number): string => (db > FLOOR + 1 ? `${inDecibels(db)} dB` : '–∞');

export const meter = (key: MeterKey): Markup => html`
  <span class="oam-meter no-i18n" id="oamMeter-${key}" aria-hidden="true">
    <span class="oam-bar"><i></i><b></b></span><output>–∞</output>
  </span>`;

const levels = new Map<MeterKey, Level>();
let limitedAt = Number.NEGATIVE_INFINITY;

interface Parts {
  mask: HTMLElement;
  mark: HTMLElement;
  text: HTMLElement;
}
const parts = new Map<MeterKey, Parts>();

function partsOf(key: MeterKey): Parts {
  const known = parts.get(key);
  if (known) return known;
  const find = (selector: string) => byId(`oamMeter-${key}`).querySelector(selector) as HTMLElement;
  const found = { mask: find('i'), mark: find('b'), text: find('output') };
  parts.set(key, found);
  return found;
}

function draw(key: MeterKey, { show, peak }: Level): void {
  const { mask, mark, text } = partsOf(key);
  mask.style.transform = `scaleX(${(1 - dbPos(show)).toFixed(3)})`;
  mark.style.transform = `translateX(${((dbPos(peak) - 1) * 100).toFixed(1)}%)`;
  mark.hidden = peak <= FLOOR + 1;
  mark.className = peak > -6 ? 'hot' : peak > -18 ? 'warm' : '';
  redrawText(text, levelText(peak));
  text.classList.toggle('hot', peak > -3);
}

function updateMeters(): void {
  const { mix } = manager;
  if (!mix || cfg.tab === 'layout' || cfg.tab === 'dev' || cfg.mode === 'obs') return;
  const now = performance.now();
  for (const key of METERS) {
    const level = follow(levels.get(key) ?? silent(), peakDb(mix.an[key]), now);
    levels.set(key, level);
    draw(key, level);
  }
  if (peakDb(mix.an.pre) > -1) limitedAt = now;
  byId('oamLimit').classList.toggle('on', now - limitedAt < LAMP_STAYS);
}

export function startLevelMeters(): void {
  const view = byId('view-onairmgr');
  const clock = startPoll(
    () => {
      if (view.classList.contains('active')) updateMeters();
      else clock.stop();
    },
    { every: PACE, hidden: 'pause' },
  );
  view.addEventListener('shown', () => clock.resume());
  onManager('opened', () => clock.resume());
}
