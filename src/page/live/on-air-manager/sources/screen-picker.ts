/** The program's own choice of a screen or a window to share. */
import type { CaptureSource } from '../../../../shared/records';
import { t } from '../../../core/text';
import { setPressed } from '../../../ui/controls/pressed';
import { handleActions } from '../../../ui/markup/actions';
import { monitorIcon } from '../../../ui/markup/icons';
import { create, html, render, setBackground } from '../../../ui/markup/markup';
import { openOverlay } from '../../../ui/overlays/overlays';
import { cfg, saveCfg } from '../manager-settings';

interface ScreenPick {
  id: string;
  /** Whether the PC's sound goes along. */
  audio: boolean;
}

/** The system's own names for the only screen, in English whatever its language. */
const ONLY_SCREEN = /^(Entire screen|Screen 1)$/i;

const nameOf = ({ screen, name }: CaptureSource): string =>
  screen && ONLY_SCREEN.test(name) ? t('Ganzer Bildschirm') : name;

const tile = (source: CaptureSource, index: number) => html`
  <button type="button" class="oam-pick" data-click="choose ${index}" data-dblclick="share ${index}">
    <span class="cover">${monitorIcon}</span>
    <span class="cut no-i18n">${nameOf(source)}</span>
  </button>`;

/** Null when the user picks nothing. */
export function pickScreen(): Promise<ScreenPick | null> {
  const overlay = create(html`
    <div class="modal" aria-labelledby="oamPickTitle">
      <div class="modal-box oam-picker">
        <h3 id="oamPickTitle">Was möchtest du teilen?</h3>
        <p>Ganzer Bildschirm oder ein einzelnes Fenster.</p>
        <div class="oam-picks" aria-live="polite"><p class="hint">Lädt …</p></div>
        <label class="option">
          <input type="checkbox" class="check" ${cfg.scrAudio && 'checked'} />
          <span>PC-Ton mitsenden (z. B. Spiel oder anderes DJ-Programm)</span>
        </label>
        <div class="modal-actions">
          <button type="button" class="btn secondary" data-click="cancel">Abbrechen</button>
          <button type="button" class="btn" data-click="share" disabled>Teilen</button>
        </div>
      </div>
    </div>`);
  const grid = overlay.querySelector('.oam-picks') as HTMLElement;
  const box = overlay.querySelector('.check') as HTMLInputElement;
  const shareButton = overlay.querySelector('[data-click="share"]') as HTMLButtonElement;
  let sources: CaptureSource[] = [];
  let chosen: CaptureSource | undefined;

  return new Promise((resolve) => {
    const finish = (source?: CaptureSource) => {
      close();
      resolve(source ? { id: source.id, audio: box.checked } : null);
    };
    const close = openOverlay(overlay, finish, { focus: null });

    handleActions(overlay, {
      cancel: () => finish(),
      choose({ index, element }) {
        chosen = sources[index];
        for (const other of grid.children) setPressed(other, other === element);
        shareButton.disabled = false;
      },
      share({ event, index }) {
        // A double click is a quick way for once; the box is remembered only with the button.
        if (event.type === 'dblclick') return finish(sources[index]);
        cfg.scrAudio = box.checked;
        saveCfg();
        finish(chosen);
      },
    });

    void window.DesktopBridge?.onairSources().then((found) => {
      sources = found;
      if (found.length === 0) return render(grid, html`<p class="hint">Keine Quellen gefunden.</p>`);
      render(grid, html`${found.map(tile)}`);
      for (const [index, picture] of grid.querySelectorAll<HTMLElement>('.cover').entries()) {
        setBackground(picture, found[index]?.thumb);
      }
    });
  });
}
