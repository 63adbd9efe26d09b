/**
 * What the user changes of what the server holds, such as likes. A change shows at once and is sent at once; it waits only
 * for earlier ones that touch the same. One that gets no answer stays on the device, over a restart too, and is sent again
 * until the server has answered; the user hears of that. Who makes a change tells the user of a refusal; after a restart
 * or a sign-out this file does.
 *
 *     const notes = changesOf<Note>('note', {
 *       touches: ({ track }) => [track],
 *       send: ({ track, text }) => ask(route`/api/notes/${track}`, { json: { text }, timeLimit: CHANGE_TIME }),
 *       update: () => draw(notes.open()),
 *     });
 *     const { ok, error } = await notes.make({ track, text });
 *
 * Since an answer can be lost on its way, the server may get a change twice: let it say how things shall be, or carry an id.
 */
import { assign } from '../../shared/assign';
import { page, state } from '../core/page';
import { type Poll, startPoll } from '../core/poll';
import { mayWorkLater, type ReplyRecord, RequestFailed } from '../core/request';
import { onSignInChange } from '../core/session';
import { whenLoaded } from '../core/started';
import { t } from '../core/text';
import { IS_MAIN_WINDOW } from '../core/windows';
import { dropChange, type KeptChange, keepChange, keptChanges } from './kept-changes';

/** The time limit for a change's request: one that hangs mustn't hold up those that touch the same. */
export const CHANGE_TIME = 15_000;
/** The same for a long list on a slow line. */
export const LONG_CHANGE_TIME = 60_000;

interface ChangeKind<Data> {
  /** Words for what it touches. */
  touches(data: Data): readonly string[];
  /** Has to end: give its request a time limit. */
  send(data: Data): Promise<ReplyRecord>;
  /** Shows the server's data with the open changes on it; `done` says that this one has become part of that data. */
  update(data: Data, done: boolean): void;
  /** One change for two that touch the same, while the first waits; undefined keeps them apart. */
  merge?(waiting: Data, later: Data): Data | undefined;
}

export interface Changes<Data> {
  /** Completes with the server's answer, or as unanswered when the user signs out before. */
  make(data: Data): Promise<ReplyRecord>;
  /** What the server has yet to answer, the oldest first. */
  open(): Data[];
  /** Does some work and tells, beside its result, what the server has changed meanwhile: an answer may lack that. */
  during<Result>(work: () => Promise<Result>): Promise<{ result: Result; changed: readonly Data[] }>;
  /** Completes when none of the changes in question is on its way; false when some got no answer. */
  sent(concerns: (data: Data) => boolean): Promise<boolean>;
}

interface Change extends KeptChange {
  userId: number;
  answer: Promise<ReplyRecord>;
  tell(reply: ReplyRecord): void;
  /** Until the server has answered, or hasn't. */
  attempt?: Promise<void> | undefined;
}

const kinds = new Map<string, ChangeKind<unknown>>();
const watchers = new Set<{ kind: string; changed: unknown[] }>();
let changes: readonly Change[] = [];

const isOfUser = ({ userId }: Change) => userId === state.currentAuthUser?.id;
const ofUser = () => changes.filter(isOfUser);

function awaitAnswer(): Pick<Change, 'answer' | 'tell'> {
  let tell = (_: ReplyRecord) => {};
  const answer = new Promise<ReplyRecord>((resolve) => {
    tell = resolve;
  });
  return { answer, tell };
}

function add(userId: number, kept: KeptChange): Change {
  const change = { ...kept, userId, ...awaitAnswer() };
  changes = [...changes, change];
  setTimeout(() => changes.includes(change) && tellOutage(), PATIENCE);
  return change;
}

function touchSame(one: KeptChange, other: KeptChange): boolean {
  if (one.kind !== other.kind) return false;
  const kind = kinds.get(one.kind);
  const words = kind?.touches(one.data);
  return kind?.touches(other.data).some((word) => words?.includes(word)) === true;
}

/** Sends whatever waits for nothing. */
async function sendAll(): Promise<void> {
  const mine = ofUser();
  if (mine.length === 0) rest();
  const waits = (change: Change, index: number) =>
    mine.slice(0, index).some((earlier) => touchSame(earlier, change));
  const ready = mine.filter((change, index) => !change.attempt && !waits(change, index));
  for (const change of ready) change.attempt = send(change);
  await Promise.all(ready.map(({ attempt }) => attempt));
}

async function send(change: Change): Promise<void> {
  const kind = kinds.get(change.kind);
  let reply: ReplyRecord = { ok: false };
  try {
    if (kind) reply = await kind.send(change.data);
  } catch (failure) {
    if (failure instanceof RequestFailed) reply.unanswered = true;
    else console.warn('[Kavoron]', failure);
  }
  change.attempt = undefined;
  if (mayWorkLater(reply)) {
    tryAgain();
    return;
  }
  changes = changes.filter((other) => other !== change);
  dropChange(change.userId, change);
  for (const watcher of watchers) {
    if (reply.ok && watcher.kind === change.kind) watcher.changed.push(change.data);
  }
  if (isOfUser(change)) {
    kind?.update(change.data, reply.ok);
    wasRefused ||= !reply.ok;
  }
  change.tell(reply);
  goOn();
}

/** Runs while changes wait for the server to answer again. */
let retry: Poll | undefined;
const [FIRST_PAUSE, LONGEST_PAUSE] = [1000, 10_000];
let pause = FIRST_PAUSE;

function nextPause(): number {
  pause = Math.min(LONGEST_PAUSE, pause * 2);
  return pause;
}

/** The first time at once: most often only a single connection broke, and nobody needs to know. */
function tryAgain(): void {
  if (retry) tellOutage();
  else retry = startPoll(sendAll, { every: nextPause });
}

/** After an answer the server is there, for all that wait. */
function goOn(): void {
  pause = FIRST_PAUSE;
  if (ofUser().length > 0) {
    void sendAll();
    return;
  }
  rest();
  if (isOutage && !wasRefused) page.showToast(t('Deine Änderungen sind jetzt gespeichert'));
  endOutage();
}

function endOutage(): void {
  isOutage = false;
  wasRefused = false;
}

function rest(): void {
  retry?.stop();
  retry = undefined;
}

/** After this time the user hears that a change is still open. */
const PATIENCE = 10_000;
let isOutage = false;
/** Whether the server has refused something since all was saved. */
let wasRefused = false;

function tellOutage(): void {
  if (isOutage || ofUser().length === 0) return;
  isOutage = true;
  page.showToast(t('Deine Änderungen werden gespeichert, sobald der Server wieder antwortet'));
}

/** For a change whose maker is gone. */
async function tellRefusal(change: Change): Promise<void> {
  const { ok, unanswered, error } = await change.answer;
  if (ok || unanswered || !isOfUser(change)) return;
  whenLoaded(() => page.showToast(error ?? t('Speichern fehlgeschlagen')));
}

function leaveMaker(change: Change): void {
  change.tell({ ok: false, unanswered: true });
  assign(change, awaitAnswer());
  void tellRefusal(change);
}

onSignInChange(() => {
  rest();
  endOutage();
  for (const change of changes) if (!isOfUser(change)) leaveMaker(change);
});
window.addEventListener('online', () => retry?.now());

export function changesOf<Data>(name: string, kind: ChangeKind<Data>): Changes<Data> {
  kinds.set(name, kind as ChangeKind<unknown>);
  const open = () => ofUser().filter((change) => change.kind === name) as (Change & { data: Data })[];
  // Each kind for itself, since its feature may start after the sign-in.
  onSignInChange((user) => {
    if (!user || !IS_MAIN_WINDOW) return;
    for (const kept of keptChanges(user.id)) {
      if (kept.kind !== name || changes.some(({ id }) => id === kept.id)) continue;
      void tellRefusal(add(user.id, kept));
    }
    for (const { data } of open()) kind.update(data, false);
    void sendAll();
  });

  return {
    async make(data) {
      const userId = state.currentAuthUser?.id;
      if (userId === undefined) return { ok: false, unanswered: true };
      const made = { id: `${Date.now()}-${Math.random()}`, kind: name, data };
      const former = open().findLast((change) => touchSame(change, made));
      const merged = former && !former.attempt ? kind.merge?.(former.data, data) : undefined;
      const change = former && merged ? assign(former, { data: merged }) : add(userId, made);
      keepChange(userId, change);
      kind.update(data, false);
      void sendAll();
      return change.answer;
    },
    open: () => open().map(({ data }) => data),
    async during(work) {
      const watcher = { kind: name, changed: [] as Data[] };
      watchers.add(watcher);
      try {
        return { result: await work(), changed: watcher.changed };
      } finally {
        watchers.delete(watcher);
      }
    },
    async sent(concerns) {
      for (;;) {
        const waiting = open().filter(({ data }) => concerns(data));
        const attempts = waiting.flatMap(({ attempt }) => attempt ?? []);
        if (attempts.length === 0) return waiting.length === 0;
        await Promise.all(attempts);
      }
    },
  };
}
