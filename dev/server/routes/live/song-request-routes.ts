/** Songs that viewers wish for in the stream's chat. */
import type {
  SongRequestSettings,
  SongRequestState,
} from '../../../../src/page/live/song-requests/request-records';
import { assign } from '../../../../src/shared/assign';
import { clamp } from '../../../../src/shared/clamp';
import type { Account } from '../../accounts';
import { textContent } from '../../content';
import { finish, retry, shownWish, type WishList, wish, wishList } from '../../live/song-requests';
import { connections, type Service, signInAddress } from '../../outside/sign-in';
import { openRoutes, Refusal, routes } from '../../routing';
import type { World } from '../../world';

/** One for all streamers, whichever administrator has connected it. */
const botOf = (world: World): { name: string } | null =>
  world.accounts.some((account) => connections(account).has('twitchBot')) ? { name: 'KavoronBot' } : null;

/**
 * The account's name stands in for the channel's, without spaces: 'DJ Nova' becomes 'DJNova'. Name
 * and listening are left out when the service isn't connected.
 */
function channel(account: Account, list: WishList, service: 'kick' | 'twitch') {
  const connected = connections(account).has(service);
  const name = account.name.replace(/\s+/g, '');
  return { connected, ...(connected && { name, listening: list.listening[service] }) };
}

/**
 * Points need both the connection and the setting, so disconnecting Twitch turns them off without
 * touching the setting.
 */
function twitchOf(account: Account, list: WishList) {
  const twitch = channel(account, list, 'twitch');
  return { ...twitch, points: { active: twitch.connected && list.settings.points } };
}

/**
 * Gathers the page's whole state afresh on each request. Open and finished wishes both pass
 * through shownWish, and the bot is the one shared by all accounts.
 */
function stateOf(world: World, account: Account, origin: string): SongRequestState {
  const list = wishList(account);
  return {
    configured: true,
    twitch_configured: true,
    is_admin: account.isAdmin,
    kick: channel(account, list, 'kick'),
    twitch: twitchOf(account, list),
    twitch_bot: botOf(world),
    settings: list.settings,
    requests: list.open.map(shownWish),
    history: list.history.map(shownWish),
    overlay_url: `${origin}/stream/overlay/${list.overlay}`,
  };
}

/** The lowest and highest values that the bot works with. */
const limits: Readonly<Partial<Record<keyof SongRequestSettings, readonly [number, number]>>> = {
  points_cost: [1, 1_000_000],
  max_per_user: [1, 20],
  cooldown_s: [0, 3600],
  max_minutes: [1, 60],
  max_open: [1, 200],
};

/**
 * Goes through the settings that exist, not through what was sent, so unknown keys are ignored and
 * missing ones keep their value. It changes the given object in place.
 */
function takeSettings(settings: SongRequestSettings, record: Readonly<Record<string, unknown>>): void {
  for (const [key, former] of Object.entries(settings)) {
    const value = record[key];
    // A value of another type is skipped without an error: the text '5' doesn't replace a number.
    // Arrays are compared apart because typeof calls them 'object' too.
    if (typeof value !== typeof former || Array.isArray(value) !== Array.isArray(former)) continue;
    // A number without an entry in limits gets the range 0 to 0 and would always be saved as 0, so
    // a new numeric setting needs an entry there.
    const [low = 0, high = 0] = limits[key as keyof SongRequestSettings] ?? [];
    // Rounded first, then limited: 25.6 for max_per_user becomes 26 and then 20, and 0 becomes 1.
    const taken = typeof value === 'number' ? clamp(Math.round(value), low, high) : value;
    // The prefix has at most two characters after trimming, so ' !sr' is saved as '!s'. If nothing
    // is left it becomes '!', and the bot isn't left without one.
    assign(settings, { [key]: key === 'prefix' ? String(taken).trim().slice(0, 2) || '!' : taken });
  }
}

/**
 * Looks among the open wishes only. One that has left that list gives a 404, whichever of the four
 * routes asks for it.
 */
function openWish(account: Account, id: string) {
  const list = wishList(account);
  const request = list.open.find((wish) => String(wish.id) === id);
  if (!request) throw new Refusal('Diesen Wunsch gibt es nicht mehr', 404);
  return { list, request };
}

const streamerRoutes = routes({
  'GET /api/stream/state': ({ world, account, origin }) => ({ ...stateOf(world, account, origin) }),

  'POST /api/stream/requests/:id/accept': ({ account, params, body }) => {
    const { request } = openWish(account, params.id);
    // Accepting only marks the wish, which stays open until it is claimed. Any mode other than
    // 'next' counts as 'end'.
    assign(request, { status: 'accepted', mode: body.text('mode') === 'next' ? 'next' : 'end' });
    // The song may not have its file yet; ready tells the page whether a claim can succeed now.
    return { ready: request.filename !== undefined };
  },

  'POST /api/stream/requests/:id/reject': ({ account, params }) => {
    const { list, request } = openWish(account, params.id);
    // Dismissing a wish that failed by itself is noted as 'removed', so it doesn't look like a
    // refusal by the streamer.
    finish(list, request, request.status === 'failed' ? 'removed' : 'rejected');
    return {};
  },

  'POST /api/stream/requests/:id/retry': ({ account, params }) => {
    retry(openWish(account, params.id).request);
    return {};
  },

  'POST /api/stream/requests/:id/claim': ({ account, params }) => {
    const { list, request } = openWish(account, params.id);
    const { status, filename, mode } = request;
    // A claim needs both the acceptance and the file. The 409 leaves the wish open, so the page
    // can claim again later.
    if (status !== 'accepted' || !filename) throw new Refusal('Der Song ist noch nicht so weit', 409);
    // The 'queued' set here is what the route for the playing song later looks for in the history.
    finish(list, request, 'queued');
    return { filename, mode };
  },

  'POST /api/stream/requests/clear': ({ account }) => {
    const list = wishList(account);
    // Only the wishes go; settings, connections and the overlay's address stay.
    assign(list, { open: [], history: [] });
    return {};
  },

  'POST /api/stream/test': ({ account, body }) => {
    const text = body.text('text').trim();
    if (!text) throw new Refusal('Was soll gesucht werden?');
    // Uses the same function for wishes that is imported for real ones, with 'test' as the source
    // and 'Test' as the viewer if none is named.
    wish(wishList(account), 'test', body.text('viewer') || 'Test', text);
    return {};
  },

  'POST /api/stream/kick/connect': (call) => ({ url: signInAddress(call, 'kick') }),

  'POST /api/stream/kick/disconnect': ({ account }) => {
    connections(account).delete('kick');
    return {};
  },

  'POST /api/stream/kick/resubscribe': ({ account }) => {
    wishList(account).listening.kick = true;
    return {};
  },

  'POST /api/stream/twitch/connect': (call) => {
    const isBot = call.body.flag('bot');
    // The bot serves all streamers, so only an administrator may connect it. Checked before an
    // address for signing in is made.
    if (isBot && !call.account.isAdmin) throw new Refusal('Das darf nur die Verwaltung', 403);
    return { url: signInAddress(call, isBot ? 'twitchBot' : 'twitch') };
  },

  'POST /api/stream/twitch/disconnect': ({ world, account, body }) => {
    const service: Service = body.flag('bot') ? 'twitchBot' : 'twitch';
    if (service === 'twitchBot' && !account.isAdmin) throw new Refusal('Das darf nur die Verwaltung', 403);
    // botOf finds the bot on whichever account has connected it, so it has to be removed from all
    // of them. A streamer's own connection is removed from that account alone.
    const owners = service === 'twitchBot' ? world.accounts : [account];
    for (const owner of owners) connections(owner).delete(service);
    return {};
  },

  'POST /api/stream/twitch/resubscribe': ({ account }) => {
    wishList(account).listening.twitch = true;
    return {};
  },

  'POST /api/stream/overlay/renew': ({ account, origin }) => {
    const list = wishList(account);
    list.overlay = Math.random().toString(36).slice(2, 8);
    return { overlay_url: `${origin}/stream/overlay/${list.overlay}` };
  },

  'POST /api/stream/settings': ({ account, body }) => {
    const list = wishList(account);
    takeSettings(list.settings, body.record);
    // Twitch's state is sent along because its points depend on the settings just changed.
    return { settings: list.settings, twitch: twitchOf(account, list) };
  },

  // From this the bot tells the chat what plays.
  'POST /api/stream/now': ({ account, body }) => {
    const { history } = wishList(account);
    // Only queued wishes are looked for, so one already marked as played isn't found again when
    // the same song is reported once more. Songs that nobody wished for find nothing and are
    // ignored.
    const request = history.find(
      ({ status, filename }) => status === 'queued' && filename === body.text('track'),
    );
    // A paused song doesn't count as played; the wish stays queued until a report says that it is
    // playing.
    if (request && body.flag('playing')) {
      // The time is kept in whole seconds, while Date.now gives milliseconds.
      assign(request, { status: 'played', updated: Math.floor(Date.now() / 1000) });
    }
    return {};
  },
});

/** What the real server shows to streaming software when somebody uses the web player. */
const overlayRoutes = openRoutes({
  'GET /stream/overlay/:secret': () => textContent('Hier zeigt der Server das Overlay.', 'text/plain'),
});

/**
 * The streamer's routes need an account. The overlay's is open, since streaming software calls it
 * without a sign-in.
 */
export const songRequestRoutes = [...streamerRoutes, ...overlayRoutes];
