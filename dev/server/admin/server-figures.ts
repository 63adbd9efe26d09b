/** How the server is doing, as administrators see it: figures that go up and down with the clock. */
import { songs } from '../music/catalogue';
import { keep, type World } from '../world';
import { listedAccounts } from './listed-accounts';

const GB = 2 ** 30;
const started = Date.now() - 9 * 86_400_000;

/** Between 0 and 1, the same for everybody at a time. */
const swing = (period: number, shift = 0) =>
  (1 + Math.sin((2 * Math.PI * Date.now()) / 1000 / period + shift)) / 2;

export const requestsNow = () => Math.round(90 + 160 * swing(340));

/** The move to the second disk, which takes some minutes. */
export const storageMove = keep((_: World) => ({ paused: false, done: 3, at: Date.now() }));

export function storageOf(world: World) {
  const move = storageMove(world);
  if (!move.paused) move.done += (Date.now() - move.at) / 20_000;
  move.at = Date.now();
  const total = 48;
  const done = Math.min(total, Math.floor(move.done));
  return {
    configured: true,
    auto: true,
    disks: [
      { label: 'Alte Platte', path: 'D:\\Kavoron', total: 930 * GB, used: 861 * GB, free: 69 * GB },
      { label: 'Neue Platte', path: 'E:\\Kavoron', total: 3720 * GB, used: 410 * GB, free: 3310 * GB },
    ],
    move: {
      state: done < total ? 'running' : 'done',
      paused: move.paused,
      current: `Konto ${1000 + done}`,
      users_total: 40,
      users_done: Math.min(40, done),
      vods_total: 8,
      vods_done: Math.max(0, done - 40),
      bytes: done * 3.2 * GB,
      error: '',
      left_behind: 2,
    },
  };
}

export function dashboardOf(world: World) {
  const accounts = listedAccounts(world);
  const since = (days: number) => Date.now() / 1000 - days * 86_400;
  const song = songs[Math.floor(Date.now() / 20_000) % songs.length];
  return {
    users: {
      total: accounts.length,
      new_7d: accounts.filter(({ created_at: created }) => created > since(7)).length,
      active_24h: accounts.filter(({ last_seen_at: seen }) => Number(seen) > since(1)).length,
    },
    downloads_24h: 318,
    jobs: [
      {
        filename: song?.trackName,
        user: 'Greta Sommer',
        phase: 'Lädt herunter',
        queue_position: 0,
        progress: Math.floor((Date.now() / 200) % 100),
      },
      { playlist: 'Sommer am See', user: 'Ben Vogt', phase: '', queue_position: 2, progress: 0 },
    ],
    download_queue: 2,
    library: { bytes: 812 * GB, files: 214_880 },
    db_bytes: 1.4 * GB,
    disk: { total: 930 * GB, used: 861 * GB, free: 69 * GB },
    cpu: Math.round(18 + 40 * swing(90)),
    threads: 64,
    ram: { percent: 61, total: 32 * GB },
    proc_ram: 2.1 * GB,
    uptime_s: (Date.now() - started) / 1000,
    python: '3.12.4',
    os: 'Windows Server',
    req_history: Array.from({ length: 60 }, (_, minute) =>
      Math.round(140 + 90 * Math.sin(minute / 6) + ((minute * 37) % 40)),
    ).with(-1, requestsNow()),
    ip_check: { total: 200, localhost: 8, peer: '' },
    storage: storageOf(world),
    sub_jobs: { queued: 1, assigned: 3 },
    subservers: [
      {
        name: 'Keller-PC',
        owner: 'Jonas',
        online: true,
        jobs_completed: 1204,
        speed_mbps: 93.4,
        last_seen: Date.now() / 1000,
      },
      {
        name: 'Alter Laptop',
        owner: 'Mira',
        online: false,
        jobs_completed: 88,
        speed_mbps: 0,
        last_seen: since(3),
      },
    ],
    errors: [
      {
        ts: since(0.2),
        status: 500,
        path: '/api/library/art',
        error: 'Das Cover ist kein Bild',
        trace: 'library.py, Zeile 212, in read_cover',
      },
    ],
  };
}

export const conversion = keep((_: World) => ({ startedAt: 0, total: 0, stoppedAt: 0 }));

export function streamingOf(world: World) {
  const job = conversion(world);
  const passed = ((job.stoppedAt || Date.now()) - job.startedAt) / 1000;
  const done = Math.min(job.total, Math.floor(passed));
  const song = songs[Math.floor(Date.now() / 30_000) % songs.length];
  return {
    stream: {
      active_streams: Math.round(12 + 30 * swing(200)),
      sub_loading: 1,
      cache_songs: 18_204,
      cache_mb: 61_440,
      cache_max_mb: 81_920,
      served_cache: 91_420,
      served_sub: 7310,
      served_direct: 12_044,
      mb_out: 1_204_331,
      errors: 17,
      subservers: [{ online: true }, { online: false }],
      sub_enabled: true,
      downloads_mode: 'bestand',
    },
    discord: {
      linked: 1284,
      bots: [
        {
          name: 'Kavoron Bot',
          online: true,
          latency_ms: 41,
          shards: 2,
          cpu: 7,
          ram_mb: 412,
          cache_mb: 2048,
          guilds: 214,
          members: 48_210,
          voice: [
            {
              guild: 'Küchenrunde',
              channel: 'Musik',
              listeners: 4,
              track: song?.title,
              jam: ['Jonas', 'Mira'],
              queue: 12,
            },
            { guild: 'Lerngruppe B', channel: 'Leise', listeners: 1, track: '', jam: ['Emil'], queue: 0 },
          ],
          guild_list: [
            { name: 'Küchenrunde', members: 38, playing: true },
            { name: 'Lerngruppe B', members: 12, playing: false },
          ],
        },
      ],
    },
    bestand: {
      files: 2310 - done,
      mb: 18_400 - done * 8,
      users: 61,
      migrated_songs: 48_112,
      migrated_users: 733,
      ...(job.total > 0 && {
        job: {
          running: !job.stoppedAt && done < job.total,
          done,
          total: job.total,
          converted: Math.round(done * 0.9),
          kept: done - Math.round(done * 0.9),
          freed_mb: done * 8,
          current: song?.trackName ?? '',
          error: '',
        },
      }),
    },
  };
}

/** Who downloaded what in so many hours. */
export function downloadsOf(world: World, hours: number, user: number) {
  const people = listedAccounts(world)
    .filter(({ id }) => id >= 1000 && id % 331 < Math.min(3, hours / 24))
    .slice(0, 24);
  const users = people.map(({ id, name, email }, index) => ({
    id,
    name: name || email,
    n: 40 - index,
    last: Date.now() / 1000 - index * 700,
    sources: { main: 30 - index, phone_transfer: 6, live_mithoeren: 4 },
  }));
  const recent = users
    .filter(({ id }) => !user || id === user)
    .flatMap(({ name, n }, place) =>
      Array.from({ length: n }, (_, index) => ({
        filename: songs[(index + place) % songs.length]?.trackName ?? '',
        name,
        source: index % 5 ? 'main' : 'phone_transfer',
        created_at: Date.now() / 1000 - index * 900,
      })),
    );
  return { total: users.reduce((sum, { n }) => sum + n, 0), users, recent: recent.slice(0, 400) };
}
