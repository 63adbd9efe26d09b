/** Leads from one song into the next: crossfades, planned mixes, equal loudness and soft pauses. */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import { trackAddress } from '../../core/addresses';
import { API, page, state, wrap } from '../../core/page';
import type { Reply } from '../../core/request';
import { onUserChange } from '../../core/session';
import type { TransitionSettings } from '../../facades/dj';
import { audioTime, moveTo } from './gain-curves';
import { once } from './in-step';
import { levelCurrentTrack, levelTarget, resetMainChain } from './loudness';
import { restoreLessons, scheduleAnalysis } from './mix-info';
import { rateLastMix, startMixRating } from './mix-rating';
import { watchSong } from './next-transition';
import { planMix } from './plan-mix';
import { killGhost, wasOwnSeek } from './running-transition';
import { maybeReorder } from './smart-order';
import { forgetPause, softenPauses } from './soft-pause';
import { leaveRamp, resetTempo, startGlide } from './tempo-change';
import { startTransitionCard } from './transition-card';
import { settings, storeSettings } from './transition-settings';
import { deferred, dropPlan, engine, locked, ownStep } from './transition-state';

/** In seconds. */
const LEVELLING = 0.3;

/** Ends what runs of a transition, because the user does something else; the player's own song goes on. */
function cutShort(): void {
  const { ghost } = engine;
  if (!ghost) return;
  // What wasn't heard yet may begin again.
  if (!ghost.sounds) engine.trackFor = null;
  killGhost(true);
  if (!ghost.sounds) return;
  resetMainChain(LEVELLING);
  startGlide(engine.lastMix?.rate ?? 1);
}

export function changeSettings(changes: Partial<TransitionSettings>): void {
  assign(settings, changes);
  storeSettings();
  dropPlan();
  leaveRamp();
  if (settings.mode === 'off') cutShort();
  if ('normalize' in changes || 'mode' in changes) engine.levelFor = null;
}

/** Whoever skips while the old song alone is heard wants the next one, to which the player has already gone on. */
function bringNextForward(): boolean {
  const { audioEl } = state;
  if (engine.heardAt === null || audioTime() >= engine.heardAt || audioEl.error) return false;
  killGhost(true);
  resetTempo();
  audioEl.currentTime = 0;
  resetMainChain();
  return true;
}

const isSameQueue = (names: readonly TrackName[]) =>
  names.length === engine.qSnap?.length && names.every((name, index) => name === engine.qSnap?.[index]);

function wrapOperations(): void {
  if (API.reportPlay) {
    const reportPlay = wrap(API, 'reportPlay', (name, position, duration): Promise<Reply> => {
      const wasFaded = Boolean(duration) && engine.fadedTracks.delete(name);
      return reportPlay(name, wasFaded ? duration : position, duration);
    });
  }

  const playNext = wrap(page, 'playNextInQueue', async () => {
    if (engine.ownNext || !bringNextForward()) await playNext();
  });

  const leaveSong = wrap(page, 'leaveSong', async (goesOn): Promise<void> => {
    const { ghost } = engine;
    if (!ghost || engine.heardAt !== Number.POSITIVE_INFINITY) return leaveSong(goesOn);
    // The old song is heard alone, and plays to its end meanwhile.
    if (goesOn) return ownStep(() => leaveSong(true));
    await once(ghost.audio, 'ended', ghost.signal);
    // Unless the user has gone on to something else.
    if (state.audioEl.error) await leaveSong(false);
  });

  const updateQueue = wrap(API, 'updateQueue', (names, index): Promise<Reply> => {
    const current = names[index];
    const next = names[index + 1];
    const { qSnap, selfQueue } = engine;
    if (!selfQueue && qSnap && current !== undefined && next !== undefined) {
      const former = qSnap.indexOf(current);
      if (former < 0 || qSnap[former + 1] !== next) locked.add(next);
    }
    engine.qSnap = [...names];
    // Another song may come next than the one that is known.
    if (!state.audioEl.paused) scheduleAnalysis();
    return updateQueue(names, index);
  });

  const setQueue = wrap(API, 'setQueue', (names, index): Promise<Reply> => {
    if (!isSameQueue(names)) {
      deferred.clear();
      locked.clear();
      engine.orderedFor = engine.anDoneFor = null;
    }
    engine.qSnap = [...names];
    forgetPause();
    if (engine.ownNext) return setQueue(names, index);
    killGhost(true);
    const done = setQueue(names, index);
    // Not before: the former song would be heard at the new one's level.
    resetMainChain();
    return done;
  });

  softenPauses();
  const pause = wrap(API, 'pause', (): Promise<Reply> => {
    cutShort();
    return pause();
  });
}

function listenToPlayer(): void {
  const { audioEl } = state;
  audioEl.addEventListener('timeupdate', watchSong);

  audioEl.addEventListener('loadstart', () => {
    engine.orderedFor = engine.anDoneFor = null;
    if (engine.expectIncoming) return;
    killGhost(true);
    engine.trackFor = null;
    dropPlan();
    resetTempo();
  });

  audioEl.addEventListener('seeking', () => {
    if (wasOwnSeek()) return;
    cutShort();
    if (!engine.rampFor) return;
    resetTempo();
    dropPlan();
  });

  audioEl.addEventListener('pause', () => {
    if (!audioEl.ended) cutShort();
  });

  audioEl.addEventListener('playing', () => {
    const { currentTrackName: name, mainFadeGain } = state;
    if (!engine.ghost && engine.levelFor !== name) {
      levelCurrentTrack();
      if (Math.abs((mainFadeGain?.gain.value ?? 1) - levelTarget()) > 0.01) {
        moveTo(mainFadeGain?.gain, levelTarget(), LEVELLING);
      }
    }
    if (name === null) return;
    deferred.delete(name);
    locked.delete(name);
    if (engine.orderedFor !== name) engine.orderedFor = null;
    scheduleAnalysis();
  });
}

export function startTransitions(): void {
  wrapOperations();
  listenToPlayer();
  // The player drops the former user's song so fast that it doesn't tell of a pause.
  onUserChange(cutShort);
  restoreLessons();
  startMixRating();
  startTransitionCard({
    change: changeSettings,
    lookAhead() {
      engine.orderedFor = engine.anDoneFor = null;
      scheduleAnalysis();
    },
    rate: rateLastMix,
  });
  window.KavoronCrossfade = {
    get settings() {
      return { ...settings };
    },
    set: changeSettings,
    rate: rateLastMix,
    get lastMix() {
      return engine.lastMix && { ...engine.lastMix };
    },
    makePlan: planMix,
    trackUrl: trackAddress,
    maybeReorder,
    _state: engine,
    _deferred: deferred,
    _locked: locked,
  };
}
