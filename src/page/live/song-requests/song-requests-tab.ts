/** The tab of the song requests, which is there from the first picture on; `song-requests.ts` fills its view. */
import { addEarlyTab } from '../../frame/views/views';
import { icon } from '../../ui/markup/markup';
import { isStreamer } from '../streamer-mode/is-streamer';

const streamingIcon = icon(
  '<path d="M20.5 11.4c0 4.1-3.8 7.4-8.5 7.4-1 0-2-.15-2.9-.43L4.5 20l1.3-3.5C4.4 15.2 3.5 13.4 3.5 11.4 3.5 7.3 7.3 4 12 4s8.5 3.3 8.5 7.4z"/><path d="M11 14V8.4l3.6-.8v4.9"/><circle cx="9.7" cy="14" r="1.3"/><circle cx="13.3" cy="12.5" r="1.3"/>',
);

export const STREAMING = ['streaming', 'Streaming', streamingIcon, 42] as const;

export function startSongRequestsTab(): void {
  addEarlyTab(...STREAMING).hidden = !isStreamer();
}
