/** Finds 30-second previews in Deezer's public interface, which doesn't answer pages. */
import { net } from 'electron';
import { answer } from '../bridge';
import { settings } from '../settings';
import { createPreviewLookup } from './lookup';

export function answerSongPreview(): void {
  const lookupSongPreview = createPreviewLookup(settings.previewAddress, net.fetch);
  answer('songPreview', ([song]) => lookupSongPreview(song));
}
