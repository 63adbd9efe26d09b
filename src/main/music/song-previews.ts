/** Finds 30-second previews in Deezer's public interface, which doesn't answer pages. */
import { net } from 'electron';
import { settings } from '../main-settings';
import { answer } from '../page-bridge';
import { createPreviewLookup } from './preview-lookup';

export function startSongPreviews(): void {
  const lookupSongPreview = createPreviewLookup(settings.previewAddress, net.fetch);
  answer('songPreview', ([song]) => lookupSongPreview(song));
}
