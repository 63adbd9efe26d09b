// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import {
  endSources,
  isRunning,
  ownElementStarted,
  type PlaybackSource,
  type SourceKind,
  servedSource,
  silenceSources,
  sourceEnded,
  startOwnQueue,
  startSource,
} from './sources';
import { onPlayingChange } from './what-plays';

let done: string[] = [];
let ownPlays = false;
Object.defineProperty(state.audioEl, 'paused', { get: () => !ownPlays });
provide(API, {
  async pause() {
    done.push('pause queue');
    ownPlays = false;
    return { ok: true };
  },
});

provide(page, { renderQueuePanel() {} });

const KINDS: readonly SourceKind[] = ['along', 'radio', 'jam', 'upload', 'shared', 'onAir', 'karaoke'];
const source = (kind: SourceKind, more: Partial<PlaybackSource> = {}): PlaybackSource => ({
  kind,
  end: () => void done.push(`end ${kind}`),
  pause: () => void done.push(`pause ${kind}`),
  served: {},
  ...more,
});

beforeEach(() => {
  endSources();
  state.jamState = { inJam: false };
  state.listenAlongState = { active: false, userId: null, lastTrack: null };
  done = [];
  ownPlays = false;
});

describe('makes room for what starts', () => {
  it.each<[SourceKind | 'queue', ends: string, pauses: string]>([
    ['queue', 'along radio jam upload shared karaoke', 'onAir'],
    ['along', 'radio jam upload shared karaoke', 'queue onAir'],
    ['radio', 'along jam upload shared karaoke', 'queue onAir'],
    ['jam', 'along radio upload shared karaoke', 'queue onAir'],
    ['upload', 'radio shared karaoke', 'queue onAir'],
    ['shared', 'jam karaoke', 'queue onAir radio upload'],
    ['onAir', 'karaoke', 'queue radio upload'],
    ['karaoke', 'along jam', 'queue radio upload shared onAir'],
  ])('%s ends "%s", pauses "%s", and leaves the others', (kind, ends, pauses) => {
    const start = () => (kind === 'queue' ? startOwnQueue() : startSource(source(kind)));
    const seen: string[] = [];
    for (const other of KINDS.filter((other) => other !== kind)) {
      endSources();
      startSource(source(other));
      done = [];
      start();
      seen.push(...done);
      expect([other, isRunning(other)]).toEqual([other, !ends.includes(other)]);
    }
    endSources();
    done = [];
    ownPlays = true;
    start();
    const expected = [
      ...ends.split(' ').map((each) => `end ${each}`),
      ...pauses.split(' ').map((each) => `pause ${each}`),
    ];
    expect([...seen, ...done].toSorted()).toEqual(expected.filter((each) => !each.endsWith(' ')).toSorted());
  });

  it('ends another station, but not the one that goes on with the next track', () => {
    const station = source('radio');
    startSource(station);
    startSource(station);
    expect(done).toEqual([]);
    startSource(source('radio'));
    expect(done).toEqual(['end radio']);
  });

  it('ends each source once, also when one takes another one with it', () => {
    const upload = source('upload');
    const jam = source('jam', {
      end() {
        done.push('end jam');
        sourceEnded(jam);
        sourceEnded(upload);
      },
    });
    startSource(jam);
    startSource(upload);
    startOwnQueue();
    expect(done).toEqual(['end jam']);
  });

  it("takes a friend's music for what it is when the player's own element starts", () => {
    startSource(source('along'));
    startSource(source('shared'));
    ownPlays = true;
    ownElementStarted();
    expect([done, isRunning('along')]).toEqual([['end shared'], true]);
    endSources();
    startSource(source('radio'));
    ownElementStarted();
    expect(isRunning('radio')).toBe(false);
  });
});

it('says who plays in the values that the whole page reads', () => {
  const values = () => [state.jamState?.inJam, state.listenAlongState?.active];
  const seen = KINDS.map((kind) => {
    endSources();
    startSource(source(kind));
    return values().map(Number).join('');
  });
  endSources();
  expect([seen, values()]).toEqual([
    ['01', '00', '10', '00', '00', '00', '00'],
    [false, false],
  ]);
});

it('serves the source that started last, unless that has buttons of its own', () => {
  const [along, upload] = [source('along'), source('upload')];
  startSource(along);
  startSource(upload);
  startSource({ kind: 'shared', end() {} });
  expect(servedSource()).toBe(upload.served);
  sourceEnded(upload);
  expect(servedSource()).toBe(along.served);
});

it('silences what can wait, and ends what would go on by itself', () => {
  const { pause: _, ...jam } = source('jam');
  startSource(jam);
  startSource(source('upload'));
  silenceSources();
  expect([done, isRunning('jam'), isRunning('upload')]).toEqual([['end jam', 'pause upload'], false, true]);
});

it('tells of a change once, when the new source is ready', async () => {
  let name = '';
  const heard = vi.fn(() => name);
  onPlayingChange(heard);
  startSource(source('radio'));
  startSource(source('jam'));
  name = 'Jam';
  await Promise.resolve();
  expect(heard.mock.results.map(({ value }) => value)).toEqual(['Jam']);
});
