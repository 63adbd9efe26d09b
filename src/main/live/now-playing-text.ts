/** The current song as a line of text, for text sources of streaming software. */
import type { OverlayDesign } from '../../shared/stream-overlay';

interface Song {
  title: string | null;
  artist: string | null;
  playing: boolean;
}

const TEMPLATE = '{artist} – {title}';

/** A foreign design may hold anything in place of a text. */
const textIn = (value: unknown) => (typeof value === 'string' ? value : '');

/** A song without an artist leaves no dash behind. */
export function nowPlayingText({ title, artist }: Song, template?: unknown): string {
  if (!title) return '';
  const values: Readonly<Record<string, string>> = { '{title}': title, '{artist}': artist ?? '' };
  return (textIn(template) || TEMPLATE)
    .replace(/\{(?:title|artist)\}/g, (name) => values[name] ?? '')
    .trim()
    .replace(/[–-]$/, '')
    .trimEnd()
    .replace(/^[–-]/, '')
    .trimStart();
}

/** What the text file shall hold; undefined leaves it alone. */
export function textFor(
  song: Song,
  { writeTxt, txtTemplate, txtWhenPaused }: Partial<OverlayDesign>,
): string | undefined {
  if (writeTxt !== true) return undefined;
  return song.playing ? nowPlayingText(song, txtTemplate) : textIn(txtWhenPaused);
}
