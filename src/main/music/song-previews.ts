/** Finds 30-second previews in Deezer's public interface, which doesn't answer pages. */
import { settings } from '../main-settings';
import { answer } from '../page-bridge';
import { netFetch } from '../system/fetch';
import { createPreviewLookup } from './preview-lookup';

export function startSongPreviews(): void {
  const lookupSongPreview = createPreviewLookup(settings.previewAddress, netFetch);
  answer('songPreview', ([song]) => lookupSongPreview(song));
}
