/** Plays the shared screen and the camera where nobody sees it, for whoever draws pictures from their frames. */
import { onManager } from './manager-events';
import { manager } from './manager-state';

const makeVideo = () =>
  Object.assign(document.createElement('video'), { muted: true, playsInline: true, autoplay: true });

export const sourceVideos = { screen: makeVideo(), cam: makeVideo() };

/** Keeps `fresh` true to the frames that come. */
export function watchFrames(video: HTMLVideoElement): void {
  if (!('requestVideoFrameCallback' in video)) {
    manager.fresh = undefined;
    return;
  }
  video.requestVideoFrameCallback(() => {
    manager.fresh = true;
    if (video.srcObject) watchFrames(video);
  });
}

export function startSourceVideos(): void {
  onManager('source', (kind) => {
    if (kind !== 'screen' && kind !== 'cam') return;
    const video = sourceVideos[kind];
    if (video.srcObject === manager[kind]) return;
    const isWatched = video.srcObject !== null;
    video.srcObject = manager[kind];
    if (manager[kind] && !isWatched) watchFrames(video);
  });
}
