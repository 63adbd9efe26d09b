// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { ext, setAudioSource } from './outside-sound';

class Track extends EventTarget {
  stop = vi.fn();
}

/** A capture that has a picture only where the whole PC is captured. */
function capture(audio = [new Track()], video: Track[] = []) {
  const getVideoTracks = () => [...video];
  const removeTrack = (track: Track) => video.splice(video.indexOf(track), 1);
  return {
    audio,
    getVideoTracks,
    removeTrack,
    getAudioTracks: () => audio,
    getTracks: () => [...audio, ...video],
  };
}

const getUserMedia = vi.fn();
const getDisplayMedia = vi.fn();

beforeEach(() => {
  const node = { connect: vi.fn() };
  Object.assign(window, {
    AudioContext: class extends EventTarget {
      resume = async () => {};
      close = async () => {};
      createMediaStreamSource = () => node;
    },
    AnalyserNode: class {},
    DesktopBridge: { lichtLoopbackArm: async () => false },
  });
  vi.stubGlobal('AudioContext', Reflect.get(window, 'AudioContext'));
  vi.stubGlobal('AnalyserNode', Reflect.get(window, 'AnalyserNode'));
  Object.defineProperty(navigator, 'mediaDevices', {
    value: { getUserMedia, getDisplayMedia },
    configurable: true,
  });
});

it('hears one source at a time, and says when it has ended', async () => {
  const [slow, quick] = [capture(), capture()];
  let deliver = (_: object) => {};
  getUserMedia
    .mockReturnValueOnce(new Promise((resolve) => (deliver = resolve)))
    .mockResolvedValueOnce(quick);
  const overtaken = setAudioSource('input', 'mixer');
  expect(await setAudioSource('input', '')).toBe(true);
  deliver(slow);
  expect([await overtaken, slow.audio[0]?.stop.mock.calls.length, ext.on]).toEqual([false, 1, true]);

  quick.audio[0]?.dispatchEvent(new Event('ended'));
  expect(ext).toMatchObject({ on: false, err: 'Die Tonquelle wurde beendet.', analyser: null });
  expect([await setAudioSource(''), ext.err]).toEqual([true, '']);
});

it.each([
  ['system', getDisplayMedia, capture([], [new Track()]), 'Windows hat keinen Ton geliefert.'],
  ['input', getUserMedia, new DOMException('', 'NotAllowedError'), 'Zugriff auf den Ton wurde verweigert.'],
  ['input', getUserMedia, new DOMException('', 'NotFoundError'), 'Kein Audio-Eingang gefunden.'],
] as const)('says why the source "%s" stays silent', async (source, request, outcome, text) => {
  if (outcome instanceof DOMException) request.mockRejectedValueOnce(outcome);
  else request.mockResolvedValueOnce(outcome);
  expect([await setAudioSource(source), ext.on, ext.err]).toEqual([false, false, text]);
});
