/**
 * Connects generated markup with code. The markup names event and action, and where it needs one an index:
 *
 *     render(list, html`${rows.map((row, index) => html`<button data-click="play ${index}">${row.name}</button>`)}`);
 *     handleActions(list, { play: ({ index }) => playRow(index) });
 *
 * One listener a region serves all its rows, also those that are drawn later.
 */

export interface ActionCall {
  event: Event;
  /** The element whose markup names the action. */
  element: HTMLElement;
  /** The word after the action's name, as a number and as it stands. */
  index: number;
  argument: string;
}
export type Action = (call: ActionCall) => void;

/** Whether it is the second half of a double click. What takes a row away ignores it, since the next row lies there by then. */
export const isSecondClick = ({ event }: ActionCall) =>
  event instanceof MouseEvent && event.detail > 0 && event.detail % 2 === 0;

/** Does what a button is for. Whoever presses it again meanwhile would have it done twice. */
export async function once(
  { element }: Pick<ActionCall, 'element'>,
  work: () => Promise<void>,
): Promise<void> {
  if (element.classList.contains('busy')) return;
  element.classList.add('busy');
  try {
    await work();
  } finally {
    element.classList.remove('busy');
  }
}

const EVENTS = [
  'click',
  'dblclick',
  'contextmenu',
  'input',
  'change',
  'submit',
  'keydown',
  'pointerdown',
  'dragover',
  'dragleave',
  'drop',
] as const;

/** Events that a region inside another one has dealt with. */
const handled = new WeakSet<Event>();

export function handleActions(region: HTMLElement, actions: Readonly<Record<string, Action>>): void {
  resolveActions(region, (name) => (Object.hasOwn(actions, name) ? actions[name] : undefined));
}

/** As `handleActions`, for a region whose actions are looked up at the moment of the event. */
export function resolveActions(region: HTMLElement, find: (name: string) => Action | undefined): void {
  for (const type of EVENTS) {
    region.addEventListener(type, (event) => {
      if (handled.has(event) || !(event.target instanceof Element)) return;
      const element = event.target.closest<HTMLElement>(`[data-${type}]`);
      if (!element || !region.contains(element)) return;
      const [name = '', argument = ''] = element.getAttribute(`data-${type}`)?.split(' ') ?? [];
      const action = find(name);
      if (!action) return;
      handled.add(event);
      action({ event, element, index: Number(argument), argument });
    });
  }
}
