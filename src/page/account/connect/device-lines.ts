/** Says under the song's title, wherever that stands, on which device it plays. */
import { tf } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { create, html } from '../../ui/markup/markup';
import { redraw, redrawHidden } from '../../ui/markup/redraw';
import { connect } from './connect-state';
import { iconOf } from './device-icons';

const lines: HTMLElement[] = [];

export function addLines(press: () => void): void {
  for (const id of ['dtbTitle', 'fsArtist', 'npTitle']) {
    const line = create(html`<button type="button" class="connect-line no-i18n" hidden></button>`);
    line.addEventListener('click', (event) => {
      // Around it a click opens the fullscreen player.
      event.stopPropagation();
      press();
    });
    byId(id).after(line);
    lines.push(line);
  }
}

export function drawLines(): void {
  const { controlling } = connect;
  for (const line of lines) {
    redrawHidden(line, !controlling);
    if (!controlling) continue;
    const text = tf('Wiedergabe auf {0}', controlling.name);
    redraw(line, html`${iconOf(controlling)}<span>${text}</span>`);
    // Where the song's title needs the room, only the icon shows.
    if (line.dataset['tip'] !== text) line.title = text;
    line.ariaLabel = text;
  }
}
