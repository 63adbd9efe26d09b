/** The parts of which the administrators' tabs are built. */
import { clamp } from '../../../shared/clamp';
import type { ReplyRecord } from '../../core/request';
import { grouped, t } from '../../core/text';
import type { Action } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { pctCls } from './admin-formats';

/** What the tab needs to show itself, and to be brought up to date. */
export interface ShownTab {
  /** Asks the server anew, and draws. What fails leaves what was there, or says why. Completes with the answer. */
  load(): Promise<ReplyRecord>;
}

export interface AdminTab {
  key: string;
  label: string;
  /** Its figures live: it is loaded again and again while somebody looks. */
  isLive?: true;
  /** Builds the tab in its element, which is all its own. */
  start(body: HTMLElement): ShownTab;
}

export const loading = (text = 'Lade …'): Markup =>
  html`<p class="adm-empty" role="status"><span class="spinner"></span> ${t(text)}</p>`;

export const failure = (text: string, title?: string): Markup => html`<section class="card stack">
  ${title && html`<h3 class="label">${t(title)}</h3>`}
  <p>${text}</p>
</section>`;

interface Section {
  title: string;
  /** Beside the title: a number, or a button. */
  aside?: Markup | string | number;
  hint?: Markup | string | false;
  rows: readonly Markup[];
  empty?: string;
}

export const section = ({
  title,
  aside,
  hint,
  rows,
  empty = '',
}: Section): Markup => html`<section class="card">
  <header class="adm-card-h"><h3 class="label">${t(title)}</h3><span class="time">${aside}</span></header>
  ${hint && html`<p class="hint">${hint}</p>`}
  ${rows.length > 0 ? html`<ul class="adm-rows">${rows}</ul>` : html`<p class="adm-empty">${t(empty)}</p>`}
</section>`;

interface Row {
  /** Green, grey or red; none without it. */
  dot?: 'on' | '' | 'off';
  title: Markup | string;
  lines: readonly (Markup | string | false)[];
  buttons?: readonly (Markup | false)[];
}

/** What the row tells comes from the server, so nothing of it is translated but what went through `t`. */
export const row = ({ dot, title, lines, buttons = [] }: Row): Markup => html`<li class="adm-r no-i18n">
  ${dot !== undefined && html`<span class="dot ${dot}"></span>`}
  <div class="adm-r-text"><b>${title}</b>${lines.filter(Boolean).map((line) => html`<small>${line}</small>`)}</div>
  ${buttons.length > 0 && html`<div class="adm-r-end">${buttons.filter((one) => one !== false)}</div>`}
</li>`;

/** Its action's argument is the place of what it acts on, in the list that the tab holds. */
export const button = (action: string, label: string, { danger = false, disabled = false } = {}): Markup =>
  html`<button type="button" class="btn small ${danger ? 'danger' : 'secondary'}" data-click="${action}" ${disabled && html`disabled`}>${t(label)}</button>`;

export const meter = (percent: number, judged = true): Markup =>
  html`<div class="adm-meter ${judged && pctCls(percent)}"><i style="width:${clamp(percent, 0, 100)}%"></i></div>`;

interface Tile {
  label: string;
  value: string | number;
  sub?: string;
  /** How full it is. */
  percent?: number | undefined;
  /** What a click does, and the tip that says so. */
  click?: { action: string; tip: string };
}

export function tile({ label, value, sub, percent, click }: Tile): Markup {
  const figure = typeof value === 'number' ? grouped(value) : value;
  const content = html`<span class="label">${t(label)}</span>
    <b class="no-i18n" title="${figure}">${figure}</b>
    ${sub && html`<small class="no-i18n" title="${sub}">${sub}${click && html` · <span class="adm-more">${t('Details')} ›</span>`}</small>`}
    ${percent !== undefined && meter(percent)}`;
  return click
    ? html`<button type="button" class="adm-tile click" data-click="${click.action}" title="${t(click.tip)}">${content}</button>`
    : html`<div class="adm-tile">${content}</div>`;
}

/** A choice of which one is on; the buttons' action gets the place of the chosen one. */
export const segments = <Value>(
  action: string,
  label: string,
  choices: readonly (readonly [value: Value, label: string])[],
  chosen: Value,
): Markup =>
  html`<div class="adm-seg" role="group" aria-label="${t(label)}">${choices.map(
    ([value, name], index) =>
      html`<button type="button" class="chip ${value === chosen && 'on'}" aria-pressed="${String(value === chosen)}" data-click="${action} ${index}">${t(name)}</button>`,
  )}</div>`;

export type Actions = Readonly<Record<string, Action>>;
