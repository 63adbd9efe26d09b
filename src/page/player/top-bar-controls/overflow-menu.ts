/** The menu "⋯" at the top bar's end: it holds the buttons for which the bar has no room. */
import { state } from '../../core/page';
import { t, tf } from '../../core/text';
import { unfoldFrom } from '../../frame/top-bar/bar-popover';
import { addTopBarButton, makeRoomBy, topBarButtons } from '../../frame/top-bar/top-bar';
import { iconButton } from '../../ui/controls/icon-button';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { moreIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { walkMenu } from '../../ui/overlays/menu';

const REPEAT_MODES = { off: 'Aus', all: 'Alle Songs', one: 'Dieser Song' } as const;

/** What stands in the menu now; a button that its feature has switched off stands nowhere. */
const missingButtons = () =>
  [
    { button: byId('dtbShuffleBtn'), label: t('Zufallswiedergabe') },
    { button: byId('dtbRepeatBtn'), label: tf('Wiederholen: {0}', t(REPEAT_MODES[state.repeatMode])) },
    ...topBarButtons,
  ].filter(
    ({ button }) =>
      button.matches('button.dtb-overflow:not([hidden])') &&
      !button.checkVisibility({ visibilityProperty: true }),
  );

function fill(menu: HTMLElement): void {
  const rows = missingButtons().map(({ button, label }, index) => {
    const isOn = button.ariaPressed === 'true';
    const row = create(
      html`<button type="button" class="menu-item" data-click="press ${index}"><span>${label}${isOn && html`<b> ✓</b>`}</span></button>`,
    );
    row.prepend(...[...button.children].map((icon) => icon.cloneNode(true)));
    return row;
  });
  menu.replaceChildren(...rows);
  if (rows.length === 0) menu.append(create(html`<p class="hint">Alles sichtbar</p>`));
  if (rows[0]) rows[0].autofocus = true;
}

/** The menu's button has the dot of a switch that is on while one of these is, which make room first. */
function showSwitches(button: HTMLElement, switches: readonly HTMLElement[]): void {
  const show = () =>
    button.classList.toggle(
      'on',
      switches.some(({ ariaPressed }) => ariaPressed === 'true'),
    );
  const watch = new MutationObserver(show);
  for (const each of switches) watch.observe(each, { attributeFilter: ['aria-pressed'] });
  show();
}

export function startOverflowMenu(): void {
  const switches = [byId('dtbShuffleBtn'), byId('dtbRepeatBtn')];
  for (const each of switches) makeRoomBy(each, 0);
  const button = iconButton('dtbMoreBtn', 'Weitere Funktionen', moreIcon);
  showSwitches(button, switches);
  const menu = create(html`<div id="dtbMoreMenu"></div>`);
  addTopBarButton(button, { place: 100 });
  unfoldFrom(button, menu, () => fill(menu));
  menu.addEventListener('keydown', (event) => walkMenu(menu, event));
  handleActions(menu, {
    // It stays open, and shows at once what has changed.
    press({ index }) {
      missingButtons()[index]?.button.click();
      fill(menu);
      menu.querySelectorAll('button')[index]?.focus();
    },
  });
}
