/** Who a DJ is, with the recordings; from here the user follows them. */
import { route } from '../../core/request';
import { t, tf } from '../../core/text';
import { withList } from '../../server/replies';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions, isSecondClick } from '../../ui/markup/actions';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { openOverlay } from '../../ui/overlays/overlays';
import { isOwnId, type LiveDj } from './directory';
import { follow } from './follow-dj';
import { avatarMarkup, globeIcon } from './on-air-parts';
import { askOnAir } from './on-air-request';
import { RECORDING, type RecordingEntry, recordingRow } from './recording-cards';
import { readWebsite } from './website';

/**
 * What the server says of a single DJ, on top of the fields known from the lists.
 */
interface DjProfile extends LiveDj {
  /** How many sets the DJ has played live. */
  sessions?: number;
  bio?: string;
  /** One that the server's administrators have approved. */
  website?: string;
  /**
   * Whether the user follows this DJ; the follow button takes its label and its next action from
   * it.
   */
  following?: boolean;
}

function websiteLine(website: string): Markup {
  const { address, text } = readWebsite(website);
  // Without a usable address the text stands alone, neither as a link nor with the tick.
  if (!address) return html`<p class="hint selectable no-i18n"><bdi>${text}</bdi></p>`;
  return html`<p class="oa-website">
    <a class="no-i18n" href="${address}" target="_blank" rel="noopener noreferrer">${globeIcon}<bdi class="cut">${text}</bdi> ✓</a>
    <span class="hint">${t('✓ von Kavoron geprüft')}</span>
  </p>`;
}

function factsLine({ live, followers = 0, sessions = 0 }: DjProfile): Markup {
  // Followers are named even at 0, live sets only from 1 on. With 12 followers, 0 sets give "12
  // Follower" and 3 sets "12 Follower · 3 Live-Sets"; the filter takes out the false that 0
  // leaves.
  const facts = [tf('{0} Follower', followers), sessions > 0 && tf('{0} Live-Sets', sessions)];
  return html`<p class="muted">${live && html`<span class="oa-tag">Live</span> · `}${facts.filter(Boolean).join(' · ')}</p>`;
}

/**
 * The label tells the present state, and a click turns it round. Both forms carry the same action,
 * by which draw finds the button again to give the focus back.
 */
const followButton = (following = false) =>
  following
    ? html`<button type="button" class="btn secondary" data-click="follow">${t('✓ Gefolgt')}</button>`
    : html`<button type="button" class="btn" data-click="follow">${t('+ Folgen')}</button>`;

const recordingList = (recordings: readonly RecordingEntry[]) => html`<section>
    <h3 class="label">${t('Aufzeichnungen')} <span class="muted no-i18n">${recordings.length}</span></h3>
    <div class="oa-recordings">${recordings.map((recording) => recordingRow(recording))}</div>
  </section>`;

function profileMarkup(dj: DjProfile, recordings: readonly RecordingEntry[]): Markup {
  // Nobody can follow themselves, so the user's own profile has no follow button; when they aren't
  // live either, the row of buttons is left out altogether.
  const isOwn = isOwnId(dj.id);
  return html`${avatarMarkup(dj)}
    <h2 class="no-i18n"><bdi>${dj.name}</bdi></h2>
    ${factsLine(dj)}
    ${dj.bio && html`<p class="oa-bio selectable no-i18n">${dj.bio}</p>`}
    ${dj.website && websiteLine(dj.website)}
    ${(!isOwn || dj.live) && html`<div class="line">${!isOwn && followButton(dj.following)}${dj.live && html`<button type="button" class="btn secondary" data-click="watch">${t('Zuschauen')}</button>`}</div>`}
    ${recordings.length > 0 && recordingList(recordings)}`;
}

/**
 * Opens the overlay at once and fills it from two independent requests. Both answers go into the
 * variables below, and draw makes the whole box from them each time.
 */
export function openProfile(djId: number): void {
  const overlay = create(
    html`<div class="modal" aria-label="DJ-Profil"><div class="modal-box oa-profile"></div></div>`,
  );
  const box = overlay.firstElementChild as HTMLElement;
  // The callback names the constant that is just being assigned. That works because it runs only
  // later, when the overlay is to be closed.
  const close = openOverlay(overlay, () => close());
  let dj: DjProfile | undefined;
  let recordings: readonly RecordingEntry[] = [];

  function draw(): void {
    // The recordings may come before the profile. They wait in their variable then, and the draw
    // after the profile's arrival shows them.
    if (!dj) return;
    // Redrawing can replace the focused button, so its action is noted and the button with the
    // same action gets the focus afterwards. If there is none any more, the focus is left alone.
    const pressed = box.querySelector<HTMLElement>(':focus')?.dataset['click'];
    redraw(box, profileMarkup(dj, recordings));
    if (pressed) box.querySelector<HTMLElement>(`[data-click="${pressed}"]`)?.focus();
  }
  async function load(): Promise<void> {
    redraw(box, waitingNote(undefined, t('Lädt …')));
    const reply = await askOnAir<{ dj: DjProfile }>(route`/api/onair/dj/${djId}`);
    // An answer without a DJ is treated as a failure too. The note stays, because dj is then
    // undefined and draw returns at once.
    if (!reply.ok || !reply.dj) redraw(box, waitingNote(reply.error ?? t('Fehler')));
    dj = reply.dj;
    draw();
  }
  async function loadRecordings(): Promise<void> {
    const path = route`/api/onair/vods/${djId}`;
    const reply = await withList(askOnAir<{ vods: RecordingEntry[] }>(path), 'vods', RECORDING);
    // The profile is of use without recordings, so a failure here shows nothing.
    if (!reply.ok) return;
    recordings = reply.vods;
    draw();
  }

  handleActions(box, {
    retry: () => void load(),
    async follow(call) {
      if (isSecondClick(call)) return;
      const { element } = call;
      element.classList.add('busy');
      // The wish is the opposite of the state last shown; an unknown state counts as not
      // following.
      const followed = await follow(djId, !dj?.following);
      element.classList.remove('busy');
      // The reply's new state and follower count replace the old ones without loading the profile
      // again. After a failure followed is undefined and the profile stays as it was.
      if (dj && followed) dj = { ...dj, ...followed };
      draw();
    },
    watch() {
      // The overlay goes first, so that it doesn't lie over the player.
      close();
      window.KavoronOnAir?.watch?.(djId);
    },
    recording({ index }) {
      close();
      window.KavoronOnAir?.vod?.(index);
    },
  });
  // Neither waits for the other; draw copes with both orders of arrival.
  void load();
  void loadRecordings();
}
