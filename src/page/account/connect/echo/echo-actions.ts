/** What an Echo is asked for: the commands of Connect in the words that the server's Alexa module knows. */
import { clamp } from '../../../../shared/clamp';
import { page } from '../../../core/page';
import { requestQuietly } from '../../../core/request';
import { t, tf } from '../../../core/text';
import type { ConnectDevice } from '../../../facades/account';
import { commandOutcome, inOrder, type Outcome } from '../command-order';
import { connect } from '../connect-state';
import { excerpt } from '../queue-excerpt';
import { numberOf } from '../read-devices';
import { askEchos } from './echo-poll';
import { deviceId } from './echo-state';

interface RemoteReply {
  /** Tracks that aren't on the server. */
  skipped: number;
}
type Data = Readonly<Record<string, unknown>>;

/** An Echo needs some seconds for each action. */
const LOOKS_AFTER = [3500, 7000];
/** After the last change of the volume. */
const VOLUME_DELAY = 350;
/** The server waits for Amazon, and that for the speaker. */
const LONGEST_REQUEST = 30_000;
export const NO_ANSWER = 'Verbindungsfehler – Server erreichbar?';

const skippedText = (count: number) =>
  tf('{0} Titel liegen nicht auf dem Server und werden übersprungen', count);

async function alexaRemote(echo: string, action: string, data: Data = {}): Promise<Outcome> {
  const request = { json: { echo, action, ...data }, timeLimit: LONGEST_REQUEST };
  const reply = await inOrder(deviceId(echo), () =>
    requestQuietly<RemoteReply>('/api/alexa/remote', request, t(NO_ANSWER)),
  );
  const { ok, error, skipped = 0 } = reply;
  if (!ok) {
    page.showToast(error ?? t('Der Echo hat nicht reagiert'));
    return commandOutcome(reply);
  }
  if (skipped > 0) page.showToast(skippedText(skipped));
  for (const delay of LOOKS_AFTER) setTimeout(askEchos, delay);
  return 'taken';
}

let volumeTimer: ReturnType<typeof setTimeout> | undefined;

/** In steps of 10, from 0 to 100; only the last one of a drag is sent. */
export function sendEchoVolume(echo: string, step: number, delay = VOLUME_DELAY): void {
  clearTimeout(volumeTimer);
  volumeTimer = setTimeout(() => void alexaRemote(echo, 'volume', { value: step * 10 }), delay);
}

const play = ({ queue, queue_index, position_ms, shuffle }: Data) => ({
  action: 'play',
  data: {
    queue,
    index: numberOf(queue_index),
    position_ms: numberOf(position_ms),
    shuffle: Boolean(shuffle),
  },
});

/** What becomes of each command; the others have the same name and no data. */
const ACTIONS: Readonly<Record<string, (data: Data) => { action: string; data?: Data }>> = {
  play: () => ({ action: 'resume' }),
  seek: ({ position_ms }) => ({ action: 'seek', data: { position_ms: numberOf(position_ms) } }),
  load: play,
  jump({ index }) {
    const { queue = [], shuffle = false } = connect.remote ?? {};
    return play({ ...excerpt(queue, numberOf(index)), shuffle });
  },
  queue: ({ queue, queue_index, shuffle }) => ({
    action: 'queue',
    data: { queue, index: queue_index, shuffle },
  }),
  repeat: ({ value }) => ({ action: 'repeat', data: { value: value || 'off' } }),
};

export async function echoSend({ echo = '' }: ConnectDevice, type: string, data: Data): Promise<Outcome> {
  if (type === 'volume') {
    const share = clamp(Number(data['value']) || 0);
    sendEchoVolume(echo, Math.round(share * 10));
    return 'taken';
  }
  const { action, data: sent } = ACTIONS[type]?.(data) ?? { action: type };
  return alexaRemote(echo, action, sent);
}

interface HandoverReply extends RemoteReply {
  /** The Echo begins by itself. */
  triggered: boolean;
  hint: string;
}

/** Hands the queue to Alexa, on a server that steers no speakers; answers what the user is told. */
export async function alexaHandover(json: Data): Promise<{ ok: boolean; message: string }> {
  const request = { json, timeLimit: LONGEST_REQUEST };
  const reply = await requestQuietly<HandoverReply>('/api/alexa/handover', request, t(NO_ANSWER));
  if (!reply.ok) return { ok: false, message: reply.error ?? t('Übergabe an Alexa fehlgeschlagen') };
  const { triggered, hint, skipped = 0 } = reply;
  const next = triggered ? t('Dein Echo startet gleich …') : hint || t('Sag jetzt: „Alexa, öffne Kavoron“');
  page.showToast(t(triggered ? 'An Alexa übergeben – dein Echo startet' : 'An Alexa übergeben'));
  setTimeout(askEchos, 4000);
  return { ok: true, message: skipped > 0 ? `${next} (${skippedText(skipped)})` : next };
}
