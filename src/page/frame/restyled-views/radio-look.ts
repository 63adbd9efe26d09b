/** The radio's view: its head, its tabs as one control, and a row of genres that are searched for at a press. */
import './radio-look.css';
import { page } from '../../core/page';
import { handleActions } from '../../ui/markup/actions';
import { create, html, prepend } from '../../ui/markup/markup';
import { viewHero } from '../preview-tiles/hero-card';

/** Also what the server is asked for, whatever language the buttons show. */
const GENRES = ['Pop', 'Rock', 'Techno', 'Hardstyle', 'Hip-Hop', 'Schlager', '80er', 'Chillout', 'News'];

/** The part of `box` that holds the element. */
const partWith = (box: Element, element: Element | null | undefined) =>
  [...box.children].find((part) => element && part.contains(element));

function addGenres(card: HTMLElement, field: HTMLInputElement): void {
  card.classList.add('vw-search');
  const state = card.querySelector('select');
  const stateLabel = partWith(card, state)?.previousElementSibling;
  if (stateLabel?.matches('label, .label')) stateLabel.classList.add('vw-hide');

  const genres = create(
    html`<div class="vw-genres">${GENRES.map(
      (genre, index) =>
        html`<button type="button" class="chip" data-click="search ${index}">${genre}</button>`,
    )}</div>`,
  );
  handleActions(genres, {
    search({ index }) {
      field.value = GENRES[index] ?? '';
      void page.searchRadioStations?.();
    },
  });
  (partWith(card, card.querySelector('button')) ?? partWith(card, field))?.after(genres);
}

export function restyleRadio(view: HTMLElement): void {
  view.querySelector('.chip')?.parentElement?.classList.add('tabs', 'vw-tabs');
  const card = view.querySelector<HTMLElement>('#radioTabSearch .card');
  const field = document.getElementById('radioSearchInput');
  if (card && field instanceof HTMLInputElement) addGenres(card, field);
  prepend(
    view,
    viewHero(
      '#0A84FF',
      '📻',
      'Radio',
      'Tausende Sender aus aller Welt, deine Lieblingssender und die öffentlichen Playlists der Community als Sender.',
    ),
  );
}
