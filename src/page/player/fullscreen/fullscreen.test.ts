// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import type { TrackName } from '../../../shared/records';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { startHost } from '../../server/api';
import { html, render } from '../../ui/markup/markup';
import { closePages, startLayers } from '../../ui/overlays/layers';
import { showPanel } from '../../ui/overlays/panels';
import { startPlayerBars } from '../bars/player-bars';
import { startFullscreen } from './fullscreen';
import '../now-playing/now-playing';
import { startPlayback } from '../playback/playback';
import { endSources, startSource } from '../playback/sources';
import { startQueuePanel } from '../queue/queue-panel';
import { updateFsArtIfNeeded } from './fullscreen-cover';

render(
  document.body,
  html`<div id="dtbPlayer"></div><div id="fsPlayer"></div><div id="pageModalBackdrop"></div>
    <aside class="page-modal" id="queuePanel"></aside><aside class="page-modal" id="eqPanel"></aside><div id="nowplaying"></div>`,
);
startLayers();
startHost();
startPlayback();
startQueuePanel();
startPlayerBars();
// Observes dtbTitle, which the markup above lacks, so the bars have to be started before.
startFullscreen();

const player = document.getElementById('fsPlayer') as HTMLElement;
const isOpen = () => player.classList.contains('show');
const press = (key: string) =>
  document.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));

beforeEach(() => {
  provide(page, { request: answerWith(() => ({ ok: false })) });
  // A cover would wait for a picture that never loads here.
  provide(API, { getAlbumArt: async () => ({ ok: false }) });
  state.currentTrackName = 'Band - Song.mp3';
  // A radio or an open player left by one test would otherwise carry over into the next.
  endSources();
  closePages();
});

it('opens for a track or the radio, not for silence', async () => {
  state.currentTrackName = null;
  await page.openFullscreen();
  expect(isOpen()).toBe(false);
  const now = () => ({ current: 'Radio Eins', art: '', playing: true, position_ms: 0, duration_ms: 0 });
  // No track is loaded, so the name that opens the player can only come from what this source
  // serves.
  startSource({ kind: 'radio', end() {}, served: { now } });
  await page.openFullscreen();
  expect(isOpen()).toBe(true);
});

// The panel opens before the player, so closing in plain reverse order would take the player
// first. The first Escape must go by what lies on top instead.
it('closes by Escape after the panel that floats above it, even if that was open before', async () => {
  const panel = document.getElementById('eqPanel') as HTMLElement;
  showPanel(panel, true, () => showPanel(panel, false));
  await page.openFullscreen();
  press('Escape');
  expect([panel.classList.contains('show'), isOpen()]).toEqual([false, true]);
  press('Escape');
  expect(isOpen()).toBe(false);
});

// The text is split at the first separator, so further ones stay in the title. Trimming turns " -
// Song" into "- Song", which has no separator left and counts as a title without an artist.
it.each([
  ['Band - Song - Live', 'Song - Live', 'Band'],
  [' - Song', '- Song', ''],
  ['Radio Eins', 'Radio Eins', ''],
  ['', '–', ''],
])('shows the title "%s" on two lines', async (text, song, artist) => {
  (document.getElementById('dtbTitle') as HTMLElement).textContent = text;
  // A MutationObserver reports after the running code has ended, so the new title isn't there
  // right after the assignment.
  await vi.waitFor(() => expect(document.getElementById('fsSong')?.textContent).toBe(song));
  expect(document.getElementById('fsArtist')?.textContent).toBe(artist);
});

// The numbers are pixels to the right and down. They stand right at the limits: 71 down closes and
// 70 doesn't, 61 aside on the cover changes the song. The volume and the lyrics use the moving
// finger themselves, so even a long way down does nothing there.
it.each([
  ['down', '#fsSong', 0, 71, 'close'],
  ['a little down', '#fsSong', 0, 70, undefined],
  ['down on the volume', '#fsVolume', 5, 90, undefined],
  ['down on the lyrics', '#fsLyricsView', 0, 200, undefined],
  ['aside on the cover', '#fsArt', -61, 5, 'next'],
  ['back on the cover', '#fsArt', 61, 5, 'previous'],
  ['aside elsewhere', '#fsSong', -200, 0, undefined],
])('takes a swipe %s for what it means', async (_, start, right, down, meaning) => {
  const done: string[] = [];
  await page.openFullscreen();
  provide(page, {
    playNextInQueue: async () => void done.push('next'),
  });
  // The way back is caught at the API, because the player calls the imported playPrevInQueue and
  // not an operation of the page that could be replaced here.
  provide(API, {
    async prev() {
      done.push('previous');
      return { ok: true };
    },
  });
  const target = document.querySelector(start);
  const touch = (x: number, y: number) => ({ clientX: x, clientY: y, target });
  // A plain event with the touch lists added is enough, since the handlers read only the target
  // and these lists.
  const send = (type: string, touches: object) =>
    target?.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), touches));
  send('touchstart', { touches: [touch(200, 200)] });
  send('touchend', { changedTouches: [touch(200 + right, 200 + down)] });
  // Closing has no operation to replace, so it is told by the player's class.
  if (!isOpen()) done.push('close');
  expect(done).toEqual(meaning ? [meaning] : []);
});

it('asks for the cover of a track once, and again after a stop', async () => {
  const asked: TrackName[] = [];
  provide(API, {
    getAlbumArt: async (name) => {
      asked.push(name);
      return { ok: false };
    },
  });
  // The second A.mp3 is the track that shows already, and asks for nothing.
  for (const name of ['A.mp3', 'A.mp3', 'B.mp3']) await updateFsArtIfNeeded(name);
  // Forgets the shown track, so B.mp3 is asked for again although its name hasn't changed.
  page.closePlayerViews();
  await updateFsArtIfNeeded('B.mp3');
  expect(asked).toEqual(['A.mp3', 'B.mp3', 'B.mp3']);
});
