/** The Android app: it signs in, keeps the library and plays itself, and the page asks it through its bridge. */
import type { TrackName } from '../../shared/records';
import { API, type ApiOperations } from '../core/page';
import { type Reply, RequestFailed } from '../core/request';
import { type Needs, withList } from './replies';

/** The bridge's method for each operation; they take the same arguments in the same order. */
const methods = {
  serverInfo: 'getServerInfo',
  setServer: 'setServer',
  getServerConfig: 'getServerConfig',
  getSubservers: 'getSubservers',
  authRegister: 'authRegister',
  authLogin: 'authLogin',
  authLogout: 'authLogout',
  authMe: 'authMe',
  authForgotPassword: 'authForgotPassword',

  downloadState: 'getDownloadState',
  cancelDownload: 'cancelDownload',
  library: 'getLibrary',
  localLibrary: 'getLocalLibrary',
  deleteTrack: 'deleteTrack',
  downloadToPhone: 'downloadToPhone',
  deleteLocalTrack: 'deleteLocalTrack',
  hasMusicFolder: 'hasMusicFolder',
  pickMusicFolder: 'pickMusicFolder',
  ocrScan: 'scanOcr',
  getAlbumArt: 'getAlbumArt',

  playerState: 'getPlayerState',
  setQueue: 'setQueue',
  updateQueue: 'updateQueue',
  next: 'next',
  prev: 'prev',
  pause: 'pausePlayback',
  resume: 'resumePlayback',
  stop: 'stopPlayback',
  seek: 'seekPlayback',
  setRepeatMode: 'setRepeatMode',
  setVolume: 'setVolume',
  getVolume: 'getVolume',
  getAudioLevel: 'getAudioLevel',
  equalizerInfo: 'getEqualizerInfo',
  setEqualizerBand: 'setEqualizerBand',
  setEqualizerPreset: 'setEqualizerPreset',

  getPlaylists: 'getPlaylists',
  getPlaylistTracks: 'getPlaylistTracks',
  createPlaylist: 'createPlaylist',
  deletePlaylist: 'deletePlaylist',
  addToPlaylist: 'addToPlaylist',
  removeFromPlaylist: 'removeFromPlaylist',
  setPlaylistTracks: 'setPlaylistTracks',
} satisfies Partial<Record<keyof ApiOperations, string>>;

let cbCounter = 0;

/** Calls a method of the bridge, which answers by calling a function of the page under the name that it was given. */
export function bridgeCall(method: string, ...args: string[]): Promise<string> {
  return new Promise((resolve) => {
    const callback = `cb_${cbCounter++}`;
    const receive = (answer: string) => {
      Reflect.deleteProperty(window, callback);
      resolve(answer);
    };
    Object.assign(window, { [callback]: receive });
    const bridge = window.Android;
    if (!bridge?.[method]) throw new Error(`The phone app has no ${method}`);
    bridge[method](...args, callback);
  });
}

const textOf = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value));

async function ask(method: string, args: unknown[]) {
  const answer = await bridgeCall(method, ...args.map(textOf));
  try {
    return JSON.parse(answer);
  } catch (failure) {
    throw new RequestFailed(failure);
  }
}

type Entry = TrackName | { name: string };

/** The lists that these operations answer, and what their entries need; what they lack must not pass for an empty one. */
const lists: Partial<Record<keyof typeof methods, readonly [name: string, needs: Needs<Entry>]>> = {
  library: ['files', { name: 'string' }],
  localLibrary: ['files', { name: 'string' }],
  getPlaylists: ['playlists', { name: 'string' }],
  getPlaylistTracks: ['tracks', 'string'],
};

export function provideAndroidOperations(): void {
  for (const [operation, method] of Object.entries(methods)) {
    const list = lists[operation as keyof typeof methods];
    const call = (...args: unknown[]): Promise<Reply<Record<string, Entry[]>>> => ask(method, args);
    Object.assign(API, {
      [operation]: list ? (...args: unknown[]) => withList(call(...args), ...list) : call,
    });
  }
  API.startDownload = (query, format, bitrate, playlist, targetServer = '', platform = 'youtube') =>
    ask('startDownload', [query, format, bitrate, playlist, targetServer, platform]);
}
