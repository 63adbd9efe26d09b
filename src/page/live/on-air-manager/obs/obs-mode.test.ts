// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../../test/page';
import { API, page, provide, state } from '../../../core/page';
import { addView } from '../../../frame/views/views';
import { type PlaybackSource, sourceEnded, startSource } from '../../../player/playback/sources';
import { byId } from '../../../ui/markup/elements';
import { keepManagerOn } from '../../on-air/on-air-tabs';
import { onManager } from '../manager-events';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';
import { openManager } from '../on-air-manager';
import { obsRec, shortFormat } from './obs-figures';
import { obsMeta, obsPoll } from './obs-status';

/**
 * Figures that raise no warning. The segment of 3 sits right on the limit, and hasFewKeyFrames
 * asks for more than 3.
 */
const good = {
  started: 0,
  reconnecting: false,
  ready: true,
  viewers: 4,
  video: 'h264 1920×1080 60 fps',
  audio: 'aac 48000 Hz',
  transcode: false,
  mbit: 8.6,
  segment: 3,
};
/**
 * These three are the pretended server's state. The request function below reads them at each
 * call, so a test changes the server by assigning to them.
 */
let live: object | null = null;
/**
 * At 40 characters it is longer than the 28 dots that the panel shows at most.
 */
let key = 'a'.repeat(40);
let refusal: string | undefined;
const reports: object[] = [];

openEmptyPage();
addView('onairmgr');
provide(API, { authLogout: async () => ({ ok: true }) });
provide(state, {
  currentAuthUser: { id: 1, name: 'Lena', email: '' },
  lastPlaySnapshot: { name: null, position_ms: 0, duration_ms: 0 },
});
/**
 * Registered once for all tests, as onManager has no way to remove a listener. Calls add up across
 * tests, hence the checks of the last call alone.
 */
const told = vi.fn();
onManager('onAir', told);

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  [live, refusal, key] = [null, undefined, 'a'.repeat(40)];
  provide(page, {
    request: answerWith((path, { json }) => {
      if (path === '/api/onair/me') return { ok: true, id: 1, live: live && { obs: true } };
      if (path === '/api/onair/meta') reports.push(json as object);
      // Stands before the lines that change something, so a refused stop leaves the broadcast
      // running. Requests without json are still answered.
      if (refusal && json) return { ok: false, error: refusal };
      if (path === '/api/onair/stop') live = null;
      // 15 characters, so a hidden new key can be told from the old one by its number of dots.
      if (path === '/api/onair/obs' && json) key = 'neu'.repeat(5);
      return { ok: true, server: 'rtmp://host/live', key, ready: true, live };
    }),
    showToast: vi.fn(),
    showConfirm: async () => true,
  });
  // The manager's state outlives a test. A leftover sid or starting would make chooseMode refuse
  // the switch to OBS below.
  Object.assign(manager, { sid: null, starting: false });
  await openManager();
  click('oamModes', 'OBS');
  await obsPoll();
});

/**
 * A button that isn't found is passed over silently; the test then fails at what it expects next.
 */
function click(region: string, name: string): void {
  const found = [...byId(region).querySelectorAll('button')].find(
    (button) => button.textContent?.includes(name) || button.title === name,
  );
  found?.click();
}
const text = (id: string) => byId(id).textContent?.replace(/\s+/g, ' ').trim();

it('keeps the stream key hidden, a new one too', async () => {
  expect(text('oamObsKey')).toContain('•'.repeat(28));
  expect(text('oamObsKey')).not.toContain('•'.repeat(29));
  click('oamObsKey', 'Anzeigen');
  expect(text('oamObsKey')).toContain(key);
  click('oamObsKey', 'Neuen Schlüssel erzeugen');
  // Fifteen dots and no more: the new key has arrived, and renewKey has hidden it again although
  // the old one was being shown.
  await vi.waitFor(() => expect(text('oamObsKey')).toMatch(/^•{15}[^•]/));
});

it('says that a broadcast has ended only when it has', async () => {
  live = good;
  await obsPoll();
  expect(told).toHaveBeenLastCalledWith(true);
  refusal = 'Der Server ist beschäftigt';
  click('oamObsState', 'Beenden');
  await vi.waitFor(() => expect(page.showToast).toHaveBeenLastCalledWith(refusal));
  refusal = undefined;
  click('oamObsState', 'Beenden');
  await vi.waitFor(() => expect(text('oamObsState')).toContain('Bereit für OBS'));
  expect(page.showToast).toHaveBeenLastCalledWith('Beendet – stopp den Stream auch in OBS.');
  expect(told).toHaveBeenLastCalledWith(false);
});

// Each case spoils one setting of the good broadcast. In the last, 59.94 is rounded to 60, and the
// warning comes from transcode, not from the rate.
it.each([
  [{}, '2 s ✓', 0],
  [{ segment: 4.5 }, '4,5 s', 1],
  [{ mbit: 24.5 }, '24,5 Mbit/s', 1],
  [{ video: 'hevc 1920×1080 59.94 fps', transcode: true }, '1080p60 · H.265', 1],
])('warns of settings that viewers suffer from: %o', async (settings, figure, warnings) => {
  live = { ...good, ...settings };
  await obsPoll();
  expect(text('oamObsFigures')).toContain(figure);
  expect(byId('oamObsFigures').querySelectorAll('.oam-warning')).toHaveLength(warnings);
});

it('leaves a title alone that is being typed, and reports one that was', async () => {
  const field = byId('oamObsTitle', HTMLInputElement);
  field.value = 'Nachtsch';
  // Another number of viewers gives the poll something to redraw around the field.
  live = { ...good, viewers: 5 };
  await obsPoll();
  expect(byId('oamObsTitle', HTMLInputElement)).toBe(field);
  expect(field.value).toBe('Nachtsch');
  // Setting a value by script fires no event, so the test sends the one that runs storeTitle.
  field.dispatchEvent(new Event('change', { bubbles: true }));
  expect(reports.at(-1)).toMatchObject({ title: 'Nachtsch', screen: true, cam: false });
});

it("tells viewers a friend's song while that runs", async () => {
  live = good;
  await obsPoll();
  const friend: PlaybackSource = { kind: 'along', end() {}, served: {} };
  startSource(friend);
  // The snapshot holds the user's own song and currentTrackName the friend's; which of them is
  // reported depends on whether the friend's source runs.
  state.lastPlaySnapshot = { name: 'Ich - Eigenes.mp3', position_ms: 9000, duration_ms: 200_000 };
  state.currentTrackName = 'Mira - Ihres.mp3';
  obsMeta();
  sourceEnded(friend);
  obsMeta();
  expect(reports.slice(-2)).toMatchObject([{ track: 'Mira - Ihres.mp3' }, { track: 'Ich - Eigenes.mp3' }]);
});

it('goes on telling viewers the song when the manager shows the studio', async () => {
  keepManagerOn(true);
  live = good;
  await obsPoll();
  click('oamModes', 'Kavoron-Studio');
  state.lastPlaySnapshot = { name: 'Ich - Danach.mp3', position_ms: 0, duration_ms: 200_000 };
  // Nothing here calls obsMeta, so the report has to come from the running watch. That may take
  // longer than the second that waitFor grants by default.
  await vi.waitFor(() => expect(reports.at(-1)).toMatchObject({ track: 'Ich - Danach.mp3' }), 5000);
});

it.each([{ sid: 1 }, { starting: true }])(
  'stays in the studio while that is live or about to be: %o',
  (state) => {
    // Going back to the studio is never refused, so this works although the setup has chosen OBS.
    click('oamModes', 'Kavoron-Studio');
    Object.assign(manager, state);
    click('oamModes', 'OBS');
    expect(cfg.mode).toBe('studio');
  },
);

it('shows no key that was renewed meanwhile, however late the server names it', async () => {
  let answerLate = () => {};
  const answer = page.request;
  // Holds back the first request alone, which is the poll's; the renewal's goes straight through.
  // The answer is fetched before the wait and so still carries the old key.
  vi.spyOn(page, 'request').mockImplementationOnce(async (...call) => {
    const late = await answer(...call);
    await new Promise<void>((resolve) => {
      answerLate = resolve;
    });
    return late;
  });
  const poll = obsPoll();
  click('oamObsKey', 'Neuen Schlüssel erzeugen');
  await vi.waitFor(() => expect(text('oamObsKey')).toMatch(/^•{15}[^•]/));
  answerLate();
  await poll;
  // Had the late answer won, 28 dots would stand here for the old key's 40 characters.
  expect(text('oamObsKey')).toMatch(/^•{15}[^•]/);
});

// 10 Mbit/s: 10 × 0.7 × 2 = 14 steps of 500, so 7000. For 2 the result of 1000 is raised to 2500,
// and for 30 the 21,000 is lowered to 12,000.
it.each([
  [null, 9000],
  [10, 7000],
  [2, 2500],
  [30, 12_000],
])('for a line of %s Mbit/s, OBS should send %i kbps', (mbit, rate) => {
  expect(obsRec(mbit)).toBe(rate);
});

// "– ?" doesn't start with a word character, so the pattern fails and the text comes back as it
// is. Audio has no height, so its rest just follows the codec's name.
it.each([
  ['h264 1920×1080 60 fps', '1080p60 · H.264'],
  ['aac 48000 Hz', 'AAC 48000 Hz'],
  ['– ?', '– ?'],
  [undefined, '…'],
])('the format %s is shown as %s', (format, shown) => {
  expect(shortFormat(format)).toBe(shown);
});
