/** What is done with a recording: handing out its link, taking that back, keeping it for good, deleting it. */
import { page } from '../../core/page';
import { route } from '../../core/request';
import { t } from '../../core/text';
import { copy } from '../../ui/controls/clipboard';
import { askOnAir } from './on-air-request';
import type { RecordingEntry } from './recording-cards';

interface Change {
  share?: boolean;
  keep?: boolean;
  delete?: boolean;
}

export const askRecording = (id: number, json?: Change) =>
  askOnAir<{ vod: RecordingEntry }>(route`/api/onair/vod/${id}`, json && { json });

const listeners: ((id: number, isGone: boolean) => void)[] = [];

/** Calls back when the user has changed or deleted a recording. */
export function onRecordingChange(listener: (id: number, isGone: boolean) => void): void {
  listeners.push(listener);
}

/** The server's answer, or undefined when it refused, which the user has been told. */
async function change(id: number, wanted?: Change): Promise<Partial<RecordingEntry> | undefined> {
  const { ok, error, unanswered, vod = {} } = await askRecording(id, wanted);
  if (!ok) page.showToast(error ?? t('Fehler'));
  // Without an answer it may have been done all the same.
  if (wanted && (ok || unanswered)) {
    for (const listener of listeners) listener(id, ok && wanted.delete === true);
  }
  return ok ? vod : undefined;
}

const isPhone = /android|iphone|ipad/i.test(navigator.userAgent);

async function handOver(address: string, title = ''): Promise<void> {
  if (isPhone && 'share' in navigator) {
    // The user may think better of it.
    await navigator.share({ title, url: address }).catch(() => {});
    return;
  }
  if (await copy(address)) {
    page.showToast(t('Link kopiert – jeder kann das Set damit ohne Anmeldung ansehen'));
  } else await page.showPromptText(t('Link kopieren:'), address);
}

const SHARE_QUESTION =
  'Öffentlichen Link erstellen? Jeder mit dem Link kann das Set ansehen – auch ohne Kavoron-Konto. Du kannst den Link jederzeit wieder zurückziehen.';
const DELETE_QUESTION =
  'Aufzeichnung endgültig löschen? Auch ein geteilter Link funktioniert dann nicht mehr.';

async function share(id: number): Promise<void> {
  let recording = await change(id);
  if (!recording) return;
  if (!recording.shared) {
    if (!(await page.showConfirm(t(SHARE_QUESTION), t('Teilen')))) return;
    recording = await change(id, { share: true });
  }
  if (recording?.share_url) await handOver(recording.share_url, recording.title);
}

async function unshare(id: number): Promise<void> {
  if (await change(id, { share: false })) {
    page.showToast(t('Link zurückgezogen – er funktioniert nicht mehr'));
  }
}

async function keep(id: number): Promise<void> {
  const former = await change(id);
  const recording = former && (await change(id, { keep: !former.keep }));
  if (!recording) return;
  page.showToast(t(recording.keep ? 'Wird dauerhaft behalten' : 'Wird nach Ablauf der Frist gelöscht'));
}

async function remove(id: number): Promise<void> {
  if (!(await page.showConfirm(t(DELETE_QUESTION), t('Löschen')))) return;
  if (await change(id, { delete: true })) page.showToast(t('Aufzeichnung gelöscht'));
}

/** For `handleActions`, by the names that a recording's row gives its buttons; the index is the recording's id. */
export const recordingActions = {
  vshare: ({ index }: { index: number }) => void share(index),
  vunshare: ({ index }: { index: number }) => void unshare(index),
  vkeep: ({ index }: { index: number }) => void keep(index),
  vdel: ({ index }: { index: number }) => void remove(index),
};
