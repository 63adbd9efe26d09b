// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { writeText } from '../../core/storage';
import '../../ui/notices/toast';
import { page, provide } from '../../core/page';
import { autoTune, bestPicture } from './automatic-quality';
import type { BroadcastDesk } from './broadcast-desk';
import { netTest } from './connection-test';
import { proPick } from './encoder-choice';
import { createSoundClock } from './sound-clock';
import type { QualitySettings } from './stream-quality';

const showToast = vi.fn();
provide(page, { showToast });

/** What the browser says it can encode. */
let canEncode = (_: VideoEncoderConfig) => false;
const isConfigSupported = async (config: VideoEncoderConfig) => ({ config, supported: canEncode(config) });

/** The connection test takes so many milliseconds. */
let testTime = 0;
let answer: () => object = () => ({ ok: true, server: 'waitress' });

function desk(settings: Partial<QualitySettings> = {}) {
  const ask = vi.fn(async () => {
    vi.advanceTimersByTime(testTime);
    return answer();
  });
  return {
    cfg: { quality: '720', ...settings } as QualitySettings,
    ask: ask as BroadcastDesk['ask'] & typeof ask,
    isLive: vi.fn(() => false),
    applyQuality: vi.fn(),
    showAutoInfo: vi.fn(),
    testButton: () => null,
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('VideoEncoder', { isConfigSupported });
  vi.stubGlobal('AudioEncoder', {});
  vi.stubGlobal('MediaStreamTrackProcessor', {});
  vi.stubGlobal('navigator', { hardwareConcurrency: 8 });
  canEncode = () => false;
  answer = () => ({ ok: true, server: 'waitress' });
  showToast.mockClear();
  document.body.replaceChildren();
});

const graphicsCard = { hw1080: true, hw720: true };
const processor = { hw1080: false, hw720: false };

it.each([
  // A line of 30 Mbit/s carries 24 of them.
  [{ ...graphicsCard, mbit: 30, threads: 8 }, '1080 60 hoch'],
  [{ ...graphicsCard, mbit: 29, threads: 8 }, '1080 60 normal'],
  [{ ...graphicsCard, mbit: 1000, threads: 4 }, '1080 60 hoch'],
  [{ ...processor, mbit: 1000, threads: 16 }, '1080 60 hoch'],
  [{ ...processor, mbit: 1000, threads: 8 }, '1080 30 max'],
  [{ ...processor, mbit: 1000, threads: 4 }, '720 30 max'],
  [{ ...processor, hw720: true, mbit: 1000, threads: 4 }, '720 60 max'],
  [{ ...graphicsCard, mbit: 10, threads: 8 }, '720 30 normal'],
  [{ ...graphicsCard, mbit: 2, threads: 8 }, '480 30 normal'],
])('with %o it chooses %s', (means, wanted) => {
  expect(Object.values(bestPicture(means)).join(' ')).toBe(wanted);
});

it('prefers the graphics card, and leaves to the recorder what the processor is too slow for', async () => {
  const hd = { w: 1280, h: 720, fps: 30, vbr: 5_000_000 };
  const fullHd = { ...hd, w: 1920, h: 1080 };
  expect(await proPick(hd)).toBeNull();
  canEncode = ({ hardwareAcceleration, codec }) =>
    hardwareAcceleration === 'no-preference' || codec === 'avc1.42e02a';
  expect(await proPick(hd)).toMatchObject({
    label: 'H.264 Baseline · Grafikkarte · CBR',
    vcfg: { latencyMode: 'quality', bitrate: 5_000_000 },
  });
  canEncode = ({ hardwareAcceleration, bitrateMode }) =>
    hardwareAcceleration === 'no-preference' && bitrateMode === 'variable';
  expect(await proPick(hd)).toMatchObject({ label: 'H.264 High · Prozessor', codec: 'h264-webcodecs' });
  expect(await proPick(fullHd)).toBeNull();
  canEncode = () => true;
  expect(await proPick(fullHd)).toMatchObject({ hw: true });
  writeText('kavoron_onair_vp9', '1');
  canEncode = ({ hardwareAcceleration }) => hardwareAcceleration === 'no-preference';
  expect(await proPick(fullHd)).toMatchObject({ vcodec: 'V_VP9', codec: 'vp9-webcodecs', hw: false });
  writeText('kavoron_onair_vp9', null);
});

it('shows what the line carries, and takes the quality over that fits', async () => {
  const manager = desk({ quality: '1080', fps: '60' });
  // 3 MiB in 2.5 s are 10.07 Mbit/s; 720p with 60 pictures needs 9.6 of them.
  testTime = 2500;
  answer = () => ({ ok: true, server: 'Werkzeug/2.3' });
  expect(await netTest(manager, true)).toMatchObject({ best: '720', devServer: true });
  const text = document.body.textContent?.replace(/\s+/g, ' ');
  expect(text).toContain('10,1 Mbit/s');
  expect(text).toContain('Reicht für 720p – eingestellt ist 1080p.');
  expect(text).toContain('480p 4,9 · 720p 9,6 · 1080p 15,2 Mbit/s');
  expect(text).toContain('pip install waitress');
  document.querySelector<HTMLElement>('[data-click=adopt]')?.click();
  expect(manager.cfg.quality).toBe('720');
  expect(manager.applyQuality).toHaveBeenCalledOnce();
});

it('tells a line that is too slow from a server that does not answer', async () => {
  testTime = 20_000;
  answer = () => ({ ok: false, unanswered: true, error: 'Server nicht erreichbar' });
  expect(await netTest(desk(), false)).toMatchObject({ best: null });
  testTime = 50;
  expect(await netTest(desk(), true)).toBeNull();
  expect(showToast).toHaveBeenCalledWith('Server nicht erreichbar');
});

it('sets what fits, once for all who ask, and leaves a choice alone that was made meanwhile', async () => {
  testTime = 0;
  answer = () => ({ ok: false });
  const manager = desk({ quality: '1080', boost: 'max' });
  const picks = await Promise.all([autoTune(manager, false), autoTune(manager, true)]);
  expect(picks[1]).toEqual({ quality: '720', fps: '30', boost: 'normal' });
  expect(manager.cfg).toMatchObject({ quality: '720', fps: '30', boost: 'normal' });
  expect(manager.ask).toHaveBeenCalledOnce();
  expect(showToast.mock.calls).toEqual([['Automatisch eingestellt: 720p · 30 fps · 5,0 Mbit/s']]);

  const other = desk();
  const tuning = autoTune(other, true);
  Object.assign(other.cfg, { auto: false, quality: '1080' });
  expect(await tuning).toBeUndefined();
  expect(other.cfg.quality).toBe('1080');
  expect(other.showAutoInfo).toHaveBeenLastCalledWith('');
});

it('ties the sound to the pictures by what came soonest, and anew only when they have drifted apart', () => {
  const clock = createSoundClock();
  let now = 0;
  const hear = (seconds: number, lag: number) => {
    let offset = 0;
    for (const end = now + seconds * 1e6; now < end; now += 10_000) offset = clock(lag, now);
    return offset;
  };
  expect([clock(9000, now), clock(4000, now), clock(7000, now)]).toEqual([9000, 4000, 4000]);
  expect(hear(4, 50_000)).toBe(4000);
  expect(hear(1, 90_000)).toBe(4000);
  expect(hear(4, 90_000)).toBe(90_000);
});
