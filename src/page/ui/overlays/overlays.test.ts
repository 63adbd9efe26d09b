// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { startDoubleClicks } from '../controls/double-clicks';
import { create, html, render } from '../markup/markup';
import { isPageBlocked, openLayer, startLayers } from './layers';
import { openMenu } from './menu';
import { closeScreens, openOverlay } from './overlays';

const element = (id: string) => document.getElementById(id) as HTMLElement;
const focused = () => document.activeElement?.id;

/** Where the keyboard is after a key. */
function press(key: string, shiftKey = false) {
  const event = new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true });
  document.activeElement?.dispatchEvent(event);
  return focused();
}

/** Opens an overlay with two buttons and a field, which gets the keyboard. */
function open(name: string) {
  const box = create(
    html`<div id="${name}"><div id="${name}Box"><button id="${name}First"></button><input id="${name}Field" /><button id="${name}Row" tabindex="-1"></button><button disabled></button></div></div>`,
  );
  const close = vi.fn(openOverlay(box, () => close(), { focus: box.querySelector('input') }));
  return close;
}

const shortcut = vi.fn();
startLayers();
document.addEventListener('keydown', shortcut);

beforeEach(() => {
  render(
    document.body,
    html`<button id="before"></button><button id="other"></button><div id="menu"><button id="entry"></button></div>`,
  );
  element('before').focus();
  shortcut.mockClear();
});

it('gives the keyboard to the topmost overlay, and back, one Escape after the other', () => {
  open('one');
  expect([focused(), press('Tab'), press('Tab', true)]).toEqual(['oneField', 'oneFirst', 'oneField']);
  // A list's rows are reached by its arrow keys, and left by Tab.
  element('oneRow').focus();
  expect([press('Tab'), press('Tab', true)]).toEqual(['oneFirst', 'oneField']);
  open('two');
  expect([focused(), press('Tab')]).toEqual(['twoField', 'twoFirst']);
  // Code behind the overlay takes the keyboard, or what had it is drawn anew.
  element('oneField').focus();
  expect(focused()).toBe('two');
  expect(
    Number(element('two').style.zIndex.match(/\d+/)) > Number(element('one').style.zIndex.match(/\d+/)),
  ).toBe(true);

  expect([press('x'), press('Escape')]).toEqual(['two', 'oneField']);
  expect([isPageBlocked(), shortcut.mock.calls]).toEqual([true, []]);
  expect(press('Escape')).toBe('before');
  press('x');
  expect([isPageBlocked(), shortcut.mock.calls.length]).toEqual([false, 1]);
});

it('keeps Tab in a panel that covers the page, not in one beside it', () => {
  const panel = element('menu');
  const close = openLayer(null, { level: 'panel', element: panel });
  expect([press('Tab'), press('Tab', true)]).toEqual(['menu', 'menu']);
  panel.getBoundingClientRect = () => new DOMRect(10, 10, window.innerWidth - 20, window.innerHeight - 20);
  expect(press('Tab', true)).toBe('entry');
  // What is clicked around it may take the keyboard.
  element('other').focus();
  expect([focused(), press('Tab')]).toEqual(['other', 'entry']);
  close();
});

it('lets an overlay wait beneath a dialog, and one in the middle go first', () => {
  const closeLower = open('lower');
  const answer = openLayer(null, { level: 'dialog', element: element('other') });
  const closeUpper = open('upper');
  expect([focused(), press('Escape')]).toEqual(['other', 'other']);
  closeLower();
  expect(focused()).toBe('other');
  answer();
  expect(focused()).toBe('upperField');
  closeUpper();
  expect(focused()).toBe('before');
});

it('gives the keyboard to what is around its former place when that is gone', () => {
  render(element('other'), html`<p><b id="row" tabindex="-1"></b></p>`);
  element('row').focus();
  const close = open('one');
  element('other').replaceChildren();
  close();
  expect(focused()).toBe('other');
});

it('closes by a click beside its box, not by one that began in the box', () => {
  const close = open('one');
  const click = (from: string, to: string) => {
    element(from).dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    element(to).dispatchEvent(new PointerEvent('click', { bubbles: true }));
    return close.mock.calls.length;
  };
  expect([click('oneBox', 'oneBox'), click('oneBox', 'one'), click('one', 'one')]).toEqual([0, 0, 1]);
});

it('closes a menu by a press elsewhere, which does nothing else', () => {
  const pressed = vi.fn();
  element('other').addEventListener('click', pressed);
  const menu = element('menu');
  const click = (pointerId: number) => {
    const press = { pointerId, bubbles: true, cancelable: true };
    element('other').dispatchEvent(new PointerEvent('pointerdown', press));
    element('other').dispatchEvent(new PointerEvent('click', press));
    return [menu.className, pressed.mock.calls.length];
  };
  openMenu(menu, 0, 0);
  expect([menu.className, click(1), click(1)]).toEqual(['show', ['', 0], ['', 1]]);

  // What opens above the page closes it too.
  openMenu(menu, 0, 0);
  open('one')();
  expect([menu.className, focused()]).toEqual(['', 'before']);
});

it('has a menu stand below the button whose key has opened it, and lead back there, by Tab too', () => {
  element('before').getBoundingClientRect = () => new DOMRect(100, 200, 30, 40);
  openMenu(element('menu'), 0, 0);
  expect([element('menu').style.left, element('menu').style.top]).toEqual(['100px', '240px']);
  expect([focused(), press('Tab'), element('menu').className]).toEqual(['entry', 'before', '']);
});

it('has a double click act only on what its first click met', () => {
  startDoubleClicks();
  const heard = vi.fn();
  const pressed = vi.fn();
  element('other').addEventListener('click', heard);
  element('other').addEventListener('mousedown', pressed);
  const click = (on: string, detail: number) => {
    element(on).dispatchEvent(new PointerEvent('click', { detail, bubbles: true }));
    return heard.mock.calls.length;
  };
  /** Says whether the element under the pointer may take the keyboard. */
  const press = (on: string, detail: number) =>
    element(on).dispatchEvent(new MouseEvent('mousedown', { detail, bubbles: true, cancelable: true }));
  const close = open('one');
  element('oneFirst').addEventListener('click', close);
  expect([click('oneFirst', 1), press('other', 2), click('other', 2)]).toEqual([0, false, 0]);
  // Beside an overlay's box, too.
  expect([click('menu', 1), press('other', 2)]).toEqual([0, false]);
  expect(pressed).not.toHaveBeenCalled();
  // Whoever clicks on quickly at the same place goes on.
  expect([press('other', 1), click('other', 1), press('other', 2), click('other', 2)]).toEqual([
    true,
    1,
    true,
    2,
  ]);

  // A second click would have the music begin anew.
  element('other').dataset['once'] = '';
  expect([click('other', 1), click('other', 2)]).toEqual([3, 3]);
  element('other').removeAttribute('data-once');

  element('before').addEventListener('click', () => (element('before').style.display = 'none'));
  expect([click('before', 1), click('other', 2), click('other', 1)]).toEqual([3, 3, 4]);
});

it('closes whole screens for the page behind, and leaves a box with what was written in it', () => {
  const show = (element: HTMLElement) => {
    const close = vi.fn(openOverlay(element, () => close(), { fillsWindow: true }));
    return close;
  };
  const closeScreen = show(create(html`<div></div>`));
  const closeBox = show(create(html`<div class="modal"></div>`));
  closeScreens();
  closeScreens();
  expect([closeScreen.mock.calls.length, closeBox.mock.calls.length]).toEqual([1, 0]);
  closeBox();
});
