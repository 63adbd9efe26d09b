/** Thanks for the change from downloads to streaming, and says what that brings. */
import './thanks.css';
import { pageLanguage, t } from '../../core/text';
import { create, html } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';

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

function resultText({ files, added }: MovedFiles) {
  if (files === 0) return undefined;
  const text =
    added > 0
      ? html`<b class="no-i18n">${added.toLocaleString(pageLanguage())} ${t('Songs')}</b> ${t('die du heruntergeladen hattest, sind jetzt in deinen Lieblingssongs. Nichts ist verloren.')}`
      : t('Alle deine heruntergeladenen Songs stehen in deinen Lieblingssongs. Nichts ist verloren.');
  return html`<p class="thanks-result">✅ <bdi>${text}</bdi></p>`;
}

/** Without a result it has no line about the songs. */
export function showThanks(result: MovedFiles = { files: 0, added: 0 }): void {
  const thanks = t('Danke, dass du mit uns auf Streaming umsteigst!');
  const dialog = create(
    html`<div class="modal thanks" aria-label="${thanks}"><div class="modal-box">
      <div class="thanks-heart">💙</div>
      <h2>${thanks}</h2>
      <p class="muted">${t('Kavoron spielt ab jetzt jeden Song direkt ab')}. ${t('Antippen, und er läuft.')}</p>
      ${resultText(result)}
      <ul class="thanks-points">${POINTS.map(
        ([icon, heading, sentences]) =>
          html`<li><span>${icon}</span><div><b>${t(heading)}</b><p>${sentences.map((text) => t(text).replace(/\.?$/, '.')).join(' ')}</p></div></li>`,
      )}</ul>
      <button type="button" class="btn large">${t('Alles klar, los geht’s')}</button>
      <p class="thanks-sender">${t('Dein Kavoron-Team')} · RE-Ruroziv</p>
    </div></div>`,
  );
  const close = openOverlay(dialog, () => close());
  dialog.querySelector('.btn')?.addEventListener('click', close);
  dialog.addEventListener('keydown', ({ key }) => key === 'Enter' && close());
}
