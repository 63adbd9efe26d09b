/** Draws the room in 3D away from the page's thread, whose lights would miss most of their steps otherwise. */
import type { RoomFrame, RoomMessage, RoomReport } from './room-messages';
import { RoomPicture } from './room-picture';

let picture: RoomPicture | undefined;
let hasFailed = false;

const report = (message: RoomReport) => postMessage(message);

async function draw(room: RoomPicture, frame: RoomFrame): Promise<void> {
  const from = performance.now();
  try {
    room.draw(frame);
    await room.finished();
  } catch (failure) {
    // It would fail on every frame.
    if (!hasFailed) console.error('Licht-Studio', failure);
    hasFailed = true;
  }
  report({ t: 'drawn', took: performance.now() - from });
}

addEventListener('message', ({ data }: MessageEvent<RoomMessage>) => {
  if (data.t === 'canvas') {
    try {
      picture = new RoomPicture(data.canvas);
    } catch (failure) {
      report({ t: 'failed', reason: String(failure) });
    }
  } else if (picture && data.t === 'frame') {
    void draw(picture, data);
  } else if (picture && data.t === 'pick') {
    const id = picture.pick(data.x, data.y);
    if (id) report({ t: 'picked', id });
  }
});
