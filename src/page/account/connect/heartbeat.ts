/** Tells the server every few seconds what this device plays, and learns what the user's others do and want of it. */
import { type Poll, startPoll } from '../../core/poll';
import { lacksRoute, type Reply, requestQuietly } from '../../core/request';
import { authToken, onSignInChange } from '../../core/session';
import { sameUser } from '../../core/turns';
import type { ConnectState } from '../../facades/account';
import type { LightShowInfo } from '../../facades/lights';
import { onPlayingChange } from '../../player/playback/what-plays';
import { connect, tellConnectChange } from './connect-state';
import { type ConnectCommand, carryOut } from './incoming-commands';
import { own, ownState } from './own-player';
import { reportedQueue } from './queue-excerpt';
import { readDevices } from './read-devices';

/** Milliseconds from one heartbeat to the next. */
const PACE = 2000;
const HIDDEN_PACE = 4000;
/** While the user watches another device. */
const CLOSE_PACE = 1200;
/** While the server doesn't know Connect. */
const WAITING_PACE = 30_000;
const START_DELAY = 1500;
const LONGEST_REQUEST = 10_000;
/** Until a command has reached its device. */
const ANSWER_DELAY = 250;
/** Until the others hear that something else plays. */
const CHANGE_DELAY = 500;

interface HeartbeatReply {
  devices: readonly unknown[];
  active_device_id: string | null;
  commands: readonly ConnectCommand[];
}

let poll: Poll | undefined;
/** Decides after each report of the devices which one is steered. It gets the time at which that was asked for. */
let decide: (askedAt: number) => void;
let change: ReturnType<typeof setTimeout> | undefined;

/** The lights' own faults must not take the device off the list. */
function lightShow(): LightShowInfo | null | undefined {
  try {
    return window.KavoronLicht?.tvInfo();
  } catch {
    return null;
  }
}

async function reportedState(): Promise<ConnectState> {
  const playback = ownState();
  const light = lightShow();
  return {
    ...playback,
    ...reportedQueue(playback.queue, playback.queue_index),
    // Music that fades out has paused already.
    playing: playback.playing && (await own.playerState()).playing,
    ...(light && { light }),
  };
}

async function takeReply(
  { devices, active_device_id, commands }: Reply<HeartbeatReply>,
  askedAt: number,
): Promise<void> {
  connect.available = true;
  connect.devices = readDevices(devices);
  connect.activeId = active_device_id ?? null;
  const orders = Array.isArray(commands) ? commands : [];
  for (const command of orders) {
    try {
      await carryOut(command);
    } catch (failure) {
      console.warn('[Connect] Befehl fehlgeschlagen', command, failure);
    }
  }
  decide(askedAt);
  // Whoever gave the command waits to see what came of it.
  if (orders.length > 0) poll?.now();
}

async function heartbeat(): Promise<void> {
  if (!authToken()) return;
  const isTheirs = sameUser();
  const { deviceId: device_id, name, platform } = connect;
  const askedAt = Date.now();
  const reply = await requestQuietly<HeartbeatReply>('/api/connect/heartbeat', {
    json: { device_id, name, platform, state: await reportedState() },
    timeLimit: LONGEST_REQUEST,
  });
  if (!isTheirs()) return;
  if (reply.ok) await takeReply(reply, askedAt);
  else if (lacksRoute(reply)) connect.available = false;
  tellConnectChange();
}

function pace(): number {
  if (!connect.available) return WAITING_PACE;
  return connect.controlling || connect.menuOpen ? CLOSE_PACE : PACE;
}

/** With other devices about, a hidden window too must do in time what they ask for. */
const hiddenPace = () => (connect.available && connect.devices.length < 2 ? HIDDEN_PACE : pace());

export const askDevices = () => poll?.now();

/** After a command, when its device has had the time to act. */
export const askDevicesSoon = () => void setTimeout(askDevices, ANSWER_DELAY);

export function startHeartbeat(onReport: typeof decide): void {
  decide = onReport;
  setTimeout(() => {
    poll = startPoll(heartbeat, { every: pace, hidden: hiddenPace });
  }, START_DELAY);
  onSignInChange((user) => {
    if (user) askDevices();
  });
  onPlayingChange(() => {
    clearTimeout(change);
    // The song's own start comes first.
    if (!connect.controlling && connect.devices.length > 1) change = setTimeout(askDevices, CHANGE_DELAY);
  });
}
