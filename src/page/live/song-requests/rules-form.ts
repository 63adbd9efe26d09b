/** The rules of the song requests' bot: a form, and their summary while that is closed. */
import { joinFacts, t, tf } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { kickIcon, twitchIcon } from './request-parts';
import type { SongRequestSettings, SongRequestState } from './request-records';
import { changeRule, currentRules } from './rule-changes';

type Rule = keyof SongRequestSettings;

interface Field {
  rule: Rule;
  label: string;
  hint?: string | false | undefined;
  /** A switch without any of these. */
  options?: readonly (readonly [value: string, text: string])[];
  range?: readonly [min: number, max: number];
  text?: { longest: number; example?: string };
  /** Words with commas between them. */
  words?: string;
}

const WHO = [
  ['all', 'Alle'],
  ['subs', 'Abonnenten'],
  ['vip', 'VIPs & Mods'],
  ['mods', 'Nur Mods'],
] as const;
const WHO_TWITCH = [WHO[0], ['followers', 'Follower'] as const, ...WHO.slice(1)];

const kickFields = (isConnected: boolean): Field[] => [
  {
    rule: 'kick_on',
    label: 'Wünsche aus dem Kick-Chat',
    hint: !isConnected && 'Kick ist nicht verbunden',
  },
  { rule: 'who', label: 'Wer darf auf Kick wünschen?', options: WHO },
];

const twitchFields = (isConnected: boolean): Field[] => [
  {
    rule: 'twitch_on',
    label: 'Wünsche aus dem Twitch-Chat',
    hint: !isConnected && 'Twitch ist nicht verbunden',
  },
  { rule: 'who_twitch', label: 'Wer darf auf Twitch wünschen?', options: WHO_TWITCH },
  {
    rule: 'points',
    label: '🎁 Wünsche mit Kanalpunkten',
    hint: 'Kavoron legt die Belohnung selbst an · nur für Affiliates & Partner',
  },
];

const pointFields: readonly Field[] = [
  { rule: 'points_title', label: 'Name der Belohnung', text: { longest: 45, example: 'Songwunsch' } },
  { rule: 'points_cost', label: 'Preis', hint: 'Kanalpunkte', range: [1, 1_000_000] },
  {
    rule: 'points_prompt',
    label: 'Hinweis für Zuschauer',
    text: { longest: 200, example: 'Interpret – Titel oder YouTube-Link' },
  },
  {
    rule: 'points_only',
    label: 'Nur mit Kanalpunkten',
    hint: '!sr im Twitch-Chat ist dann aus (Mods ausgenommen)',
  },
  {
    rule: 'points_bypass',
    label: 'Kanalpunkte umgehen die Regeln',
    hint: '„Wer darf wünschen?“, Abstand und offene Wünsche pro Person gelten nicht',
  },
  {
    rule: 'points_refund',
    label: 'Punkte zurück bei Ablehnung',
    hint: 'auch wenn der Song nicht gefunden wird',
  },
];

const commonFields: readonly Field[] = [
  { rule: 'max_per_user', label: 'Offene Wünsche pro Person', range: [1, 20] },
  {
    rule: 'cooldown_s',
    label: 'Abstand zwischen Wünschen',
    hint: 'Sekunden, Mods ausgenommen',
    range: [0, 3600],
  },
  { rule: 'max_minutes', label: 'Maximale Songlänge', hint: 'Minuten', range: [1, 60] },
  { rule: 'max_open', label: 'Wunschliste maximal', range: [1, 200] },
  { rule: 'prefix', label: 'Befehls-Zeichen', hint: 'z. B. ! → !sr', text: { longest: 2 } },
  { rule: 'allow_links', label: 'YouTube-/SoundCloud-Links erlauben' },
  { rule: 'replies', label: 'Bot antwortet im Chat' },
  { rule: 'announce', label: '„Jetzt läuft … Wunsch von @…“ ansagen' },
  {
    rule: 'announce_where',
    label: 'Ansage in welchem Chat?',
    hint: 'bei Kick und Twitch gleichzeitig',
    options: [
      ['origin', 'Wo gewünscht wurde'],
      ['all', 'Allen Chats'],
    ],
  },
  {
    rule: 'reply_as',
    label: 'Antworten als',
    options: [
      ['bot', 'Kavoron-Bot'],
      ['user', 'Mein eigener Name'],
    ],
  },
  {
    rule: 'delete_rejected',
    label: 'Abgelehnte Songs wieder löschen',
    hint: 'nur extra für den Wunsch geladene',
  },
  {
    rule: 'blocklist',
    label: 'Sperrliste (Wörter oder Interpreten, mit Komma)',
    words: 'z. B. Schlager, Die Wanderkapelle',
  },
];

function control({ rule, options, range, text, words }: Field): Markup {
  const action = html`data-change="rule ${rule}"`;
  if (options) {
    return html`<select class="field" ${action}>${options.map(
      ([value, text]) => html`<option value="${value}">${t(text)}</option>`,
    )}</select>`;
  }
  if (range) {
    return html`<input type="number" class="field" min="${range[0]}" max="${range[1]}" ${action} />`;
  }
  if (text) {
    return html`<input type="text" class="field no-i18n" maxlength="${text.longest}" placeholder="${text.example && t(text.example)}" ${action} />`;
  }
  if (words) return html`<textarea class="field no-i18n" placeholder="${t(words)}" ${action}></textarea>`;
  return html`<input type="checkbox" role="switch" class="switch" ${action} />`;
}

function field(definition: Field): Markup {
  const { label, hint, options, text, words } = definition;
  const isWide = options || words || (text && text.longest > 2);
  return html`<label class="sm-rule ${isWide && 'wide'}">
    <span>${t(label)}${hint && html`<span class="hint">${t(hint)}</span>`}</span>${control(definition)}
  </label>`;
}

/** The values aren't part of the markup: a field that somebody is using stays as it is. */
function fill(form: HTMLElement, rules: Partial<SongRequestSettings>): void {
  for (const element of form.querySelectorAll<HTMLElement>('[data-change]')) {
    const value = rules[element.dataset['change']?.split(' ')[1] as Rule];
    if (element instanceof HTMLInputElement && element.type === 'checkbox') {
      element.checked = value === true;
      continue;
    }
    if (element === document.activeElement) continue;
    if (element instanceof HTMLSelectElement) {
      element.value = String(value);
      // What a newer server knows besides counts as the usual.
      if (element.selectedIndex < 0) element.selectedIndex = 0;
    } else if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) {
      element.value = Array.isArray(value) ? value.join(', ') : String(value ?? '');
    }
  }
}

export function drawRulesForm(form: HTMLElement, { kick, twitch }: SongRequestState): void {
  const rules = currentRules();
  redrawParts(form, () => [
    html`<h3>${kickIcon}Kick</h3>`,
    ...kickFields(kick?.connected === true).map(field),
    html`<h3>${twitchIcon}Twitch</h3>`,
    ...twitchFields(twitch?.connected === true).map(field),
    ...(rules.points ? pointFields.map(field) : []),
    rules.points === true &&
      twitch?.connected === true &&
      twitch.points?.active === true &&
      html`<p class="hint">✓ ${t('Belohnung ist auf Twitch aktiv')}</p>`,
    html`<h3>${t('Für beide')}</h3>`,
    ...commonFields.map(field),
  ]);
  fill(form, rules);
}

/** Takes what somebody has set in the form. */
export function takeRule(element: HTMLElement, rule: string): void {
  const key = rule as Rule;
  if (element instanceof HTMLInputElement && element.type === 'checkbox') changeRule(key, element.checked);
  else if (element instanceof HTMLInputElement && element.type === 'number') {
    // An emptied field says nothing.
    if (element.value !== '') changeRule(key, element.valueAsNumber);
  } else if (element instanceof HTMLTextAreaElement) {
    const words = element.value.split(',').map((word) => word.trim());
    changeRule(key, words.filter(Boolean));
  } else if (element instanceof HTMLInputElement || element instanceof HTMLSelectElement) {
    changeRule(key, element.value);
  }
}

const WHO_TEXTS: Readonly<Record<string, string>> = {
  followers: 'Nur Follower',
  subs: 'Nur Abonnenten (+ VIPs & Mods)',
  vip: 'Nur VIPs & Mods',
  mods: 'Nur Mods',
};
const whoText = (who = 'all') => t(WHO_TEXTS[who] ?? 'Alle dürfen wünschen');

const withNumber = (text: string, value: number | undefined) =>
  value !== undefined && t(text).replace('%d', String(value));

export function rulesSummary({ twitch }: SongRequestState): string {
  const rules = currentRules();
  const isOnTwitch = twitch?.connected === true;
  const blocked = rules.blocklist?.length ?? 0;
  return joinFacts(
    (isOnTwitch ? 'Kick: ' : '') + whoText(rules.who),
    isOnTwitch && `Twitch: ${whoText(rules.who_twitch)}`,
    isOnTwitch && rules.points && tf('🎁 Kanalpunkte ({0})', rules.points_cost ?? 0),
    withNumber('max. %d offene Wünsche pro Person', rules.max_per_user),
    withNumber('%d s Abstand', rules.cooldown_s),
    withNumber('bis %d Min. Länge', rules.max_minutes),
    blocked > 0 && `${blocked} ${t('gesperrte Begriffe')}`,
  );
}
