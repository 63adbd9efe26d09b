/** What others do to the light: the user with the phone, and viewers in the chat of the user's stream if they may. */
import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { startPoll } from '../../core/poll';
import { API_BASE, lacksRoute, requestQuietly, route } from '../../core/request';
import { authToken, onSignInChange, perUser } from '../../core/session';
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
  assign(rig.music, { level: 2, levelT: now() });
  newPrograms(rig);
  startDrop(rig, now());
}

function setColor({ value = 'auto', src }: RemoteLightCommand): void {
  rig.remote.col = value === 'auto' ? '' : value;
  rig.remote.colUntil = src === 'chat' ? now() + CHAT_COLOR : 0;
}

function setMode({ value = 'auto' }: RemoteLightCommand): void {
  rig.remote.mode = value === 'auto' ? '' : value;
  if (!rig.remote.mode) return;
  assign(rig.music, { level: value === 'calm' ? 0 : 2, levelT: now() });
  newPrograms(rig);
}

const COMMANDS: Readonly<Record<string, { name: string; run: (command: RemoteLightCommand) => void }>> = {
  flash: { name: 'Blitz', run: (command) => hold('flash', command) },
  // Light without flicker, where the user hasn't allowed strobe effects.
  strobe: { name: 'Strobo', run: (command) => hold(rig.settings.strobe ? 'strobe' : 'flash', command) },
  blackout: { name: 'Blackout', run: (command) => hold('blackout', command) },
  fog: { name: 'Nebel', run: () => startFog(rig, now()) },
  drop: { name: 'Drop', run: drop },
  next: { name: 'Anderes Programm', run: () => nextProgram(rig) },
  color: { name: 'Farbe', run: setColor },
  mode: { name: 'Modus', run: setMode },
};

function obey(command: RemoteLightCommand): void {
  const { type, src, who } = command;
  const order = Object.hasOwn(COMMANDS, type) ? COMMANDS[type] : undefined;
  order?.run(command);
  if (src !== 'chat' || !who) return;
  rig.emit('remote', command);
  if (rig.settings.chatToast) page.showToast(`💡 ${isolated(who)}: ${t(order?.name ?? type)}`);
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
    if (mine.seq < 0 || command.seq > mine.seq) obey(command);
  }
  mine.seq = reply.seq ?? mine.seq;
}

function pace(): number {
  if (!isWanted()) return IDLE_PACE;
  return performance.now() - failedAt < FAILED_FOR ? FAILED_PACE : PACE;
}

export function startRemoteCommands(): void {
  // Who comes next couldn't take back what the last user's phone has set.
  onSignInChange(() => assign(rig.remote, { col: '', colUntil: 0, mode: '' }));
  setTimeout(() => startPoll(poll, { every: pace }), FIRST);
}
