/** What happens 40 times a second: the music is heard, the show painted, and the lamps are told. */
import { assign } from '../../../shared/assign';
import { clamp } from '../../../shared/clamp';
import type { LightShow } from '../../facades/lights';
import { analyse } from '../light-core/hearing/analyse';
import { newPrograms } from '../light-core/programs';
import type { TrackFacts } from '../light-core/rig';
import { createStage } from '../light-core/stage/stage';
import { hear } from './heard-music';
import { frames, output } from './lamp-output';
import { drawGlow } from './screen-glow';
import { rig, save } from './show-rig';

const PACE = 25;
/** Seconds that a step may last; the first one has none before it. */
const [SHORTEST, LONGEST] = [0.001, 0.2];
/** The glow changes with every third step. */
const GLOW_STEPS = 3;

/** Who needs the analysis of the music, besides the light show itself. */
const needs = new Set<string>();
let timer: ReturnType<typeof setInterval> | undefined;
let before = 0;
let steps = 0;
let countedAt = 0;

export const now = () => performance.now() / 1000;

export const stage = createStage(rig, frames);

function facts(time: number, dt: number): TrackFacts | null {
  try {
    return analyse(rig, hear(), time, dt);
  } catch (failure) {
    console.error('Lichtshow:', failure);
    return null;
  }
}

export function tick(): void {
  const time = now();
  const dt = clamp(before ? time - before : 0, SHORTEST, LONGEST);
  before = time;
  const heard = facts(time, dt);
  if (rig.settings.on) {
    stage.next(time, dt, heard);
    output.output();
    if (time - countedAt >= 1) {
      output.status.fps = output.takeFrameCount();
      countedAt = time;
    }
  }
  rig.emit('frame');
  if (!rig.settings.on) return;
  output.reconnect();
  if (++steps % GLOW_STEPS === 0) drawGlow();
}

/** Lets the clock run exactly as long as somebody needs it. */
export function run(): void {
  const isNeeded = rig.settings.on || needs.size > 0;
  if (isNeeded === (timer !== undefined)) return;
  clearInterval(timer);
  before = 0;
  timer = isNeeded ? setInterval(tick, PACE) : undefined;
}

export const needTick: LightShow['needTick'] = (who, needed) => {
  if (needed) needs.add(who);
  else needs.delete(who);
  run();
};

/** Connects what was connected last, without asking the user anything. */
export async function connectStored(): Promise<void> {
  if (!output.status.connected) await output.connect(rig.settings.iface.type);
}

export const setEnabled: LightShow['setEnabled'] = async (on) => {
  rig.settings.on = on;
  if (on) save();
  else setShow(false);
  run();
  if (on) return connectStored();
  frames.fill(0);
  output.status.fps = 0;
  drawGlow();
  // It leaves the lamps dark.
  await output.disconnect();
};

export const setShow: LightShow['setShow'] = (show) => {
  const { settings, music, manual } = rig;
  settings.show = show;
  if (show) {
    // A song map knows better where the music stands.
    if (!music.map) music.level = 0;
    newPrograms(rig);
    settings.ran = true;
  } else assign(manual, { fx: null, demo: false });
  save();
};
