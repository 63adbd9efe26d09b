/** Thanks for the change from downloads to streaming, and says what that brings. */
import './thanks.css';
import { t } from '../../core/text';
import { html, render } from '../../ui/markup/markup';
import { holdFocus } from '../../ui/overlays/hold-focus';
import { openLayer } from '../../ui/overlays/layers';

export interface MovedFiles {
  /** How many downloaded songs there are. */
  files: number;
  /** How many of them came to the likes only now. */
  added: number;
}

const POINTS = [
  [
    '⚡',
    'Sofort hören',
    ['Kein Warten mehr auf Downloads – jeder Song startet sofort, Vorspulen inklusive.'],
  ],
  [
    '♥',
    'Lieblingssongs statt Bibliothek',
    ['Tipp beim Abspielen auf ♥ – der Song ist auf allen deinen Geräten da.'],
  ],
  [
    '🚀',
    'Schneller für alle',
    [
      'Der Server muss keine tausenden Dateien mehr speichern.',
      'Was einmal lief, kommt für alle aus dem Zwischenspeicher',
    ],
  ],
  [
    '📱',
    'Offline hören',
    ['In der Handy-App beim Song auf „Offline speichern“ – dann liegt er direkt auf deinem Handy.'],
  ],
] as const;

const FADE = 260;

function resultText({ files, added }: MovedFiles) {
  if (files === 0) return undefined;
  const text =
    added > 0
      ? html`<b class="no-i18n">${added.toLocaleString('de')} ${t('Songs')}</b> ${t('die du heruntergeladen hattest, sind jetzt in deinen Lieblingssongs. Nichts ist verloren.')}`
      : t('Alle deine heruntergeladenen Songs stehen in deinen Lieblingssongs. Nichts ist verloren.');
  return html`<p class="thanks-result">✅ ${text}</p>`;
}

/** Without a result it has no line about the songs. */
export function showThanks(result: MovedFiles = { files: 0, added: 0 }): void {
  const dialog = document.createElement('div');
  dialog.className = 'modal thanks';
  dialog.role = 'dialog';
  dialog.ariaModal = 'true';
  dialog.ariaLabel = t('Danke, dass du mit uns auf Streaming umsteigst!');
  render(
    dialog,
    html`<div class="modal-box">
      <div class="thanks-heart">💙</div>
      <h2>${t('Danke, dass du mit uns auf Streaming umsteigst!')}</h2>
      <p class="muted">${t('Kavoron spielt ab jetzt jeden Song direkt ab')}. ${t('Antippen, und er läuft.')}</p>
      ${resultText(result)}
      <ul class="thanks-points">${POINTS.map(
        ([icon, heading, sentences]) =>
          html`<li><span>${icon}</span><div><b>${t(heading)}</b><p>${sentences.map((text) => t(text).replace(/\.?$/, '.')).join(' ')}</p></div></li>`,
      )}</ul>
      <button type="button" class="btn large">${t('Alles klar, los geht’s')}</button>
      <p class="thanks-sender">${t('Dein Kavoron-Team')} · RE-Ruroziv</p>
    </div>`,
  );
  document.body.append(dialog);
  // Without a first look at the closed dialog it wouldn't fade in.
  dialog.getBoundingClientRect();
  dialog.classList.add('show');
  const giveFocusBack = holdFocus(dialog);
  const leaveLayer = openLayer(close);

  function close(): void {
    if (!dialog.classList.contains('show')) return;
    dialog.classList.remove('show');
    leaveLayer();
    giveFocusBack();
    setTimeout(() => dialog.remove(), FADE);
  }
  dialog.addEventListener('click', ({ target }) => {
    if (target === dialog || (target instanceof Element && target.closest('.btn'))) close();
  });
  dialog.addEventListener('keydown', (event) => {
    event.stopPropagation();
    if (event.key === 'Enter' || event.key === 'Escape') close();
  });
}
