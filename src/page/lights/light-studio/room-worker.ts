/** Draws the room in 3D away from the page's thread, whose lights would miss most of their steps otherwise. */
import type { RoomFrame, RoomMessage, RoomReport } from './room-messages';
import { RoomPicture } from './room-picture';

let picture: RoomPicture | undefined;

const report = (message: RoomReport) => postMessage(message);

async function draw(room: RoomPicture, frame: RoomFrame): Promise<void> {
  try {
    const from = performance.now();
    room.draw(frame);
    await room.finished();
    report({ t: 'drawn', took: performance.now() - from });
  } catch (failure) {
    report({ t: 'failed', reason: String(failure) });
  }
}

addEventListener('message', ({ data }: MessageEvent<RoomMessage>) => {
  if (data.t === 'canvas') {
    try {
      picture = new RoomPicture(data.canvas);
    } catch (failure) {
      report({ t: 'failed', reason: String(failure) });
    }
  } else if (picture && data.t === 'frame') {
    const room = picture;
    requestAnimationFrame(() => draw(room, data));
  } else if (picture && data.t === 'pick') {
    const id = picture.pick(data.x, data.y);
    if (id) report({ t: 'picked', id });
  }
});
