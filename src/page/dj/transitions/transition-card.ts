/** The settings' card that says how songs follow each other. */
import './transition-card.css';
import { type Poll, startPoll } from '../../core/poll';
import { t } from '../../core/text';
import type { TransitionSettings } from '../../facades/dj';
import { addCard, settingsPage } from '../../frame/settings/settings-pages';
import { chooseChip } from '../../ui/controls/chips';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, type Markup } from '../../ui/markup/markup';
import { redrawParts, redrawText } from '../../ui/markup/redraw';
import { noteParts } from './mix-note';
import { settings } from './transition-settings';

const MODES: Readonly<Record<TransitionSettings['mode'], string>> = {
  off: 'Lieder folgen ohne Übergang aufeinander.',
  crossfade: 'Der nächste Titel wird eingeblendet, während der alte ausklingt – feste Dauer.',
  smart:
    'Wie ein DJ: Der Server analysiert jeden Song (Tempo, Takt, Phrasen, Intro/Drop/Outro, Tonart, Genre) und Kavoron wählt pro Übergang die passende Technik – EQ-Blend (Intro über Outro, sauberer Bass-Tausch auf der Phrase), Cut auf der Eins (direkt in den Drop), Build & Drop, Echo-Out, Bremse oder Tempo-Brücke. Ein Begrenzer verhindert, dass es zu laut wird.',
};
const STYLES: Readonly<Record<TransitionSettings['style'], string>> = {
  party:
    'Wie ein DJ-Set: letzter Refrain/Drop wird immer ausgespielt, nie zwei Gesänge übereinander – Blend, Cut, Echo oder Bremse je nach Songs. Mit 👍/👎 nach einem Mix lernt der Smart-DJ mit.',
  smooth: 'Ruhiges Ineinanderblenden',
};

/** Settings of which one of few values is chosen, as the chips name them. */
const CHOICES = {
  mode: { off: 'Aus', crossfade: 'Überblenden', smart: '✦ Smart-Mix' },
  style: { party: '🔥 Party', smooth: 'Sanft' },
  order: { 0: 'Aus', 3: '3', 5: '5' },
  mashup: { 0: 'Aus', 8: '8', 16: '16', 32: '32' },
  shorten: { full: 'Ganz', '2min': '~2 Min', '1min': '~1 Min' },
} as const;
type Choice = keyof typeof CHOICES;
const SWITCHES = ['bridge', 'fx', 'normalize', 'smoothPause'] as const;

const isChoice = (name: string): name is Choice => Object.hasOwn(CHOICES, name);

const isSmart = () => settings.mode === 'smart';
const isParty = () => isSmart() && settings.style !== 'smooth';
/** When the rows are of use that aren't always. */
const ROWS: Readonly<Record<string, () => boolean>> = {
  smart: isSmart,
  party: isParty,
  crossfade: () => settings.mode === 'crossfade',
  levels: () => settings.mode !== 'off',
};

function tabs(name: Choice, label: string): Markup {
  const chips = Object.entries(CHOICES[name]).map(
    ([value, text]) =>
      html`<button type="button" class="chip" data-group="transition-${name}" data-value="${value}">${text}</button>`,
  );
  return html`<div class="tabs" role="group" aria-label="${label}" data-change="choose ${name}">${chips}</div>`;
}

function choiceRow(name: Choice, row: string, title: string, hint: string, extraClass = ''): Markup {
  return html`<div class="option ${extraClass}" data-row="${row}"><span>${title}<small class="hint" id="hint-${name}">${hint}</small></span>${tabs(name, title)}</div>`;
}

function switchRow(
  name: (typeof SWITCHES)[number],
  row: string,
  title: string,
  hint: string,
  extraClass = '',
): Markup {
  return html`<label class="option ${extraClass}" data-row="${row}"><span>${title}<small class="hint">${hint}</small></span>
    <input type="checkbox" role="switch" class="switch" aria-label="${title}" data-change="switch ${name}" /></label>`;
}

const card = () => html`<section class="card" id="transitionCard">
  <h3 class="label">Übergänge</h3>
  ${tabs('mode', 'Übergänge')}
  <p class="hint" id="hint-mode"></p>
  ${choiceRow('style', 'smart', 'Mix-Stil', '')}
  ${choiceRow(
    'order',
    'smart',
    'Smart-Reihenfolge',
    'Holt aus den nächsten Songs der Warteschlange den passendsten nach vorne (Tempo, Tonart, Energie, Stil). Kein Song wird mehr als 2× übersprungen, „Als Nächstes“ bleibt, wo es ist',
  )}
  ${switchRow(
    'bridge',
    'party',
    'Tempo-Brücke',
    'Auch bei Tempo-Unterschied bis ~20 % (z. B. 126 → 150 BPM) beatgenau: der alte Song wird langsamer, der neue startet schneller, beide treffen sich in der Mitte. Größere Sprünge (z. B. Hardstyle → 80er-Pop) macht die Bremse',
    'tc-first',
  )}
  ${choiceRow(
    'mashup',
    'party',
    'Mashup',
    'Beide Songs laufen 8/16/32 Takte zusammen – Beat & Bass vom alten, Gesang & Melodie vom neuen',
  )}
  ${choiceRow(
    'shorten',
    'party',
    'Songs kürzen',
    'Früher wechseln – wie ein DJ, der nicht jeden Song ausspielt (immer auf einer Phrase)',
  )}
  ${switchRow('fx', 'party', 'Effekte', 'Echo, Filter und Plattenteller-Bremse beim Übergang')}
  <label class="option" data-row="crossfade"><span>Dauer</span><span class="tc-seconds">
    <input type="range" class="range" id="transitionSeconds" min="1" max="12" data-input="seconds" />
    <output class="no-i18n" id="transitionSecondsText" for="transitionSeconds"></output></span></label>
  ${switchRow('normalize', 'levels', 'Lautstärke angleichen', 'Leise und laute Songs klingen gleich laut', 'tc-first')}
  ${switchRow('smoothPause', '', 'Sanft pausieren', 'Kurzes Aus- und Einblenden bei Pause/Fortsetzen')}
  <p class="hint" id="mixNote"></p>
</section>`;

function refresh(region: HTMLElement): void {
  for (const row of region.querySelectorAll<HTMLElement>('[data-row]')) {
    row.hidden = ROWS[row.dataset['row'] ?? '']?.() === false;
  }
  for (const picker of region.querySelectorAll<HTMLElement>('.tabs')) {
    const name = picker.dataset['change']?.split(' ')[1] ?? '';
    if (isChoice(name)) chooseChip(picker, String(settings[name]));
  }
  for (const name of SWITCHES) {
    const input = region.querySelector<HTMLInputElement>(`[data-change="switch ${name}"]`);
    if (input) input.checked = settings[name];
  }
  byId('transitionSeconds', HTMLInputElement).valueAsNumber = settings.seconds;
  redrawText(byId('transitionSecondsText'), `${settings.seconds} s`);
  redrawText(byId('hint-mode'), t(MODES[settings.mode]));
  redrawText(byId('hint-style'), t(STYLES[settings.style]));
  redrawParts(byId('mixNote'), noteParts);
}

interface CardActions {
  change(changes: Partial<TransitionSettings>): void;
  /** The songs ahead have to be known, or others than before. */
  lookAhead(): void;
  rate(rating: 1 | -1): void;
}

export function startTransitionCard({ change, lookAhead, rate }: CardActions): void {
  const region = addCard('player', card());
  const show = () => refresh(region);

  handleActions(region, {
    choose({ event, argument: name }) {
      const value = event.target instanceof HTMLElement ? event.target.dataset['value'] : undefined;
      if (!isChoice(name) || value === undefined) return;
      change({ [name]: typeof settings[name] === 'number' ? Number(value) : value });
      if (name === 'order' || (name === 'mode' && isSmart())) lookAhead();
      show();
    },
    switch({ element, argument: name }) {
      if (element instanceof HTMLInputElement) change({ [name]: element.checked });
      show();
    },
    seconds({ element }) {
      if (element instanceof HTMLInputElement) change({ seconds: element.valueAsNumber });
      show();
    },
    rate({ index }) {
      rate(index > 0 ? 1 : -1);
      show();
    },
  });

  let poll: Poll | undefined;
  const page = settingsPage('player');
  page.addEventListener('shown', () => {
    poll?.stop();
    poll = startPoll(show, { every: 3000, hidden: 'pause' });
  });
  page.addEventListener('hidden', () => poll?.stop());
}
