/** The panel from which everybody in a jam adds songs of the own library. */
import type { TrackName } from '../../../shared/records';
import { splitArtistTitle, stripExt } from '../../../shared/track-name';
import { API, page } from '../../core/page';
import { requestBytes, route } from '../../core/request';
import { isolated, t, tf } from '../../core/text';
import { ensureLibraryMeta } from '../../music/library/library-copy';
import { userSongs } from '../../music/library/user-songs';
import { cover, throttledLoadCovers } from '../../ui/lists/covers';
import { createGrowingList, type GrowingList } from '../../ui/lists/growing-list';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, libraryIcon, plusIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { showPanel } from '../../ui/overlays/panels';
import { jamPollOnce, untilJamIsLeft } from './jam-session';
import { jamState } from './jam-state';
import { jamShowStatus, jamShowWhile } from './jam-status';

const FAILURE = 'Hochladen fehlgeschlagen';

let names: readonly TrackName[] = [];
let list: GrowingList | undefined;

function rowOf(index: number) {
  const name = names[index] ?? '';
  const { artist, title } = splitArtistTitle(name);
  return html`<div class="row" role="button" tabindex="-1" data-click="add ${index}">${cover(name)}
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${artist}</span></span>${plusIcon}</div>`;
}

export async function openJamUploadPicker(): Promise<void> {
  showPanel(byId('jamUploadPanel'), true, closeJamUploadPicker);
  await ensureLibraryMeta();
  names = [...userSongs().values()];
  byId('jamUploadEmpty').hidden = names.length > 0;
  list?.show(names.length);
}

function closeJamUploadPicker(): void {
  showPanel(byId('jamUploadPanel'), false);
}

/** The jam gets a copy of its own, so that all can hear it. */
async function uploadToJamQueue(name: TrackName): Promise<void> {
  const { code } = jamState;
  const signal = untilJamIsLeft();
  const title = stripExt(name);
  closeJamUploadPicker();
  const upload = async () => {
    const bytes = await requestBytes(route`/api/library/file/${name}`, { signal });
    const reply = await API.jamQueueUpload(code, name, bytes, signal);
    // Until the queue has the song, it is still on its way.
    if (!signal.aborted) await jamPollOnce();
    return reply;
  };
  try {
    const added = jamShowWhile(tf('Lade "{0}" hoch...', title), upload());
    page.renderJamUi?.();
    const { ok, error } = await added;
    if (!signal.aborted) jamShowStatus(ok ? isolated(`${t('Hinzugefügt:')} ${title}`) : error || t(FAILURE));
  } catch {
    if (!signal.aborted) jamShowStatus(t(FAILURE));
  }
}

export function startAddingSongs(): void {
  const panel = byId('jamUploadPanel');
  panel.setAttribute('aria-labelledby', 'jamUploadTitle');
  render(
    panel,
    html`<div class="panel-head"><h3 id="jamUploadTitle">Titel zur Jam hinzufügen</h3><button type="button" class="icon-btn small push" data-click="close" title="Schließen">${closeIcon}</button></div>
      <div class="panel-body"><div class="empty" id="jamUploadEmpty" hidden>${libraryIcon}<p>Keine Titel in der Bibliothek</p></div><div id="jamUploadList"></div></div>`,
  );
  list = createGrowingList(byId('jamUploadList'), rowOf, throttledLoadCovers);
  handleActions(panel, {
    close: closeJamUploadPicker,
    add({ index }) {
      const name = names[index];
      if (name !== undefined) void uploadToJamQueue(name);
    },
  });
}
