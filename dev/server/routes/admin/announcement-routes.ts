/** The message to all users. */
import type { Announcement } from '../../../../src/page/facades/admin';
import { note, routesForAdmins } from '../../admin/admin-session';
import { Refusal, routes } from '../../routing';
import { keep, type World } from '../../world';

type Sent = Omit<Announcement, 'active'> & { removed?: true };
const sent = keep((_: World): Sent[] => [
  {
    id: 1,
    level: 'success',
    text: 'Neu: eigene Songs lassen sich jetzt als Album veröffentlichen.',
    created: Date.now() / 1000 - 5 * 86_400,
    expires: Date.now() / 1000 - 4 * 86_400,
    created_by: 'admin@example.org',
  },
]);

function currentIn(world: World): Sent | null {
  const [latest] = sent(world);
  const isOver = !latest || latest.removed || (latest.expires && Number(latest.expires) < Date.now() / 1000);
  return isOver ? null : latest;
}

export const announcementRoutes = [
  ...routes({ 'GET /api/announcement': ({ world }) => ({ announcement: currentIn(world) }) }),
  ...routesForAdmins({
    'GET /api/adminx/announce/history': ({ world }) => {
      const current = currentIn(world);
      return { current, history: sent(world).map((one) => ({ ...one, active: one === current })) };
    },
    'POST /api/adminx/announce': (call) => {
      const { world, account, body } = call;
      const text = body.text('text');
      if (!text.trim()) throw new Refusal('Der Text fehlt');
      const created = Date.now() / 1000;
      const hours = body.number('hours');
      sent(world).unshift({
        id: sent(world).length + 1,
        level: body.text('level') as Announcement['level'],
        text,
        created,
        expires: hours ? created + hours * 3600 : null,
        created_by: account.email,
      });
      note(call, 'Nachricht an alle', text.slice(0, 60));
      return {};
    },
    'POST /api/adminx/announce/clear': (call) => {
      const current = currentIn(call.world);
      if (current) current.removed = true;
      note(call, 'Nachricht entfernt');
      return {};
    },
  }),
];
