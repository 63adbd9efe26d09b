/** What the user put on a song's map: short effects, and modes and colours that hold until the next. */
import { assign } from '../../../../shared/assign';
import type { LightCue, LightCueType } from '../../../facades/lights';
import { startDrop } from '../drops';
import { startFog } from '../fog';
import { newPrograms } from '../programs';
import type { LightRig } from '../rig';

export const CUE_TYPES: Readonly<Record<string, LightCueType>> = {
  black1: { g: 'fx', dur: 1, n: 'Blackout (1 Schlag)', i: '⬛' },
  blackbar: { g: 'fx', dur: 4, bar: true, n: 'Blackout (1 Takt)', i: '⬛' },
  strobe: { g: 'fx', dur: 4, bar: true, n: 'Strobo (1 Takt)', i: '⚡' },
  strobe2: { g: 'fx', dur: 8, bar: true, n: 'Strobo (2 Takte)', i: '⚡' },
  flash: { g: 'fx', once: true, n: 'Weißer Blitz', i: '⚪' },
  drop: { g: 'fx', bar: true, once: true, n: 'Drop hier', i: '💥' },
  fog: { g: 'fx', once: true, n: 'Nebel-Stoß', i: '🌫\uFE0F' },
  calm: { g: 'mode', bar: true, n: 'Ab hier ruhig', i: '🌙' },
  full: { g: 'mode', bar: true, n: 'Ab hier volle Power', i: '🔥' },
  auto: { g: 'mode', bar: true, n: 'Ab hier wieder automatisch', i: '🔄' },
  color: { g: 'col', bar: true, n: 'Farbe ab hier', i: '🎨' },
  colorauto: { g: 'col', bar: true, n: 'Farben wieder automatisch', i: '🎨' },
};

export const cueType = (type: string): LightCueType | null =>
  Object.hasOwn(CUE_TYPES, type) ? (CUE_TYPES[type] ?? null) : null;

/** A step of more seconds is a jump: what lies between has not been played. */
const JUMP = 1;

/** Applies the cues of the track that plays, up to its position in seconds. */
export function applyCues(rig: LightRig, position: number, beatLength: number, now: number): void {
  const { cues: state } = rig.hearing;
  const last = state.position ?? Number.POSITIVE_INFINITY;
  const isJump = position < last || position - last > JUMP;
  assign(state, { position, active: null, mode: '', color: '' });
  for (const cue of rig.cues(rig.music.track)) {
    if (cue.t > position + 0.0001) break;
    const type = cueType(cue.type);
    if (type?.g === 'mode') state.mode = cue.type === 'auto' ? '' : cue.type;
    else if (type?.g === 'col') state.color = cue.type === 'color' ? (cue.v ?? '') : '';
    else if (type?.once && cue.t > last && !isJump) fire(rig, cue, now);
    else if (type?.dur && position < cue.t + type.dur * beatLength) state.active = cue;
  }
}

function fire(rig: LightRig, { type }: LightCue, now: number): void {
  const { hearing, music } = rig;
  if (type === 'flash') hearing.cues.flashT = now;
  if (type === 'fog') startFog(rig, now);
  if (type !== 'drop') return;
  hearing.cues.dropT = now;
  hearing.cues.dropKey = hearing.sectionKey;
  music.level = 2;
  music.levelT = now;
  startDrop(rig, now);
  newPrograms(rig);
}
