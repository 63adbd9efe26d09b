/** The road from the music to the DMX channels, one step of it at a time. */
import { assign } from '../../../../shared/assign';
import type { HeadState } from '../../../facades/lights';
import { computeShow } from '../painting/show-frame';
import type { LightRig, TrackFacts } from '../rig';
import { isByHand, layByHand, showNothing } from './by-hand';
import { createDelayLine } from './delay-line';
import { render } from './dmx-values';
import { createEyeCare } from './eye-care';

type Picture = Map<string, HeadState[]>;

/** Where the motors are stays as it is. */
const copyHead = ({ _mp, _mt, ...seen }: HeadState): HeadState => seen;
const copy = (picture: Picture): Picture =>
  new Map([...picture].map(([id, heads]) => [id, heads.map(copyHead)]));

export interface Stage {
  /** Computes the next picture and renders it. `now` and `dt` are seconds. */
  next(now: number, dt: number, facts: TrackFacts | null): void;
  /** Renders the picture as it is. */
  render(): void;
}

export function createStage(rig: LightRig, frames: Uint8Array): Stage {
  /** What the show had painted before the user's hand lay over it. */
  let beneath: Picture | undefined;
  const waiting = createDelayLine<Picture>();
  /** For what the lamps are sent, and for what the page shows of them before a late picture's time has come. */
  const eyes = createEyeCare();
  const earlyEyes = createEyeCare();

  function uncover(): void {
    for (const [id, heads] of beneath ?? []) {
      for (const [index, head] of (rig.heads.get(id) ?? []).entries()) assign(head, heads[index] ?? {});
    }
    beneath = undefined;
  }

  function paint(now: number, dt: number, facts: TrackFacts | null): void {
    if (!rig.settings.show) showNothing(rig);
    else if (rig.manual.fx !== 'freeze') computeShow(rig, now, dt, facts);
  }

  /** The picture whose time has come, where the lamps are to follow later. */
  function due(now: number): Picture | undefined {
    const { settings, manual } = rig;
    const delay = settings.show && !manual.cal && !manual.test ? Math.trunc(settings.outDelay) / 1000 : 0;
    if (delay > 0) return copy(waiting.next(copy(rig.heads), now, delay));
    waiting.clear();
    return undefined;
  }

  return {
    next(now, dt, facts) {
      const wasByHand = beneath !== undefined;
      uncover();
      try {
        paint(now, dt, facts);
      } catch (failure) {
        // The lamps stay as they are then, and the hand still wins.
        console.error('Lichtshow:', failure);
      }
      const late = due(now);
      if (isByHand(rig.manual)) beneath = copy(rig.heads);
      const isUrgent = wasByHand || beneath !== undefined;
      layByHand(rig, now);
      (late ? earlyEyes : eyes).spare(rig, now, isUrgent);
      if (!late) return render(rig, frames);
      const lateRig = { ...rig, heads: late };
      layByHand(lateRig, now);
      eyes.spare(lateRig, now, isUrgent);
      render(lateRig, frames);
    },
    render: () => render(rig, frames),
  };
}
