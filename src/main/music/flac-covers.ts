/**
 * Makes FLAC files start at once. Chromium reads 5 MB of one before the first sound when its embedded cover doesn't say how
 * large the picture is, and some programs that write tags leave that out: on a slow line the song begins a minute later.
 */

/** Each block of a file's head begins with its kind, whose highest bit marks the last block, and three bytes of length. */
const COVER = 6;
const PADDING = 1;
const LAST = 128;
const MARK = Buffer.from('fLaC');

const startsFlac = (piece: Uint8Array) => MARK.equals(piece.subarray(0, MARK.length));

/** Marks the covers as padding, which players skip, while a file passes from its beginning on. */
export function hideCovers(): TransformStream<Uint8Array, Uint8Array> {
  /** Where the next byte of a block's beginning lies, counted from the next piece. */
  let next: number | undefined;
  let beginning: number[] = [];
  return new TransformStream({
    transform(piece, controller) {
      let at = next ?? (startsFlac(piece) ? MARK.length : Number.POSITIVE_INFINITY);
      while (at < piece.length) {
        const byte = piece[at] ?? 0;
        if (beginning.length === 0 && (byte & ~LAST) === COVER) piece[at] = (byte & LAST) | PADDING;
        beginning.push(byte);
        at++;
        if (beginning.length < 4) continue;
        const [kind = 0, high = 0, middle = 0, low = 0] = beginning;
        at += kind & LAST ? Number.POSITIVE_INFINITY : (high << 16) | (middle << 8) | low;
        beginning = [];
      }
      next = at - piece.length;
      controller.enqueue(piece);
    },
  });
}
