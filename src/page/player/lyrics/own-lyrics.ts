/**
 * Own lyrics in the lyrics views: the way to write them where none were found, and a sign while the server works out
 * when each line is sung.
 */
import './own-lyrics.css';
import type { TrackName } from '../../../shared/records';
import { type PageOperations, page, provide, state, wrap } from '../../core/page';
import type { Reply } from '../../core/request';
import { authToken } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { IS_MINI_WINDOW } from '../../core/windows';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { editIcon } from '../../ui/markup/icons';
import { append, html, prepend } from '../../ui/markup/markup';
import { askOwnLyrics, openOwnLyrics } from './own-lyrics-editor';

declare module '../../core/page' {
  interface PageOperations {
    /** Has whatever shows the song's lyrics fetch them anew: the user changed them, or the server timed them. */
    reloadLyrics(name: TrackName): Promise<void>;
  }
}

const POLL_DELAY = 15_000;

/** The page's latest lyrics answer. It also says whether these lyrics are the user's own, and still being timed. */
let latest: Promise<Reply<{ own: boolean; syncing: boolean }> | null> = Promise.resolve(null);
let polling: ReturnType<typeof setTimeout> | undefined;
const turn = createTurns();

function offerToWrite(box: HTMLElement): void {
  // After a load has ended, this notice stands for lyrics that are missing or failed to come.
  const notice = box.querySelector('.lyrics-empty');
  if (!notice || !authToken() || box.querySelector('.own-lyrics-write')) return;
  append(
    box,
    html`<div class="own-lyrics-write">
      <button type="button" class="btn secondary" data-click="writeLyrics">${editIcon}Eigenen Songtext einfügen</button>
      ${box.id === 'fsLyricsInner' && html`<p class="hint">z. B. von Suno – der ZA-Roradu kann ihn im Takt mitlaufen lassen</p>`}
    </div>`,
  );
}

function showAlignment(box: HTMLElement, isAligning: boolean): void {
  box.querySelector('.own-lyrics-aligning')?.remove();
  if (!isAligning) return;
  prepend(box, html`<p class="own-lyrics-aligning"><i class="dot"></i>Der ZA-Roradu passt den Text an …</p>`);
}

async function decorate(name: TrackName | null): Promise<void> {
  const isCurrent = turn();
  clearTimeout(polling);
  const reply = await latest;
  if (!name || !isCurrent() || state.lyricsLoadedFor !== name) return;
  const isAligning = Boolean(reply?.own && reply.syncing);
  for (const id of ['fsLyricsInner', 'mpLyricsInner']) {
    const box = document.getElementById(id);
    if (!box) continue;
    offerToWrite(box);
    showAlignment(box, isAligning);
  }
  if (isAligning) polling = setTimeout(() => void checkAlignment(name), POLL_DELAY);
}

async function checkAlignment(name: TrackName): Promise<void> {
  if (state.lyricsLoadedFor !== name) return;
  const { ok, own } = await askOwnLyrics(name);
  if (state.lyricsLoadedFor !== name) return;
  if (!ok || !own || own.sync === 'queued' || own.sync === 'working') {
    await decorate(name);
    return;
  }
  await page.reloadLyrics(name);
  if (own.synced) page.showToast(t('Songtext läuft jetzt im Takt mit'));
}

provide(page, {
  async reloadLyrics(name) {
    state.lyricsLoadedFor = null;
    await page.loadLyricsForTrack(name);
  },
});

/** Without a name it is for the song whose lyrics are in sight. */
export const editLyrics = (name = state.lyricsLoadedFor) =>
  openOwnLyrics(name, (changed) => page.reloadLyrics(changed));

export function startOwnLyrics(): void {
  const askBeneath: PageOperations['request'] = wrap(page, 'request', (path, options) => {
    const reply = askBeneath<never>(path, options);
    if (path.startsWith('/api/lyrics?')) latest = reply.catch(() => null);
    return reply;
  });
  const loadBeneath = wrap(page, 'loadLyricsForTrack', async (name) => {
    turn();
    clearTimeout(polling);
    latest = Promise.resolve(null);
    await loadBeneath(name);
    void decorate(name);
  });

  handleActions(document.body, { writeLyrics: () => void editLyrics() });
  if (!IS_MINI_WINDOW) {
    prepend(
      byId('fsLyrSync'),
      html`<button type="button" class="btn quiet small" data-click="writeLyrics" title="Eigenen Songtext einfügen oder bearbeiten">${editIcon}Eigener Text</button>`,
    );
  }
  window.KavoronSongtext = { open: editLyrics };
}
