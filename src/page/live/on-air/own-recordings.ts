/** The user's own recordings, with what can be done with them. */
import { state } from '../../core/page';
import { route } from '../../core/request';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { withList } from '../../server/replies';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { askOnAir } from './on-air-request';
import { onRecordingChange, recordingActions } from './recording-actions';
import { RECORDING, type RecordingEntry, recordingRow } from './recording-cards';

interface OwnRecordings {
  vods: RecordingEntry[];
  /** How long one stays that isn't kept. */
  days: number;
  kept: number;
  keep_max: number;
}

const EMPTY =
  'Nach deiner ersten Sendung findest du die Aufzeichnung hier – zum Nachschauen, Teilen und Behalten.';
const NOTE =
  'Jede Sendung bleibt {0} Tage zum Nachschauen online. 📌 = dauerhaft behalten ({1}/{2}), 🔗 = öffentlicher Link – ansehen ohne Anmeldung.';

/**
 * Fields of the reply may be missing, hence the defaults; without recordings the hint stands in
 * for both the list and the note.
 */
function listMarkup({ vods = [], days = 0, kept = 0, keep_max = 0 }: Partial<OwnRecordings>): Markup {
  if (vods.length === 0) return html`<p class="hint">${t(EMPTY)}</p>`;
  return html`${vods.map((recording) => recordingRow(recording, true))}
    <p class="hint">${tf(NOTE, days, kept, keep_max)}</p>`;
}

/** Fills the host now, and again whenever the returned function is called or the user changes a recording. */
export function showOwnRecordings(host: HTMLElement): () => void {
  // One series of turns per host: each load takes a turn, and a reply is dropped if a later load
  // has begun since.
  const takeTurn = createTurns();

  async function load(): Promise<void> {
    const isCurrent = takeTurn();
    // While nobody is signed in, the id in the path is 0.
    const path = route`/api/onair/vods/${state.currentAuthUser?.id ?? 0}`;
    const reply = await withList(askOnAir<OwnRecordings>(path), 'vods', RECORDING);
    if (!isCurrent()) return;
    // A failed reload replaces a list that was already showing with the note.
    redraw(host, reply.ok ? listMarkup(reply) : waitingNote(reply.error ?? t('Fehler')));
  }

  // Bound to the host before any rows exist, so the handlers serve the rows of each later redraw.
  handleActions(host, {
    ...recordingActions,
    recording: ({ index }) => window.KavoronOnAir?.vod?.(index),
    retry: () => void load(),
  });
  // A listener can't be taken off again, so a host that has left the page is passed over here
  // instead of loading for nobody.
  onRecordingChange(() => host.isConnected && void load());
  void load();
  return () => void load();
}
