import { expect, it } from 'vitest';
import { decodeTrack } from './decode-track';

const RATE = 44_100;

/** The address of a file with two channels, each worked out from the time in seconds. */
function wavAddress(
  seconds: number,
  left: (time: number) => number,
  right: (time: number) => number,
): string {
  const samples = new Int16Array(2 * seconds * RATE);
  for (let i = 0; i < samples.length; i++) {
    samples[i] = 32_767 * (i % 2 === 0 ? left : right)(Math.floor(i / 2) / RATE);
  }
  const header = Buffer.alloc(44);
  header.write('RIFF    WAVEfmt ');
  header.writeUInt32LE(36 + samples.byteLength, 4);
  // The length of this part, two channels of plain samples, their rate, and four bytes for each pair.
  for (const [i, word] of [16, 0x2_0001, RATE, 4 * RATE, 0x10_0004].entries()) {
    header.writeUInt32LE(word, 16 + 4 * i);
  }
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  return `data:audio/wav;base64,${Buffer.concat([header, Buffer.from(samples.buffer)]).toString('base64')}`;
}

const tone = (pitch: number) => (time: number) => 0.8 * Math.sin(2 * Math.PI * pitch * time);
const silence = () => 0;

it('mixes both channels, and keeps everything at its time', async () => {
  const samples = await decodeTrack(
    wavAddress(3, (time) => (time < 1 ? 0 : tone(200)(time)), silence),
    11_025,
  );
  expect(samples).toHaveLength(3 * 11_025);
  expect(Math.max(...samples)).toBeCloseTo(0.4, 2);
  expect(samples.findIndex((sample) => Math.abs(sample) > 0.05) / 11_025).toBeCloseTo(1, 2);
});

it('leaves out what the new rate can not carry', async () => {
  const samples = await decodeTrack(wavAddress(1, tone(7000), tone(7000)), 11_025);
  expect(Math.max(...samples.subarray(1000, 10_000))).toBeLessThan(0.002);
});

it('fails for a file that is no music', async () => {
  await expect(decodeTrack('data:text/html,<p>', 11_025)).rejects.toThrow();
});

it('refuses hours of sound before it decodes them', async () => {
  // All that an MP3 file needs to tell its length: one frame, here of a million.
  const frame = Buffer.alloc(417);
  frame.writeUInt32BE(0xff_fb_90_64);
  frame.write('Xing', 36);
  frame.writeUInt32BE(1, 40);
  frame.writeUInt32BE(1_000_000, 44);
  const address = `data:audio/mpeg;base64,${frame.toString('base64')}`;
  await expect(decodeTrack(address, 11_025)).rejects.toThrow('The track is too long');
});
