/** The view "On Air": who is live, whom the user follows, DJs to discover and recordings. */
import { grouped, t, tf } from '../../core/text';
import { leaf, shelf, showTiles, startShelves, whenUnpointed } from '../../music/home/shelves';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { isPressed, whenReleased } from '../../ui/markup/press';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { directory, type LiveDj, loadDirectory } from './directory';
import { openProfile } from './dj-profile';
import { openManager } from './manager-switch';
import {
  audioOnlyIcon,
  avatarMarkup,
  cameraIcon,
  eyeIcon,
  onAirIcon,
  pictureLayer,
  screenIcon,
  songLine,
} from './on-air-parts';
import { songArtAddress } from './on-air-request';
import { isManagerOn } from './on-air-tabs';
import { recordingCard } from './recording-cards';

/** The number of viewers comes later: it changes all the time, and the card shall stay. */
function liveCard({ id, name, avatar, title, screen, cam, now }: LiveDj): Markup {
  // While a song file is known its artwork is the picture; without one the DJ's avatar takes its
  // place.
  const picture = now?.file ? songArtAddress(id, now.file) : avatar;
  return html`<button type="button" class="tile oa-card" data-click="watch ${id}">
    <span class="cover oa-picture">
      ${pictureLayer(picture)}
      <span class="oa-tag">Live</span>
      <span class="oa-viewers">${eyeIcon}<b class="no-i18n"></b></span>
      <span class="oa-song cut no-i18n">${now && html`♪ ${songLine(now)}`}</span>
      <span class="oa-shows">
        ${screen && html`<span title="${t('Bildschirm')}">${screenIcon}</span>`}
        ${cam && html`<span title="${t('Kamera')}">${cameraIcon}</span>`}
      </span>
    </span>
    <span class="line no-i18n">${avatarMarkup({ name, avatar })}<span class="row-text"><span class="row-title">${name}</span><span class="row-sub">${title}</span></span></span>
  </button>`;
}

/**
 * The whole tile is the button: a DJ who is live opens the broadcast, any other the profile. A
 * missing follower count reads as 0.
 */
const djTile = ({ id, name, avatar, live, followers = 0 }: LiveDj) =>
  html`<div class="tile oa-dj" role="button" tabindex="-1" data-click="${live ? 'watch' : 'profile'} ${id}">
    <span class="oa-face">${avatarMarkup({ name, avatar }, live ? 'live' : '')}${live && html`<span class="oa-tag">LIVE</span>`}</span>
    <span class="row-title no-i18n">${name}</span><span class="row-sub">${tf('{0} Follower', followers)}</span>
  </div>`;

/**
 * The hint depends on whether the user follows somebody: those who do learn that a notice will
 * come, the others that following is what brings it.
 */
function nobodyLive(followsAnyone: boolean): Markup {
  const hint = followsAnyone
    ? 'Du bekommst einen Hinweis, sobald ein DJ, dem du folgst, live geht.'
    : 'Folge DJs, um zu sehen, wann sie live gehen.';
  return html`<div class="empty">${audioOnlyIcon}<h3>${t('Gerade ist niemand live.')}</h3><p>${t(hint)}</p></div>`;
}

/**
 * The markup text each card was made from. The number of viewers is written into the card later
 * and isn't part of that text, so a new number doesn't make a card look changed. Entries go with
 * their elements, as the map holds them weakly.
 */
const drawnCards = new WeakMap<Element, string>();

/** Leaves cards alone that look the same, with their pictures. */
function drawCards(grid: HTMLElement, cards: readonly Markup[]): void {
  // The surplus at the end goes first. The children are copied into an array because the live
  // collection would shrink during the loop.
  for (const card of [...grid.children].slice(cards.length)) card.remove();
  // Cards are compared by position, not by id: when a DJ joins at the front, each card behind has
  // moved on by one and is made anew.
  for (const [index, markup] of cards.entries()) {
    const shown = grid.children[index];
    if (shown && drawnCards.get(shown) === markup.text) continue;
    // Replacing an element loses the keyboard focus, so it is noted before and given to the new
    // card, without scrolling the page there.
    const hadKeyboard = shown?.matches(':focus');
    const card = create(markup);
    drawnCards.set(card, markup.text);
    if (shown) shown.replaceWith(card);
    else grid.append(card);
    if (hadKeyboard) card.focus({ preventScroll: true });
  }
}

/**
 * Needs an element whose id is the given one plus "Count". Zero empties it instead of showing "0".
 */
function showCount(id: string, count: number): void {
  redrawText(byId(`${id}Count`), count > 0 ? String(count) : '');
}

/**
 * Draws the cards first and the viewer numbers after them, as a new card comes with an empty
 * number. If the order has to wait for the pointer, the count, the numbers and the note wait with
 * it, so that they keep matching the cards on show.
 */
function drawLive(live: readonly LiveDj[], followsAnyone: boolean): void {
  const grid = byId('oaLive');
  const order = live.map(({ id }) => id).join();
  // A press shall hit the DJ whom it was meant for.
  if (grid.matches(':hover') && grid.firstElementChild && grid.dataset['order'] !== order) {
    // The whole view is drawn again then, from the newest data. Further calls during the same
    // hover add nothing, as the same function is registered just once per event.
    grid.addEventListener('pointerleave', drawDirectory, { once: true });
    return;
  }
  // Kept on the element for the next call to compare: DJs 7 and 12 give "7,12". A changed title or
  // song leaves the order as it is and is drawn even under the pointer.
  grid.dataset['order'] = order;
  showCount('oaLive', live.length);
  drawCards(grid, live.map(liveCard));
  for (const [index, { viewers = 0 }] of live.entries()) {
    const count = grid.children[index]?.querySelector('.oa-viewers > b');
    if (count) redrawText(count, grouped(viewers));
  }
  // Drawn on each pass, so that the note goes when the first DJ comes on and its hint follows a
  // change in whom the user follows.
  redraw(byId('oaNobody'), live.length > 0 ? html`` : nobodyLive(followsAnyone));
}

/**
 * Brings the built view in line with the directory's current state; it can be called at any time
 * after buildDirectoryView. It loads nothing itself.
 */
export function drawDirectory(): void {
  const view = byId('view-onair');
  // A click needs press and release on the same element. Replacing a card in between would lose
  // it, so the drawing waits for the release.
  if (isPressed(view)) {
    whenReleased(drawDirectory);
    return;
  }
  const { found, problem, recordings } = directory();
  byId('oaGoLive').hidden = !isManagerOn();
  byId('oaFound').hidden = !found;
  // What was found before stays on show after a failed load, so the problem is seen only while
  // there is nothing else.
  redraw(byId('oaWaiting'), found ? html`` : waitingNote(problem, t('Lädt …')));
  if (!found) return;

  // The lists may be missing in the type, hence the defaults; an absent list draws like an empty
  // one.
  const { live, following = [], djs = [] } = found;
  const followed = new Set(following.map(({ id }) => id));
  drawLive(live, following.length > 0);
  // Tiles and count are set in the same callback, so that they change together even if it runs
  // later.
  whenUnpointed('oaFollowing', () => {
    showTiles('oaFollowing', following.map(djTile));
    showCount('oaFollowing', following.length);
  });
  // A DJ whom the user follows has a tile on the shelf above and is left out here.
  const others = djs.filter(({ id }) => !followed.has(id));
  whenUnpointed('oaDjs', () => showTiles('oaDjs', others.map(djTile)));
  byId('oaRecordingsSection').hidden = recordings.length === 0;
  showCount('oaRecordings', recordings.length);
  drawCards(
    byId('oaRecordings'),
    recordings.map((recording) => recordingCard(recording, true)),
  );
}

/**
 * The ids made from the given one are what the drawing relies on: "oaLive" gives oaLiveSection,
 * oaLiveCount and oaLive itself.
 */
const grid = (id: string, title: string) => html`<section id="${id}Section">
    <div class="section-head"><h2>${title}</h2><span class="muted no-i18n" id="${id}Count"></span></div>
    <div class="grid" id="${id}"></div>
  </section>`;

/**
 * Sets up the empty frame and its actions. The drawing functions find their places by these ids,
 * so this has to run before the first drawDirectory.
 */
export function buildDirectoryView(view: HTMLElement): void {
  render(
    view,
    html`<div class="oa-head">
      <h1 class="view-large-title">${onAirIcon}On Air</h1>
      <p class="muted">Live-DJs aus der Kavoron-Community. Folge deinen Lieblings-DJs – sobald sie live gehen, sagt dir Kavoron Bescheid.</p>
      <button type="button" class="btn secondary" id="oaGoLive" data-click="go-live" hidden>● Selbst live gehen</button>
    </div>
    <div id="oaWaiting"></div>
    <div id="oaFound" hidden>
      ${grid('oaLive', 'Jetzt live')}<div id="oaNobody"></div>
      ${shelf('oaFollowing', 'Du folgst')}${shelf('oaDjs', 'DJs entdecken')}
      ${grid('oaRecordings', 'Zum Nachschauen')}
    </div>`,
  );
  // The shelf's own markup is built elsewhere, so the count that showCount('oaFollowing', …) fills
  // is put behind its title here.
  byId('oaFollowingTitle').after(create(html`<span class="muted no-i18n" id="oaFollowingCount"></span>`));
  startShelves(view);
  // The number after the action's name in data-click arrives as the index: "watch 12" opens the DJ
  // with id 12, not the twelfth card.
  handleActions(view, {
    leaf: ({ element, index }) => leaf(element, index),
    'go-live': openManager,
    profile: ({ index }) => openProfile(index),
    // Without a player registered on the window the click does nothing.
    watch: ({ index }) => window.KavoronOnAir?.watch?.(index),
    recording: ({ index }) => window.KavoronOnAir?.vod?.(index),
    retry: () => void loadDirectory(),
  });
}
