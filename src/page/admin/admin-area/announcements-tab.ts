/** A message to all users: written, looked at, sent, and taken away again. */
import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { outcomeOf, type ReplyRecord } from '../../core/request';
import { writeText } from '../../core/storage';
import { joinFacts, t, tf } from '../../core/text';
import type { Announcement } from '../../facades/admin';
import { handleActions, once } from '../../ui/markup/actions';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { api } from '../administrators/admin-session';
import { loadAnnouncement } from '../announcement/announcement';
import { DISMISSED_KEY } from '../announcement/dismissed';
import { modal, tellOutcome } from './admin-dialog';
import { fmtDate } from './admin-formats';
import { type AdminTab, button, row, section, segments } from './admin-parts';

const LEVELS = [
  { key: 'info', symbol: 'ℹ️', label: 'Info' },
  { key: 'success', symbol: '✅', label: 'Neu / Erfolg' },
  { key: 'warn', symbol: '⚠️', label: 'Warnung' },
  { key: 'maint', symbol: '🛠', label: 'Wartung' },
] as const;
/** 0 stays until it is removed. */
const HOURS = [
  [1, '1 Std'],
  [4, '4 Std'],
  [24, '1 Tag'],
  [168, '1 Woche'],
  [0, 'bis ich es entferne'],
] as const;
const BEGINNING = { text: '', level: 'info' as Announcement['level'], hours: 4 as number };
const LONGEST = 500;

const levelOf = (level: string) => LEVELS.find(({ key }) => key === level) ?? LEVELS[0];

const preview = ({ text, level }: Pick<Announcement, 'text' | 'level'>): Markup => {
  const { key, symbol } = levelOf(level);
  return html`<div class="adm-ann-prev ${key} no-i18n"><span>${symbol}</span><span dir="auto">${text || html`<i>${t('Text eingeben …')}</i>`}</span></div>`;
};

export const announcementsTab: AdminTab = {
  key: 'ann',
  label: 'Nachricht an alle',

  start(body) {
    const draft = { ...BEGINNING };
    let current: Announcement | null = null;
    let history: readonly Announcement[] = [];

    const now = create(html`<div></div>`);
    const choices = create(html`<div class="stack"></div>`);
    const shown = create(html`<div id="admAnnPrev"></div>`);
    const past = create(html`<div></div>`);
    const text = create(
      html`<textarea class="field no-i18n" id="admAnnText" maxlength="${LONGEST}" data-input="write" placeholder="z. B. Heute ab 22 Uhr kurze Wartung – Kavoron ist ca. 10 Minuten nicht erreichbar."></textarea>`,
    ) as HTMLTextAreaElement;
    const writing = create(html`<section class="card stack">
      <h3 class="label">Neue Nachricht</h3>
      <p class="hint">Erscheint oben in der Windows-App und im Web-Player bei allen Nutzern (jeder kann sie wegklicken). Ersetzt die aktuelle Nachricht.</p>
    </section>`);
    writing.append(
      text,
      choices,
      create(html`<span class="label">Vorschau</span>`),
      shown,
      create(
        html`<div class="line"><button type="button" class="btn push" data-click="send">An alle senden</button></div>`,
      ),
    );
    body.append(now, writing, past);

    function draw(): void {
      const isCurrent = current && {
        ends: current.expires ? tf('bis {0}', fmtDate(current.expires)) : t('ohne Ablauf'),
        since: tf('seit {0}', fmtDate(current.created)),
      };
      redraw(
        now,
        html`${
          current &&
          isCurrent &&
          html`<section class="card stack">
            <header class="adm-card-h"><h3 class="label">Gerade aktiv</h3>${button('clear', 'Entfernen', { danger: true })}</header>
            ${preview(current)}
            <p class="hint no-i18n">${isCurrent.since} · ${isCurrent.ends}</p>
          </section>`
        }`,
      );
      redraw(
        choices,
        html`<span class="label">Art</span>
          ${segments<string>(
            'level',
            'Art',
            LEVELS.map(({ key, symbol, label }) => [key, `${symbol} ${label}`] as const),
            draft.level,
          )}
          <span class="label">Anzeigen für</span>
          ${segments<number>('hours', 'Anzeigen für', HOURS, draft.hours)}`,
      );
      if (text.value !== draft.text) text.value = draft.text;
      render(shown, preview(draft));
      redraw(
        past,
        html`${
          history.length > 0 &&
          section({
            title: 'Frühere Nachrichten',
            rows: history.map(({ level, text: told, created, created_by: by, active }, index) =>
              row({
                title: html`<span class="cut">${levelOf(level).symbol} ${told}</span>`,
                lines: [joinFacts(fmtDate(created), by, active && t('aktiv'))],
                buttons: [button(`reuse ${index}`, 'Übernehmen')],
              }),
            ),
          })
        }`,
      );
    }

    async function load(): Promise<ReplyRecord> {
      const reply = await api<{ current: Announcement | null; history: Announcement[] }>(
        '/api/adminx/announce/history',
      );
      if (reply.ok) ({ current = null, history = [] } = reply);
      draw();
      return reply;
    }

    async function send(): Promise<void> {
      if (!draft.text.trim()) {
        page.showToast(t('Bitte einen Text eingeben'));
        return;
      }
      const isSure = await modal({
        title: t('An alle senden?'),
        okText: 'Senden',
        html: html`${preview(draft)}<p class="hint">Erscheint bei allen Nutzern in der Windows-App und im Web-Player.</p>`,
      });
      if (!isSure) return;
      const former = current?.id;
      const reply = await outcomeOf(api('/api/adminx/announce', { json: draft }), async () => {
        const { ok } = await load();
        return ok && current?.id !== former && current?.text.trim() === draft.text.trim();
      });
      if (!tellOutcome(reply, 'Nachricht ist raus')) return;
      assign(draft, BEGINNING);
      // Who sends it sees it, also after having closed the one before.
      writeText(DISMISSED_KEY, null);
      void loadAnnouncement();
      await load();
    }

    async function clear(): Promise<void> {
      const isSure = await modal({
        title: t('Nachricht entfernen?'),
        okText: 'Entfernen',
        danger: true,
        html: html`<p class="hint">Der Banner verschwindet bei allen.</p>`,
      });
      if (!isSure) return;
      const former = current?.id;
      const reply = await outcomeOf(api('/api/adminx/announce/clear', { method: 'POST' }), async () => {
        const { ok } = await load();
        return ok && current?.id !== former;
      });
      tellOutcome(reply, 'Nachricht entfernt');
      void loadAnnouncement();
      if (!reply.unanswered) await load();
    }

    handleActions(body, {
      write: () => {
        draft.text = text.value;
        render(shown, preview(draft));
      },
      level: ({ index }) => {
        draft.level = LEVELS[index]?.key ?? 'info';
        draw();
      },
      hours: ({ index }) => {
        draft.hours = HOURS[index]?.[0] ?? BEGINNING.hours;
        draw();
      },
      reuse: ({ index }) => {
        const { text: told = '', level = 'info' } = history[index] ?? {};
        assign(draft, { text: told, level: levelOf(level).key });
        draw();
      },
      send: (call) => once(call, send),
      clear: (call) => once(call, clear),
    });
    draw();
    return { load };
  },
};
