/** The menu of a track. Features add what can be done with one, and the menu offers what goes for the track. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { resolveActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { type OpenMenu, openMenu } from '../../ui/overlays/menu';

export interface TrackAction {
  text: string;
  icon: Markup;
  run(name: TrackName): unknown;
  /** Without it the action is offered for every track. */
  isOffered?(name: TrackName): boolean;
  /** Takes something away that doesn't come back; stands at the menu's end. */
  isDangerous?: boolean;
}

/** In the order in which they show. */
const actions: [name: string, action: TrackAction][] = [];

/** Adds an entry behind the one called `after`, or behind all others. */
export function addTrackAction(name: string, action: TrackAction, after?: string): void {
  const place = actions.findIndex(([other]) => other === after);
  const end = action.isDangerous ? -1 : actions.findIndex(([, { isDangerous }]) => isDangerous);
  actions.splice(place >= 0 ? place + 1 : end >= 0 ? end : actions.length, 0, [name, action]);
}

let open: OpenMenu | undefined;
/** The track that the menu is open for. */
let track: TrackName | undefined;

export function hideTrackContextMenu(): void {
  open?.close();
  track = undefined;
}

export function showTrackContextMenu(event: MouseEvent, name: TrackName): void {
  haptic();
  const menu = byId('trackContextMenu');
  const offered = actions.filter(([, { isOffered }]) => isOffered?.(name) ?? true);
  redraw(
    menu,
    html`${offered.map(
      ([action, { text, icon, isDangerous }]) =>
        html`<button type="button" class="track-context-item ${isDangerous && 'danger'}" data-click="${action}">${icon}<span>${text}</span></button>`,
    )}`,
  );
  // The menu may cover the pointer, and with it what the row looks like below it.
  const row = event.target instanceof Element ? event.target.closest('.row') : null;
  open = openMenu(menu, event.clientX, event.clientY, () => {
    row?.classList.remove('has-menu');
    track = undefined;
  });
  row?.classList.add('has-menu');
  track = name;
}

/** Does what an entry does, by its name, with the menu's track. */
async function contextMenuAction(wanted: string): Promise<void> {
  const name = track;
  hideTrackContextMenu();
  if (name) await actions.find(([action]) => action === wanted)?.[1].run(name);
}

export function startTrackMenu(): void {
  resolveActions(byId('trackContextMenu'), (action) => () => void contextMenuAction(action));
}
