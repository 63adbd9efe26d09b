/** The short tone of a new message. */
import { readText } from '../../core/storage';

/** "0" silences it. */
const SOUND_KEY = 'kavoron_chat_sound';
const LENGTH = 0.35;
/** Each with its beginning in seconds. */
const NOTES = [
  [880, 0],
  [1318.5, 0.09],
] as const;

let context: AudioContext | undefined;

/** Softer for a message that the user sees coming. */
export function playTone(isSoft = false): void {
  if (readText(SOUND_KEY) === '0') return;
  try {
    context ??= new AudioContext();
    const start = context.currentTime;
    const gain = context.createGain();
    gain.gain.setValueAtTime(0.0001, start);
    gain.gain.exponentialRampToValueAtTime(isSoft ? 0.05 : 0.09, start + 0.02);
    gain.gain.exponentialRampToValueAtTime(0.0001, start + LENGTH);
    gain.connect(context.destination);
    for (const [frequency, delay] of NOTES) {
      const note = new OscillatorNode(context, { frequency });
      note.connect(gain);
      note.start(start + delay);
      note.stop(start + LENGTH);
    }
  } catch {
    // Without a device for sound there is none.
  }
}
