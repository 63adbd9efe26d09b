/** The windows that tell what is new: in one release, and in all of them with a search. */
import './release-windows.css';
import { tf } from '../../core/text';
import type { ChangelogChange, ChangelogRelease } from '../../facades/guides';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, searchIcon, sparklesIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { openOverlay } from '../../ui/overlays/overlays';

const KIND = {
  new: { label: 'NEU', color: '#2ED573' },
  improved: { label: 'BESSER', color: '#3FA9FF' },
  fixed: { label: 'BEHOBEN', color: '#FFB020' },
  security: { label: 'SICHERHEIT', color: '#FF5F6D' },
} as const;

const changeRow = ({ kind, title, detail, sub }: ChangelogChange) => html`
  <li class="wn-change">
    <span class="wn-kind" style="--kind:${KIND[kind].color}">${KIND[kind].label}</span>
    <div class="no-i18n">
      <b>${title}</b>
      ${detail && html`<p>${detail}</p>`}
      ${sub.length > 0 && html`<ul>${sub.map((point) => html`<li>${point}</li>`)}</ul>`}
    </div>
  </li>`;

let closeWindow = () => {};

function openWindow(markup: Markup, actions: Parameters<typeof handleActions>[1], focus: string): void {
  closeWindow();
  const overlay = create(markup);
  handleActions(overlay, { close: () => closeWindow(), ...actions });
  closeWindow = openOverlay(overlay, () => closeWindow(), {
    focus: overlay.querySelector<HTMLElement>(focus),
  });
}

/** With `showAll` the window leads on to the other releases. */
export function openRelease({ version, headline, changes }: ChangelogRelease, showAll?: () => void): void {
  openWindow(
    html`<div class="modal wn-bg" aria-labelledby="wnTitle"><div class="modal-box wn-release">
      <div class="wn-mark">${sparklesIcon}</div>
      <h2 id="wnTitle">${tf('Was ist neu in {0}', version)}</h2>
      <p class="wn-headline no-i18n">${headline}</p>
      <ul class="wn-changes selectable" tabindex="0">${changes.map(changeRow)}</ul>
      <button type="button" class="btn large" data-click="close">Los geht's</button>
      ${showAll && html`<button type="button" class="btn quiet" data-click="all">Alle Änderungen ansehen</button>`}
    </div></div>`,
    { all: () => showAll?.() },
    '.btn',
  );
}

/** What a user reads there, in lower case. */
const textOf = (markup: Markup) => (create(html`<p>${markup}</p>`).textContent ?? '').toLowerCase();

/** Each release that has the text, with those of its changes that have it. */
export function searchReleases(
  releases: readonly ChangelogRelease[],
  text: string,
): readonly ChangelogRelease[] {
  const query = text.trim().toLowerCase();
  if (!query) return releases;
  return releases
    .map((release) => ({
      ...release,
      changes: release.changes.filter(({ title, detail, sub }) =>
        textOf(html`${title} ${detail} ${sub.map((point) => html`${point} `)}`).includes(query),
      ),
    }))
    .filter(
      ({ version, headline, changes }) =>
        changes.length > 0 || version.includes(query) || headline.toLowerCase().includes(query),
    );
}

const releaseBlock = ({ version, headline, date, changes }: ChangelogRelease, installed: string) => html`
  <section class="card ${version === installed && 'on'}">
    <h3 class="line">${tf('Version {0}', version)}${version === installed && html` <span class="badge accent">INSTALLIERT</span>`}</h3>
    <p class="hint">${date && html`${date} · `}${headline}</p>
    ${changes.length > 0 && html`<ul class="wn-changes">${changes.map(changeRow)}</ul>`}
  </section>`;

export function openReleases(releases: readonly ChangelogRelease[], installed: string): void {
  const draw = () => {
    const found = searchReleases(releases, byId('wnSearch', HTMLInputElement).value);
    redraw(
      byId('wnReleases'),
      found.length > 0
        ? html`${found.map((release) => releaseBlock(release, installed))}`
        : html`<section class="card">Nichts gefunden.</section>`,
    );
  };
  openWindow(
    html`<div class="modal wn-bg" aria-labelledby="wnTitle"><div class="modal-box wn-all">
      <div class="line">
        <span class="wn-mark">${sparklesIcon}</span><h2 id="wnTitle">Was ist neu</h2>
        <button type="button" class="icon-btn push" data-click="close" title="Schließen">${closeIcon}</button>
      </div>
      <div class="search">${searchIcon}<input id="wnSearch" type="search" data-input="search" placeholder="In allen Änderungen suchen …" spellcheck="false" /></div>
      <div class="selectable" id="wnReleases" tabindex="0"></div>
    </div></div>`,
    { search: draw },
    '#wnSearch',
  );
  draw();
}
