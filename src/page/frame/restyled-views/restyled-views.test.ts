// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { page, provide } from '../../core/page';
import { allStarted } from '../../core/started';
import { html, render } from '../../ui/markup/markup';
import { startRestyledViews } from './restyled-views';

/**
 * The `select` sits behind a label that is its direct sibling, because `addGenres` hides the label
 * it finds right before the part of the card that holds the `select`.
 */
const radio = html`
  <div><b class="chip on">Suchen</b><b class="chip">Meine Sender</b><b class="chip">Community-Radio</b></div>
  <div id="radioTabSearch">
    <div class="card">
      <label>Internet-Radiosender durchsuchen</label><input id="radioSearchInput" /><button>Suchen</button>
      <label id="stateLabel">Nach Bundesland durchsuchen</label><select></select>
    </div>
  </div>`;
/**
 * The card in the middle has a button too, but also an id, which keeps `pairCards` from taking it
 * for the one that starts a jam.
 */
const jam = html`
  <div id="jamStartView">
    <h2>Gemeinsam hören</h2><p>Beschreibung</p>
    <div class="card"><b class="label">Als Host starten</b><button class="btn">Jam starten</button></div>
    <div class="card" id="listenAlongCard"><button>Mithören</button></div>
    <div class="card"><b class="label">Über einen Code beitreten</b><input id="jamJoinCodeInput" /><button class="btn secondary">Beitreten</button></div>
  </div>
  <div id="jamActiveView" hidden></div>`;

const element = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * The event goes to the view itself, where `startRestyledViews` listens; an `Event` made this way
 * doesn't bubble, so sending it to an inner element wouldn't arrive.
 */
const show = (id: string) => element(`#${id}`)?.dispatchEvent(new Event('shown'));

// Covers both ways into `attempt`: the radio has its content from the start, while the jam's view
// is still empty then and gets its content only before "shown".
it('arranges the radio and the jams as soon as they have been drawn, and once', () => {
  const [searchRadioStations, joinJamFromInput] = [vi.fn(), vi.fn()];
  provide(page, { searchRadioStations, joinJamFromInput });
  render(document.body, html`<div id="view-radio">${radio}</div><div id="view-jam"></div>`);
  startRestyledViews();
  allStarted();
  render(element('#view-jam') ?? document.body, jam);
  // The jam's view is shown twice on purpose. A listener that stayed after the first success would
  // add another head, and the count below would be 3.
  for (const id of ['view-radio', 'view-jam', 'view-jam']) show(id);
  expect(document.querySelectorAll('.vw-hero').length).toBe(2);

  // The number is an index into `GENRES`: 0 is "Pop", 5 is "Schlager" and 6 is "80er".
  element('[data-click="search 6"]')?.click();
  expect(element('#radioSearchInput')).toHaveProperty('value', '80er');
  expect(searchRadioStations).toHaveBeenCalledTimes(1);
  expect(element('#stateLabel')?.className).toBe('vw-hide');

  // The icon put at the head of each card is a `span`, so the first `b` is still the card's own
  // label.
  const cards = [...(element('.vw-pair')?.children ?? [])].map(
    (card) => card.querySelector('b')?.textContent,
  );
  expect(cards).toEqual(['Als Host starten', 'Über einen Code beitreten']);
  element('#jamJoinCodeInput')?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  expect(joinJamFromInput).toHaveBeenCalledTimes(1);
  // The jam's view has no title of its own here, so `restyleJam` has to create one directly behind
  // the start view.
  expect(element('#jamStartView + .view-large-title')?.textContent).toBe('Gemeinsam hören');
});
