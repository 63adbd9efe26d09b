/** The markup's own elements: a missing one is a mistake in the markup. */
export function element(id: string): HTMLElement {
  const found = document.getElementById(id);
  if (!found) throw new Error(`No element "${id}"`);
  return found;
}

export function styled(className: string, styles: Record<string, string>, text = ''): HTMLElement {
  const created = document.createElement('div');
  created.className = className;
  created.textContent = text;
  for (const [name, value] of Object.entries(styles)) created.style.setProperty(name, value);
  return created;
}
