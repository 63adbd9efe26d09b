/** The part of the fixture editor that shapes where each head of a moving head may point. */
import type { Fixture } from '../../facades/lights';
import { html, type Markup } from '../../ui/markup/markup';

export function zoneHtml(_fixture: Fixture, _heads: number): Markup {
  return html``;
}

/** Connects what `zoneHtml` has drawn in a pane. */
export function zoneWire(_fixture: Fixture, _pane: HTMLElement): void {}
