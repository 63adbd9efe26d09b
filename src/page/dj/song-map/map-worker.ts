/** The worker behind `buildAside`. */
import { messageOf } from '../../../shared/message-of';
import { buildMap } from './build-map';
import type { MapAnswer, MapJob } from './map-thread';

const answer = (message: MapAnswer) => postMessage(message);

addEventListener('message', ({ data: { samples, rate, grid } }: MessageEvent<MapJob>) => {
  try {
    answer({ map: buildMap(samples, rate, grid) });
  } catch (failure) {
    answer({ failure: messageOf(failure) });
  }
});
answer({ map: null });
