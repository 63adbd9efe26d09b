/** Asks the server for what a shelf shows. */
import type { ReplyRecord } from '../../core/request';

/** Undefined when no answer came, or a refusal: nobody then knows whether there is anything. */
export async function tracksIn<Item>(
  answer: Promise<ReplyRecord & { tracks: Item[] }>,
): Promise<Item[] | undefined> {
  try {
    const { ok, tracks } = await answer;
    return ok ? tracks : undefined;
  } catch {
    return undefined;
  }
}
