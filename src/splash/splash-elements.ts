/** What the loading screen adds to its markup: elements with styles of their own, varied by chance. */

export const between = (from: number, to: number): number => from + Math.random() * (to - from);

export function styled(className: string, styles: Record<string, string>, text = ''): HTMLElement {
  const created = document.createElement('div');
  created.className = className;
  created.textContent = text;
  for (const [name, value] of Object.entries(styles)) created.style.setProperty(name, value);
  return created;
}
