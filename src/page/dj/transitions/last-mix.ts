/** Keeps what is known of the last mix, and tells the displays of it. */
import type { TrackName } from '../../../shared/records';
import type { LastMix, MixEvent } from '../../facades/dj';
import type { SmartPlan } from './plan-mix';
import { engine } from './transition-state';

declare global {
  interface WindowEventMap {
    'kavoron-mix': CustomEvent<MixEvent>;
    'kavoron-mix-cancel': Event;
  }
}

/** `length` counts from now to the end of the mix. */
export function noteMix(from: TrackName, to: TrackName, plan: SmartPlan | null, length: number): void {
  const at = Date.now();
  const mix: LastMix = {
    id: `${from}|${to}|${at}`,
    from,
    to,
    at,
    smart: plan !== null,
    beatmatch: plan?.beatmatch ?? false,
    kind: plan?.kind ?? 'fade',
    tech: plan?.tech ?? '',
    why: plan?.why ?? '',
    reason: plan?.reason ?? '',
    bucket: plan?.bucket ?? '',
    bars: plan?.bars ?? 0,
    mash: plan?.mashBars ?? 0,
    learned: plan?.learned ?? false,
    rated: null,
    harmonic: plan?.harmonic ?? false,
    keyFrom: plan?.o.key ?? null,
    keyTo: plan?.inc.key ?? null,
    bpm: plan ? plan.o.bpm : false,
    rate: plan?.rateIn ?? 1,
    L: length,
  };
  engine.lastMix = mix;
  const detail = { ...mix, rateable: Boolean(mix.tech && mix.bucket), bpmTo: plan?.inc.bpm ?? null };
  window.dispatchEvent(new CustomEvent('kavoron-mix', { detail }));
}
