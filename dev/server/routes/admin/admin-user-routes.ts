/** What administrators do to accounts. */
import { randomBytes } from 'node:crypto';
import { assign } from '../../../../src/shared/assign';
import { note, routesForAdmins } from '../../admin/admin-session';
import { changeAccount, type ListedAccount, listedAccounts } from '../../admin/listed-accounts';
import { songs } from '../../music/catalogue';
import { type Call, Refusal } from '../../routing';
import { factorOf } from '../../second-factor';

function found({ world, params }: Call): ListedAccount {
  const user = listedAccounts(world).find(({ id }) => String(id) === params['id']);
  if (!user) throw new Refusal('Konto nicht gefunden', 404);
  return user;
}

/** Changes the account, and writes down what was done. */
const act =
  (action: string, change: (call: Call, user: ListedAccount) => Partial<ListedAccount> | null) =>
  (call: Call) => {
    const user = found(call);
    if (user.id === call.account.id) throw new Refusal('Das geht nicht mit deinem eigenen Konto');
    changeAccount(call.world, user.id, change(call, user));
    note(call, action, user.email);
    return {};
  };

function signOutEverywhere({ world }: Call, { id }: ListedAccount): void {
  const account = world.account(id);
  if (account) for (const token of world.sessionsOf(account)) world.signOut(token);
}

function filesOf({ world }: Call, { id }: ListedAccount) {
  const account = world.account(id);
  const tracks = account
    ? [...account.music.library.values()]
    : songs
        .slice(0, id % 9)
        .map(({ trackName }) => ({ name: trackName, size_mb: 4, modified: Date.now() / 1000 }));
  return tracks.map(({ name, size_mb: size, modified }) => ({
    name,
    size: Math.round((size ?? 0) * 2 ** 20),
    modified,
  }));
}

export const adminUserRoutes = routesForAdmins({
  'GET /api/adminx/users': ({ world }) => ({ users: listedAccounts(world) }),
  'GET /api/admin/users/:id': (call) => {
    const user = found(call);
    const files = filesOf(call, user);
    return {
      user: { register_ip: '203.0.113.7' },
      subservers: user.name === 'Jonas' ? [{ name: 'Keller-PC', online: true, jobs_completed: 1204 }] : [],
      recent_downloads: files.slice(0, 8).map(({ name }) => ({ filename: name })),
    };
  },
  'POST /api/admin/users/:id/verify': act('E-Mail bestätigt', () => ({ verified: true })),
  'POST /api/admin/users/:id/ban': act('Konto gesperrt', (call, user) => {
    signOutEverywhere(call, user);
    return { banned: true, sessions: 0 };
  }),
  'POST /api/admin/users/:id/unban': act('Konto entsperrt', () => ({ banned: false })),
  'POST /api/adminx/users/:id/logout': act('Überall abgemeldet', (call, user) => {
    signOutEverywhere(call, user);
    return { sessions: 0 };
  }),
  'POST /api/adminx/users/:id/role': act('Admin-Rechte geändert', ({ body }) => ({
    is_admin: body.flag('admin'),
  })),
  'POST /api/adminx/users/:id/update': act('Konto bearbeitet', ({ world, body }, { id }) => {
    const email = body.text('email').trim();
    if (!/^\S+@\S+$/.test(email)) throw new Refusal('Das ist keine E-Mail-Adresse');
    const change = { name: body.text('name').trim(), email };
    assign(world.account(id) ?? {}, change);
    return change;
  }),
  'POST /api/adminx/users/:id/twofa-off': act('2FA ausgeschaltet', ({ world }, { id }) => {
    const account = world.account(id);
    if (account) factorOf(account).method = null;
    return { twofa: false };
  }),
  'POST /api/adminx/users/:id/limit': act('Speicherlimit gesetzt', ({ body }) => ({
    limit: body.number('mb'),
  })),
  'POST /api/adminx/users/:id/delete': act('Konto gelöscht', (call, user) => {
    if (call.body.text('confirm').trim().toLowerCase() !== user.email) {
      throw new Refusal('Die E-Mail stimmt nicht überein');
    }
    signOutEverywhere(call, user);
    return null;
  }),
  'POST /api/adminx/users/:id/password': (call) => {
    const user = found(call);
    const password = randomBytes(9).toString('base64url');
    const account = call.world.account(user.id);
    if (account) account.password = password;
    signOutEverywhere(call, user);
    note(call, 'Neues Passwort', user.email);
    return { password };
  },
  'GET /api/adminx/users/:id/library': (call) => {
    const user = found(call);
    const files = filesOf(call, user);
    const bytes = files.reduce((sum, { size }) => sum + size, 0);
    const playlists = call.world.account(user.id)?.music.playlists.size ?? 0;
    return { count: files.length, bytes, playlists, limit_mb: user.limit, files };
  },
});
