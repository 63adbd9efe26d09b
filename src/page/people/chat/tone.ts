/**
 * The short tone of a new message. It is a sound file made here, since an audio context would hold up the page while it
 * opens, and go on working for silence afterwards.
 */
import { readText } from '../../core/storage';

/** "0" silences it. */
const SOUND_KEY = 'kavoron_chat_sound';
const RATE = 22_050;
const SECONDS = 0.35;
const LOUDEST_AT = 0.02;
const SILENCE = 0.0001;
const [LOUD, SOFT] = [0.09, 0.05];
/** In hertz, each with the second at which it begins. */
const NOTES = [
  [880, 0],
  [1318.5, 0.09],
] as const;

/** Rises fast and fades slowly, both as the ear hears it. */
const loudnessAt = (time: number) =>
  time < LOUDEST_AT
    ? SILENCE * (LOUD / SILENCE) ** (time / LOUDEST_AT)
    : LOUD * (SILENCE / LOUD) ** ((time - LOUDEST_AT) / (SECONDS - LOUDEST_AT));

function makeFile(): Blob {
  const samples = new Int16Array(RATE * SECONDS);
  for (const [pitch, start] of NOTES) {
    for (let index = Math.ceil(start * RATE); index < samples.length; index++) {
      const time = index / RATE;
      const wave = Math.sin(2 * Math.PI * pitch * (time - start));
      samples[index] = (samples[index] ?? 0) + 0x7fff * loudnessAt(time) * wave;
    }
  }
  const [mono, bytesEach] = [1, 2];
  const head = new DataView(new ArrayBuffer(44));
  function write(place: number, text: string): void {
    for (const [index, letter] of [...text].entries()) head.setUint8(place + index, letter.charCodeAt(0));
  }
  write(0, 'RIFF');
  head.setUint32(4, 36 + samples.byteLength, true);
  write(8, 'WAVEfmt ');
  head.setUint32(16, 16, true);
  head.setUint16(20, 1, true);
  head.setUint16(22, mono, true);
  head.setUint32(24, RATE, true);
  head.setUint32(28, RATE * bytesEach, true);
  head.setUint16(32, bytesEach, true);
  head.setUint16(34, 8 * bytesEach, true);
  write(36, 'data');
  head.setUint32(40, samples.byteLength, true);
  return new Blob([head, samples], { type: 'audio/wav' });
}

let tone: HTMLAudioElement | undefined;

/** Softer for a message that the user sees coming. */
export function playTone(isSoft = false): void {
  if (readText(SOUND_KEY) === '0') return;
  tone ??= new Audio(URL.createObjectURL(makeFile()));
  tone.volume = isSoft ? SOFT / LOUD : 1;
  tone.currentTime = 0;
  // Without a device for sound there is none.
  tone.play().catch(() => {});
}
