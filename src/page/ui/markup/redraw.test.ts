// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { html } from './markup';
import { redraw, redrawParts } from './redraw';

it('leaves a region that a poll draws anew to the user who is at it', async () => {
  const region = document.createElement('ul');
  document.body.replaceChildren(region);
  const draw = (...counts: number[]) =>
    redrawParts(region, () =>
      counts.map((count, row) => html`<li><button data-click="open ${row}">${count}</button></li>`),
    );
  const buttons = () => [...region.querySelectorAll('button')];
  const texts = () => buttons().map(({ textContent }) => textContent);
  draw(1, 1, 1);
  const [first, second] = buttons();
  second?.focus();
  // Row 0 has the same text and is skipped, so its button stays the same node. Row 1 goes from 1
  // to 2 and is replaced together with its focused button. Row 2 has no part any more and is
  // removed.
  draw(1, 2);
  expect([texts(), buttons()[0] === first, document.activeElement === buttons()[1]]).toEqual([
    ['1', '2'],
    true,
    true,
  ]);

  // What is pressed stays until it has its click.
  first?.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }));
  // While the press lasts, redrawParts only queues itself with whenReleased.
  draw(3, 3);
  expect(texts()).toEqual(['1', '2']);
  first?.click();
  // The click ends the press, but release calls its listeners from a timeout, hence the wait.
  await vi.waitFor(() => expect(texts()).toEqual(['3', '3']));
});

it('keeps the keyboard at the choice that was made by it', () => {
  const region = document.createElement('div');
  document.body.replaceChildren(region);
  // In a browser it can't take the keyboard.
  region.focus = () => {};
  const draw = (chosen: number) =>
    redraw(
      region,
      html`${[0, 1].map((place) => html`<button data-click="choose">${place === chosen && '✓'}</button>`)}`,
    );
  draw(0);
  // Both buttons share one data-click, so only the index 1 tells which of them gets the keyboard
  // back.
  region.querySelectorAll('button')[1]?.focus();
  draw(1);
  expect(document.activeElement?.textContent).toBe('✓');
});
