/** Leaves a slow line to the song that loads. */
import { state } from '../../core/page';
import { holdPictures } from '../../ui/lists/held-pictures';
import { isLoading } from './recovery';

/** Milliseconds: on a quick line the song sounds by then, and no picture has to wait. */
const QUICK = 200;

const EVENTS = ['loadstart', 'waiting', 'playing', 'pause', 'error', 'emptied'];

export function startQuietLine(): void {
  const { audioEl } = state;
  let holding: ReturnType<typeof setTimeout> | undefined;
  const follow = () => {
    clearTimeout(holding);
    if (audioEl.paused || audioEl.error || !isLoading(audioEl)) holdPictures(false);
    else holding = setTimeout(holdPictures, QUICK, true);
  };
  for (const type of EVENTS) audioEl.addEventListener(type, follow);
}
