/** The overlay's elements, and a way to style them in every frame that costs nothing while they stay as they are. */
import { byId } from '../page/ui/markup/elements';

export const root = document.documentElement;
/** The whole overlay, which lies where the design wants it. */
export const w = byId('w');
export const card = byId('card');
export const cardBg = byId('cardBg');
export const art = byId('art');
export const artImg = byId('artImg');
export const hole = byId('hole');
export const backCanvas = byId('bg', HTMLCanvasElement);
export const cardCanvas = byId('cv', HTMLCanvasElement);

const styles = new Map<HTMLElement, Record<string, string>>();

export function restyle(element: HTMLElement, wanted: Readonly<Record<string, string>>): void {
  const known = styles.get(element) ?? {};
  styles.set(element, known);
  for (const [property, value] of Object.entries(wanted)) {
    if (known[property] === value) continue;
    known[property] = value;
    element.style.setProperty(property, value);
  }
}
