/** An open shared list over the whole window: its party, its songs with the votes, and its chat. */
import { page } from '../../core/page';
import { startPoll } from '../../core/poll';
import type { ReplyRecord } from '../../core/request';
import { t } from '../../core/text';
import { awaitMusic } from '../../player/playback/transport';
import { waitingNote } from '../../ui/lists/waiting';
import { type ActionCall, handleActions, isSecondClick, once } from '../../ui/markup/actions';
import { arrowLeftIcon, moreIcon, playIcon, plusIcon } from '../../ui/markup/icons';
import { create, html, icon, type Markup, render } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { openOverlay } from '../../ui/overlays/overlays';
import { openAddSongs } from './choose-songs';
import { openInvite } from './invite-friends';
import { createListChat } from './list-chat';
import { createListData } from './list-data';
import { openListMenu } from './list-menu';
import { playingIn, playList } from './list-playback';
import { complain } from './list-requests';
import { faceOf, faceRow } from './member-faces';
import { controlParty, endParty, joinParty, leaveParty, onPartyChange, partyIn } from './party';
import { drawParty, drawProgress } from './party-box';
import type { PartyState } from './shared-list-records';
import { currentRun, onSharedPlaying, sharedAudioEl } from './shared-player';
import { coverPill } from './shared-player-pill';
import { createTrackRows } from './shared-track-rows';

const PACE = 8000;
const MOST_FACES = 6;
const ADD_AFTER = 300;

const sendIcon = icon('<path d="M20.5 3.5 10 14M20.5 3.5 14 20.5 10 14 3.5 10z"/>');

/** One text, since a heading of its own would get the word that other places need behind a number. */
const [songsTitle, songsOrder] = t('Songs – die meisten 👍 stehen oben').split(/ (?=–)/);

const markup =
  (): Markup => html`<section class="gp-list main-only" aria-label="${t('Gemeinsame Playlists')}">
  <header>
    <button type="button" class="icon-btn" data-click="back" title="${t('Zurück')}">${arrowLeftIcon}</button>
    <h1 class="no-i18n cut"></h1>
    <div class="gp-members"></div>
    <button type="button" class="btn secondary" data-click="invite">${plusIcon}${t('Freunde einladen')}</button>
    <button type="button" class="icon-btn" data-click="menu" title="${t('Mehr')}">${moreIcon}</button>
  </header>
  <div class="gp-main">
    <div class="gp-party-place"></div>
    <div class="gp-songs-head">
      <h2>${songsTitle}</h2><span class="hint">${songsOrder}</span>
      <button type="button" class="btn secondary small" data-click="play-all" data-once>${playIcon}${t('Abspielen')}</button>
      <button type="button" class="btn small" data-click="add">${plusIcon}${t('Songs hinzufügen')}</button>
    </div>
    <div class="gp-waiting"></div>
    <div class="gp-tracks"></div>
  </div>
  <aside>
    <h2>${t('Chat')}</h2>
    <div class="gp-lines" tabindex="0"></div>
    <form data-submit="say">
      <input class="field no-i18n" maxlength="500" autocomplete="off" placeholder="${t('Nachricht …')}" aria-label="${t('Nachricht …')}" />
      <button type="submit" class="play-btn small" title="${t('Senden')}">${sendIcon}</button>
    </form>
  </aside>
</section>`;

interface OpenList {
  draw(): void;
  progress(): void;
  partyChanged(listId: number): void;
  close(): void;
}

let open: OpenList | undefined;

export const closeList = (): void => open?.close();

const closeListeners: (() => void)[] = [];

export function onListClose(listener: () => void): void {
  closeListeners.push(listener);
}

/** A fresh list asks for songs at once. */
export function openList(id: number, isFresh = false): void {
  open?.close();
  const element = create(markup());
  const part = <E extends HTMLElement>(selector: string) => element.querySelector(selector) as E;
  const [title, waiting, box] = [part('h1'), part('.gp-waiting'), part('.gp-party-place')];
  const ended = new AbortController();
  const closed = ended.signal;
  const list = createListData(id, { changed: draw, lost, closed });
  const rows = createTrackRows(part('.gp-tracks'), closed);
  const face = (name: string) => faceOf(name, 28, list.members);
  const trackOf = ({ index }: ActionCall) => list.tracks.find((track) => track.id === index);

  handleActions(element, {
    back: close,
    invite: (call) => void once(call, () => openInvite(list)),
    menu: () => openListMenu(list, close),
    add: () => void openAddSongs(list),
    'play-all': (call) => void once(call, playAll),
    play: (call) => play(call),
    up: ({ index }) => void list.vote(index, 1),
    down: ({ index }) => void list.vote(index, -1),
    remove(call) {
      if (!isSecondClick(call))
        void once(call, async () => void (await list.change('remove', { track_id: call.index })));
    },
    say({ event }) {
      event.preventDefault();
      void chat.send();
    },
    'party-start': (call) => void once(call, () => joinParty(id, 'start')),
    'party-join': (call) => void once(call, () => joinParty(id, 'join')),
    'party-toggle': (call) => void once(call, () => controlParty(partyIn(id)?.playing ? 'pause' : 'play')),
    'party-next': (call) => void once(call, () => controlParty('next')),
    'party-leave': (call) => void once(call, leaveParty),
    'party-end': (call) => void once(call, endParty),
  });

  /** The songs may still be on their way. */
  async function playAll(): Promise<void> {
    const isWanted = awaitMusic();
    await firstLoad;
    if (!closed.aborted && isWanted()) playList(id, list.tracks);
  }

  /** The song that plays has a button that says "Pause". */
  const steer = ({ track, playing }: PartyState, chosen: number) =>
    track?.id === chosen
      ? controlParty(playing ? 'pause' : 'play')
      : controlParty('select', { track_id: chosen });

  function play(call: ActionCall): void {
    const track = trackOf(call);
    // A double click on a song means that it plays.
    if (!track || isSecondClick(call)) return;
    const party = partyIn(id);
    if (party?.is_host) void once(call, () => steer(party, track.id));
    else if (party) page.showToast(t('Während der Party wählt der Gastgeber'));
    else if (playingIn(id) === track.id) currentRun()?.toggle();
    else playList(id, list.tracks, track);
  }

  function draw(): void {
    const { info, members, tracks } = list;
    drawParty(box, partyIn(id) ?? list.party, partyIn(id) !== undefined, members);
    box.hidden = !info;
    if (!info) return;
    redrawText(title, info.name);
    redraw(part('.gp-members'), faceRow(members, MOST_FACES, 32, members));
    redraw(
      waiting,
      html`${tracks.length === 0 && html`<div class="empty"><p>${t('Noch leer – füg Songs aus deiner Bibliothek hinzu.')}</p></div>`}`,
    );
    const run = currentRun();
    const current = run?.listId === id ? run.track()?.id : undefined;
    rows.show(tracks, { members, isOwner: info.is_owner, current, isPlaying: !sharedAudioEl.paused });
  }

  function lost(reply: ReplyRecord): void {
    close();
    complain(reply);
  }

  function close(): void {
    if (closed.aborted) return;
    ended.abort();
    if (open === mine) open = undefined;
    leaveOverlay();
    coverPill(false);
    for (const listener of closeListeners) listener();
  }

  const mine: OpenList = {
    draw,
    close,
    progress: () => drawProgress(box),
    partyChanged(listId) {
      if (listId !== id) return;
      void list.refresh();
      void chat.load();
    },
  };
  open = mine;
  render(waiting, waitingNote(undefined));
  const leaveOverlay = openOverlay(element, close, { fillsWindow: true });
  coverPill(true);
  draw();

  const firstLoad = list.refresh();
  const chat = createListChat(id, part('.gp-lines'), part('form input'), face, closed);
  // In the party its own answers tell what is new.
  const poll = startPoll(() => (list.info && !partyIn(id) ? list.refresh(true) : undefined), { every: PACE });
  closed.addEventListener('abort', poll.stop);
  if (!isFresh) return;
  void firstLoad.then(() => setTimeout(() => !closed.aborted && void openAddSongs(list), ADD_AFTER));
}

export function startOpenList(): void {
  onSharedPlaying(() => open?.draw());
  onPartyChange((listId) => open?.partyChanged(listId));
  sharedAudioEl.addEventListener('timeupdate', () => open?.progress());
}
