/**
 * The play button on the cover of every song that is found somewhere: publishes `window.KavoronPreview`. It plays the
 * whole song; only without instant play it plays 30 seconds of it, while the user's own music waits.
 */
import './previews.css';
import { clamp } from '../../../shared/clamp';
import { isFresh } from '../../../shared/preview-address';
import { API, page, state } from '../../core/page';
import { API_BASE, requestQuietly } from '../../core/request';
import { t } from '../../core/text';
import type { PreviewInfo } from '../../facades/music';
import { toggleIfCurrent } from '../../player/playback/transport';
import type { DiscoverTrackRecord } from '../../server/discovery-operations';
import { pauseIcon, playIcon } from '../../ui/markup/icons';
import { html, render, webAddress } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';
import { canStream } from '../instant/can-stream';
import { listen } from '../instant/instant-play';

export const previewInfo = (hit: DiscoverTrackRecord): PreviewInfo => ({
  id: hit.id ?? hit.deezer_id ?? hit.track_id,
  preview: hit.preview ?? hit.preview_url,
  artist: hit.artist,
  title: hit.title,
});

const LENGTH = 30;
/** What tells by its looks that its song plays. */
const AROUND = '.row, .ks-top, .tile, .card';

const player = new Audio();
let current: { key: string; button: HTMLElement; leaveLayer(): void } | undefined;
/** Counts starts and stops; what waits for an older one ends silently. */
let request = 0;
let pausedMusic = false;

const keyOf = ({ id = '', artist, title }: PreviewInfo) => [id, artist, title].join('|');

function show(button: HTMLElement, look: 'off' | 'loading' | 'on'): void {
  button.classList.toggle('loading', look === 'loading');
  button.classList.toggle('on', look === 'on');
  button.closest(AROUND)?.classList.toggle('pv-playing', look !== 'off');
  if (look !== 'on') button.style.removeProperty('--pv-angle');
  render(button, html`${look === 'on' ? pauseIcon : playIcon}`);
}

async function pauseMusic(): Promise<void> {
  try {
    const { playing } = await API.playerState();
    if (!playing) return;
    await API.pause();
    pausedMusic = true;
    await page.renderNowPlaying();
  } catch {
    // The music plays on; the preview is heard all the same.
  }
}

async function resumeMusic(): Promise<void> {
  pausedMusic = false;
  await API.resume().catch(() => {});
  await page.renderNowPlaying();
}

export function stopPreview(resume = true): void {
  request++;
  if (current) show(current.button, 'off');
  current?.leaveLayer();
  current = undefined;
  if (player.src) {
    player.pause();
    player.removeAttribute('src');
    player.load();
  }
  if (resume && pausedMusic) void resumeMusic();
  pausedMusic = false;
}

const idOf = ({ id = '' }: PreviewInfo) => (/^\d+$/.test(String(id)) ? String(id) : '');

async function serverPreview(info: PreviewInfo, source?: 'youtube'): Promise<string | undefined> {
  const { artist, title } = info;
  const id = idOf(info);
  if (!title && !id) return undefined;
  const query = new URLSearchParams({ artist, title, ...(id && { id }), ...(source && { source }) });
  const { ok, url } = await requestQuietly<{ url: string }>(`/api/preview?${query}`);
  return ok && url ? (webAddress(url) ?? API_BASE + url) : undefined;
}

type Source = (info: PreviewInfo) => Promise<string | undefined>;

const SOURCES: readonly Source[] = [
  async ({ preview }) => (preview && isFresh(preview) ? webAddress(preview) : undefined),
  async ({ id = '', artist, title }) => {
    const answer = await window.DesktopBridge?.songPreview({ id: String(id), artist, title });
    return answer?.ok ? webAddress(answer.url) : undefined;
  },
  (info) => serverPreview(info),
  (info) => serverPreview(info, 'youtube'),
];

async function playFirst(info: PreviewInfo, isCurrent: () => boolean): Promise<boolean> {
  const tried = new Set<string>();
  for (const source of SOURCES) {
    const address = await source(info).catch(() => undefined);
    if (!isCurrent()) return false;
    if (!address || tried.has(address)) continue;
    tried.add(address);
    player.volume = clamp(state.currentVolumeLevel / 100, 0.05, 1);
    player.src = address;
    try {
      await player.play();
      return isCurrent();
    } catch {
      if (!isCurrent()) return false;
    }
  }
  return false;
}

async function toggle(info: PreviewInfo, button: HTMLElement): Promise<void> {
  const key = keyOf(info);
  if (current?.key === key) {
    stopPreview();
    return;
  }
  if (current) {
    show(current.button, 'off');
    current.leaveLayer();
    player.pause();
  }
  // The open search takes Escape for itself, and stops the preview when it closes.
  current = { key, button, leaveLayer: window.KavoronSearchState?.open ? () => {} : openLayer(stopPreview) };
  const mine = ++request;
  const isCurrent = () => mine === request;
  show(button, 'loading');
  if (!pausedMusic) await pauseMusic();
  // Stopped before the music knew that it was to wait.
  if (!current && pausedMusic) await resumeMusic();
  if (await playFirst(info, isCurrent)) show(button, 'on');
  else if (isCurrent()) {
    stopPreview();
    page.showToast(t('Keine Hörprobe für diesen Titel gefunden'));
  }
}

function press(info: PreviewInfo, button: HTMLElement): void {
  if (!canStream()) {
    void toggle(info, button);
    return;
  }
  stopPreview(false);
  const name = button.closest<HTMLElement>('[data-name]')?.dataset['name'];
  if (name && toggleIfCurrent(name)) return;
  void listen(info.artist, info.title);
  if (button.closest('#ksBody')) window.closeKavSearch?.();
}

/** Within a choice, such as a hit of the search, there can't be a button for those who have the page read out. */
export function previewButton(info: PreviewInfo, extraClass = '', isInChoice = false): HTMLElement {
  const button: HTMLElement = document.createElement(isInChoice ? 'span' : 'button');
  if (button instanceof HTMLButtonElement) {
    button.type = 'button';
    button.tabIndex = -1;
  } else button.ariaHidden = 'true';
  button.className = `pv-btn ${extraClass}`;
  button.title = t('Abspielen');
  show(button, 'off');
  // At once, and without taking the keyboard from where it is.
  button.addEventListener('mousedown', (event) => {
    event.preventDefault();
    event.stopPropagation();
    // The second half of a double click would pause what the first has started.
    if (event.button === 0 && event.detail !== 2) press(info, button);
  });
  button.addEventListener('click', (event) => {
    event.preventDefault();
    event.stopPropagation();
    // The mouse has pressed it already; the keyboard does it here.
    if (event.detail === 0) press(info, button);
  });
  return button;
}

/** Gives a running preview the button that was drawn anew for its song. */
export function adoptPreview(info: PreviewInfo, button: HTMLElement): void {
  if (current?.key !== keyOf(info)) return;
  current.button = button;
  show(button, player.paused ? 'loading' : 'on');
}

/** Whether a preview runs whose button lies in the region. */
export const previewRunsIn = (region: Element) => region.contains(current?.button ?? null);

export function startPreviews(): void {
  window.KavoronPreview = {
    button: previewButton,
    stop: stopPreview,
    isPlaying: () => current !== undefined,
  };
  player.preload = 'auto';
  player.addEventListener('timeupdate', () => {
    if (!current) return;
    const share = player.currentTime / LENGTH;
    if (share >= 1) stopPreview();
    else current.button.style.setProperty('--pv-angle', `${(share * 360).toFixed(1)}deg`);
  });
  player.addEventListener('ended', () => stopPreview());
  state.audioEl.addEventListener('play', () => {
    if (current) stopPreview(false);
  });
}
