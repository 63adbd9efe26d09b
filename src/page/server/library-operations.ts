/** Downloads and the library. */
import type { TrackName } from '../../shared/records';
import { coverAddress } from '../core/addresses';
import { isIOS } from '../core/host';
import { page } from '../core/page';
import { type Reply, requestQuietly, route } from '../core/request';
import { iosPost } from './ios-app';
import { answer, withList } from './replies';

export interface LibraryFileRecord {
  name: TrackName;
  /** Unix seconds. */
  modified?: number;
  size_mb?: number | null;
  duration_s?: number;
  duration_ms?: number;
  /** Whether the phone holds the file. */
  local?: boolean;
}

export interface DownloadStateRecord {
  running: boolean;
  /** "done" after a good end. */
  status: string;
  phase: string;
  filename: string;
  /** Percent. */
  progress: number;
  completed_files: TrackName[];
  playlist_title: string;
  log: { kind: string; text: string }[];
}

const library = () =>
  withList(page.request<{ files: LibraryFileRecord[] }>('/api/library'), 'files', { name: 'string' });
const onlyOnAndroid = async (_name: TrackName): Promise<Reply> => ({
  ok: false,
  error: 'Nur in der Android-App verfügbar',
});

export const libraryOperations = {
  startDownload: (
    query: string,
    format: string,
    bitrate: string,
    playlist: boolean,
    target_server = '',
    platform = 'youtube',
  ) => page.request('/api/download', { json: { query, format, bitrate, playlist, target_server, platform } }),
  downloadState: () => page.request<DownloadStateRecord>('/api/download/state'),
  cancelDownload: () => page.request('/api/download/cancel', { method: 'POST' }),

  library,
  /** The files that the phone holds; elsewhere the whole library. */
  localLibrary: library,
  async deleteTrack(name: TrackName) {
    const reply = await page.request(route`/api/library/${name}`, { method: 'DELETE' });
    if (isIOS) iosPost({ type: 'deleteLocal', name });
    return reply;
  },
  renameTrack: (old_name: TrackName, new_name: TrackName) =>
    requestQuietly('/api/library/rename', { json: { old_name, new_name } }, 'Netzwerkfehler'),
  getAlbumArt: async (name: TrackName) => answer({ art: coverAddress(name) }),

  downloadToPhone: onlyOnAndroid,
  deleteLocalTrack: onlyOnAndroid,
  hasMusicFolder: () => answer({ has: true }),
  pickMusicFolder: () => answer({}),

  /** Reads the text in a picture, which is given as Base64 text. */
  ocrScan: (image_base64: string) =>
    page.request<{ text: string }>('/api/ocr/scan', { json: { image_base64 }, token: null }),
};
