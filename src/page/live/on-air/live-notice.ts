/** Tells the user that a DJ whom they follow has gone live. */
import { onSignInChange, perUser } from '../../core/session';
import { t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { create, html } from '../../ui/markup/markup';
import type { LiveDj } from './directory';
import { avatarMarkup, closeIcon } from './on-air-parts';

const SHOWN_FOR = 15_000;

/** Who was live when the directory was last read; undefined before the first time. */
const known = perUser(() => ({ live: undefined as Set<number> | undefined }));

let hide = () => {};

export function startLiveNotices(): void {
  onSignInChange(() => hide());
}

/** Who was live already is no news, be it when the program started or when the user followed them. */
export function announceFollowed(following: readonly LiveDj[], others: readonly LiveDj[]): void {
  const followed = following.filter((dj) => dj.live);
  const former = known().live;
  known().live = new Set([...followed, ...others].map(({ id }) => id));
  const watched = window.KavoronOnAir?.watched?.();
  const newest = former && followed.findLast(({ id }) => !former.has(id) && id !== watched);
  if (newest) show(newest);
}

function show(dj: LiveDj): void {
  hide();
  const card = create(html`<div class="oa-notice main-only" role="status">
    ${avatarMarkup(dj)}
    <div class="row-text">
      <b class="row-title no-i18n">${dj.name}</b>
      <span class="row-sub">${t('ist jetzt live')}</span>
      <span class="row-sub no-i18n">${dj.title}</span>
    </div>
    <button type="button" class="btn small" data-click="watch">${t('Zuschauen')}</button>
    <button type="button" class="icon-btn small" data-click="close" title="${t('Schließen')}">${closeIcon}</button>
  </div>`);
  const timer = setTimeout(() => hide(), SHOWN_FOR);
  hide = () => {
    clearTimeout(timer);
    card.remove();
  };
  handleActions(card, {
    close: () => hide(),
    watch() {
      hide();
      window.KavoronOnAir?.watch?.(dj.id);
    },
  });
  document.body.append(card);
}
