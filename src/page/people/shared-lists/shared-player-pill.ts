/** Shows at the bottom of the window what a shared list or its party plays, while the list itself isn't open. */
import { isolated, t, tf } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { closeIcon, pauseIcon, playIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { currentRun, onSharedPlaying, sharedAudioEl } from './shared-player';
import { titleOf } from './song-names';

let pill: HTMLElement | undefined;
let isCovered = false;

/** While a list is open, it shows itself what plays. */
export function coverPill(covered: boolean): void {
  isCovered = covered;
  drawPill();
}

function drawPill(): void {
  const run = currentRun();
  const track = run?.track();
  if (!pill) return;
  pill.hidden = !track || isCovered;
  if (!run || !track) return;
  const song = [track.artist, titleOf(track)].filter(Boolean).map(isolated).join(' – ');
  const isPlaying = !sharedAudioEl.paused;
  redrawParts(pill, () => [
    html`<button type="button" class="gp-what no-i18n" data-click="open">${run.kind === 'party' ? tf('🎉 Party: {0}', song) : `🎶 ${song}`}</button>`,
    html`<button type="button" class="icon-btn small" data-click="toggle" title="${isPlaying ? t('Pause') : t('Abspielen')}">${isPlaying ? pauseIcon : playIcon}</button>`,
    html`<button type="button" class="icon-btn small" data-click="close" title="${t('Beenden')}">${closeIcon}</button>`,
  ]);
}

export function startPill(openList: (id: number) => void): void {
  pill = create(html`<div class="gp-pill main-only" id="gpPill" hidden></div>`);
  document.body.append(pill);
  handleActions(pill, {
    open() {
      const run = currentRun();
      if (run) openList(run.listId);
    },
    toggle: () => currentRun()?.toggle(),
    close: () => currentRun()?.close(),
  });
  onSharedPlaying(drawPill);
}
