/** Learns about the current song and the next ones what a mix needs: from the server, or else from their sound. */
import type { TrackName } from '../../../shared/records';
import { wait } from '../../../shared/wait';
import { trackAddress } from '../../core/addresses';
import { state } from '../../core/page';
import { requestQuietly } from '../../core/request';
import { readJson, writeJson } from '../../core/storage';
import { createTurns } from '../../core/turns';
import type { MixAnalysis, MixLearnRecord } from '../../facades/dj';
import { analysisOf, analyzeTrack, putAnalysis } from '../analysis/analysis';
import { mapSong } from '../song-map/song-map';
import { maybeReorder } from './smart-order';
import { settings } from './transition-settings';
import { dropPlan, engine } from './transition-state';
import { busyElsewhere, nextIndex } from './what-follows';

const LEARN_KEY = 'kavoron_mix_learn';

/** In milliseconds. */
const DELAY = 1500;
const ASK_AGAIN = 2500;
const LONGEST_REQUEST = 20_000;
const REST_AFTER_FAILURE = 10 * 60_000;
const MOST_REPEATS = 8;

/** From this version on the server's analyses know a song's parts. */
const KNOWS_PARTS = 6;

interface MixInfo {
  items: Readonly<Record<TrackName, MixAnalysis | null>>;
  /** What the server still analyses. */
  pending: readonly TrackName[];
  learn: unknown;
}

let failedAt = Number.NEGATIVE_INFINITY;

/** The planner relies on these rules, whoever wrote them. */
function readLessons(found: unknown): MixLearnRecord | null {
  if (!(found instanceof Object)) return null;
  const { n, b } = found as Partial<MixLearnRecord>;
  const rules = Object.entries(b ?? {}).filter(
    ([, rule]) => rule instanceof Object && (rule.avoid === undefined || Array.isArray(rule.avoid)),
  );
  return { n: Number(n) || 0, b: Object.fromEntries(rules) };
}

function learn(found: unknown): void {
  const lessons = readLessons(found);
  if (!lessons || JSON.stringify(lessons) === JSON.stringify(engine.learn)) return;
  engine.learn = lessons;
  replan();
  writeJson(LEARN_KEY, lessons);
}

/** A song whose tempo already moves towards the next one's keeps its plan. */
function replan(): void {
  if (!engine.rampFor) dropPlan();
}

/** Takes over what the server knows; returns the tracks that it is still busy with. */
async function fetchServer(names: readonly TrackName[]): Promise<TrackName[]> {
  if (names.length === 0 || Date.now() - failedAt < REST_AFTER_FAILURE) return [];
  const options = { json: { names }, timeLimit: LONGEST_REQUEST };
  const { ok, items, pending, learn: lessons } = await requestQuietly<MixInfo>('/api/mix/info', options);
  if (!ok) {
    failedAt = Date.now();
    return [];
  }
  for (const name of names) {
    const analysis = items?.[name];
    if (analysis) putAnalysis(name, analysis);
  }
  learn(lessons);
  return names.filter((name) => Array.isArray(pending) && pending.includes(name));
}

/** The current song, and those that may come next. */
function songsAhead(current: TrackName): TrackName[] {
  const next = nextIndex();
  const count = settings.mode === 'smart' ? Math.max(1, settings.order) : 1;
  const following = next === undefined ? [] : state.currentQueue.slice(next, next + count);
  return [...new Set([current, ...following])];
}

const turn = createTurns();

async function analyseAhead(): Promise<void> {
  const { currentTrackName: current } = state;
  if (!current) return;
  const isNewest = turn();
  const isOver = () => !isNewest() || state.currentTrackName !== current;
  const names = songsAhead(current);

  let pending = await fetchServer(names);
  for (let repeats = 0; pending.length > 0 && repeats < MOST_REPEATS && !isOver(); repeats++) {
    await wait(ASK_AGAIN);
    if (!isOver()) pending = await fetchServer(pending);
  }
  for (const name of names) {
    if (isOver()) return;
    if (!analysisOf(name)) await analyzeTrack(name, trackAddress(name));
  }
  for (const name of settings.mode === 'smart' ? names.slice(0, 2) : []) {
    if (isOver()) return;
    const { src, v = 0 } = analysisOf(name) ?? {};
    if (src === 'server' && v >= KNOWS_PARTS) continue;
    await mapSong(name, trackAddress(name));
  }
  if (isOver()) return;
  replan();
  engine.anDoneFor = current;
  maybeReorder();
}

let waiting: ReturnType<typeof setTimeout> | undefined;

/** Begins a little later: the song that starts needs the line first. */
export function scheduleAnalysis(): void {
  const { mode, normalize } = settings;
  if (mode === 'off' || (mode === 'crossfade' && !normalize) || busyElsewhere()) return;
  clearTimeout(waiting);
  waiting = setTimeout(analyseAhead, DELAY);
}

export function restoreLessons(): void {
  engine.learn = readLessons(readJson(LEARN_KEY));
}
