/** Sets the season's look for everybody: by the calendar, one of them, or none. */
import { lacksRoute, type ReplyRecord } from '../../core/request';
import { t, tf } from '../../core/text';
import { fetchPreset, previewedSeason, previewSeason, seasonNow } from '../../designs/seasons/seasons';
import { handleActions, once } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { api } from '../administrators/admin-session';
import { modal, tellOutcome } from './admin-dialog';
import { type AdminDate, fmtDate } from './admin-formats';
import { type AdminTab, failure, segments } from './admin-parts';

const SEASONS = [
  ['halloween', '🎃 Halloween'],
  ['xmas', '🎄 Weihnachten'],
  ['silvester', '🎆 Silvester'],
  ['ostern', '🐣 Ostern'],
] as const;
const MODES = [['auto', '📅 Automatisch'], ...SEASONS, ['none', '🚫 Für alle aus']] as const;
const PREVIEWS = [['', 'Normal'], ...SEASONS, ['none', 'Keins']] as const;
/** 0 stays until it is changed. */
const DAYS = [
  [1, '1 Tag'],
  [3, '3 Tage'],
  [7, '1 Woche'],
  [14, '2 Wochen'],
  [0, 'bis ich es ändere'],
] as const;

const NAMES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(SEASONS),
  auto: 'Automatisch nach Datum',
  none: 'Für alle aus',
};
const nameOf = (mode: string | undefined) =>
  mode && Object.hasOwn(NAMES, mode) ? t(NAMES[mode] ?? '') : '–';

interface SeasonReply {
  mode: string;
  /** Unix seconds; null without an end. */
  until: number | null;
  by?: string;
  at?: AdminDate;
}

const MODULE = html`<b class="no-i18n">kavoron_admin_plus</b>`;

function stateCard(state: Partial<SeasonReply>): Markup {
  const { mode, until, by, at } = state;
  const facts = [t('ohne Ablauf')];
  if (until) facts[0] = tf('bis {0}, danach wieder automatisch', fmtDate(until));
  if (mode === 'auto') facts[0] = t('Halloween 15.10.–2.11., Weihnachten 1.12.–27.12.');
  if (by) facts.push(at ? tf('gesetzt von {0} am {1}', by, fmtDate(at)) : tf('gesetzt von {0}', by));
  return html`<section class="card">
    <h3 class="label">Gerade für alle</h3>
    <p class="adm-large no-i18n">${nameOf(mode)}</p>
    <p class="hint no-i18n">${facts.join(' · ')}</p>
  </section>`;
}

function previewCard(): Markup {
  const current = seasonNow();
  return html`<section class="card stack">
    <h3 class="label">Nur bei mir ansehen</h3>
    <p class="hint no-i18n" dir="auto">${t('Vorschau nur auf diesem Gerät – andere merken nichts davon. Gerade bei dir:')} ${current ? nameOf(current) : t('kein Saison-Design')}.</p>
    ${segments<string>('preview', 'Nur bei mir ansehen', PREVIEWS, previewedSeason())}
  </section>`;
}

export const seasonTab: AdminTab = {
  key: 'season',
  label: 'Saison',

  start(body) {
    let state: Partial<SeasonReply> = {};
    let isOld = false;
    let problem = '';
    const draft = { mode: 'auto' as string, days: 7 as number };
    /** Whether the mode was chosen here; it stays then while the tab loads. */
    let isChosen = false;

    const draftCard = (): Markup => html`<section class="card stack">
      <h3 class="label">Für alle festlegen</h3>
      <p class="hint">Gilt auf PC, Web, Android, iPhone und Mac – spätestens nach 10 Minuten bzw. beim nächsten Start. Wer das Saison-Design bei sich ausgeschaltet hat, sieht weiterhin nichts.</p>
      <span class="label">Design</span>
      ${segments<string>('mode', 'Design', MODES, draft.mode)}
      ${draft.mode !== 'auto' && html`<span class="label">Wie lange</span>${segments<number>('days', 'Wie lange', DAYS, draft.days)}`}
      <div class="line"><button type="button" class="btn push" data-click="set">Für alle übernehmen</button></div>
    </section>`;

    const oldCard = (): Markup => html`<section class="card">
      <h3 class="label">Server noch nicht aktualisiert</h3>
      <p class="hint"><span>Für die Saison-Steuerung braucht der Server die neue</span> ${MODULE} <span>(aus dem Web-Player-Paket). Datei ersetzen, Server neu starten – danach geht es hier weiter. Die Vorschau unten funktioniert schon.</span></p>
    </section>`;

    /** Until the server has said it, nobody knows how it is. */
    const nowCard = () =>
      state.mode ? stateCard(state) : failure(problem || t('Lade …'), 'Gerade für alle');

    const draw = () => redraw(body, html`${isOld ? oldCard() : [nowCard(), draftCard()]}${previewCard()}`);

    async function load(): Promise<ReplyRecord> {
      const reply = await api<SeasonReply>('/api/adminx/season');
      isOld = lacksRoute(reply) || (isOld && !reply.ok);
      if (reply.ok) state = reply;
      problem = reply.ok ? '' : reply.error || t('Server nicht erreichbar');
      if (reply.ok && reply.mode && !isChosen) draft.mode = reply.mode;
      draw();
      return reply;
    }

    function durationText(): string {
      if (draft.mode === 'auto') return t('Alle bekommen wieder das Design passend zum Datum.');
      if (draft.days === 0) return t('Bis du es wieder änderst.');
      return draft.days === 1
        ? t('Für 1 Tag, danach automatisch.')
        : tf('Für {0} Tage, danach automatisch.', draft.days);
    }

    async function setForAll(): Promise<void> {
      const isSure = await modal({
        title: t('Saison-Design für alle?'),
        okText: 'Übernehmen',
        html: html`<p class="adm-large no-i18n">${nameOf(draft.mode)}</p>
          <p class="hint">${durationText()} ${t('Gilt auf allen Geräten spätestens nach 10 Minuten.')}</p>`,
      });
      if (!isSure) return;
      const reply = await api<SeasonReply>('/api/adminx/season', { json: draft });
      if (lacksRoute(reply)) {
        await modal({
          title: t('Server noch nicht aktualisiert'),
          okText: 'OK',
          html: html`<p class="hint"><span>Der Server kennt die Saison-Steuerung noch nicht. Bitte</span> ${MODULE} <span>aus dem neuen Web-Player-Paket neben die anderen .py-Dateien legen und den Server neu starten.</span></p>`,
        });
        return;
      }
      if (!tellOutcome(reply, 'Saison-Design gesetzt')) return;
      state = reply;
      isChosen = false;
      void fetchPreset();
      draw();
    }

    handleActions(body, {
      mode: ({ index }) => {
        draft.mode = MODES[index]?.[0] ?? 'auto';
        isChosen = true;
        draw();
      },
      days: ({ index }) => {
        draft.days = DAYS[index]?.[0] ?? 7;
        draw();
      },
      preview: ({ index }) => {
        previewSeason(PREVIEWS[index]?.[0] ?? '');
        draw();
      },
      set: (call) => once(call, setForAll),
    });
    draw();
    return { load };
  },
};
