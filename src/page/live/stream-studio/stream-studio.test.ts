// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { DEF } from '../../../shared/overlay-design';
import type { OverlayAudioFrame, OverlayDesign } from '../../../shared/stream-overlay';
import { provide, state } from '../../core/page';

// Before the modules look at the clock for the first time.
vi.hoisted(() => vi.useFakeTimers());

const sent: OverlayDesign[] = [];
const frames: OverlayAudioFrame[] = [];
/**
 * Replaced once startStreamStudio hands its listener to the bridge; from then on a test calls it
 * to play the part of overlays coming and going.
 */
let setClients = (_count: number) => {};
// Must stand before startStreamStudio is called, which returns at once without a bridge.
vi.stubGlobal('DesktopBridge', {
  overlayGetConfig: async () => ({}),
  overlayClientCount: async () => 0,
  // Cloned, so that a later change to the live design can't alter what was recorded here.
  overlaySetConfig: (design: OverlayDesign) => sent.push(structuredClone(design)),
  overlayAudio: (frame: OverlayAudioFrame) => frames.push(frame),
  onOverlayClients: (listener: typeof setClients) => (setClients = listener),
});

import { currentDesign, loadOwnDesign, ownDesigns, saveOwnDesign, setValue } from './overlay-desk';
import { startStreamStudio } from './stream-studio';

startStreamStudio();

it('hands a new program its design, and then each change once the hand rests', async () => {
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual([DEF]);
  // Twenty changes, 20 ms apart, take 400 ms and send nothing, since each begins the wait anew.
  // The 50 ms further down are enough to end it, and one design then carries the last margin, 38,
  // together with the accent.
  for (let margin = 0; margin < 40; margin += 2) {
    setValue('margin', margin);
    vi.advanceTimersByTime(20);
  }
  setValue('theme.accent', '#ff0000');
  expect(sent.length).toBe(1);
  vi.advanceTimersByTime(50);
  expect(sent.length).toBe(2);
  expect(sent[1]).toEqual({ ...DEF, margin: 38, theme: { ...DEF.theme, accent: '#ff0000' } });
});

it('keeps own designs apart from what is changed later, each name once', () => {
  setValue('labelText', 'Erstes');
  saveOwnDesign(' Abend ');
  // With the one above, these make 31 saves, of which 30 are kept.
  for (let i = 2; i <= 31; i++) saveOwnDesign('');
  setValue('labelText', 'Zweites');
  expect(ownDesigns().map(({ name }) => name)).toContain('Mein Design 30');
  expect(ownDesigns().length).toBe(30);
  saveOwnDesign('mein design 30');
  expect(ownDesigns()[0]?.name).toBe('mein design 30');
  expect(ownDesigns().length).toBe(30);
  // Place 0 holds the design just saved with "Zweites"; place 1 is one from the loop, so "Erstes"
  // must come back unharmed by the later change.
  loadOwnDesign(1);
  expect(currentDesign().labelText).toBe('Erstes');
});

it('tells the overlays what the music sounds like, while there are any', () => {
  // The analyser below copies this array at each reading, so filling it changes what is heard from
  // then on.
  const spectrum = new Uint8Array(512);
  provide(state, {
    pcAnalyser: {
      frequencyBinCount: 512,
      fftSize: 1024,
      context: { sampleRate: 48_000 },
      getByteFrequencyData: (bins: Uint8Array) => bins.set(spectrum),
    } as unknown as AnalyserNode,
  });
  vi.advanceTimersByTime(500);
  expect(frames).toEqual([]);
  setClients(1);
  vi.advanceTimersByTime(33 * 30);
  // Silence is told once.
  expect(frames).toEqual([{ f: Array(32).fill(0), b: 0, k: 0 }]);
  // A kick: the lowest bins alone, which the four lowest bands share.
  spectrum.fill(255, 1, 6);
  // Emptied in place, because the bridge goes on pushing into this same array. Bins 1 to 5 now
  // sound; at 48000 / 1024 = 46.875 Hz each, they lie at about 47 to 234 Hz.
  frames.length = 0;
  vi.advanceTimersByTime(33 * 5);
  expect(frames[0]).toMatchObject({ b: 100, k: 100 });
  expect(frames[0]?.f.slice(0, 4)).toEqual([100, 100, 100, 100]);
  expect(frames[0]?.f.slice(12)).toEqual(Array(20).fill(0));
  // The sound stays as loud, yet only its onset counts as a kick: one frame with 100, then four
  // with 0.
  expect(frames.slice(1).map(({ k }) => k)).toEqual([0, 0, 0, 0]);
  setClients(0);
  frames.length = 0;
  vi.advanceTimersByTime(500);
  expect(frames).toEqual([]);
});
