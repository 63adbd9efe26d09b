/** What users share with others: an administrator can end it, hide it or take it away. */
import { route } from '../../core/request';
import { grouped, isolated, joinFacts, t, tf } from '../../core/text';
import { type ActionCall, once } from '../../ui/markup/actions';
import { html } from '../../ui/markup/markup';
import { api } from '../administrators/admin-session';
import { modal, tellOutcome } from './admin-dialog';
import { type AdminDate, bareName, fmtDate } from './admin-formats';
import { button, row, section } from './admin-parts';
import { reportTab } from './report-tab';

interface ModerationReply {
  jams: { code: string; host: string; participants: number; names?: string[]; now?: string }[];
  radios: { id: number; name: string; owner: string; count: number }[];
  themes: { id: number; name: string; owner: string; likes: number; uses: number; description?: string }[];
  shares: { token: string; filename: string; owner: string; views: number; created_at: AdminDate }[];
  subservers: {
    id: number;
    name: string;
    owner: string;
    online: boolean;
    jobs_completed?: number;
    last_seen: AdminDate;
  }[];
}

/** What is listed, by what the server calls it. */
interface Kind<Item> {
  title: string;
  empty: string;
  items(data: Partial<ModerationReply>): readonly Item[] | undefined;
  key(item: Item): string | number;
  /** As the question names it. */
  name(item: Item): string;
  heading?(item: Item): string;
  dot?(item: Item): 'on' | '';
  facts(item: Item): readonly (string | false | undefined)[];
  label: string;
  danger?: boolean;
  question: string;
  text: string;
}
const kind = <Item>(described: Kind<Item>) => described as Kind<unknown>;

const KINDS: Readonly<Record<string, Kind<unknown>>> = {
  jam: kind<ModerationReply['jams'][number]>({
    title: 'Jams',
    empty: 'Keine aktiven Jams.',
    items: ({ jams }) => jams,
    key: ({ code }) => code,
    name: ({ host }) => host,
    heading: ({ host, code }) => joinFacts(host, code),
    dot: () => 'on',
    facts: ({ participants, names = [], now }) => [
      `${tf('{0} dabei', participants)}${names.length > 0 ? ` (${names.map(isolated).join(', ')})` : ''}`,
      now && `♪ ${now}`,
    ],
    label: 'Beenden',
    danger: true,
    question: 'Jam beenden?',
    text: 'Die Jam-Sitzung von {0} wird für alle beendet.',
  }),
  radio: kind<ModerationReply['radios'][number]>({
    title: 'Öffentliche Radios',
    empty: 'Keine öffentlichen Radios.',
    items: ({ radios }) => radios,
    key: ({ id }) => id,
    name: ({ name }) => name,
    facts: ({ owner, count }) => [owner, tf('{0} Titel', count)],
    label: 'Nicht mehr öffentlich',
    question: 'Radio ausblenden?',
    text: '„{0}“ ist danach nicht mehr öffentlich (die Playlist bleibt beim Nutzer).',
  }),
  theme: kind<ModerationReply['themes'][number]>({
    title: 'Community-Designs',
    empty: 'Keine öffentlichen Designs.',
    items: ({ themes }) => themes,
    key: ({ id }) => id,
    name: ({ name }) => name,
    facts: ({ owner, likes, uses, description }) => [
      owner,
      `♥ ${grouped(likes)}`,
      tf('{0}× benutzt', uses),
      description,
    ],
    label: 'Ausblenden',
    question: 'Design ausblenden?',
    text: '„{0}“ verschwindet aus den Community-Designs (bleibt beim Ersteller).',
  }),
  share: kind<ModerationReply['shares'][number]>({
    title: 'Teilen-Links',
    empty: 'Keine Teilen-Links.',
    items: ({ shares }) => shares,
    key: ({ token }) => token,
    name: ({ filename }) => filename,
    heading: ({ filename }) => bareName(filename),
    facts: ({ owner, views, created_at: created }) => [owner, tf('{0} Aufrufe', views), fmtDate(created)],
    label: 'Sperren',
    danger: true,
    question: 'Teilen-Link sperren?',
    text: 'Der Link für „{0}“ funktioniert danach nicht mehr.',
  }),
  subserver: kind<ModerationReply['subservers'][number]>({
    title: 'Sub-Server',
    empty: 'Keine Sub-Server.',
    items: ({ subservers }) => subservers,
    key: ({ id }) => id,
    name: ({ name }) => name,
    dot: ({ online }) => (online ? 'on' : ''),
    facts: ({ owner, jobs_completed: jobs = 0, online, last_seen: seen }) => [
      owner,
      tf('{0} Aufträge', jobs),
      online ? t('online') : tf('zuletzt {0}', fmtDate(seen)),
    ],
    label: 'Entfernen',
    danger: true,
    question: 'Sub-Server entfernen?',
    text: '„{0}“ wird abgemeldet und kann keine Aufträge mehr abholen. Laufende Aufträge gehen an andere zurück.',
  }),
};

export const moderationTab = reportTab<ModerationReply>({
  key: 'mod',
  label: 'Moderation',
  path: '/api/adminx/moderation',

  build(load) {
    /** What the buttons' places mean. */
    let listed: readonly unknown[] = [];

    const act =
      (key: string, { name, question, text, ...kind }: Kind<unknown>) =>
      (call: ActionCall) =>
        once(call, async () => {
          const item = listed[call.index];
          if (!item) return;
          const isSure = await modal({
            title: t(question),
            okText: 'Ja',
            danger: true,
            html: html`<p class="no-i18n">${tf(text, name(item))}</p>`,
          });
          if (!isSure) return;
          const reply = await api(route`/api/adminx/mod/${key}/${kind.key(item)}`, { method: 'POST' });
          tellOutcome(reply, 'Erledigt');
          if (!reply.unanswered) await load();
        });

    return {
      draw(report) {
        listed = Object.values(KINDS).flatMap(({ items }) => items(report) ?? []);
        return Object.entries(KINDS).map(([key, { title, empty, items, facts, ...kind }]) => {
          const found = items(report) ?? [];
          return section({
            title,
            empty,
            aside: found.length,
            rows: found.map((item) =>
              row({
                ...(kind.dot && { dot: kind.dot(item) }),
                title: (kind.heading ?? kind.name)(item),
                lines: [joinFacts(...facts(item))],
                buttons: [
                  button(`${key} ${listed.indexOf(item)}`, kind.label, { danger: kind.danger ?? false }),
                ],
              }),
            ),
          });
        });
      },
      actions: Object.fromEntries(Object.entries(KINDS).map(([key, kind]) => [key, act(key, kind)])),
    };
  },
});
