/** Finds devices on the network that take light. */
import { t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { create, html, type Markup } from '../../ui/markup/markup';

const warning = (text: string): Markup => html`<p class="li-warn">${t(text)}</p>`;

async function search(take: (address: string) => void): Promise<HTMLElement> {
  const bridge = window.DesktopBridge;
  if (!bridge) return create(warning('Geht nur in der Windows-App'));
  const nodes = await bridge.lichtArtnetFind().catch(() => []);
  if (nodes.length === 0) {
    return create(
      warning(
        'Nichts gefunden. Ist das Gerät eingeschaltet und im selben Netzwerk? Du kannst die IP-Adresse auch von Hand eintragen oder leer lassen.',
      ),
    );
  }
  const list = create(
    html`<ul>${nodes.map(
      ({ ip, name }, index) => html`<li><button type="button" class="li-item" data-click="take ${index}">
      <i class="li-symbol">🌐</i>
      <span class="row-text no-i18n"><b class="row-title">${name}</b><small class="row-sub">${ip}</small></span>
    </button></li>`,
    )}</ul>`,
  );
  handleActions(list, { take: ({ index }) => nodes[index] && take(nodes[index].ip) });
  return list;
}

/** Shows them in `box`; `take` gets the address of the one that the user picks. */
export async function findNodes(box: HTMLElement, take: (address: string) => void): Promise<void> {
  box.replaceChildren(create(html`<p class="li-note">${t('Suche …')}</p>`));
  box.replaceChildren(await search(take));
  box.scrollIntoView({ block: 'nearest' });
}
