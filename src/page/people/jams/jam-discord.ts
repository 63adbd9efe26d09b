/**
 * Discord shows the jam, with a button that joins it. Others see that, so it holds no cover: its address would need the
 * sign-in token.
 */
import type { DiscordActivityPayload } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { t, tf } from '../../core/text';
import type { JamTrack } from '../../server/jam-operations';
import { jamState } from './jam-state';

let lastJamDiscordSignature = '';

export function clearJamDiscordPresence(): void {
  if (lastJamDiscordSignature) window.DesktopBridge?.clearDiscordActivity();
  lastJamDiscordSignature = '';
}

/** `sound` tells where the track is. */
export function updateJamDiscordPresence(track: JamTrack | undefined, sound: HTMLAudioElement): void {
  const bridge = window.DesktopBridge;
  if (!bridge) return;
  if (!track) {
    clearJamDiscordPresence();
    return;
  }
  const { isHost, hostName, code, playing } = jamState;
  // Until it sounds, nobody knows when it ends.
  if (playing && sound.paused) return;
  const signature = `jam|${track.id}|${playing ? 1 : 0}`;
  if (signature === lastJamDiscordSignature) return;
  lastJamDiscordSignature = signature;
  const activity: DiscordActivityPayload = {
    details: stripExt(track.name),
    state: isHost ? t('Hosted eine Jam') : tf('Mit {0}', hostName || t('jemandem')),
    jamCode: code,
  };
  if (playing) {
    activity.startTimestamp = Math.floor(Date.now() / 1000 - sound.currentTime);
    if (Number.isFinite(sound.duration)) {
      activity.endTimestamp = activity.startTimestamp + Math.floor(sound.duration);
    }
  }
  bridge.updateDiscordActivity(activity);
}
