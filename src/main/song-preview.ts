/** Finds 30-second previews in Deezer's public interface, which doesn't answer pages. */
import { net } from 'electron';
import { answer } from './bridge';
import { createPreviewLookup } from './preview-lookup';
import { settings } from './settings';

export function answerSongPreview(): void {
  const lookupSongPreview = createPreviewLookup(settings.previewAddress, net.fetch);
  answer('songPreview', ([song]) => lookupSongPreview(song));
}
