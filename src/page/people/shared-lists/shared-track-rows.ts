/**
 * The songs of a shared list, sorted by their votes. While somebody is at them with the pointer the rows keep their places,
 * or a vote would hit the row that has come beneath it; once the pointer rests or leaves, they move to their new ones.
 */
import { joinFacts, t } from '../../core/text';
import { hueOf, playingBars, throttledLoadCovers } from '../../ui/lists/covers';
import { createGrowingList } from '../../ui/lists/growing-list';
import { closeIcon, noteIcon, pauseIcon, playIcon } from '../../ui/markup/icons';
import { html, icon, type Markup } from '../../ui/markup/markup';
import { faceOf } from './member-faces';
import type { Member, SharedListTrack } from './shared-list-records';
import { titleOf } from './song-names';

const thumbIcon = icon(
  '<path d="M7.5 10.5v9M4 10.5h3.5l4-7.2c1.8 0 2.7 1.2 2.4 2.7l-.8 3.7h5c1.5 0 2.4 1.3 2 2.7l-1.8 5.6a2.2 2.2 0 0 1-2.1 1.5H4z"/>',
);

/** A pointer that hasn't moved for so long is about to do nothing. */
const REST = 1500;
const MOVE: KeyframeAnimationOptions = { duration: 340, easing: 'cubic-bezier(0.2, 0.8, 0.2, 1)' };

export interface RowsState {
  members: readonly Member[];
  isOwner: boolean;
  /** The song that plays or pauses here. */
  current: number | undefined;
  isPlaying: boolean;
}

export interface TrackRows {
  show(tracks: readonly SharedListTrack[], state: RowsState): void;
}

const scoreText = (score: number) => (score > 0 ? `+${score}` : String(score));

function rowOf(track: SharedListTrack, index: number, state: RowsState): Markup {
  const { id, artist, playable, score, my_vote: vote, mine, added_by_name: by } = track;
  const isCurrent = id === state.current;
  const sounds = isCurrent && state.isPlaying;
  const voteButton = (name: 'up' | 'down', isMine: boolean) =>
    html`<button type="button" class="icon-btn small ${name} ${isMine && 'mine'}" data-click="${name} ${id}" aria-pressed="${String(isMine)}" title="${name === 'up' ? '👍' : '👎'}">${thumbIcon}</button>`;
  return html`<div class="row gp-track ${isCurrent && 'playing on'} ${!playable && 'off'}" role="group" aria-labelledby="gpSong${id}" tabindex="-1" data-track="${id}">
    <span class="row-number no-i18n">${index + 1}</span>
    <span class="cover" data-cover="${track.track}" style="--hue:${hueOf(titleOf(track))}">${noteIcon}${sounds && playingBars}
      <button type="button" data-click="play ${id}" title="${sounds ? t('Pause') : t('Abspielen')}">${sounds ? pauseIcon : playIcon}</button></span>
    <span class="row-text">
      <b class="row-title no-i18n" id="gpSong${id}">${titleOf(track)}</b>
      <span class="row-sub no-i18n">${joinFacts(artist, `${t('von')} ${by}`, !playable && t('nicht verfügbar'))}</span>
    </span>
    ${(mine || state.isOwner) && html`<span class="row-actions"><button type="button" class="icon-btn small" data-click="remove ${id}" title="${t('Entfernen')}">${closeIcon}</button></span>`}
    ${faceOf(by, 24, state.members)}
    <span class="gp-votes">${voteButton('up', vote === 1)}<b class="no-i18n ${score > 0 ? 'good' : score < 0 && 'bad'}">${scoreText(score)}</b>${voteButton('down', vote === -1)}</span>
  </div>`;
}

export function createTrackRows(container: HTMLElement, closed: AbortSignal): TrackRows {
  let sorted: readonly SharedListTrack[] = [];
  let shown: readonly SharedListTrack[] = [];
  let state: RowsState = { members: [], isOwner: false, current: undefined, isPlaying: false };
  const list = createGrowingList(
    container,
    (index) => {
      const track = shown[index];
      return track ? rowOf(track, index, state) : html``;
    },
    throttledLoadCovers,
  );

  /** Runs while the pointer is at the rows. */
  let resting: ReturnType<typeof setTimeout> | undefined;

  function settle(): void {
    clearTimeout(resting);
    resting = undefined;
    if (closed.aborted) return;
    const before = places();
    shown = sorted;
    list.show(shown.length);
    move(before);
  }

  const rows = () => container.querySelectorAll<HTMLElement>('[data-track]');
  const places = () => new Map([...rows()].map((row) => [row.dataset['track'], row.offsetTop]));

  /** Until they stand, a click would hit one that only passes by. */
  function move(before: ReadonlyMap<string | undefined, number>): void {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    const moves = [...rows()].flatMap((row) => {
      const from = before.get(row.dataset['track']);
      const way = from === undefined ? 0 : from - row.offsetTop;
      return way === 0 ? [] : row.animate({ transform: [`translateY(${way}px)`, 'none'] }, MOVE);
    });
    if (moves.length === 0) return;
    container.classList.add('moving');
    void Promise.allSettled(moves.map(({ finished }) => finished)).then(() =>
      container.classList.remove('moving'),
    );
  }

  const stay = (): void => {
    clearTimeout(resting);
    resting = setTimeout(settle, REST);
  };
  for (const event of ['pointermove', 'pointerdown'] as const) container.addEventListener(event, stay);
  container.addEventListener('pointerleave', () => resting !== undefined && settle());

  return {
    show(tracks, next) {
      sorted = tracks;
      state = next;
      if (resting === undefined) return settle();
      const fresh = new Map(tracks.map((track) => [track.id, track]));
      const kept = shown.flatMap(({ id }) => fresh.get(id) ?? []);
      const known = new Set(kept);
      shown = [...kept, ...tracks.filter((track) => !known.has(track))];
      list.show(shown.length);
    },
  };
}
