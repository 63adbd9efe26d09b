/** The sound-alike radio: one track becomes a queue of tracks that sound like it, and never runs out. */
import type { TrackName } from '../../../shared/records';
import { isTrackName, stripExt } from '../../../shared/track-name';
import { wait } from '../../../shared/wait';
import { page, state } from '../../core/page';
import { startPoll } from '../../core/poll';
import type { Reply } from '../../core/request';
import { onUserChange } from '../../core/session';
import { joinFacts, t, tf } from '../../core/text';
import { listOf } from '../../server/replies';
import { awaitMusic, sameChoice } from '../playback/transport';
import { changeQueue, onOtherQueue, playQueue } from '../queue/change-queue';
import { askKaraoke, NO_MODULE } from './karaoke-server';

interface SoundalikeReply {
  /** With `ok: false`: the server is still preparing its answer. */
  pending: boolean;
  seed: TrackName;
  tracks: readonly { name: TrackName }[];
  info: { bpm?: number; key?: string; genre?: string; style?: string };
}

const AT_FIRST = 30;
const AT_A_TIME = 20;
const MOST_EXCLUDED = 300;
const PREPARING = 6000;
const REFILL_PACE = 5000;
/** More is asked for as soon as fewer entries follow the current one. */
const WANTED_AHEAD = 3;

const STYLES: Readonly<Record<string, string>> = {
  hard: 'Hardstyle/Techno',
  edm: 'EDM/House',
  hiphop: 'Hip-Hop',
  pop: 'Pop',
  rock: 'Rock',
  latin: 'Latin',
  chill: 'Chill',
};

/** The first track of the radio's queue; null while no radio runs. */
let seed: TrackName | null = null;

async function ask(
  track: TrackName,
  n: number,
  exclude?: readonly TrackName[],
): Promise<Reply<SoundalikeReply>> {
  const json = { track, n, ...(exclude && { exclude }) };
  const reply = await askKaraoke<SoundalikeReply>('/api/soundalike', { json });
  return { ...reply, tracks: listOf(reply.tracks, { name: 'string' }) };
}

function describe({ bpm, key, genre, style }: SoundalikeReply['info']): string {
  return joinFacts(bpm && `${bpm} BPM`, key, genre ? t(genre) : STYLES[style ?? '']);
}

export async function startSoundalike(track: TrackName | null | undefined): Promise<void> {
  if (!isTrackName(track)) {
    page.showToast(t('Nur für Songs aus deiner Bibliothek'));
    return;
  }
  const isWanted = awaitMusic();
  page.showToast(tf('Suche Songs, die wie „{0}“ klingen …', stripExt(track)));
  let reply = await ask(track, AT_FIRST);
  if (!reply.ok && reply.pending) {
    await wait(PREPARING);
    if (isWanted()) reply = await ask(track, AT_FIRST);
  }
  if (!isWanted()) return;
  const { ok, error, seed: first = track, tracks = [], info = {} } = reply;
  if (!ok) {
    page.showToast(t(error || NO_MODULE));
    return;
  }
  if (tracks.length === 0) {
    page.showToast(t('Noch zu wenige analysierte Songs – der Server analysiert deine Bibliothek gerade'));
    return;
  }
  const playing = playQueue([first, ...tracks.map(({ name }) => name)]);
  seed = first;
  await playing;
  const facts = [tf('„Klingt wie {0}“ – {1} Songs', stripExt(first), tracks.length), describe(info)];
  page.showToast(facts.filter(Boolean).join(' · '));
}

/** Whether the queue is this radio's, which sees to it that it doesn't run out. */
export const isSoundalikeQueue = () => seed !== null && state.currentQueue[0] === seed;

async function refill(): Promise<void> {
  const { currentQueue: queue, currentIndex } = state;
  const last = queue.at(-1);
  if (seed === null || last === undefined) return;
  if (queue[0] !== seed) {
    seed = null;
    return;
  }
  if (currentIndex < queue.length - WANTED_AHEAD) return;
  const isSame = sameChoice();
  const { ok, tracks = [] } = await ask(last, AT_A_TIME, queue.slice(-MOST_EXCLUDED));
  if (!ok || !isSame()) return;
  if (tracks.length === 0) {
    seed = null;
    return;
  }
  // The queue may have changed while the server searched.
  const held = new Set(state.currentQueue);
  const added = tracks.map(({ name }) => name).filter((name) => !held.has(name));
  await changeQueue([...state.currentQueue, ...added]);
}

export function startSoundalikeRefill(): void {
  const end = () => {
    seed = null;
  };
  onUserChange(end);
  onOtherQueue(end);
  startPoll(refill, { every: REFILL_PACE });
}
