/** Whether the account may administer, the session for it, and how the server is doing. */
import { assign } from '../../../../src/shared/assign';
import {
  closeSession,
  logOf,
  note,
  openSession,
  routesForAdmins,
  sendAdminCode,
  sessionOf,
} from '../../admin/admin-session';
import { onlineNow } from '../../admin/listed-accounts';
import {
  conversion,
  dashboardOf,
  downloadsOf,
  requestsNow,
  storageMove,
  storageOf,
  streamingOf,
} from '../../admin/server-figures';
import { type Call, Refusal, routes } from '../../routing';
import { factorOf } from '../../second-factor';

const ofAdmins = ({ account }: Call) => {
  if (!account.isAdmin) throw new Refusal('Nur für Admins', 403);
};

export const adminRoutes = [
  ...routes({
    'GET /api/adminx/me': (call) => {
      const { account } = call;
      const session = account.isAdmin ? sessionOf(call) : undefined;
      return {
        is_admin: account.isAdmin,
        unlocked: session !== undefined,
        expires: Math.floor((session?.until ?? 0) / 1000),
        method: factorOf(account).method ?? 'email',
        email: account.email,
      };
    },
    'POST /api/adminx/code': (call) => {
      ofAdmins(call);
      return sendAdminCode(call.world, call.account, call.body.text('via') === 'email');
    },
    'POST /api/adminx/verify': (call) => {
      ofAdmins(call);
      return { admin_session: openSession(call) };
    },
    'POST /api/adminx/lock': (call) => {
      closeSession(call);
      return {};
    },
  }),
  ...routesForAdmins({
    'GET /api/adminx/live': ({ world }) => {
      const users = onlineNow(world);
      return {
        users,
        stats: {
          online: users.length,
          listening: users.filter(({ playing }) => playing).length,
          req_min: requestsNow(),
          subservers: 1,
          jams: 1,
        },
      };
    },
    'GET /api/adminx/dashboard': ({ world }) => dashboardOf(world),
    'POST /api/adminx/storage': (call) => {
      const { world, body } = call;
      storageOf(world);
      storageMove(world).paused = body.flag('pause');
      note(call, body.flag('pause') ? 'Umzug pausiert' : 'Umzug fortgesetzt');
      return storageOf(world);
    },
    'GET /api/adminx/downloads': ({ world, query }) =>
      downloadsOf(world, Number(query.get('hours')), Number(query.get('user'))),
    'GET /api/adminx/streaming': ({ world }) => streamingOf(world),
    'POST /api/adminx/bestand/convert': (call) => {
      const total = call.body.number('limit') || 2310;
      assign(conversion(call.world), { total, startedAt: Date.now(), stoppedAt: 0 });
      note(call, 'Umwandeln gestartet', `${total} Dateien`);
      return {};
    },
    'POST /api/adminx/bestand/stop': (call) => {
      conversion(call.world).stoppedAt = Date.now();
      note(call, 'Umwandeln angehalten');
      return {};
    },
    'GET /api/adminx/log': ({ world }) => ({ log: logOf(world) }),
  }),
];
