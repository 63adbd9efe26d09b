/** Keeps up with what the user's Echos play, and steers one that begins while nothing plays here. */
import { page } from '../../../core/page';
import { type Poll, startPoll } from '../../../core/poll';
import { lacksRoute, requestQuietly } from '../../../core/request';
import { authToken, onSignInChange } from '../../../core/session';
import { tf } from '../../../core/text';
import { connect, tellConnectChange } from '../connect-state';
import { isFree } from '../own-player';
import { applyRemote } from '../remote-state';
import { attach, detach } from '../steering';
import { type AlexaStatus, deviceOf, echos, listedEchos } from './echo-state';

/** Milliseconds: a server that hangs must not end the poll. */
const LONGEST_REQUEST = 10_000;
const START_DELAY = 2500;
const PACE = 8000;
const STEERING_PACE = 2000;
const MENU_PACE = 3000;
const HIDDEN_PACE = 20_000;
/** While the server doesn't know Alexa. */
const WAITING_PACE = 60_000;

let poll: Poll | undefined;
let isAvailable = true;

function updateSteered(echo: string, askedAt: number): void {
  const entry = listedEchos().find(({ id }) => id === echo);
  if (entry) {
    connect.controlling = deviceOf(entry);
    applyRemote(connect.controlling.state, askedAt);
  } else if (echos().status?.ok) {
    page.showToast(tf('{0} gibt es nicht mehr', connect.controlling?.name ?? ''));
    detach(true);
  }
}

async function look(): Promise<void> {
  if (!authToken()) return;
  const mine = echos();
  const askedAt = Date.now();
  const reply = await requestQuietly<AlexaStatus>('/api/alexa/status', { timeLimit: LONGEST_REQUEST });
  if (mine !== echos()) return;
  if (!reply.unanswered) isAvailable = !lacksRoute(reply);
  mine.status = reply.ok ? reply : null;
  const { controlling } = connect;
  if (controlling?.echo) updateSteered(controlling.echo, askedAt);
  else if (!controlling && isFree()) {
    const begun = listedEchos().find(
      ({ playing, track, updated_at: at }) => playing && track && at > mine.leftAt,
    );
    if (begun) attach(deviceOf(begun));
  }
  tellConnectChange();
}

function pace(): number {
  if (!isAvailable) return WAITING_PACE;
  if (connect.controlling?.echo) return STEERING_PACE;
  return connect.menuOpen ? MENU_PACE : PACE;
}

export const askEchos = () => poll?.now();

export function startEchos(): void {
  setTimeout(() => {
    poll = startPoll(look, {
      every: pace,
      hidden: () => (isAvailable && !connect.controlling?.echo ? HIDDEN_PACE : pace()),
    });
  }, START_DELAY);
  onSignInChange((user) => user && askEchos());
}
