/** Looks up 30-second previews: none are found yet. */
import type { SongPreview } from '../shared/records';
import { answer } from './bridge';

export function answerSongPreview(): void {
  answer('songPreview', (): SongPreview => ({ ok: false, at: Date.now() }));
}
