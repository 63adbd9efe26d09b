/**
 * Tells of a new version: a dialog with the changes, an icon in the sidebar that loads and then installs it, and the
 * download's progress. The main process decides what happens when.
 */
import './update-display.css';
import { haptic } from '../core/haptic';
import { page, state, wrap } from '../core/page';
import { t, tf } from '../core/text';
import { addSidebarBox, addToSidebarFooter } from '../frame/sidebar/sidebar';
import { handleActions } from '../ui/markup/actions';
import { byId } from '../ui/markup/elements';
import { downloadIcon } from '../ui/markup/icons';
import { create, html } from '../ui/markup/markup';
import { openOverlay } from '../ui/overlays/overlays';

let updateState: 'idle' | 'available' | 'downloading' | 'ready' = 'idle';

function show(now: typeof updateState, tip: string): void {
  updateState = now;
  const button = byId('updateIconBtn');
  button.hidden = false;
  button.classList.toggle('downloading', now === 'downloading');
  button.classList.toggle('ready', now === 'ready');
  button.title = tip;
}

function showProgress(percent: number): void {
  byId('updateProgressRow').hidden = false;
  byId('updateProgressFill').style.width = `${percent}%`;
  byId('updateProgressLabel').textContent = `${percent}%`;
}

function handleUpdateBannerClick(): void {
  haptic();
  if (updateState === 'available') window.DesktopBridge?.startUpdateDownload();
  if (updateState === 'ready') window.DesktopBridge?.installUpdateNow();
}

let closeDialog = () => {};

function showUpdateChangelogModal(version: string, changes: readonly string[]): void {
  closeDialog();
  const overlay = create(
    html`
      <div class="modal" id="updateChangelogOverlay" aria-labelledby="updateTitle">
        <div class="modal-box">
          <div class="update-head">
            <span class="update-mark">${downloadIcon}</span>
            <div><h3 id="updateTitle">Update verfügbar</h3><p class="muted">${tf('Version {0}', version)}</p></div>
          </div>
          <ul class="selectable">${
            changes.length > 0
              ? changes.map((change) => html`<li>${change}</li>`)
              : html`<li>Kleinere Verbesserungen und Fehlerbehebungen.</li>`
          }</ul>
          <div class="modal-actions">
            <button type="button" class="btn secondary" data-click="later">Später</button>
            <button type="button" class="btn" data-click="load">Jetzt laden</button>
          </div>
        </div>
      </div>`,
  );
  closeDialog = openOverlay(overlay, () => closeDialog(), { fillsWindow: true });
  handleActions(overlay, {
    later: () => closeDialog(),
    load() {
      closeDialog();
      handleUpdateBannerClick();
    },
  });
}

/** The dialog of a version that was offered while the sign-in screen covered the page. */
let showOffer: (() => void) | undefined;

function showOfferOnPage(): void {
  if (!state.currentAuthUser) return;
  showOffer?.();
  showOffer = undefined;
}

export function startUpdateDisplay(): void {
  const bridge = window.DesktopBridge;
  if (!bridge) return;
  const button = create(
    html`<button type="button" class="icon-btn small" id="updateIconBtn" hidden>${downloadIcon}</button>`,
  );
  button.addEventListener('click', handleUpdateBannerClick);
  addToSidebarFooter(button, 80);
  const progress = html`<div id="updateProgressRow" hidden><div class="update-track"><div id="updateProgressFill"></div></div><span class="time" id="updateProgressLabel">0%</span></div>`;
  addSidebarBox(create(progress), 110);

  bridge.onUpdateAvailable((version, changes) => {
    show('available', tf('Update {0} verfügbar - klicken zum Herunterladen', version));
    showOffer = () => showUpdateChangelogModal(version, changes ?? []);
    showOfferOnPage();
  });
  const beneath = wrap(page, 'hideAuthGate', () => {
    beneath();
    showOfferOnPage();
  });
  bridge.onUpdateDownloadProgress((percent) => {
    show('downloading', tf('Wird geladen... {0}%', percent));
    showProgress(percent);
  });
  bridge.onUpdateReady(() => {
    show('ready', t('Update bereit - klicken zum Neustarten'));
    byId('updateProgressRow').hidden = true;
  });
}
