/** The user's Spotify account in the import's card: signing in, and its likes and playlists to take over. */
import { page, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import type { Reply } from '../../core/request';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { byId } from '../../ui/markup/elements';
import { html, webAddress } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { isBusy, preview, say, setTarget } from './import-preview';
import { ask } from './import-requests';
import { waitingRows } from './import-views';
import { spotifyPlaylistLink } from './song-links';
import { accountView, type SpotifyLibrary, type SpotifyStatus, setUpView, signInView } from './spotify-views';

const ASK_EVERY = 2500;
const LONGEST_WAIT = 5 * 60_000;

const spotify = perUser(() => ({
  status: undefined as Reply<SpotifyStatus> | undefined,
  library: undefined as Reply<SpotifyLibrary> | undefined,
}));

/** Asks whether the user has signed in at Spotify meanwhile. */
let wait: Poll | undefined;

function render(): void {
  const { status, library } = spotify();
  byId('imDivider').hidden = !status?.configured;
  byId('imSpotify').ariaBusy = String(!status);
  redraw(byId('imSpotify'), view(status, library));
}

function view(status: Reply<SpotifyStatus> | undefined, library: Reply<SpotifyLibrary> | undefined) {
  if (!status) return waitingRows;
  if (!status.ok) return html``;
  if (!status.configured) return status.redirect_uri ? setUpView(status.redirect_uri) : html``;
  if (!status.connected) return signInView(wait !== undefined);
  const problem = library?.ok === false ? library.error || 'Spotify antwortet gerade nicht' : undefined;
  return accountView(status, library, problem);
}

const turn = createTurns();

/** Brings the account up to date; what shows already stays meanwhile. */
async function loadSpotify(known?: Reply<SpotifyStatus>): Promise<void> {
  if (!state.currentAuthUser) return;
  const isNewest = turn();
  const mine = spotify();
  const isWanted = () => isNewest() && mine === spotify();
  render();
  const status = known ?? (await ask<SpotifyStatus>('/api/spotify/status'));
  if (!isWanted()) return;
  mine.status = status;
  if (!status.connected) mine.library = undefined;
  render();
  if (!status.connected) return;
  const library = await ask<SpotifyLibrary>('/api/spotify/library');
  if (!isWanted()) return;
  mine.library = library;
  render();
}

/** When the user comes back to the card; not in the middle of something. */
export function refreshSpotify(): void {
  if (!wait && !isBusy()) void loadSpotify();
}

export function stopWait(): void {
  wait?.stop();
  wait = undefined;
}

export function cancelWait(): void {
  stopWait();
  render();
}

export async function connect(button: HTMLElement): Promise<void> {
  if (button.classList.contains('busy')) return;
  const mine = spotify();
  button.classList.add('busy');
  say('');
  const reply = await ask<{ url: string }>('/api/spotify/connect', { json: {} });
  if (mine !== spotify()) return;
  button.classList.remove('busy');
  const address = webAddress(reply.url);
  if (!reply.ok || !address) return say(t(reply.error || 'Spotify-Anmeldung gerade nicht möglich'));
  // The desktop program opens it in the browser, from where no message comes back.
  window.open(address, 'kavoron_spotify', 'width=500,height=760');
  stopWait();
  const end = Date.now() + LONGEST_WAIT;
  wait = startPoll(() => (Date.now() > end ? cancelWait() : lookForSignIn()), { every: ASK_EVERY });
  render();
}

async function lookForSignIn(): Promise<void> {
  const mine = spotify();
  const status = await ask<SpotifyStatus>('/api/spotify/status');
  // Also when the user no longer waits; but it may have been noticed another way already.
  if (mine !== spotify() || !status.connected || mine.status?.connected) return;
  stopWait();
  page.showToast(t('Spotify verbunden'));
  await loadSpotify(status);
}

export async function disconnect(): Promise<void> {
  const mine = spotify();
  const question = 'Kavoron vergisst die Verbindung zu deinem Spotify-Konto. Übernommene Playlisten bleiben.';
  if (!(await page.showConfirm(t(question), t('Spotify trennen?'))) || mine !== spotify()) return;
  await ask('/api/spotify/disconnect', { json: {} });
  if (mine === spotify()) await loadSpotify();
}

export function importLiked(button: HTMLElement): void {
  if (isBusy()) return;
  setTarget('likes');
  void preview({ source: 'spotify_liked' }, button);
}

export function importPlaylist(index: number, button: HTMLElement): void {
  const { id = '', own } = spotify().library?.playlists?.[index] ?? {};
  void preview(
    own ? { source: 'spotify_playlist', id } : { source: 'link', url: spotifyPlaylistLink(id) },
    button,
  );
}

/** The page that ends the sign-in tells the window that opened it; what is true only the server knows. */
export function hearOfSignIn({ data }: MessageEvent<unknown>): void {
  if (!(data instanceof Object) || !('kavoronSpotify' in data)) return;
  stopWait();
  void loadSpotify();
}
