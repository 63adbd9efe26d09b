/** Who stands first in a text that names several artists. */

const SEPARATOR = /\s*(?:[,&]|(?<![\p{L}\p{N}])(?:feat(?:uring)?|ft)(?![\p{L}\p{N}])\.?)\s*/iu;
/** An "x" joins two names only between them: it also ends and begins some. */
const CROSS = /\s+x\s+/i;

export function firstArtist(text: string): string {
  const first = text
    .split(SEPARATOR)
    .map((name) => name.trim())
    .find(Boolean);
  return first?.split(CROSS)[0] ?? text;
}
