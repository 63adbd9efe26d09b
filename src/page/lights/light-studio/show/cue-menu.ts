/** What can be done at a point of the song that the lights follow: the user's own light cues, above all. */
import { clamp } from '../../../../shared/clamp';
import { page } from '../../../core/page';
import { t, tf } from '../../../core/text';
import { playFromTime } from '../../../dj/hot-cues/cue-list';
import { forgetMap } from '../../../dj/song-map/song-map';
import type { SongMapRecord } from '../../../facades/dj';
import type { LightCue } from '../../../facades/lights';
import { handleActions } from '../../../ui/markup/actions';
import { create, html, type Markup } from '../../../ui/markup/markup';
import { type OpenMenu, openMenu } from '../../../ui/overlays/menu';
import { CUE_TYPES } from '../../light-core/hearing/light-cues';
import { addCue, clearCues, delCue, getCues } from '../../light-show/own-cues';
import { rig } from '../../light-show/show-rig';
import { reanalyze } from '../../light-show/wanted-maps';
import { CUE_COLS } from '../light-studio-tables';
import { root } from '../light-studio-window';
import { drawSongMap, fmtT, isSong, shareAt, shownMap, timeAt } from './song-strip';

/** The part of the strip within which a click means the cue that is there. */
const NEAR = 0.012;
/** How far the pointer lies inside the menu, and above it. */
const [INSIDE, ABOVE] = [20, 12];
/** Beats that sound before the point. */
const RUN_UP = 8;

let menu: OpenMenu | undefined;

function entriesAt(time: number, near: LightCue | undefined, cues: number): Markup {
  const entry = (action: string, symbol: string, text: string, look = '') =>
    html`<button type="button" class="menu-item ${look}" data-click="${action}"><i>${symbol}</i>${text}</button>`;
  const line = html`<div class="menu-line"></div>`;
  const nameOf = (type: string) => (Object.hasOwn(CUE_TYPES, type) ? t(CUE_TYPES[type]?.n ?? type) : type);
  return html`<div class="menu li-cues" aria-label="${t('Licht-Cue')}">
    <h3>${tf('Licht-Cue bei {0}', fmtT(time))}</h3>
    ${near && html`${entry('delete', '🗑', tf('Cue löschen: {0}', nameOf(near.type)), 'danger')}${line}`}
    ${Object.entries(CUE_TYPES)
      .filter(([type]) => type !== 'color')
      .map(([type, { i: symbol, n }]) => entry(`add ${type}`, symbol, t(n)))}
    <div class="li-cue-colors"><span>🎨 ${t('Farbe ab hier')}</span>
      ${CUE_COLS.map((color) => html`<button type="button" data-click="color ${color}" style="background:${color}" aria-label="${color}"></button>`)}</div>
    ${line}
    ${entry('play', '▶', t('Kurz davor abspielen'))}
    ${entry('analyse', '↻', t('Song neu analysieren'))}
    ${cues > 0 && entry('clear', '✕', tf('Alle {0} Cues dieses Songs löschen', cues))}
  </div>`;
}

async function analyseAgain(track: string): Promise<void> {
  if (!(await page.showConfirm(t('Diesen Song neu analysieren?')))) return;
  forgetMap(track);
  reanalyze(track);
}

async function clearAll(track: string): Promise<void> {
  if (!(await page.showConfirm(t('Alle eigenen Cues dieses Songs löschen?')))) return;
  clearCues(track);
}

function open(track: string, map: SongMapRecord, share: number, strip: HTMLElement, click: MouseEvent): void {
  const time = timeAt(map, share);
  const cues = getCues(track);
  const first = cues.find((cue) => Math.abs(shareAt(map, cue.t) - share) < NEAR);
  // Of several in one place the last covers the others on the strip, and is the one that goes.
  const near = cues.findLast((cue) => cue.t === first?.t);
  const element = create(entriesAt(time, near, cues.length));
  handleActions(element, {
    add: ({ argument }) => void addCue(track, time, argument),
    color: ({ argument }) => void addCue(track, time, 'color', argument),
    delete: () => near && delCue(track, near.t, 0.01),
    // A player that refuses says so itself.
    play: () => void playFromTime(Math.max(0, time - (RUN_UP * 60) / map.bpm)).catch(() => {}),
    analyse: () => void analyseAgain(track),
    clear: () => void clearAll(track),
  });
  root.append(element);
  const close = () => {
    menu = undefined;
    element.remove();
    drawSongMap();
  };
  menu = openMenu(element, click.clientX - INSIDE, click.clientY + ABOVE, close, strip);
}

/** At a click on the strip, if it shows a song's map. */
export function openCueMenu(strip: HTMLElement, click: MouseEvent): void {
  closeCueMenu();
  const { track } = rig.music;
  const map = shownMap();
  if (!map || !isSong(track)) return;
  const { left, width } = strip.getBoundingClientRect();
  open(track, map, clamp((click.clientX - left) / width, 0, 1), strip, click);
}

export function closeCueMenu(): void {
  menu?.close();
}
