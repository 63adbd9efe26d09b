/** Lets the user pick the serial port that the adapter for the lights is at. */
import { t } from '../../../core/text';
import type { LightShow } from '../../../facades/lights';
import { handleActions } from '../../../ui/markup/actions';
import { create, html, type Markup } from '../../../ui/markup/markup';

type ChoosePort = NonNullable<Parameters<LightShow['connect']>[2]>;
type Port = Parameters<ChoosePort>[0][number];

const portRow = ({ name, label, rec }: Port, index: number): Markup => html`<li>
  <button type="button" class="li-item" data-click="choose ${index}">
    <i class="li-symbol">🔌</i>
    <span class="row-text no-i18n">
      <b class="row-title">${label || name || 'USB'}</b>
      <small class="row-sub">${name}${rec && html` · ✓ ${t('sieht nach DMX-Adapter aus')}`}</small>
    </span>
  </button>
</li>`;

/** Calls back once when an element that shows is removed or hidden, with its surroundings or alone. */
function whenGone(element: HTMLElement, listener: () => void): void {
  const observer = new ResizeObserver(() => {
    if (element.checkVisibility()) return;
    observer.disconnect();
    listener();
  });
  observer.observe(element);
}

/** Shows the ports in `box`. Whoever leaves them without an answer has chosen none, so that the next try can begin. */
export const choosePortIn =
  (box: HTMLElement): ChoosePort =>
  (ports) => {
    if (ports.length === 0) {
      const note = t('Kein USB-Adapter gefunden. Ist er eingesteckt und der Treiber installiert?');
      box.replaceChildren(create(html`<p class="li-warn">${note}</p>`));
      return Promise.resolve('');
    }
    const list = create(html`<div>
      <p class="li-note">${t('Welcher Anschluss ist dein DMX-Adapter?')}</p>
      <ul>${ports.map(portRow)}</ul>
    </div>`);
    box.replaceChildren(list);
    box.scrollIntoView({ block: 'nearest' });
    return new Promise((resolve) => {
      handleActions(list, { choose: ({ index }) => resolve(ports[index]?.id ?? '') });
      whenGone(list, () => resolve(''));
    });
  };
