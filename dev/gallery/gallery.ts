/** Fills the gallery of common parts: themes, icons, sample songs. */
import '../../src/page/ui/style/index.css';
import '../../src/page/frame/sidebar/sidebar.css';
import * as icons from '../../src/page/ui/markup/icons';
import { append, html, type Markup, render } from '../../src/page/ui/markup/markup';

/**
 * Icons are keyed without their ending, so `playIcon` is found as "play", the form that
 * `data-icon` uses.
 */
const all = new Map<string, Markup>(
  Object.entries(icons).map(([name, icon]) => [name.replace('Icon', ''), icon]),
);
const themes = 'dark light midnight sunset graphite forest rose contrast violet-black crimson-black'.split(
  ' ',
);
/**
 * The last title is too long on purpose, to show how tiles and rows deal with it.
 */
const songs = [
  'Nachtfahrt',
  'Glasdach',
  'Zweites Licht',
  'Kupferdraht',
  'Ein sehr langer Titel, der nicht ganz passt (Extended Mix)',
];

function fill(id: string, markup: readonly Markup[]): void {
  const element = document.getElementById(id);
  // A page without an element of this id simply goes without that part.
  if (element) render(element, html`${markup}`);
}

fill(
  'theme',
  themes.map((theme) => html`<option>${theme}</option>`),
);
fill(
  'icons',
  [...all].map(
    ([name, icon]) =>
      html`<div class="empty" style="padding:8px 0;font-size:11px"><span style="font-size:19px">${icon}</span>${name}</div>`,
  ),
);
// Hues are 67 degrees apart from 200 on. The fourth is 401, which CSS takes as 41, so the numbers
// needn't be wrapped.
fill(
  'tiles',
  songs.map(
    (song, index) => html`<button type="button" class="tile">
  <span class="cover" style="--hue:${index * 67 + 200}"><span class="play-btn">${icons.playIcon}</span></span>
  <span class="row-title">${song}</span><span class="row-sub">Neonküste</span></button>`,
  ),
);
// The second row shows the playing state, with bars in place of its number, and the fourth has the
// class `on`. Times are made from the index: the first row shows 2:07, the last 6:47.
fill(
  'rows',
  songs.map(
    (song, index) => html`<div class="row ${index === 1 && 'playing'} ${index === 3 && 'on'}" tabindex="0">
  <span class="row-number">${index === 1 ? html`<span class="bars"><i></i><i></i><i></i></span>` : index + 1}</span>
  <span class="cover" style="--hue:${index * 67 + 200}"></span>
  <span class="row-text"><span class="row-title">${song}</span><span class="row-sub">Neonküste · Küstenstraße</span></span>
  <span class="row-actions"><button type="button" class="icon-btn small">${icons.heartIcon}</button><button type="button" class="icon-btn small">${icons.moreIcon}</button></span>
  <span class="time">${index + 2}:${index}7</span></div>`,
  ),
);

// Has to follow the calls of `fill`, which create covers too. The gradient refers to `--hue`, so
// one text gives each cover its own colours.
for (const cover of document.querySelectorAll<HTMLElement>('.cover[style*="--hue"]')) {
  cover.style.backgroundImage =
    'radial-gradient(circle at 70% 20%, hsl(calc(var(--hue) + 50) 85% 66%), transparent 60%), linear-gradient(160deg, hsl(var(--hue) 70% 42%), hsl(calc(var(--hue) - 40) 60% 16%))';
}
// The list is fixed when it is queried, so replacing elements on the way doesn't disturb the loop.
for (const place of document.querySelectorAll<HTMLElement>('[data-icon]')) {
  const icon = all.get(place.dataset['icon'] ?? '');
  if (!icon) console.error('No such icon:', place.dataset['icon']);
  else append(place, icon);
  // An `<i>` is a mere placeholder and gives way to its content; other elements, such as buttons,
  // stay around their icon.
  if (place.tagName === 'I') place.replaceWith(...place.childNodes);
}
// One listener serves the whole page: the nearest `data-show` around the click names the element
// whose `show` class is switched on or off.
document.addEventListener('click', ({ target }) => {
  const id = target instanceof Element && target.closest<HTMLElement>('[data-show]')?.dataset['show'];
  if (id) document.getElementById(id)?.classList.toggle('show');
});
document.getElementById('theme')?.addEventListener('change', ({ target }) => {
  // The option's text is its value, so the theme's name goes straight into `data-theme` on the
  // root element.
  if (target instanceof HTMLSelectElement) document.documentElement.dataset['theme'] = target.value;
});
