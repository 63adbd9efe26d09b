/** Takes playlists and likes over from other services: a card among the account's settings, and a dialog everywhere. */
import './music-import.css';
import { onSignInChange } from '../../core/session';
import { addCard, loadWhenShown } from '../../frame/settings/settings-pages';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { cardMarkup } from './import-card';
import { closeDialog, openDialog } from './import-dialog';
import {
  beforeInput,
  emptyInputs,
  onLinkInput,
  onListInput,
  onPaste,
  previewLink,
  previewList,
  readFile,
} from './import-inputs';
import { cancelPreview, pickPlaylist, playResult, setTarget, showResult, start } from './import-preview';
import {
  cancelWait,
  connect,
  disconnect,
  hearOfSignIn,
  importLiked,
  importPlaylist,
  refreshSpotify,
  stopWait,
} from './spotify';
import { startWindowDrop } from './window-drop';

function readChosen(): void {
  const chooser = byId('imFile', HTMLInputElement);
  const [file] = chooser.files ?? [];
  if (file) void readFile(file);
  // The same file can be chosen again.
  chooser.value = '';
}

/** Files light up the box for lists; over the box for links anything lights that up. */
function showDrag(card: HTMLElement, event: Event): void {
  if (!(event instanceof DragEvent) || !(event.target instanceof Element)) return;
  const hasFiles = event.dataTransfer?.types.includes('Files');
  const isOverLink = event.target.closest('.im-link') !== null;
  card.classList.toggle('over-files', hasFiles);
  card.classList.toggle('over-link', isOverLink);
  if (hasFiles || isOverLink) event.preventDefault();
}

function endDrag(card: HTMLElement): void {
  card.classList.remove('over-files', 'over-link');
}

function takeDroppedFile(event: Event): void {
  const file = event instanceof DragEvent && event.dataTransfer?.files[0];
  if (!file) return;
  event.preventDefault();
  void readFile(file);
}

async function startImport(button: HTMLElement): Promise<void> {
  if (await start(button)) emptyInputs();
}

export function startMusicImport(): void {
  const card = addCard(
    'account',
    html`<section class="card" id="importCard" data-dragover="drag" data-dragleave="drag-out" data-drop="drop" hidden></section>`,
    'twoFactorCard',
  );
  handleActions(card, {
    link({ event }) {
      event.preventDefault();
      previewLink();
    },
    'link-typed': ({ event }) => onLinkInput(event),
    list: previewList,
    'list-typed': ({ event }) => onListInput(event),
    'choose-file': () => byId('imFile').click(),
    file: readChosen,
    drag: ({ event }) => showDrag(card, event),
    'drag-out'({ event }) {
      if (!(event instanceof DragEvent && card.contains(event.relatedTarget as Node | null))) endDrag(card);
    },
    drop({ event }) {
      endDrag(card);
      takeDroppedFile(event);
    },
    pick: ({ index, element }) => pickPlaylist(index, element),
    target: ({ argument }) => setTarget(argument === 'likes' ? 'likes' : 'playlist'),
    start: ({ element }) => void startImport(element),
    cancel: cancelPreview,
    play() {
      playResult();
      closeDialog();
    },
    show() {
      closeDialog();
      showResult();
    },
    connect: ({ element }) => void connect(element),
    'stop-wait': cancelWait,
    disconnect: () => void disconnect(),
    liked: ({ element }) => importLiked(element),
    playlist: ({ index, element }) => importPlaylist(index, element),
  });
  card.addEventListener('beforeinput', beforeInput);
  card.addEventListener('paste', onPaste);
  // Nothing of what somebody typed, pasted or found is left to the next one.
  onSignInChange((user) => {
    card.hidden = !user;
    card.ariaBusy = null;
    render(card, cardMarkup);
    closeDialog();
    stopWait();
  });
  loadWhenShown('account', refreshSpotify);
  window.addEventListener('message', hearOfSignIn);
  startWindowDrop();
  window.KavoronImport = { open: openDialog, close: closeDialog };
}
