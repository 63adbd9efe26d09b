// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import '../../modules';
import { API, page, provide } from '../../core/page';
import type { PreviewInfo } from '../../facades/music';
import { listen } from '../instant/instant-play';
import { previewButton, startPreviews, stopPreview } from './previews';

vi.mock('../instant/instant-play');

/** The element that played last, the addresses that it played, and those that have no sound. */
let player: HTMLMediaElement;
let plays: string[];
let broken: string;
vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLMediaElement) {
  player = this;
  const address = this.getAttribute('src') ?? '';
  if (address === broken) throw new Error('no sound');
  plays.push(address);
});

let musicPlays: boolean;
let calls: string[];
let toast: string;
let answers: Record<string, string>;

startPreviews();

const song = (title: string, more: Partial<PreviewInfo> = {}): PreviewInfo => ({
  id: 7,
  artist: 'Band',
  title,
  preview: `https://a/${title}`,
  ...more,
});
const button = (info: PreviewInfo) => document.body.appendChild(previewButton(info));
async function settle(): Promise<void> {
  for (let turn = 0; turn < 30; turn++) await Promise.resolve();
}
async function press(target: HTMLElement): Promise<void> {
  target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  await settle();
}

beforeEach(async () => {
  stopPreview();
  await settle();
  musicPlays = true;
  calls = [];
  toast = '';
  answers = {};
  plays = [];
  broken = '';
  Object.assign(window, {
    KavoronSofort: undefined,
    DesktopBridge: {
      songPreview: async () => ({ ok: Boolean(answers['lookup']), url: answers['lookup'], at: 0 }),
    },
  });
  const note = (name: string, plays: boolean) => async () => {
    calls.push(name);
    musicPlays = plays;
    return { ok: true };
  };
  provide(API, {
    playerState: async () => ({
      ok: true,
      playing: musicPlays,
      current: '',
      art: '',
      position_ms: 0,
      duration_ms: 0,
      finished: false,
    }),
    pause: note('pause', false),
    resume: note('resume', true),
  });
  provide(page, {
    request: answerWith((path) => {
      const url = answers[path.includes('source=youtube') ? 'youtube' : 'server'];
      return { ok: Boolean(url), url };
    }),
    renderNowPlaying: async () => {},
    showToast(text) {
      toast = text;
    },
  });
});

it('plays the whole song where instant play is there', async () => {
  Object.assign(window, { KavoronSofort: {} });
  await press(button(song('A')));
  expect(listen).toHaveBeenCalledExactlyOnceWith('Band', 'A');
  expect(plays).toEqual([]);
});

describe('a preview of 30 seconds', () => {
  it('lets the music wait until the last preview has ended', async () => {
    const [a, b] = [button(song('A')), button(song('B'))];
    await press(a);
    await press(b);
    expect([plays, calls]).toEqual([['https://a/A', 'https://a/B'], ['pause']]);
    expect([a.className, b.className]).toEqual(['pv-btn', 'pv-btn on']);
    player.currentTime = 30;
    player.dispatchEvent(new Event('timeupdate'));
    await settle();
    expect(calls).toEqual(['pause', 'resume']);
  });

  it('tries the hit’s own address, the lookup, the server and YouTube, each address once', async () => {
    answers = { lookup: 'https://a/lookup', server: 'https://a/lookup', youtube: '/cut' };
    broken = 'https://a/lookup';
    await press(button(song('A', { preview: `https://a/x?exp=${Math.floor(Date.now() / 1000) + 50}00` })));
    expect(plays).toHaveLength(1);
    await press(button(song('B', { preview: `https://a/x?exp=${Math.floor(Date.now() / 1000) + 50}` })));
    expect(plays[1]).toBe('/cut');
  });

  it('never lies in a file, whatever hits and lookups say', async () => {
    answers = { lookup: 'file:///C:/song.mp3' };
    await press(button(song('A', { preview: '//stranger.example/share/song.mp3' })));
    expect(plays).toEqual([]);
  });

  it('that nobody has says so, and the music goes on', async () => {
    await press(button(song('A', { preview: undefined })));
    expect([toast, calls]).toEqual(['Keine Hörprobe für diesen Titel gefunden', ['pause', 'resume']]);
  });

  it('that was stopped while it was looked for stays silent, and leaves no music waiting', async () => {
    const a = button(song('A'));
    a.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    stopPreview();
    await settle();
    expect([plays, musicPlays, toast]).toEqual([[], true, '']);
  });
});
