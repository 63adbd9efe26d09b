/** Goes live from the studio, and ends that again. */
import { messageOf } from '../../../../shared/message-of';
import { page, state } from '../../../core/page';
import { authToken } from '../../../core/session';
import { isolated, t, tf } from '../../../core/text';
import { autoTune } from '../../live-stream/automatic-quality';
import { netTest } from '../../live-stream/connection-test';
import { type EncoderChoice, pickMime, proPick } from '../../live-stream/encoder-choice';
import { formatRate, fpsSel, need, sizeOf, vbr } from '../../live-stream/stream-quality';
import type { Uploader } from '../../live-stream/uploader';
import { askOnAir } from '../../on-air/on-air-request';
import { setBroadcasting } from '../../on-air/own-broadcast';
import { renderBar } from '../frame/status-bar';
import { addManagerActions } from '../manager-events';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';
import { compStart } from '../picture/broadcast-picture';
import { shownTrack } from '../shown-track';
import { setupMix } from '../sources/broadcast-mixer';
import { startPro, startRecorder } from './broadcast-sender';
import { type OpenBroadcast, stopOnServer } from './broadcast-stop';
import { desk } from './quality-desk';
import { endLive, INTERRUPTED, runBroadcast } from './running-broadcast';

const canRecord = () => 'MediaRecorder' in window && 'captureStream' in HTMLCanvasElement.prototype;

/** Asks whether a lower quality shall do, when the line doesn't carry the one that was chosen. */
async function checkLine(): Promise<void> {
  const connection = await netTest(desk, false, 1.5);
  const needed = need(cfg.quality, cfg);
  if (!connection || connection.mbit >= needed) return;
  const { mbit, best } = connection;
  const suggestion = best ?? '480';
  if (suggestion === cfg.quality) return;
  const question = [
    `${t('Deine Verbindung zum Kavoron-Server schafft gerade nur')} ${formatRate(mbit)} Mbit/s –`,
    `${cfg.quality}p ${t('braucht etwa')} ${formatRate(needed)} Mbit/s.`,
    tf('Mit {0}p live gehen?', suggestion),
  ];
  if (!(await page.showConfirm(isolated(question.join(' ')), 'On Air'))) return;
  cfg.quality = suggestion;
  desk.applyQuality();
}

/** How the picture worker can encode the picture; null leaves it to the browser's recorder. */
async function chooseEncoder(): Promise<EncoderChoice | null> {
  if (!compStart() || cfg.enc === 'rec') return null;
  const { w, h } = sizeOf(cfg.quality);
  return proPick({ w, h, fps: fpsSel(cfg), vbr: vbr(cfg.quality, cfg) });
}

/** Has the server begin a broadcast; undefined when it refuses, which the user is shown. */
async function openBroadcast(token: string, codec: string): Promise<OpenBroadcast | undefined> {
  const { name: track, playing } = shownTrack();
  const meta = { track, playing, screen: manager.screen !== null, cam: manager.cam !== null };
  const { title, quality } = cfg;
  // The server may have begun it when somebody quits before the answer is here.
  setBroadcasting(true);
  const reply = await askOnAir<{ sid: string | number }>('/api/onair/start', {
    json: { title, quality, codec, meta },
  });
  if (reply.ok && reply.sid !== undefined) return { sid: reply.sid, token };
  // It may have begun all the same, without anybody to end it.
  if (reply.unanswered) await stopOnServer(token);
  setBroadcasting(false);
  manager.err = t(reply.error ?? 'Live gehen fehlgeschlagen');
  return undefined;
}

function sendWith(choice: EncoderChoice | null, uploader: Uploader): () => void {
  const mix = setupMix();
  if (choice) return startPro(choice, mix, uploader);
  return startRecorder(mix, uploader, () => void endLive(t(INTERRUPTED)));
}

async function begin(token: string): Promise<void> {
  if (!setupMix().music && cfg.musicOn) {
    page.showToast(
      t(
        'Hinweis: Die Kavoron-Musik kann gerade nicht mitgesendet werden – starte einmal einen Song und versuch es nochmal.',
      ),
    );
  }
  await (cfg.auto === false ? checkLine() : autoTune(desk, false));
  const choice = await chooseEncoder();
  // The server learns the codec at the start, so the recorder gets a broadcast of its own when the encoder fails.
  for (const encoder of choice ? [choice, null] : [null]) {
    if (authToken() !== token) return;
    const broadcast = await openBroadcast(token, encoder?.codec ?? pickMime());
    if (!broadcast) return;
    try {
      await runBroadcast(broadcast, encoder?.label, (uploader) => sendWith(encoder, uploader));
      page.showToast(t('Du bist live!'));
      return;
    } catch (failure) {
      await stopOnServer(token, broadcast.sid);
      setBroadcasting(false);
      if (encoder) console.warn('On Air: Pro-Encoder nicht verfügbar', failure);
      else manager.err = t('Aufnahme konnte nicht gestartet werden: ') + messageOf(failure);
    }
  }
}

async function goLive(): Promise<void> {
  if (manager.sid !== null || manager.starting) return;
  if (!state.currentAuthUser) return page.showToast(t('Bitte zuerst anmelden'));
  manager.err = canRecord()
    ? ''
    : t('Dieser Browser kann nicht live senden – bitte Chrome, Edge oder die Windows-App benutzen.');
  manager.starting = manager.err === '';
  renderBar();
  if (!manager.starting) return;
  const token = authToken();
  try {
    await begin(token);
  } catch (failure) {
    console.warn('[Kavoron]', failure);
    manager.err = t('Live gehen fehlgeschlagen');
  }
  manager.starting = false;
  // Whoever has signed in since doesn't care what went wrong.
  if (authToken() !== token) manager.err = '';
  renderBar();
}

async function askToEnd(): Promise<void> {
  const { sid } = manager;
  if (!(await page.showConfirm(t('Übertragung wirklich beenden?'), 'On Air'))) return;
  // Meanwhile it may have ended by itself.
  if (sid === null || manager.sid !== sid) return;
  await endLive();
  page.showToast(t('Übertragung beendet – die Aufzeichnung findest du rechts unter „Aufzeichnungen“'));
}

export function startGoingLive(): void {
  addManagerActions({ go: () => void goLive(), stop: () => void askToEnd() });
}
