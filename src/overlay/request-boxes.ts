/** What viewers wished for: who wished for the song that plays, what comes next, and how to wish. */
import { isolated } from '../page/core/text';
import { byId } from '../page/ui/markup/elements';
import { html, render } from '../page/ui/markup/markup';
import { rgbOf } from '../shared/overlay-design';
import type { OverlayEvent } from '../shared/stream-overlay';
import { css } from './colors';
import { DEMO_REQUESTS } from './demo-song';
import { root, w } from './overlay-parts';
import { isVizAlone, options, overlay } from './overlay-state';

/** In milliseconds; the program tells more often how the requests stand. */
const VALID_FOR = 30_000;
const MOST = 3;

let data: OverlayEvent | null = null;
let receivedAt = 0;
let drawn = '';

const wish = byId('wish');
const wishList = byId('wishList');

export function takeRequests(event: OverlayEvent): void {
  data = event;
  receivedAt = performance.now();
  renderSr();
}

/** In the preview made-up requests fill what there is none of. */
function srData(): OverlayEvent | null {
  const current = performance.now() - receivedAt > VALID_FOR ? null : data;
  if (!options.preview || !current) return options.preview ? DEMO_REQUESTS : current;
  return {
    ...current,
    open: true,
    connected: true,
    now_by: current.now_by || DEMO_REQUESTS.now_by,
    now_title: current.now_by ? current.now_title : null,
    next: current.next?.length ? current.next : DEMO_REQUESTS.next,
  };
}

export function renderSr(): void {
  const { show, theme } = overlay.design;
  const requests = srData();
  const title = overlay.shown?.title;
  const wished = requests?.now_title;
  const isWished = options.preview || !wished || !title || wished.toLowerCase() === title.toLowerCase();
  const by = (isWished && requests?.now_by) || '';
  const next = requests?.next ?? [];
  const color = theme.colorMode === 'custom' ? rgbOf(theme.accent) : overlay.a1;

  w.classList.toggle('sr-wish', show.wish && by !== '');
  w.classList.toggle('sr-list', show.wishes && next.length > 0 && !isVizAlone());
  w.classList.toggle(
    'sr-hint',
    show.srhint && Boolean(requests?.open && requests.connected) && !isVizAlone(),
  );
  root.style.setProperty('--wish', css(color));
  root.style.setProperty('--wish-soft', css(color, 0.22));
  root.style.setProperty('--wish-line', css(color, 0.55));
  const text = wish.querySelector('span');
  if (text) text.textContent = by && `Wunsch von @${isolated(by)}`;
  byId('srCmd').textContent = requests?.cmd || '!sr';

  const entries = JSON.stringify(next);
  if (entries === drawn) return;
  drawn = entries;
  render(
    wishList,
    html`${next
      .slice(0, MOST)
      .map(
        ({ title, artist, viewer }, index) =>
          html`<li><i>${index + 1}</i><span>${isolated(title)}${artist && html`<small> · ${isolated(artist)}</small>`}</span><b>@${isolated(viewer)}</b></li>`,
      )}`,
  );
}
