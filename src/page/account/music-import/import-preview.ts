/** From a source to the music: the server recognises its songs, the user looks at them and takes them over. */
import { assign } from '../../../shared/assign';
import { wait } from '../../../shared/wait';
import { page, state } from '../../core/page';
import { type Reply, route } from '../../core/request';
import { perUser } from '../../core/session';
import { t, tf } from '../../core/text';
import { openView } from '../../frame/views/views';
import { playSongs } from '../../music/instant/instant-play';
import { setLibraryMode } from '../../music/library/library-modes';
import { refreshFavoritesCache } from '../../music/library/likes';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { html, type Markup, render } from '../../ui/markup/markup';
import {
  ask,
  askForPreview,
  type ImportPreview,
  type ImportResult,
  type ImportSource,
  type ListFile,
} from './import-requests';
import { choiceView, previewView, progressView, resultView, type Target, waitingRows } from './import-views';

const POLL_PAUSE = 1200;
const FAILED = 'Das hat nicht geklappt';

interface ImportState {
  target: Target;
  /** Songs are being recognised or taken over; whatever else is asked for meanwhile is dropped. */
  busy: boolean;
  pv: Partial<ImportPreview> | null;
  /** The last file, of which the user may take another playlist. */
  file: ListFile | null;
  result: Partial<ImportResult> | null;
}
const importState = perUser(
  (): ImportState => ({ target: 'playlist', busy: false, pv: null, file: null, result: null }),
);

export const isBusy = () => importState().busy;

function bringIntoView(element: Element): void {
  // The user may have gone elsewhere by now.
  if (element.checkVisibility({ visibilityProperty: true })) {
    element.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }
}

/** The card's one line for what went wrong. */
export function say(text: string): void {
  const line = byId('imMsg');
  line.textContent = text;
  if (text) bringIntoView(line);
}

function show(markup: Markup): void {
  const area = byId('imPreview');
  render(area, markup);
  bringIntoView(area);
}
const clear = () => render(byId('imPreview'), html``);

/** Does one thing at a time. Undefined while another one is under way, and when the user has gone meanwhile. */
async function work<Answer>(
  button: HTMLElement | undefined,
  task: (isWanted: () => boolean) => Promise<Answer>,
): Promise<Answer | undefined> {
  const mine = importState();
  if (mine.busy) return undefined;
  const setBusy = (busy: boolean) => {
    mine.busy = busy;
    byId('importCard').ariaBusy = String(busy);
    button?.classList.toggle('busy', busy);
  };
  setBusy(true);
  say('');
  const isWanted = () => mine === importState();
  const answer = await task(isWanted);
  if (!isWanted()) return undefined;
  setBusy(false);
  return answer;
}

function showProgress({ done = 0, total = 0 }: Partial<ImportPreview>): void {
  if (!document.getElementById('imBar')) show(progressView);
  const percent = total > 0 ? Math.round((done / total) * 100) : 0;
  byId('imCount').textContent = tf(
    '{0} / {1} – bei vielen Songs dauert das ein bis zwei Minuten',
    done,
    total,
  );
  const bar = byId('imBar');
  bar.style.setProperty('--at', String(percent / 100));
  bar.ariaValueNow = String(percent);
}

async function recognise(source: ImportSource, isWanted: () => boolean): Promise<Reply<ImportPreview>> {
  let reply = await askForPreview(source);
  while (reply.ok && reply.pending && isWanted()) {
    showProgress(reply);
    await wait(POLL_PAUSE);
    if (isWanted()) reply = await ask(route`/api/import/progress?id=${reply.pending}`);
  }
  return reply;
}

/** Shows what the source holds; the button that asked waits meanwhile. */
export async function preview(source: ImportSource, button?: HTMLElement): Promise<void> {
  const reply = await work(button, (isWanted) => {
    importState().pv = null;
    show(waitingRows);
    return recognise(source, isWanted);
  });
  if (!reply) return;
  if (!reply.ok) {
    clear();
    say(t(reply.error || FAILED));
  } else if (reply.choose) show(choiceView(reply.choose));
  else {
    const mine = importState();
    mine.pv = reply;
    show(previewView(reply, mine.target));
  }
}

export function previewFile(file: ListFile): void {
  const mine = importState();
  // Another source may have come while this one was being read; what it offers is chosen from its own file.
  if (mine.busy) return;
  mine.file = file;
  void preview({ source: 'file', ...file });
}

/** Takes one of the last file's playlists. */
export function pickPlaylist(pick: number, button: HTMLElement): void {
  const { file } = importState();
  if (file) void preview({ source: 'file', ...file, pick }, button);
}

export function setTarget(target: Target): void {
  importState().target = target;
  const chips = document.querySelectorAll<HTMLElement>('#imTargets > .chip');
  for (const chip of chips) setPressed(chip, chip.dataset['click'] === `target ${target}`);
  document.getElementById('imName')?.toggleAttribute('hidden', target === 'likes');
}

export function cancelPreview(): void {
  const mine = importState();
  // What is under way goes on at the server, whatever shows here.
  if (mine.busy) return;
  mine.pv = null;
  clear();
}

/** Says whether the songs are taken over now. */
export async function start(button: HTMLElement): Promise<boolean> {
  const mine = importState();
  const { pv, target } = mine;
  if (!pv) return false;
  const name = byId('imName', HTMLInputElement).value.trim() || pv.name;
  const result = await work(button, () =>
    ask<ImportResult>('/api/import/start', { json: { code: pv.code, name, target } }),
  );
  if (!result) return false;
  if (!result.ok) {
    say(t(result.error || FAILED));
    // The server may have done it all the same.
    if (result.unanswered) void showInLists({ likes: target === 'likes' });
    return false;
  }
  assign(mine, { pv: null, target: 'playlist', result });
  show(resultView(result));
  page.showToast(t(result.likes ? 'In deine Lieblingssongs übernommen' : 'Playlist übernommen'));
  void showInLists(result);
  return true;
}

async function showInLists({ likes }: Partial<ImportResult>): Promise<void> {
  if (likes) await refreshFavoritesCache();
  await page.refreshPlaylists();
}

export function playResult(): void {
  const names = importState().result?.names ?? [];
  void playSongs(names.map((name) => ({ name })));
}

/** Leads to the playlist or the likes that hold the songs now. */
export function showResult(): void {
  const { result } = importState();
  if (!result) return;
  if (state.settingsOpen) page.toggleSettingsPanel();
  openView(result.likes ? 'library' : 'playlists');
  if (result.likes) setLibraryMode('likes');
  else void page.openPlaylist(result.name ?? '');
}
