/** The view of jams: the ways into one, or the jam itself with its song, its people and its queue. */
import { splitArtistTitle } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { page, provide } from '../../core/page';
import { onUserChange } from '../../core/session';
import { joinFacts, t, tf } from '../../core/text';
import { viewHero } from '../../frame/preview-tiles/hero-card';
import type { JamAction, JamTrack } from '../../server/jam-operations';
import { copy } from '../../ui/controls/clipboard';
import { playingBars } from '../../ui/lists/covers';
import { createGrowingList, type GrowingList } from '../../ui/lists/growing-list';
import { handleActions, isSecondClick, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import {
  closeIcon,
  copyIcon,
  nextIcon,
  noteIcon,
  pauseIcon,
  playIcon,
  previousIcon,
  userIcon,
} from '../../ui/markup/icons';
import { html, type Markup, setBackground } from '../../ui/markup/markup';
import { redrawParts, redrawText } from '../../ui/markup/redraw';
import { openFriends } from '../friends/friends-page';
import { openJamUploadPicker } from './add-songs';
import { jamCover, loadJamCover } from './jam-covers';
import { countPeople, face, ownFace } from './jam-people';
import { createJam, jamControl, jamTogglePlay, joinJamWithCode, leaveJam } from './jam-session';
import { currentJamTrack, jamState } from './jam-state';
import { jamShowStatus, jamUnderway } from './jam-status';
import { loadActiveJamSessions } from './running-jams';
import { loadWhoIsListening } from './who-listens';

const MOST_FACES = 5;

export const jamView = html`
  <p class="hint jam-status" id="jamStatus" role="status" hidden></p>
  <div id="jamStartView">
    ${viewHero(
      '#FF9F0A',
      '🎉',
      'Gemeinsam hören',
      'Starte einen Jam: eine gemeinsame Warteschlange, jeder kann Titel hinzufügen. Oder hör einfach bei Freunden mit.',
    )}
    <div class="vw-pair">
      <section class="card">
        <span class="vw-icon">🎧</span>
        <h3 class="label">Als Host starten</h3>
        <p class="hint">Du bekommst einen Code, mit dem andere dazukommen.</p>
        <button type="button" class="btn" data-click="create">Jam starten</button>
      </section>
      <section class="card">
        <span class="vw-icon">🔑</span>
        <h3 class="label">Über einen Code beitreten</h3>
        <input class="field no-i18n" id="jamJoinCodeInput" placeholder="CODE" aria-label="${t('Code des Jams')}" autocomplete="off" spellcheck="false" data-keydown="key" />
        <button type="button" class="btn" data-click="join">Beitreten</button>
      </section>
    </div>
    <section class="card vw-friends">
      <span class="vw-icon">👋</span>
      <div><b>Bei Freunden mithören</b><p class="hint">Ganz ohne Jam: in der Freundesliste links auf 🎧 klicken – du hörst live, was sie gerade hören.</p></div>
      <button type="button" class="btn secondary" data-click="friends">Freunde</button>
    </section>
    <section class="card" id="jamSessionsCard" hidden>
      <h3 class="label">Wer hört gerade?</h3>
      <div id="jamSessions"></div>
    </section>
    <section class="card" id="listenAlongCard" hidden></section>
  </div>
  <div id="jamActiveView" hidden>
    <h1 class="view-large-title">Gemeinsam hören</h1>
    <div class="card jam-now" id="jamNow"></div>
    <div class="section-head"><h2>Warteschlange</h2><button type="button" class="chip push" id="jamAdd" data-click="add">+ Titel hinzufügen</button></div>
    <div class="wide-rows" id="jamQueue"></div>
    <div class="empty" id="jamQueueEmpty">${noteIcon}<p class="no-i18n" id="jamQueueNote"></p><button type="button" class="btn" data-click="add">+ Titel hinzufügen</button></div>
  </div>`;

/** The covers are pictures that the page holds itself, which markup can't name. */
const coverOf = ({ id }: JamTrack, above?: Markup | false) =>
  html`<span class="cover" data-jam-cover="${id}">${noteIcon}${above}</span>`;

function showCovers(region: Element): void {
  const tracks = new Map(jamState.queue.map((track) => [String(track.id), track]));
  for (const place of region.querySelectorAll<HTMLElement>('[data-jam-cover]')) {
    const track = tracks.get(place.dataset['jamCover'] ?? '');
    if (!track) continue;
    setBackground(place, jamCover(track));
    void loadJamCover(track);
  }
}

function songNow(): Markup {
  const track = currentJamTrack();
  if (!track) {
    return html`<div class="jam-song"><span class="cover">${noteIcon}</span>
      <div class="jam-title"><h2>${t('Noch still hier')}</h2></div></div>`;
  }
  const { artist, title } = splitArtistTitle(track.name);
  return html`<div class="jam-song"><i class="jam-glow" data-jam-cover="${track.id}"></i>${coverOf(track)}
    <div class="jam-title no-i18n"><h2 class="cut">${title}</h2><p class="muted cut">${artist}</p></div></div>`;
}

function controls(): Markup | false {
  if (!jamState.isHost) return false;
  const [icon, tip] = jamState.playing ? [pauseIcon, 'Pause'] : [playIcon, 'Abspielen'];
  const rests = jamState.queue.length === 0 && html`disabled`;
  return html`<div class="line jam-controls">
    <button type="button" class="icon-btn" data-click="prev" title="${t('Vorheriger Titel')}" ${rests}>${previousIcon}</button>
    <button type="button" class="play-btn" data-click="toggle" title="${t(tip)}" ${rests}>${icon}</button>
    <button type="button" class="icon-btn" data-click="next" title="${t('Weiter')}" ${rests}>${nextIcon}</button>
  </div>`;
}

function people(): Markup {
  const { isHost, code, hostName, participantCount } = jamState;
  const others = Math.min(participantCount - (isHost ? 1 : 2), MOST_FACES);
  return html`<div class="line jam-people">
    <span class="jam-faces">${!isHost && face(hostName, 36)}${ownFace(36)}${Array.from({ length: Math.max(0, others) }, () => html`<span class="jam-guest">${userIcon}</span>`)}</span>
    <div>${
      isHost
        ? html`<button type="button" class="jam-code" data-click="copy" title="${t('Code kopieren')}">${t('Dein Code:')} <b class="no-i18n">${code}</b>${copyIcon}</button>`
        : html`<b class="no-i18n">${tf('Mit {0}', hostName || t('jemandem'))}</b>`
    }<p class="hint" dir="auto">${countPeople(participantCount)} ${t('dabei')}</p></div>
    <button type="button" class="btn secondary small push" data-click="leave">${t('Verlassen')}</button>
  </div>`;
}

/** The queue as it stands in the view, to which the rows' numbers refer. */
let drawn: readonly JamTrack[] = [];

function rowOf(index: number): Markup {
  const track = drawn[index] as JamTrack;
  const { isHost, currentIndex, playing } = jamState;
  const { artist, title } = splitArtistTitle(track.name);
  const isCurrent = index === currentIndex;
  const bars =
    isCurrent && (playing ? playingBars : html`<span class="bars paused"><i></i><i></i><i></i></span>`);
  const from = `${t('von')} ${track.uploaded_by_name || '?'}`;
  return html`<div class="row ${isCurrent && 'playing on'}" tabindex="-1" ${isHost && html`role="button" data-click="select ${index}"`}>
    ${coverOf(track, bars)}
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${joinFacts(artist, from)}</span></span>
    ${isHost && html`<button type="button" class="icon-btn small" tabindex="-1" data-click="remove ${index}" title="${t('Entfernen')}">${closeIcon}</button>`}
  </div>`;
}

let rows: GrowingList | undefined;

function drawQueue(): void {
  drawn = jamState.queue;
  byId('jamQueueEmpty').hidden = drawn.length > 0;
  redrawText(byId('jamQueueNote'), jamUnderway() ?? t('Noch keine Titel - füg welche hinzu.'));
  byId('jamAdd').hidden = drawn.length === 0;
  rows?.show(drawn.length);
}

/** When what had the keyboard has made room, that goes to what the view offers next. */
function keepKeyboard(view: HTMLElement, change: () => void): void {
  const hadKeyboard = view.contains(document.activeElement);
  change();
  const { activeElement } = document;
  if (!hadKeyboard || (view.contains(activeElement) && activeElement?.checkVisibility())) return;
  const offers = view.querySelectorAll<HTMLElement>('.vw-pair [data-click="create"], [data-click="add"]');
  [...offers].find((offer) => offer.checkVisibility())?.focus({ preventScroll: true });
}

function drawView(): void {
  const { inJam } = jamState;
  byId('jamStartView').hidden = inJam;
  byId('jamActiveView').hidden = !inJam;
  if (!inJam) {
    void loadActiveJamSessions();
    void loadWhoIsListening();
    return;
  }
  redrawParts(byId('jamNow'), () => [songNow(), controls(), people()]);
  drawQueue();
  showCovers(byId('jamActiveView'));
}

const renderJamUi = () => keepKeyboard(byId('view-jam'), drawView);

async function joinJamFromInput(): Promise<void> {
  const code = byId('jamJoinCodeInput', HTMLInputElement).value.trim().toUpperCase();
  if (code) await joinJamWithCode(code);
}

provide(page, { renderJamUi });

async function copyJamCode(): Promise<void> {
  haptic(10);
  if (await copy(jamState.code)) jamShowStatus(t('Code kopiert'));
}

export function startJamView(view: HTMLElement): void {
  const control = (action: JamAction) => () => void jamControl(action);
  handleActions(view, {
    create: (call) => void once(call, createJam),
    join: (call) => void once(call, joinJamFromInput),
    key({ event }) {
      if (event instanceof KeyboardEvent && event.key === 'Enter') void joinJamFromInput();
    },
    friends: openFriends,
    add: () => void openJamUploadPicker(),
    leave: () => void leaveJam(),
    copy: copyJamCode,
    toggle: () => void jamTogglePlay(),
    prev: control('prev'),
    next: control('next'),
    select({ index }) {
      // It may have moved since it was drawn.
      const now = jamState.queue.findIndex(({ id }) => id === drawn[index]?.id);
      if (now >= 0) void jamControl('select', { index: now });
    },
    remove(call) {
      const track = drawn[call.index];
      if (track && !isSecondClick(call)) void jamControl('remove', { track_id: track.id });
    },
  });
  rows = createGrowingList(byId('jamQueue'), rowOf, showCovers);
  view.addEventListener('shown', () => page.renderJamUi?.());
  // Whoever was invited by a code is the one to use it.
  onUserChange(() => {
    byId('jamJoinCodeInput', HTMLInputElement).value = '';
  });
}
