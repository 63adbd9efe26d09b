// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';

vi.mock('./broadcast-mixer', () => ({
  applyMix() {},
  hasSound: () => true,
  joinMix() {},
  leaveMix() {},
}));

import { page, provide } from '../../../core/page';
import { type CapturedKind, manager } from '../manager-state';
import { restartSrc, toggleSrc } from './source-switches';

function makeStream(...kinds: ('audio' | 'video')[]) {
  const tracks = kinds.map((kind) =>
    Object.assign(new EventTarget(), { kind, stop: vi.fn(), applyConstraints: async () => {} }),
  );
  const ofKind = (wanted: string) => tracks.filter(({ kind }) => kind === wanted);
  return {
    getTracks: () => tracks,
    getAudioTracks: () => ofKind('audio'),
    getVideoTracks: () => ofKind('video'),
    removeTrack: (track: (typeof tracks)[number]) => void tracks.splice(tracks.indexOf(track), 1),
  };
}
type Stream = ReturnType<typeof makeStream>;

const devices = {
  getUserMedia: vi.fn<() => Promise<Stream>>(),
  getDisplayMedia: vi.fn<() => Promise<Stream>>(),
  enumerateDevices: async () => [],
};
Object.defineProperty(navigator, 'mediaDevices', { value: devices });

beforeEach(() => {
  vi.resetAllMocks();
  provide(page, { showToast: vi.fn() });
  const off: CapturedKind[] = ['screen', 'cam', 'mic', 'pc', 'line'];
  for (const kind of off) manager[kind] = null;
  manager.err = '';
});

it('runs a source once, however often it is started, and with the device that was chosen last', async () => {
  const [replaced, newest] = [makeStream('video'), makeStream('video')];
  let arrive = () => {};
  const late = new Promise<Stream>((resolve) => {
    arrive = () => resolve(replaced);
  });
  devices.getUserMedia.mockReturnValueOnce(late).mockResolvedValueOnce(newest);
  const first = toggleSrc('cam');
  await toggleSrc('cam');
  expect(devices.getUserMedia).toHaveBeenCalledOnce();

  await restartSrc('cam');
  arrive();
  await first;
  expect(manager.cam).toBe(newest);
  expect(replaced.getTracks()[0]?.stop).toHaveBeenCalled();

  // The camera was unplugged.
  newest.getTracks()[0]?.dispatchEvent(new Event('ended'));
  expect(manager.cam).toBeNull();
});

it.each([
  ['NotAllowedError', 'Zugriff verweigert'],
  ['OverconstrainedError', 'Kein passendes Gerät gefunden.'],
  ['NotReadableError', 'Das Gerät wird gerade von einem anderen Programm benutzt.'],
  ['AbortError', 'Konnte nicht gestartet werden: because'],
])('says what a %s means, until a source starts', async (name, text) => {
  devices.getUserMedia.mockRejectedValueOnce(new DOMException('because', name));
  await toggleSrc('mic');
  expect([manager.mic, manager.err]).toEqual([null, expect.stringContaining(text)]);
  devices.getUserMedia.mockResolvedValueOnce(makeStream('audio'));
  await toggleSrc('mic');
  expect(manager.err).toBe('');
});

it("takes the PC's sound once, also when it comes with the screen", async () => {
  const pc = makeStream('video', 'audio');
  const screen = makeStream('video', 'audio');
  devices.getDisplayMedia.mockResolvedValueOnce(pc).mockResolvedValueOnce(screen);
  await toggleSrc('pc');
  expect(pc.getTracks()).toHaveLength(1);
  await toggleSrc('screen');
  expect([manager.screen, manager.pc]).toEqual([screen, null]);
  await toggleSrc('pc');
  expect(page.showToast).toHaveBeenCalledWith('Der PC-Ton läuft schon über „Bildschirm teilen“ mit.');
  expect(devices.getDisplayMedia).toHaveBeenCalledTimes(2);
});
