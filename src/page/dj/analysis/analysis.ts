/** Finds tempo, key, loudness and energy of tracks, and keeps them. */
import { messageOf } from '../../../shared/message-of';
import type { TrackName } from '../../../shared/records';
import type { MixAnalysis } from '../../facades/dj';
import {
  forgetKnownTracks,
  isAnalysis,
  knownTracks,
  saveKnownTracks,
  startKnownTracks,
} from './known-tracks';
import { analyzeSamples } from './measure/analyze-samples';
import { camelot } from './measure/musical-key';
import { SR } from './measure/sound-frames';
import { keyMatch, tempoRatio, trackMatch } from './measure/track-match';
import { styleOf } from './measure/track-style';
import { runJob } from './one-job-worker';
import { inTurn, startTrackTurns } from './track-turns';

/** In milliseconds. The server sends analyses in bursts. */
const SAVE_DELAY = 1500;

/** Slow lines need a while, but a file that never ends must not hold up the next one. */
const LONGEST_JOB = 120_000;

const pending = new Map<TrackName, Promise<MixAnalysis | null>>();
let saveTimer: ReturnType<typeof setTimeout> | undefined;

function save(): void {
  clearTimeout(saveTimer);
  saveKnownTracks();
}

function measure(address: string, signal: AbortSignal): Promise<MixAnalysis | null> {
  const worker = new Worker(new URL('./analysis-worker.ts', import.meta.url), { type: 'module' });
  const ends = AbortSignal.any([signal, AbortSignal.timeout(LONGEST_JOB)]);
  return runJob(worker, new URL(address, location.href).href, ends);
}

async function findOut(name: TrackName, address: string): Promise<MixAnalysis | null> {
  try {
    const analysis = await inTurn(
      name,
      async (signal) => knownTracks().get(name) ?? measure(address, signal),
    );
    // The server knows more, should its analysis have come meanwhile.
    const known = knownTracks().get(name);
    if (known || !analysis) return known ?? null;
    analysis.style = styleOf(analysis, name);
    knownTracks().set(name, analysis);
    save();
    return analysis;
  } catch (failure) {
    console.warn('[Smart-Mix] Analyse fehlgeschlagen:', name, messageOf(failure));
    return null;
  } finally {
    pending.delete(name);
  }
}

/** What is known of the track; asks for nothing. */
export const analysisOf = (name: TrackName): MixAnalysis | null => knownTracks().get(name) ?? null;

/** What is known of the track, or what its file says; null when that can't be read. */
export async function analyzeTrack(name: TrackName, address: string): Promise<MixAnalysis | null> {
  const known = knownTracks().get(name);
  if (known) return known;
  const job = pending.get(name) ?? findOut(name, address);
  pending.set(name, job);
  return job;
}

/** Takes over the server's analysis. */
export function putAnalysis(name: TrackName, analysis: MixAnalysis): void {
  if (!name || !isAnalysis(analysis)) return;
  analysis.style ??= styleOf(analysis, name);
  const known = knownTracks().get(name);
  knownTracks().set(name, analysis);
  // With each song that starts, the server sends the same again; storing thousands of tracks takes a moment.
  if (JSON.stringify(known) === JSON.stringify(analysis)) return;
  clearTimeout(saveTimer);
  saveTimer = setTimeout(save, SAVE_DELAY);
}

export function startAnalysis(): void {
  startKnownTracks();
  startTrackTurns();
  window.KavoronMixAnalyzer = {
    analyzeSamples,
    analyze: analyzeTrack,
    get: analysisOf,
    put: putAnalysis,
    match: trackMatch,
    keyMatch,
    tempoRatio,
    styleOf,
    camelot,
    SR,
    isPending: (name) => pending.has(name),
    clear() {
      clearTimeout(saveTimer);
      forgetKnownTracks();
    },
  };
}
