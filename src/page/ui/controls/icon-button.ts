/** A button that shows an icon, and says in its tip what it does. */
import { assign } from '../../../shared/assign';
import { type Markup, render } from '../markup/markup';

export function iconButton(id: string, tip: string, icon: Markup, press?: () => unknown): HTMLButtonElement {
  const button = document.createElement('button');
  assign(button, { type: 'button', id, className: 'icon-btn', title: tip });
  render(button, icon);
  if (press) button.addEventListener('click', press);
  return button;
}
