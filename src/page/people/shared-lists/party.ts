/**
 * The listening party: all who take part hear what the server's clock says, and only the host steers it. The party of
 * one list at a time runs here.
 */
import { page } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { type Reply, type ReplyRecord, route } from '../../core/request';
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import { awaitMusic } from '../../player/playback/transport';
import { askLists, complain, mediaAddress } from './list-requests';
import type { PartyState } from './shared-list-records';
import {
  currentRun,
  playHere,
  type Run,
  sharedAudioEl,
  sound,
  startRun,
  stopAll,
  takeTurn,
  tellSharedPlaying,
} from './shared-player';

const PACE = 2000;
/** The party, or the list with it, is gone for this user. */
const GONE = [403, 404, 410];

interface Party {
  readonly listId: number;
  readonly run: Run;
  state: PartyState;
  /** When the state was true, by the page's clock. */
  at: number;
  poll?: Poll;
  /** The number of the last question, and of the last one whose answer counts. */
  asked: number;
  taken: number;
  /** Something else wants silence here, until the user goes on. */
  isResting: boolean;
}

let party: Party | undefined;

/** The party that runs here, if it is that of the list. */
export const partyIn = (listId: number): PartyState | undefined =>
  party?.listId === listId ? party.state : undefined;

const listeners: ((listId: number) => void)[] = [];

/** Calls back when the user has come to a party, or it has ended here: the list has news then. */
export function onPartyChange(listener: (listId: number) => void): void {
  listeners.push(listener);
}

function tellPartyChange(listId: number): void {
  for (const listener of listeners) listener(listId);
}

const pathOf = (listId: number, action = ''): string =>
  route`/api/gp/${listId}/party` + (action && `/${action}`);

/** Who comes back at once must not be taken out by the news that they had left. */
let leaving: Promise<unknown> = Promise.resolve();

function sendLeave(listId: number): Promise<unknown> {
  leaving = askLists(pathOf(listId, 'leave'), { json: {} });
  return leaving;
}

/** Answers count in the order of their questions, and only while the user is at the same party. */
async function ask(
  mine: Party,
  path: string,
  json?: object,
): Promise<{ reply: Reply<{ party: PartyState }>; counts: boolean }> {
  mine.asked += 1;
  const number = mine.asked;
  const reply = await askLists<{ party: PartyState }>(path, json && { json });
  const counts = mine === party && number > mine.taken;
  if (counts && reply.ok) mine.taken = number;
  return { reply, counts };
}

export async function joinParty(listId: number, how: 'start' | 'join'): Promise<void> {
  const isSameUser = sameUser();
  const isWanted = awaitMusic();
  await leaving;
  const reply = await askLists<{ party: PartyState }>(pathOf(listId, how), { json: {} });
  if (!isSameUser()) return;
  if (!reply.ok || !reply.party) return complain(reply);
  if (!isWanted()) {
    // The user is back in it when it was asked for twice.
    if (party?.listId !== listId) void sendLeave(listId);
    return;
  }

  const run: Run = {
    kind: 'party',
    listId,
    toggle,
    rest,
    close: () => void leaveParty(),
    track: () => mine.state.track ?? undefined,
    ended() {
      mine.poll?.stop();
      if (party === mine) party = undefined;
    },
  };
  const mine: Party = {
    listId,
    run,
    state: { live: true },
    at: 0,
    asked: 0,
    taken: 0,
    isResting: false,
  };
  startRun(run);
  party = mine;
  apply(mine, reply.party, 0);
  mine.poll = startPoll(() => pollParty(mine), { every: PACE });
  tellPartyChange(listId);
}

async function pollParty(mine: Party): Promise<void> {
  const askedAt = performance.now();
  const { reply, counts } = await ask(mine, pathOf(mine.listId));
  if (!counts) return;
  const isGone = !reply.ok && GONE.includes(reply.httpStatus ?? 0);
  if (isGone || reply.party?.live === false) {
    stopAll();
    tellOver(mine.listId);
  } else if (reply.ok && reply.party) apply(mine, reply.party, (performance.now() - askedAt) / 2);
}

function tellOver(listId: number): void {
  page.showToast(t('Die Party ist vorbei'));
  tellPartyChange(listId);
}

/** `latency` is how old the state is, in milliseconds. */
function apply(mine: Party, state: PartyState, latency: number): void {
  mine.state = state;
  mine.at = performance.now() - latency;
  follow(mine);
  tellSharedPlaying();
}

function follow({ state, at, isResting }: Party): void {
  const { track, playing, position_ms: positionMs = 0 } = state;
  if (!track) {
    sound.close();
    return;
  }
  const isPlaying = playing === true && !isResting;
  if (isPlaying && sharedAudioEl.paused) takeTurn();
  sound.follow(mediaAddress(track.stream), { isPlaying, positionMs, askedAt: at });
}

function rest(): void {
  if (!party) return;
  party.isResting = true;
  follow(party);
}

/** The host pauses for all, others for themselves, until the next answer of the server. */
function toggle(): void {
  if (!party) return;
  const { state, isResting } = party;
  party.isResting = false;
  if (isResting) follow(party);
  else if (state.is_host) void controlParty(state.playing ? 'pause' : 'play');
  else if (!sharedAudioEl.paused) sharedAudioEl.pause();
  else if (state.playing) follow(party);
  else playHere();
}

export async function controlParty(
  action: 'play' | 'pause' | 'next' | 'select',
  more: { track_id?: number } = {},
): Promise<void> {
  const mine = party;
  if (!mine) return;
  mine.isResting = false;
  const { reply, counts } = await ask(mine, pathOf(mine.listId, 'control'), { action, ...more });
  if (!reply.ok) complain(reply);
  if (!counts) return;
  if (reply.ok && reply.party?.live) apply(mine, reply.party, 0);
  else mine.poll?.now();
}

/** Ends the party for all; here it ends even when the server doesn't hear of it. */
export async function endParty(): Promise<void> {
  if (!party) return;
  const { listId } = party;
  stopAll();
  const reply: ReplyRecord = await askLists(pathOf(listId, 'control'), { json: { action: 'stop' } });
  if (reply.ok) tellOver(listId);
  else {
    complain(reply);
    tellPartyChange(listId);
  }
}

/** It falls silent at once, whatever becomes of the connection. */
export async function leaveParty(): Promise<void> {
  if (!party) return;
  const { listId } = party;
  stopAll();
  await sendLeave(listId);
  tellPartyChange(listId);
}

/** For what takes the party's place on the same element. */
export function leaveQuietly(): void {
  if (party && currentRun() === party.run) void sendLeave(party.listId);
}
