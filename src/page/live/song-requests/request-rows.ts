/** The rows of open and of finished song requests. */
import { formatTime, joinFacts, t, tf } from '../../core/text';
import { cover, throttledLoadCovers } from '../../ui/lists/covers';
import { closeIcon, nextIcon, noteIcon, plusIcon, refreshIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { isPressed, whenReleased } from '../../ui/markup/press';
import { redrawParts } from '../../ui/markup/redraw';
import { ageOf, factLine, paidPoints, songTitle } from './request-parts';
import type { SongRequest } from './request-records';
import type { RowAction } from './row-actions';

const STATUS: Partial<Record<SongRequest['status'], string>> = {
  searching: 'Suche …',
  loading: 'Wird vorbereitet …',
  ready: '✓ Bereit',
  accepted: 'Angenommen – kommt, sobald geladen',
};
const RUNNING: readonly SongRequest['status'][] = ['searching', 'loading', 'accepted'];

const FINISHED: Partial<Record<SongRequest['status'], string>> = {
  queued: 'In der Warteschlange',
  played: 'Gespielt',
  rejected: 'Abgelehnt',
  removed: 'Entfernt',
  failed: 'Fehlgeschlagen',
};

function statusOf({ status, error }: SongRequest): string {
  if (status === 'failed') return `✗ ${error || t('Fehler')}`;
  return t(STATUS[status] ?? '');
}

const picture = (filename?: string) =>
  filename ? cover(filename) : html`<span class="cover">${noteIcon}</span>`;

const ACTIONS: Partial<Record<SongRequest['status'], readonly [RowAction, string, Markup][]>> = {
  failed: [
    ['retry', 'Erneut versuchen', refreshIcon],
    ['reject', 'Entfernen', closeIcon],
  ],
  accepted: [['reject', 'Doch nicht', closeIcon]],
};
const USUAL_ACTIONS: readonly [RowAction, string, Markup][] = [
  ['next', 'Als Nächstes spielen', nextIcon],
  ['end', 'In die Warteschlange', plusIcon],
  ['reject', 'Ablehnen', closeIcon],
];

function requestRow(request: SongRequest, isBusy: boolean): Markup {
  const { id, status, platform, viewer, title, source_title, from_library, filename, duration, created } =
    request;
  const source = source_title && source_title !== title && !from_library && request.query;
  return html`<div class="row sm-row ${status}">
    ${picture(filename)}
    <span class="row-text">
      <span class="row-title no-i18n">${songTitle(request)}</span>
      <span class="row-sub no-i18n">${factLine(platform, tf('von @{0}', viewer), paidPoints(request))}</span>
      <span class="row-sub no-i18n">${RUNNING.includes(status) && html`<i class="spinner"></i>`}${joinFacts(
        statusOf(request),
        from_library && t('aus deiner Bibliothek'),
        duration && formatTime(duration * 1000),
        ageOf(created),
      )}</span>
      ${source && html`<span class="row-sub no-i18n">„${source}“</span>`}
    </span>
    <span class="sm-actions">${(ACTIONS[status] ?? USUAL_ACTIONS).map(
      ([action, tip, icon]) =>
        html`<button type="button" class="icon-btn" title="${t(tip)}" data-click="${action} ${id}" ${isBusy && 'disabled'}>${icon}</button>`,
    )}</span>
  </div>`;
}

function newPlace(id: number): HTMLElement {
  const place = create(html`<li class="sm-new" data-id="${id}"></li>`);
  // Otherwise it would slide in again with the view.
  place.addEventListener('animationend', () => place.classList.remove('sm-new'), { once: true });
  return place;
}

/** Each request keeps its place in the document, so that it slides in once, and nothing moves under the pointer in vain. */
export function drawRequests(
  list: HTMLElement,
  requests: readonly SongRequest[],
  busy: ReadonlySet<number>,
): void {
  if (isPressed(list)) {
    whenReleased(() => drawRequests(list, requests, busy));
    return;
  }
  const places = new Map(
    [...list.children].map((place) => [Number((place as HTMLElement).dataset['id']), place]),
  );
  for (const [id, place] of places) if (!requests.some((request) => request.id === id)) place.remove();
  for (const [index, request] of requests.entries()) {
    const place = places.get(request.id) ?? newPlace(request.id);
    if (list.children[index] !== place) list.insertBefore(place, list.children[index] ?? null);
    redrawParts(place, () => [requestRow(request, busy.has(request.id))]);
  }
  throttledLoadCovers(list);
}

export function historyRow(request: SongRequest): Markup {
  const { status, platform, viewer, filename, error, created, updated } = request;
  const wasQueued = status === 'queued' || status === 'played';
  return html`<div class="row sm-row sm-old">
    ${picture(wasQueued ? filename : undefined)}
    <span class="row-text">
      <span class="row-title no-i18n">${songTitle(request)}</span>
      <span class="row-sub no-i18n">${factLine(
        platform,
        `@${viewer}`,
        paidPoints(request),
        t(FINISHED[status] ?? status),
        status !== 'played' && error,
        ageOf(updated ?? created),
      )}</span>
    </span>
  </div>`;
}
