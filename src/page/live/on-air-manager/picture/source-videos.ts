/** Plays the shared screen and the camera where nobody sees it, for the page to paint its picture from their frames. */
import { assign } from '../../../../shared/assign';
import { manager } from '../manager-state';

const makeVideo = () => assign(document.createElement('video'), { muted: true, playsInline: true });

export const sourceVideos = { screen: makeVideo(), cam: makeVideo() };

/** Keeps `fresh` true to the frames that come. */
function watchFrames(video: HTMLVideoElement): void {
  if (!('requestVideoFrameCallback' in video)) {
    manager.fresh = undefined;
    return;
  }
  video.requestVideoFrameCallback(() => {
    manager.fresh = true;
    if (video.srcObject) watchFrames(video);
  });
}

/** Follows the source, which may have begun, ended, or changed. */
export function playSource(kind: keyof typeof sourceVideos): void {
  const video = sourceVideos[kind];
  if (video.srcObject === manager[kind]) return;
  const isWatched = video.srcObject !== null;
  video.srcObject = manager[kind];
  // Browsers start by themselves only what stands in the page. Whatever takes its place interrupts it.
  if (manager[kind]) video.play().catch(() => {});
  if (manager[kind] && !isWatched) watchFrames(video);
}
