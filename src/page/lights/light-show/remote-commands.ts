/** What others do to the light: the user with the phone, and viewers in the chat of the user's stream if they may. */
import { page } from '../../core/page';
import { startPoll } from '../../core/poll';
import { API_BASE, lacksRoute, requestQuietly, route } from '../../core/request';
import { authToken, perUser } from '../../core/session';
import { isolated, t } from '../../core/text';
import { startDrop } from '../light-core/drops';
import { startFog } from '../light-core/fog';
import { newPrograms, nextProgram } from '../light-core/programs';
import { now } from './light-clock';
import { rig } from './show-rig';

/** Milliseconds: until the first poll, between two, while no show runs, and for a while after a failure. */
const FIRST = 3000;
const PACE = 300;
const IDLE_PACE = 2000;
const FAILED_PACE = 5000;
const FAILED_FOR = 60_000;
/** The longest that something is held whose end never comes. */
const LONGEST_HOLD = 8000;
/** Seconds for which a colour from the chat stays. */
const CHAT_COLOR = 30;

const NAMES: Readonly<Record<string, string>> = {
  flash: 'Blitz',
  strobe: 'Strobo',
  blackout: 'Blackout',
  fog: 'Nebel',
  drop: 'Drop',
  next: 'Anderes Programm',
  color: 'Farbe',
  mode: 'Modus',
};

type Hold = 'flash' | 'strobe' | 'blackout';

export interface RemoteLightCommand {
  seq: number;
  type: string;
  /** Whether something is held from now on or let go, and for how many milliseconds at most. */
  on?: boolean;
  ms?: number;
  /** A colour or a mode; "auto" for the show's own. */
  value?: string;
  src?: string;
  /** Who wrote it in the chat. */
  who?: string;
}

/** The newest command that is known; -1 before the first answer. */
const known = perUser(() => ({ seq: -1 }));
let failedAt = Number.NEGATIVE_INFINITY;
const holds = new Map<Hold, ReturnType<typeof setTimeout>>();

function hold(what: Hold, { on = false, ms = 0 }: RemoteLightCommand): void {
  clearTimeout(holds.get(what));
  rig.manual[what] = on;
  if (!on) return;
  const end = () => {
    rig.manual[what] = false;
  };
  holds.set(what, setTimeout(end, ms > 0 ? ms : LONGEST_HOLD));
}

function drop(): void {
  Object.assign(rig.music, { level: 2, levelT: now() });
  newPrograms(rig);
  startDrop(rig, now());
}

function setMode(value: string): void {
  rig.remote.mode = value === 'auto' ? '' : value;
  if (!rig.remote.mode) return;
  Object.assign(rig.music, { level: value === 'calm' ? 0 : 2, levelT: now() });
  newPrograms(rig);
}

function obey(command: RemoteLightCommand): void {
  const { type, value = 'auto', src } = command;
  const { settings, remote } = rig;
  switch (type) {
    case 'flash':
    case 'blackout':
      return hold(type, command);
    case 'strobe':
      return hold(settings.strobe ? 'strobe' : 'flash', command);
    case 'fog':
      return startFog(rig, now());
    case 'drop':
      return drop();
    case 'next':
      return nextProgram(rig);
    case 'color':
      remote.col = value === 'auto' ? '' : value;
      remote.colUntil = src === 'chat' ? now() + CHAT_COLOR : 0;
      return;
    case 'mode':
      return setMode(value);
  }
}

function tellWho(command: RemoteLightCommand): void {
  const { src, who, type } = command;
  if (src !== 'chat' || !who) return;
  rig.emit('remote', command);
  if (rig.settings.chatToast) page.showToast(`💡 ${isolated(who)}: ${t(NAMES[type] ?? type)}`);
}

const isWanted = () => rig.settings.on && rig.settings.show && API_BASE !== '' && authToken() !== '';

async function poll(): Promise<void> {
  if (!isWanted()) return;
  const chat = rig.settings.chatLight ? 1 : 0;
  const mine = known();
  const reply = await requestQuietly<{ seq: number; cmds: RemoteLightCommand[] }>(
    route`/api/light/poll?since=${mine.seq}&chat=${chat}`,
  );
  if (reply.unanswered || lacksRoute(reply)) failedAt = performance.now();
  if (!reply.ok || mine !== known()) return;
  for (const command of reply.cmds ?? []) {
    if (mine.seq >= 0 && command.seq <= mine.seq) continue;
    obey(command);
    tellWho(command);
  }
  mine.seq = reply.seq ?? mine.seq;
}

function pace(): number {
  if (!isWanted()) return IDLE_PACE;
  return performance.now() - failedAt < FAILED_FOR ? FAILED_PACE : PACE;
}

export function startRemoteCommands(): void {
  setTimeout(() => startPoll(poll, { every: pace }), FIRST);
}
