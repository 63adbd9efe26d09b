// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { onRecordingChange, recordingActions } from './recording-actions';

const showToast = vi.fn();
const changed = vi.fn();
const copied = vi.fn();
let agrees: boolean;
let refused: string | undefined;
let recording: Record<string, unknown>;

Object.defineProperty(navigator, 'clipboard', { value: { writeText: async (text: string) => copied(text) } });
// Registered once for the file: listeners can't be removed, so doing it before each test would
// multiply the calls counted below.
onRecordingChange(changed);

beforeEach(() => {
  vi.clearAllMocks();
  [agrees, refused] = [true, undefined];
  recording = { id: 7, title: 'Set', shared: false, keep: false };
  provide(page, {
    showToast,
    showConfirm: async () => agrees,
    request: answerWith((_, { json }) => {
      // Refuses just the requests that carry a change; the plain read with which sharing and
      // keeping begin still succeeds.
      if (json && refused) return { ok: false, error: refused };
      // The wanted change lies over the present state, so a request without one returns the
      // recording as it is.
      const { share, keep } = { share: recording['shared'], keep: recording['keep'], ...(json as object) };
      recording = {
        ...recording,
        shared: share,
        keep,
        share_url: share ? 'https://example.org/7' : undefined,
      };
      return { ok: true, vod: recording };
    }),
  });
});

const LINK = 'Link kopiert – jeder kann das Set damit ohne Anmeldung ansehen';
type Name = keyof typeof recordingActions;

it.each<[Name, before: object, says: string, gone?: boolean]>([
  ['vshare', {}, LINK],
  ['vunshare', { shared: true }, 'Link zurückgezogen – er funktioniert nicht mehr'],
  ['vkeep', {}, 'Wird dauerhaft behalten'],
  ['vkeep', { keep: true }, 'Wird nach Ablauf der Frist gelöscht'],
  ['vdel', {}, 'Aufzeichnung gelöscht', true],
])('%s with %o says "%s", and only what the server did', async (name, before, says, gone = false) => {
  Object.assign(recording, before);
  refused = 'Geht nicht';
  recordingActions[name]({ index: 7 });
  // One toast exactly: the refusal, without a success text after it.
  await vi.waitFor(() => expect(showToast.mock.calls).toEqual([['Geht nicht']]));
  expect(changed).not.toHaveBeenCalled();
  refused = undefined;
  recordingActions[name]({ index: 7 });
  await vi.waitFor(() => expect(showToast).toHaveBeenLastCalledWith(says));
  // One call even where the action reads first, since reading notifies nobody. Only vdel reports
  // the recording as gone.
  expect(changed.mock.calls).toEqual([[7, gone]]);
});

it('has lists look again when the answer was lost', async () => {
  provide(page, { request: answerWith(() => ({ ok: false, unanswered: true })) });
  recordingActions.vdel({ index: 7 });
  // The deletion may have happened but isn't confirmed, so the listener hears of a change with
  // isGone false.
  await vi.waitFor(() => expect(changed.mock.calls).toEqual([[7, false]]));
});

it('asks before others get a link, but not for one that they have', async () => {
  agrees = false;
  recordingActions.vshare({ index: 7 });
  // There is no event to await for a copy that must not happen, so a short wait gives a wrong one
  // time to show.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(copied).not.toHaveBeenCalled();
  // agrees is still false, so the link gets copied only if an already shared recording skips the
  // question.
  Object.assign(recording, { shared: true, share_url: 'https://example.org/7' });
  recordingActions.vshare({ index: 7 });
  await vi.waitFor(() => expect(copied).toHaveBeenCalledWith('https://example.org/7'));
});
