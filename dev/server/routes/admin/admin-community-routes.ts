/** What users share with others, as administrators see it and end it. */
import { assign } from '../../../../src/shared/assign';
import { note, routesForAdmins } from '../../admin/admin-session';
import { broadcastOf } from '../../live/broadcasts';
import { djsFor } from '../../live/djs';
import { KEPT_DAYS, recordings } from '../../live/recordings';
import { designsOf } from '../../people/shared-designs';
import { type Call, Refusal } from '../../routing';
import { MAX_FILE, QUOTA, REPORTS_TO_HIDE, type Upload, uploadsIn } from '../../uploads';
import { keep, type World } from '../../world';
import { seasonPreset } from '../designs/season-routes';

const now = () => Date.now() / 1000;
const DAY = 86_400;

const shares = keep((_: World) => [
  {
    token: 'a1b2/c3',
    filename: 'Küchentisch Trio - Teelicht.mp3',
    owner: 'Jonas',
    views: 41,
    created_at: now() - 2 * DAY,
  },
]);
const subservers = keep((_: World) => [
  { id: 1, name: 'Keller-PC', owner: 'Jonas', online: true, jobs_completed: 1204, last_seen: now() },
  {
    id: 2,
    name: 'Alter Laptop',
    owner: 'Mira',
    online: false,
    jobs_completed: 88,
    last_seen: now() - 3 * DAY,
  },
]);

const radiosIn = ({ accounts }: World) =>
  accounts.flatMap(({ id, name: owner, music }) =>
    [...music.playlists]
      .filter(([, { isPublic }]) => isPublic)
      .map(([name, playlist]) => ({
        id: `${id}/${name}`,
        name,
        owner,
        count: playlist.tracks.length,
        playlist,
      })),
  );

/** How each kind of thing ends; false when there is no such thing any more. */
const ENDINGS: Readonly<Record<string, (world: World, key: string) => boolean>> = {
  radio(world, key) {
    const radio = radiosIn(world).find(({ id }) => id === key);
    if (radio) radio.playlist.isPublic = false;
    return radio !== undefined;
  },
  theme(world, key) {
    const design = designsOf(world).find(({ id }) => String(id) === key);
    if (design) design.isPublic = false;
    return design !== undefined;
  },
  share: (world, key) => remove(shares(world), ({ token }) => token === key),
  subserver: (world, key) => remove(subservers(world), ({ id }) => String(id) === key),
};

function remove<Item>(list: Item[], isMeant: (item: Item) => boolean): boolean {
  const place = list.findIndex(isMeant);
  if (place >= 0) list.splice(place, 1);
  return place >= 0;
}

/** What administrators have decided on DJs. */
const decisions = keep(
  (_: World) => new Map<string, { status?: string; note?: string; blocked?: boolean; at: number }>(),
);

function decide(call: Call, change: { status?: string; note?: string; blocked?: boolean }): void {
  const id = String(call.params['id']);
  decisions(call.world).set(id, { ...decisions(call.world).get(id), ...change, at: now() });
}

function onAirReport(world: World, viewer: Call['account']) {
  const djs = djsFor(world, viewer);
  const kept = recordings(world);
  const sizeOf = (seconds: number) => seconds * 350_000;
  return {
    items: djs
      .filter(({ id, website }) => website || decisions(world).has(String(id)))
      .map(({ id, name, website }, index) => ({
        id,
        name,
        website,
        user_name: name,
        email: `dj${id}@example.com`,
        note: '',
        blocked: false,
        at: now() - DAY,
        status: index ? 'pending' : 'approved',
        ...decisions(world).get(String(id)),
      })),
    live: djs.flatMap((dj) => {
      const broadcast = broadcastOf(world, dj);
      if (!broadcast || decisions(world).get(String(dj.id))?.blocked) return [];
      const { title, viewers, startedAt, screen, cam } = broadcast;
      const { id, name } = dj;
      return { id, name, title, viewers, started: startedAt / 1000, obs: false, screen, cam };
    }),
    max_live: 8,
    encoder: 'h264_nvenc',
    vod_days: KEPT_DAYS,
    vod_max_gb: 200,
    vods: kept.map(({ dj, ...recording }) => ({
      ...recording,
      name: dj.name,
      size: sizeOf(recording.duration),
    })),
    vod_bytes: kept.reduce((sum, { duration }) => sum + sizeOf(duration), 0),
    obs: {
      state: 'running',
      port: 1935,
      dir: 'C:\\Kavoron\\mediamtx',
      log: ['INF [RTMP] listener opened on :1935'],
    },
  };
}

const listedSong = (song: Upload) => ({
  id: song.id,
  title: song.title,
  artist: song.artist,
  genre: song.genre,
  description: '',
  duration: song.duration,
  size: song.size,
  created: song.created,
  plays: song.plays,
  cover: false,
  likes: song.strangers.likes + song.likedBy.size,
  status: song.status,
  orig_name: `${song.title}.wav`,
  liked: false,
  in_library: false,
  mine: false,
  uploader: { id: song.owner.id, name: song.owner.name },
  reports: song.reports.length,
  report_list: song.reports,
});

const limits = keep((_: World) => new Map<number, { blocked: boolean; quota_mb: number | null }>());
const removedSongs = keep((_: World): Upload[] => []);

function songOf({ world, params }: Call): Upload {
  const song = uploadsIn(world).songs.get(String(params['id']));
  if (!song) throw new Refusal('Diesen Song gibt es nicht mehr', 404);
  return song;
}

/** One song is reported from the start. */
const beginnings = keep((world: World) => {
  const song = [...uploadsIn(world).songs.values()].find(({ title }) => title === 'Getreidespeicher');
  song?.reports.push({ reason: 'copyright', note: 'Das ist von einer Platte', by: 'Mira' });
  return {};
});

export const adminCommunityRoutes = routesForAdmins({
  'GET /api/adminx/moderation': ({ world }) => ({
    jams: [],
    radios: radiosIn(world).map(({ playlist: _, ...radio }) => radio),
    themes: designsOf(world)
      .filter(({ isPublic }) => isPublic)
      .map(({ id, name, author, fans, uses, description }) => ({
        id,
        name,
        owner: author,
        likes: fans,
        uses,
        description,
      })),
    shares: shares(world),
    subservers: subservers(world),
  }),
  'POST /api/adminx/mod/:kind/:key': (call) => {
    const { kind = '', key = '' } = call.params;
    if (!ENDINGS[kind]?.(call.world, key)) throw new Refusal('Das gibt es nicht mehr', 404);
    note(call, `Moderation: ${kind}`, key);
    return {};
  },

  'GET /api/adminx/onair': ({ world, account }) => onAirReport(world, account),
  'POST /api/adminx/onair/website/:id': (call) => {
    const isApproved = call.body.text('action') === 'approve';
    decide(call, { status: isApproved ? 'approved' : 'rejected', note: call.body.text('note') });
    note(call, isApproved ? 'Webseite freigegeben' : 'Webseite abgelehnt', call.params['id']);
    return {};
  },
  'POST /api/adminx/onair/stop/:id': (call) => {
    note(call, 'Live-Stream beendet', call.params['id']);
    return {};
  },
  'POST /api/adminx/onair/block/:id': (call) => {
    decide(call, { blocked: call.body.flag('on') });
    note(call, call.body.flag('on') ? 'Für On Air gesperrt' : 'Sperre aufgehoben', call.params['id']);
    return {};
  },
  'POST /api/adminx/onair/vod/:id/delete': (call) => {
    const isGone = remove(recordings(call.world), ({ id }) => String(id) === call.params['id']);
    if (!isGone) throw new Refusal('Diese Aufzeichnung gibt es nicht mehr', 404);
    note(call, 'Aufzeichnung gelöscht', call.params['id']);
    return {};
  },

  'GET /api/adminx/uploads': ({ world }) => {
    beginnings(world);
    const songs = [...uploadsIn(world).songs.values()];
    return {
      items: [
        ...songs.map(listedSong),
        ...removedSongs(world).map((song) => ({ ...listedSong(song), status: 'removed' })),
      ],
      hide_after: REPORTS_TO_HIDE,
      count: songs.length,
      dir: 'D:\\Kavoron\\kavoron_uploads',
      bytes: songs.reduce((sum, { size }) => sum + size, 0),
      quota_mb: QUOTA / 2 ** 20,
      max_mb: MAX_FILE / 2 ** 20,
      limits: [...limits(world)].map(([id, limit]) => ({
        user_id: id,
        name: world.account(id)?.name ?? '',
        ...limit,
      })),
    };
  },
  'POST /api/adminx/uploads/:id/restore': (call) => {
    assign(songOf(call), { status: 'public', reports: [] });
    note(call, 'Song freigegeben', call.params['id']);
    return {};
  },
  'POST /api/adminx/uploads/:id/remove': (call) => {
    const song = songOf(call);
    uploadsIn(call.world).songs.delete(song.id);
    removedSongs(call.world).unshift(song);
    note(call, 'Song entfernt', song.title);
    return {};
  },
  'POST /api/adminx/uploads/limit': (call) => {
    const { world, body } = call;
    const id = body.number('user_id');
    const isBlocked = body.flag('blocked');
    const quota = body.record['quota_mb'] === null ? null : body.number('quota_mb');
    const account = world.account(id);
    const { blocked } = uploadsIn(world);
    if (account && isBlocked) blocked.add(account);
    else if (account) blocked.delete(account);
    if (isBlocked || quota !== null) limits(world).set(id, { blocked: isBlocked, quota_mb: quota });
    else limits(world).delete(id);
    note(call, 'Speicher & Sperre', String(id));
    return {};
  },

  'GET /api/adminx/season': ({ world }) => ({ ...seasonPreset(world) }),
  'POST /api/adminx/season': (call) => {
    const { world, account, body } = call;
    const days = body.number('days');
    const mode = body.text('mode');
    assign(seasonPreset(world), {
      mode,
      until: mode !== 'auto' && days ? now() + days * DAY : null,
      by: account.email,
      at: now(),
    });
    note(call, 'Saison-Design gesetzt', mode);
    return { ...seasonPreset(world) };
  },
});
