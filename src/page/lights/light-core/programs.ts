/** Chooses which two programs run: one paints the lamps, one moves the heads. */
import { hasPan } from '../fixtures/heads';
import { activeScene } from './palettes';
import type { LightRig } from './rig';
import { chance } from './show-math';

type Programs = readonly string[];
const list = (text: string): Programs => text.split(' ');

/** By the music's level; what stands twice comes twice as often. */
const PAR_BY_LEVEL = [
  list('breathe wave duo rainbow'),
  list('pulse chase alt wave split build center rainbow kick bassmeter kickchase pingpong outin'),
  list(
    'chase2 altflash random pulse split build center sparkle kick kick bassmeter kickchase pingpong outin stack blackhit',
  ),
] as const;
const MH_BY_LEVEL = [
  list('slowcircle slowfan'),
  list('sweep eight fan nod wave point bounce pendulum spiral tiltwave scissor'),
  list(
    'jump fastcircle sweep cross ballyhoo wave bounce kickjump snap alternate flyout pendulum vshape tiltwave scissor',
  ),
] as const;

/** By the song map's section, and for raw drops. */
const BY_SECTION: Readonly<Record<string, { par: Programs; mh: Programs }>> = {
  intro: { par: list('pulse wave split center chase'), mh: list('sweep wave fan nod') },
  break: { par: PAR_BY_LEVEL[0], mh: MH_BY_LEVEL[0] },
  build: { par: list('build chase2 center'), mh: list('nod sweep wave') },
  drop: {
    par: list('chase2 center sparkle split altflash kickchase kick random pingpong outin stack blackhit'),
    mh: list(
      'fastcircle sweep cross ballyhoo bounce kickjump jump snap alternate flyout pendulum vshape tiltwave scissor',
    ),
  },
  drop_raw: {
    par: list('kick kickchase altflash random bassmeter chase2 pingpong blackhit stack'),
    mh: list('kickjump jump bounce ballyhoo cross snap alternate flyout vshape'),
  },
  main: {
    par: list('pulse chase alt split center kickchase wave pingpong outin'),
    mh: list('sweep eight fan wave point bounce pendulum spiral tiltwave scissor'),
  },
  outro: { par: list('pulse wave duo breathe'), mh: list('sweep slowfan wave') },
};

/** What still looks good with heads that only tilt. */
const FOR_TILT = new Set(
  list('slowcircle slowfan fan nod wave point bounce jump kickjump alternate flyout vshape tiltwave scissor'),
);

export const PROGS = {
  par: [...new Set(PAR_BY_LEVEL.flat())],
  mh: [...new Set(MH_BY_LEVEL.flat())],
} as const;

const SLOTS = {
  par: { fixed: 'parProg', before: 'prevPar', since: 'tPar' },
  mh: { fixed: 'mhProg', before: 'prevMh', since: 'tMh' },
} as const;
type Kind = keyof typeof SLOTS;

function change({ programs }: LightRig, kind: Kind, to: string, now: number): void {
  if (programs[kind] === to) return;
  const { before, since } = SLOTS[kind];
  programs[before] = programs[kind];
  programs[since] = now;
  programs[kind] = to;
}

/** Takes over what the user fixed. */
export function keepFixed(rig: LightRig, now: number): void {
  const { parProg, mhProg } = rig.manual;
  if (parProg) change(rig, 'par', parProg, now);
  if (mhProg) change(rig, 'mh', mhProg, now);
}

function pick({ settings, music, programs }: LightRig, all: Programs, current: string): string {
  const allowed = all.filter((program) => !settings.skip.includes(program));
  const candidates =
    allowed.length === 1 ? allowed : (allowed.length > 0 ? allowed : all).filter((it) => it !== current);
  const index = Math.floor(chance(programs.seed, music.beatNo + all.length) * candidates.length);
  return candidates[index] ?? all[0] ?? current;
}

/** Whether there are moving heads, and none of them pans. */
const onlyTilts = ({ settings }: LightRig): boolean => {
  const heads = settings.fixtures.filter(({ k, off }) => k === 'mh' && !off);
  return heads.length > 0 && !heads.some(hasPan);
};

function listsFor(rig: LightRig): { par: Programs; mh: Programs } {
  const { map, sec, raw, level } = rig.music;
  const section = map ? (raw && BY_SECTION[`${sec}_raw`]) || BY_SECTION[sec] : undefined;
  const lists = section ?? { par: PAR_BY_LEVEL[level], mh: MH_BY_LEVEL[level] };
  const forDrops = (map ? sec === 'drop' : level === 2) && activeScene(rig)?.drop;
  const forTilt = onlyTilts(rig) ? lists.mh.filter((program) => FOR_TILT.has(program)) : [];
  return { par: forDrops || lists.par, mh: forTilt.length > 0 ? forTilt : lists.mh };
}

/** Chooses anew what the user hasn't fixed. */
export function newPrograms(rig: LightRig): void {
  const { programs, music } = rig;
  keepFixed(rig, music.t);
  programs.seed = (programs.seed * 7 + 3) % 9973;
  const lists = listsFor(rig);
  if (!rig.manual.parProg) change(rig, 'par', pick(rig, lists.par, programs.par), music.t);
  if (!rig.manual.mhProg) change(rig, 'mh', pick(rig, lists.mh, programs.mh), music.t);
  programs.bar0 = Math.floor(music.beatNo / 4);
}

/** Releases what the user fixed. */
export function nextProgram(rig: LightRig): void {
  rig.manual.parProg = null;
  rig.manual.mhProg = null;
  newPrograms(rig);
}

/** Fixes a program, or lets the show choose again where none is given. */
export function setProgram(rig: LightRig, kind: Kind, program: string): void {
  rig.manual[SLOTS[kind].fixed] = program || null;
  if (program) rig.programs[kind] = program;
  else newPrograms(rig);
}
