/** How music leaves the server: streams, their cache, the bot on Discord, and the old downloads that become streams. */
import { grouped, isolated, t, tf } from '../../core/text';
import { once } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { api } from '../administrators/admin-session';
import { modal, tellOutcome } from './admin-dialog';
import { fmtMegabytes } from './admin-formats';
import { button, meter, row, tile } from './admin-parts';
import { reportTab } from './report-tab';

interface Stream {
  active_streams: number;
  sub_loading: number;
  cache_songs: number;
  cache_mb: number;
  cache_max_mb: number;
  /** Requests since the start, by where the answer came from. */
  served_cache: number;
  served_sub: number;
  served_direct: number;
  mb_out: number;
  errors: number;
  subservers: { online: boolean }[];
  sub_enabled: boolean;
  downloads_mode: string;
}
interface Voice {
  guild: string;
  channel: string;
  listeners?: number;
  /** Empty while the bot pauses. */
  track?: string;
  /** Linked accounts in the channel. */
  jam?: string[];
  queue?: number;
}
interface DiscordBotStatus {
  name?: string;
  online: boolean;
  latency_ms: number | null;
  shards?: number;
  cpu?: number;
  ram_mb?: number;
  cache_mb?: number;
  guilds?: number;
  members?: number;
  voice?: Voice[];
  guild_list?: { name: string; members: number; playing: boolean }[];
}
interface Downloads {
  files: number;
  mb: number;
  users: number;
  migrated_songs: number;
  migrated_users: number;
  job?: {
    running: boolean;
    done: number;
    total: number;
    converted: number;
    kept: number;
    freed_mb: number;
    current?: string;
    error?: string;
  };
}
interface StreamingStatus {
  stream: Partial<Stream>;
  discord: { linked?: number; bots?: DiscordBotStatus[] };
  bestand: Partial<Downloads>;
}

const MODES: Readonly<Record<string, readonly [value: string, sub: string]>> = {
  keine: ['aus', 'nur Streaming'],
  bestand: ['Bestand', 'nur Konten mit alten Downloads'],
  alle: ['an', 'für alle Konten'],
};

function streamTiles(stream: Partial<Stream>): Markup {
  const { served_cache: fromCache = 0, served_sub: fromSubs = 0, served_direct: direct = 0 } = stream;
  const served = fromCache + fromSubs + direct;
  const { cache_mb: cached = 0, cache_max_mb: most = 0, subservers = [], downloads_mode: mode = '' } = stream;
  const [value, sub] = (Object.hasOwn(MODES, mode) && MODES[mode]) || [mode || '–', ''];
  return html`<div class="adm-tiles">
    ${tile({
      label: 'Streams gerade',
      value: stream.active_streams ?? 0,
      sub: tf('{0} lädt gerade ein Sub-Server', stream.sub_loading ?? 0),
    })}
    ${tile({
      label: 'Zwischenspeicher',
      value: tf('{0} Songs', stream.cache_songs ?? 0),
      sub: tf('{0} von {1} belegt', fmtMegabytes(cached), fmtMegabytes(most)),
      percent: most > 0 ? (cached / most) * 100 : undefined,
    })}
    ${tile({
      label: 'Aus dem Speicher',
      value: `${served ? Math.round((100 * fromCache) / served) : 0} %`,
      sub: tf('{0} Abrufe seit Start', served),
    })}
    ${tile({
      label: 'Ausgeliefert',
      value: fmtMegabytes(stream.mb_out),
      sub: tf('{0} Fehler seit Start', stream.errors ?? 0),
    })}
    ${
      subservers.length > 0
        ? tile({
            label: 'Sub-Server',
            value: `${subservers.filter(({ online }) => online).length} / ${subservers.length}`,
            sub: t(stream.sub_enabled === false ? 'Mitstreamen aus' : 'streamen mit'),
          })
        : tile({ label: 'Sub-Server', value: '–', sub: t('keiner verbunden (neue Version nötig)') })
    }
    ${tile({ label: 'Downloads auf den Server', value: t(value), sub: t(sub) })}
  </div>`;
}

function botRow(bot: DiscordBotStatus): Markup {
  const { name, online, latency_ms: ping, shards = 1, cpu, ram_mb: memory = 0, cache_mb: cache } = bot;
  const facts = [
    t(online ? 'online' : 'offline'),
    `Ping ${ping ?? '–'} ms`,
    `${shards} ${shards > 1 ? 'Shards' : 'Shard'}`,
  ];
  if (typeof cpu === 'number') facts.push(`CPU ${cpu} %`);
  if (memory > 0) facts.push(`RAM ${tf('{0} MB', memory)}`);
  facts.push(`Cache ${fmtMegabytes(cache)}`);
  return row({ dot: online ? 'on' : 'off', title: name || 'Bot', lines: [facts.join(' · ')] });
}

const isJam = ({ jam = [] }: Voice) => jam.length > 1;

function voiceBox(voice: Voice): Markup {
  const { guild, channel, listeners = 0, track, jam = [], queue = 0 } = voice;
  return html`<li class="adm-voice ${isJam(voice) && 'on'}">
    <div class="line"><b class="cut">${guild}</b><span class="cut">🔊 ${channel}</span><span class="time push">${listeners} 🎧</span></div>
    <p class="cut">${track ? `▶ ${track}` : `⏸\ufe0e ${t('Pause')}`}</p>
    ${
      (isJam(voice) || queue > 0) &&
      html`<small>${isJam(voice) && html`<span class="badge accent">🎉 ${t('Jam')}</span> ${jam.map(isolated).join(', ')}`}${isJam(voice) && queue > 0 && ' · '}${queue > 0 && tf('{0} in der Warteschlange', queue)}</small>`
    }
  </li>`;
}

function botCard({ linked = 0, bots = [] }: StreamingStatus['discord']): Markup {
  const voices = bots.flatMap(({ voice = [] }) => voice);
  const servers = bots.flatMap(({ guild_list: guilds = [] }) => guilds);
  const sumOf = <Item>(items: readonly Item[], count: (item: Item) => number | undefined) =>
    items.reduce((sum, item) => sum + (count(item) ?? 0), 0);
  return html`<section class="card stack no-i18n">
    <header class="adm-card-h"><h3 class="label">${t('Discord-Bot')}</h3><span class="time">${tf('{0} verbundene Kavoron-Konten', linked)}</span></header>
    ${bots.length > 0 ? html`<ul class="adm-rows">${bots.map(botRow)}</ul>` : html`<p class="adm-empty">${t('Noch keine Meldung vom Bot. Läuft kavoron_discord_bot in der neuesten Version?')}</p>`}
    <div class="adm-tiles">
      ${tile({
        label: 'Discord-Server',
        value: sumOf(bots, ({ guilds }) => guilds),
        sub: tf(
          '{0} Mitglieder',
          sumOf(bots, ({ members }) => members),
        ),
      })}
      ${tile({
        label: 'Sprachkanäle',
        value: voices.length,
        sub: tf(
          '{0} hören gerade zu',
          sumOf(voices, ({ listeners }) => listeners),
        ),
      })}
      ${tile({ label: 'Jams', value: voices.filter(isJam).length, sub: t('2+ verbundene Konten zusammen') })}
    </div>
    <h4 class="label">${t('Läuft gerade')}</h4>
    ${voices.length > 0 ? html`<ul class="stack">${voices.map(voiceBox)}</ul>` : html`<p class="adm-empty">${t('Gerade läuft der Bot in keinem Sprachkanal.')}</p>`}
    ${
      servers.length > 0 &&
      html`<h4 class="label">${t('Server mit dem Bot')}</h4><div class="line wrap">${servers.map(
        ({ name, members, playing }) =>
          html`<span class="badge ${playing && 'good'}">${playing && '🔊 '}${name} <small>${grouped(members ?? 0)}</small></span>`,
      )}</div>`
    }
  </section>`;
}

function jobState({
  running,
  done,
  total,
  converted,
  kept,
  freed_mb: freed,
  current,
  error,
}: NonNullable<Downloads['job']>) {
  const facts = [`${done}/${total}`, tf('{0} umgewandelt', converted), tf('{0} bleiben Datei', kept)];
  return html`${meter(total ? Math.round((100 * done) / total) : 0, false)}
    <p class="hint" role="status">${t(running ? 'Läuft:' : 'Zuletzt:')} ${[...facts, tf('{0} frei', fmtMegabytes(freed))].join(' · ')}
      ${current && html`<br />${current}`}${error && html`<br />${t('Fehler:')} ${error}`}</p>`;
}

function downloadsCard(downloads: Partial<Downloads>): Markup {
  const { files = 0, mb, users = 0, migrated_songs: songs = 0, migrated_users: owners = 0, job } = downloads;
  return html`<section class="card stack no-i18n">
    <header class="adm-card-h"><h3 class="label">${t('Alte Downloads auf dem Server')}</h3><span class="time">${tf('{0} Dateien', files)} · ${fmtMegabytes(mb)} · ${tf('{0} Konten', users)}</span></header>
    <p class="hint">${tf('Kavoron speichert keine neuen Songs mehr. Alle bisherigen Downloads liegen automatisch in den Lieblingssongs ihres Kontos (bisher {0} Songs bei {1} Konten) und spielen weiter aus der Datei.', songs, owners)}<br />
      <b>${t('In Streams umwandeln')}</b> ${t('sucht zu jeder Datei den passenden Stream, ersetzt sie in allen Playlists und verschiebt die Datei in den Ordner')} <code>_umgewandelt</code> ${t('daneben. Gelöscht wird nichts. Songs ohne Treffer bleiben als Datei.')}</p>
    ${job && (job.running || job.done > 0) && jobState(job)}
    <div class="line adm-end">${
      job?.running
        ? button('stop', 'Anhalten')
        : html`${button('convert 20', 'Test: 20 Dateien', { disabled: files === 0 })}<button type="button" class="btn small" data-click="convert 0" ${files === 0 && html`disabled`}>${t('Alle umwandeln')}</button>`
    }</div>
  </section>`;
}

export const streamingTab = reportTab<StreamingStatus>({
  key: 'stream',
  label: 'Streaming & Discord',
  path: '/api/adminx/streaming',
  isLive: true,
  missing:
    'Der Server kennt diese Übersicht noch nicht – bitte das neue Server-Paket (kavoron_bestand, kavoron_play, kavoron_discord, kavoron_connect) einspielen und den Server neu starten.',
  failed: 'Server noch nicht aktualisiert',

  build: (load) => ({
    draw: ({ stream = {}, discord = {}, bestand = {} }) => [
      streamTiles(stream),
      botCard(discord),
      downloadsCard(bestand),
    ],
    actions: {
      convert: (call) =>
        once(call, async () => {
          const limit = call.index || 0;
          const isSure = await modal({
            title: limit > 0 ? tf('Test mit {0} Dateien?', limit) : t('Alle Downloads in Streams umwandeln?'),
            okText: 'Starten',
            html: html`<p class="no-i18n">${t('Für jede Datei wird der passende Stream gesucht und in allen Playlists eingesetzt. Die Dateien werden')} <b>${t('nicht gelöscht')}</b>${t(', sondern nach')} <code>KavoronDownloads\\_umgewandelt</code> ${t('verschoben. Das kann bei vielen Dateien einige Zeit dauern (ca. 1–2 s pro Song) und läuft im Hintergrund.')}</p>`,
          });
          if (!isSure) return;
          const reply = await api('/api/adminx/bestand/convert', { json: { limit } });
          if (tellOutcome(reply, 'Umwandeln läuft')) await load();
        }),
      stop: (call) =>
        once(call, async () => {
          const reply = await api('/api/adminx/bestand/stop', { json: {} });
          tellOutcome(reply, 'Wird angehalten');
          if (!reply.unanswered) await load();
        }),
    },
  }),
});
