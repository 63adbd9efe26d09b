/** What the import's card shows of the user's Spotify account. */
import { t } from '../../core/text';
import { html, icon, type Markup, webAddress } from '../../ui/markup/markup';
import { songsText, waitingRows } from './import-views';

export interface SpotifyStatus {
  /** The server can have users sign in. */
  configured: boolean;
  connected: boolean;
  /** Told only to administrators, while the server isn't set up for Spotify. */
  redirect_uri: string;
  name: string;
  image: string;
}

interface SpotifyPlaylist {
  id: string;
  name: string;
  count: number;
  image: string;
  /** Not one that the user only follows. */
  own: boolean;
}

export interface SpotifyLibrary {
  liked: number;
  playlists: readonly Partial<SpotifyPlaylist>[];
}

const logo = html`<span class="im-spotify-logo">${icon(
  '<path d="M6 8.8c4-1.200 8.600-.8 12.200 1.200M6.700 12.400c3.300-.9 7-.6 10 1.100M7.400 15.800c2.600-.7 5.300-.4 7.700.9"/>',
)}</span>`;

const head = (title: Markup | string, text: Markup | string, end?: Markup, picture: Markup = logo) =>
  html`<div class="im-spotify-head">${picture}<div class="row-text"><b>${title}</b><p class="hint">${text}</p></div>${end}</div>`;

export const setUpView = (address: string): Markup =>
  html`${head(
    'Spotify-Anmeldung einrichten',
    html`Nur Administratoren sehen das: Leg im Entwickler-Portal von Spotify (developer.spotify.com) eine App an, trag dort die Weiterleitungsadresse von unten ein, und schreib Client-ID und Secret in „kavoron_spotify.json“ neben dem Server.`,
  )}<code class="im-address no-i18n">${address}</code>`;

export const signInView = (isWaiting: boolean): Markup =>
  html`${head(
    'Mit Spotify anmelden',
    'Kavoron liest nur deine Lieblingssongs und Playlisten – nichts wird geändert, und du kannst jederzeit trennen.',
    html`<button type="button" class="btn im-green" data-click="connect" ${isWaiting && 'disabled'}>${isWaiting ? 'Warte auf Spotify …' : 'Anmelden'}</button>`,
  )}${
    isWaiting &&
    html`<div class="line"><p class="hint">Melde dich im Browser-Fenster bei Spotify an – Kavoron merkt es automatisch.</p>
      <button type="button" class="btn small quiet push" data-click="stop-wait">Abbrechen</button></div>`
  }`;

function picture(address: string | undefined, otherwise: string): Markup {
  const source = webAddress(address);
  return html`<span class="cover ${otherwise === '💚' && 'im-liked'}" aria-hidden="true">${source ? html`<img src="${source}" alt="" loading="lazy" />` : otherwise}</span>`;
}

const row = (cover: Markup, title: Markup, text: string, action: string, count = 1, look = '') =>
  html`<div class="im-row ${look}">${cover}
    <span class="row-text">${title}<span class="row-sub no-i18n">${text}</span></span>
    <button type="button" class="btn small secondary" data-click="${action}" ${count === 0 && 'disabled'}>Importieren</button></div>`;

function rowsOf({ liked = 0, playlists = [] }: Partial<SpotifyLibrary>): Markup {
  const rows = playlists.map(({ name, image, count = 0, own }, index) => {
    const title = html`<bdi class="row-title no-i18n">${name}</bdi>`;
    const action = `playlist ${index}`;
    return own
      ? row(picture(image, '🎵'), title, songsText(count), action, count)
      : row(picture(image, '🎵'), title, t('Gefolgt'), action, 1, 'im-followed');
  });
  const likes = html`<span class="row-title">Lieblingssongs</span>`;
  return html`${row(picture(undefined, '💚'), likes, songsText(liked), 'liked', liked)}
    ${rows.filter((_, index) => playlists[index]?.own)}${rows.filter((_, index) => !playlists[index]?.own)}`;
}

/** Without a library it is on its way. */
export function accountView(
  { name, image }: Partial<SpotifyStatus>,
  library: Partial<SpotifyLibrary> | undefined,
  problem?: string,
): Markup {
  const face = webAddress(image);
  return html`${head(
    html`<bdi class="no-i18n">${name || 'Spotify'}</bdi>`,
    html`<span class="im-connected">${logo}<span>Mit Spotify verbunden</span></span>`,
    html`<button type="button" class="btn small quiet" data-click="disconnect">Trennen</button>`,
    face ? html`<span class="cover round"><img src="${face}" alt="" loading="lazy" /></span>` : logo,
  )}
  <div class="im-rows">${problem ? html`<p class="hint error">${t(problem)}</p>` : library ? rowsOf(library) : waitingRows}</div>`;
}
