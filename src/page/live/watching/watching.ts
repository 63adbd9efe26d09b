/** Players for broadcasts and for their recordings. */
import { assign } from '../../../shared/assign';
import { closeBroadcast, watchBroadcast, watchedDj } from './live-player';
import { startPlayerFrames } from './player-frame';
import { closeRecording, playRecording, startRecordingPlayer } from './recording-player';

export function startWatching(): void {
  startPlayerFrames();
  startRecordingPlayer();
  assign(window.KavoronOnAir ?? {}, {
    watch: watchBroadcast,
    close: closeBroadcast,
    watched: watchedDj,
    vod: playRecording,
    closeVod: closeRecording,
  });
}
