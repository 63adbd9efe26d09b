/** Chooses songs of the own library for a shared list. */
import type { TrackName } from '../../../shared/records';
import { page } from '../../core/page';
import { requestQuietly } from '../../core/request';
import { t, tf } from '../../core/text';
import { songKey } from '../../music/library/song-likes';
import { searchedText, userSongs } from '../../music/library/user-songs';
import type { LibraryFileRecord } from '../../server/library-operations';
import { withList } from '../../server/replies';
import { cover, throttledLoadCovers } from '../../ui/lists/covers';
import { createGrowingList } from '../../ui/lists/growing-list';
import { waitingNote } from '../../ui/lists/waiting';
import { once } from '../../ui/markup/actions';
import { searchIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import type { ListData } from './list-data';
import { openListDialog } from './list-dialogs';
import { nameOfFile } from './song-names';

const MOST = 400;

const content =
  () => html`<div class="search">${searchIcon}<input type="search" data-input="search" placeholder="${t('In deiner Bibliothek suchen …')}" /></div>
  <div class="gp-choice"></div>
  <div class="modal-actions">
    <span class="hint" role="status"></span>
    <button type="button" class="btn secondary" data-click="close">${t('Abbrechen')}</button>
    <button type="button" class="btn" data-click="add">${t('Hinzufügen')}</button>
  </div>`;

export async function openAddSongs(list: ListData): Promise<void> {
  // Each song shows once, and may be in the list under another of its names.
  const present = new Set(list.tracks.filter(({ mine }) => mine).map(({ track }) => songKey(track)));
  const chosen = new Set<TrackName>();
  let library: readonly { name: TrackName; text: string }[] | undefined;
  let found: readonly TrackName[] = [];

  const { box, close } = openListDialog(t('Songs hinzufügen'), content(), {
    search: show,
    choose({ index, element }) {
      const name = found[index];
      if (name === undefined || present.has(songKey(name))) return;
      if (!chosen.delete(name)) chosen.add(name);
      element.ariaChecked = String(chosen.has(name));
      for (const box of element.querySelectorAll('input')) box.checked = chosen.has(name);
      counter.textContent = chosen.size > 0 ? tf('{0} ausgewählt', chosen.size) : '';
    },
    add: (call) =>
      void once(call, async () => {
        if (chosen.size > 0) {
          const reply = await list.change<{ added: number }>('add', { tracks: [...chosen] });
          if (reply.ok) page.showToast(tf('{0} Songs hinzugefügt', reply.added ?? 0));
        }
        close();
      }),
  });
  const field = box.querySelector('input') as HTMLInputElement;
  const choice = box.querySelector('.gp-choice') as HTMLElement;
  const counter = box.querySelector('[role="status"]') as HTMLElement;
  render(choice, waitingNote(undefined));

  const reply = await withList(requestQuietly<{ files: LibraryFileRecord[] }>('/api/library'), 'files', {
    name: 'string',
  });
  library = Array.from(userSongs(reply.files).values(), (name) => ({ name, text: searchedText(name) }));
  choice.replaceChildren();
  const rows = createGrowingList(
    choice,
    (index) => {
      const name = found[index] ?? '';
      const isPresent = present.has(songKey(name));
      return html`<div class="row" role="checkbox" tabindex="-1" data-click="choose ${index}" aria-checked="${String(isPresent || chosen.has(name))}" aria-disabled="${String(isPresent)}">
        <input type="checkbox" class="check" tabindex="-1" aria-hidden="true" ${(isPresent || chosen.has(name)) && html`checked`} />${cover(name)}<span class="row-text"><b class="row-title no-i18n">${nameOfFile(name)}</b></span></div>`;
    },
    throttledLoadCovers,
  );
  show();

  function show(): void {
    if (!library) return;
    const wanted = field.value.toLowerCase();
    found = library
      .filter(({ text }) => text.includes(wanted))
      .slice(0, MOST)
      .map(({ name }) => name);
    choice.dataset['empty'] = found.length === 0 ? t('Nichts gefunden') : '';
    rows.show(found.length);
    choice.scrollTop = 0;
  }
}
