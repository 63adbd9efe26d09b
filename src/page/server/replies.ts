/** Answers as the operations' tables and those who call them need them. */
import type { Reply } from '../core/request';

/** An answer that needs no request. */
export async function answer<Fields extends object>(fields: Fields): Promise<Reply<Fields>> {
  return { ok: true, ...fields };
}

type TypeName = 'string' | 'number' | 'object';

/** What an entry must have so that its row can be drawn and used: its own type, or those of its fields. */
export type Needs<Entry> = Entry extends object ? { readonly [Field in keyof Entry]?: TypeName } : TypeName;

const isOf = (value: unknown, type: TypeName) => typeof value === type && value !== null;

function hasAll(entry: unknown, needs: TypeName | object): boolean {
  if (typeof needs === 'string') return isOf(entry, needs);
  return (
    entry instanceof Object &&
    Object.entries(needs).every(([field, type]) => isOf(Reflect.get(entry, field), type))
  );
}

/**
 * A list within an answer, for those to whom a missing one is the same as an empty one. An entry that lacks what it needs
 * is left out, so that the others show:
 *
 *     const guests = listOf(reply.guests, { id: 'number', name: 'string' });
 */
export const listOf = <Entry>(list: readonly Entry[] | undefined, needs: Needs<Entry>): readonly Entry[] =>
  Array.isArray(list) ? list.filter((entry) => hasAll(entry, needs)) : [];

type EntryOf<List> = List extends readonly (infer Entry)[] ? Entry : never;

/**
 * An answer with its list, whose entries have what they need. One that lacks the list counts as refused, since nobody
 * knows then what the list holds: it must not pass for an empty one.
 */
export async function withList<Fields, Name extends keyof Fields>(
  request: Promise<Reply<Fields>>,
  name: Name,
  needs: Needs<EntryOf<Fields[Name]>>,
): Promise<Reply<Fields> & Pick<Fields, Name>> {
  const reply = await request;
  const list = reply[name] as readonly EntryOf<Fields[Name]>[] | undefined;
  const checked = { ...reply, ok: reply.ok && Array.isArray(list), [name]: listOf(list, needs) };
  return checked as Reply<Fields> & Pick<Fields, Name>;
}
