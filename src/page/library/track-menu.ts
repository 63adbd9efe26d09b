/** The menu of a track, to which other modules add entries; an entry's `data-click` names its action. */
import './expected';
import type { TrackName } from '../../shared/records';
import { resolveActions } from '../core/actions';
import { byId } from '../core/elements';
import { editIcon, nextIcon, playlistIcon, queueIcon, radioIcon, searchIcon, trashIcon } from '../core/icons';
import { html, type Markup, render } from '../core/markup';
import { type OpenMenu, openMenu } from '../core/menu';
import { API, page, provide, state } from '../core/page';
import { haptic } from '../frame/haptic';
import { playList } from '../player/queue';
import { deleteTrack, renameTrack } from './files';

declare module '../core/page' {
  interface PageState {
    /** The track that the menu is open for. */
    contextMenuTrackName: TrackName | null;
  }
  interface PageOperations {
    showTrackContextMenu(event: MouseEvent, name: TrackName): void;
    contextMenuAction(action: string): Promise<void>;
  }
}
provide(state, { contextMenuTrackName: null });

const hasFile = (name: TrackName) => state.libraryMetaMap.has(name);

interface Entry {
  text: string;
  icon: Markup;
  run: (name: TrackName) => unknown;
  isOffered?: (name: TrackName) => boolean;
}

/** By their actions' names. */
const entries: Readonly<Record<string, Entry>> = {
  'play-next': {
    text: 'Als Nächstes abspielen',
    icon: nextIcon,
    run: (name) => enqueue(name, state.currentIndex + 1),
  },
  'add-to-queue': {
    text: 'Zur Warteschlange hinzufügen',
    icon: queueIcon,
    run: (name) => enqueue(name, state.currentQueue.length),
  },
  'start-auto-radio': {
    text: 'Automatisches Radio starten',
    icon: radioIcon,
    run: (name) => page.startAutoRadio?.(name),
    isOffered: () => page.startAutoRadio !== undefined,
  },
  'identify-song': {
    text: 'Song erkennen',
    icon: searchIcon,
    run: (name) => page.identifyLibrarySong?.(name),
    isOffered: (name) => page.identifyLibrarySong !== undefined && hasFile(name),
  },
  'add-to-playlist': {
    text: 'Zu Playlist hinzufügen',
    icon: playlistIcon,
    run: (name) => page.addToPlaylistPrompt?.(name),
    isOffered: () => page.addToPlaylistPrompt !== undefined,
  },
  rename: { text: 'Umbenennen …', icon: editIcon, run: renameTrack, isOffered: hasFile },
  delete: { text: 'Aus Bibliothek löschen', icon: trashIcon, run: deleteTrack, isOffered: hasFile },
};

/** Puts the track into the queue; without a queue it plays at once. */
async function enqueue(name: TrackName, place: number): Promise<void> {
  if (state.currentQueue.length === 0) {
    await playList([name], 0);
    return;
  }
  await API.updateQueue(state.currentQueue.toSpliced(place, 0, name), state.currentIndex);
  page.renderQueuePanel?.();
  haptic();
}

let open: OpenMenu | undefined;

export function hideTrackContextMenu(): void {
  open?.close();
  state.contextMenuTrackName = null;
}

provide(page, {
  showTrackContextMenu(event, name) {
    haptic();
    const menu = byId('trackContextMenu');
    for (const button of menu.querySelectorAll('button')) {
      const entry = entries[button.dataset['click'] ?? ''];
      if (entry?.isOffered) button.hidden = !entry.isOffered(name);
    }
    open = openMenu(menu, event.clientX, event.clientY, () => {
      state.contextMenuTrackName = null;
    });
    state.contextMenuTrackName = name;
  },
  async contextMenuAction(action) {
    const name = state.contextMenuTrackName;
    hideTrackContextMenu();
    if (name) await entries[action]?.run(name);
  },
});

export function startTrackMenu(): void {
  const menu = byId('trackContextMenu');
  render(
    menu,
    html`${Object.entries(entries).map(
      ([action, { text, icon }]) =>
        html`<button type="button" class="track-context-item ${action === 'delete' && 'danger'}" data-click="${action}">${icon}<span>${text}</span></button>`,
    )}`,
  );
  resolveActions(menu, (action) => () => void page.contextMenuAction(action));
}
