/** Finds out why a track doesn't play. Its element says only that it doesn't, each browser in other words. */

/**
 * `away`: the server can't be reached, or isn't well. `cut`: it is there, but the connection breaks. The others say what
 * is wrong with the file.
 */
export type Trouble = 'away' | 'cut' | 'missing' | 'refused' | 'unreadable';

const LONGEST_ANSWER = 10_000;
/** A server that is busy or starts anew; those from 500 on count too. */
const BUSY = [408, 425, 429];

function readAnswer({ status, headers }: Response): Trouble | undefined {
  if (status >= 500 || BUSY.includes(status)) return 'away';
  if (status === 404 || status === 410) return 'missing';
  const type = headers.get('Content-Type') ?? '';
  // A page in place of a song comes from whatever stands before the server.
  if (type.startsWith('text/html')) return 'away';
  return status === 401 || status === 403 || type.startsWith('application/json') ? 'refused' : undefined;
}

export async function findTrouble({ src, error }: HTMLMediaElement): Promise<Trouble> {
  const isCut = error?.code === MediaError.MEDIA_ERR_NETWORK || error?.message.includes('ERROR_READ');
  try {
    const signal = AbortSignal.timeout(LONGEST_ANSWER);
    const answer = await fetch(src, { headers: { Range: 'bytes=0-0' }, signal });
    void answer.body?.cancel();
    return readAnswer(answer) ?? (isCut ? 'cut' : 'unreadable');
  } catch {
    return 'away';
  }
}
