/** Answers as the operations' tables and those who call them need them. */
import type { Reply } from '../core/request';

/** An answer that needs no request. */
export async function answer<Fields extends object>(fields: Fields): Promise<Reply<Fields>> {
  return { ok: true, ...fields };
}

/** A list that an answer may lack, for those to whom that is the same as an empty one. */
export const listOf = <Entry>(list: readonly Entry[] | undefined): readonly Entry[] =>
  Array.isArray(list) ? list : [];

/**
 * An answer with its list, whose entries are all there. One that lacks the list counts as refused, since nobody knows
 * then what the list holds: it must not pass for an empty one.
 */
export async function withList<Fields, Name extends keyof Fields>(
  request: Promise<Reply<Fields>>,
  name: Name,
): Promise<Reply<Fields> & Pick<Fields, Name>> {
  const reply = await request;
  const list: unknown = reply[name];
  const entries = Array.isArray(list) ? list.filter((entry) => entry !== null) : [];
  const checked = { ...reply, ok: reply.ok && Array.isArray(list), [name]: entries };
  return checked as Reply<Fields> & Pick<Fields, Name>;
}
