import { expect, it } from 'vitest';
import { MatroskaReader } from '../../../../dev/server/live/matroska-reader';
import { sz } from './matroska-elements';
import { MkvLive, type MkvOptions } from './matroska-writer';

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');
const frame = Uint8Array.of(1, 2, 3);

function write(options: Partial<MkvOptions> = {}) {
  const written: string[] = [];
  const writer = new MkvLive({
    vcodec: 'V_VP9',
    W: 1280,
    H: 720,
    fps: 30,
    rate: 44_100,
    ch: 2,
    ...options,
    out: (bytes) => written.push(hex(bytes)),
  });
  return { writer, written };
}

it.each([
  [126, 'fe'],
  [127, '407f'],
  [16_382, '7ffe'],
  [16_383, '203fff'],
  [2_097_151, '101fffff'],
  [268_435_455, '010000000fffffff'],
])('a size of %i is said in as few bytes as can be', (length, bytes) => {
  expect(hex(sz(length))).toBe(bytes);
});

it('begins with the first key frame, and its header describes both tracks', () => {
  const { writer, written } = write();
  expect([writer.video(frame, false, 0), writer.audio(frame, 0)]).toEqual([false, false]);
  expect(written).toEqual([]);
  writer.video(frame, true, 5_000_000);
  const [header = '', cluster, block] = written;
  expect(header.slice(0, 80)).toBe(
    '1a45dfa3a34286810142f7810142f2810442f381084282886d6174726f736b614287810442858102',
  );
  expect(header.slice(80, 104)).toBe('1853806701ffffffffffffff');
  expect(header).toContain('23e3838401fca055');
  // The sound's rate as it was, little-endian, after the samples to skip.
  expect(header).toContain(`63a293${Buffer.from('OpusHead').toString('hex')}0102380144ac0000000000`);
  expect(header).toContain('56aa83632ea056bb8404c4b400e18db58840e77000000000009f8102');
  expect([cluster, block]).toEqual(['1f43b67501ffffffffffffffe78100', 'a38781000080010203']);
});

it('describes no sound and no private data where there are none', () => {
  const { writer, written } = write({ rate: 0, fps: 0 });
  writer.video(frame, true, 0);
  expect(written[0]).not.toMatch(/415f4f505553|63a2|23e383/);
});

it('gives every picture and sound its time, in clusters that their blocks can reach', () => {
  const { writer, written } = write();
  const second = 1_000_000;
  const after = (step: () => boolean) => {
    written.length = 0;
    return [step(), ...written];
  };
  writer.video(frame, true, 10 * second);
  expect(after(() => writer.video(frame, false, 9 * second))).toEqual([true, 'a38781000000010203']);
  expect(after(() => writer.audio(frame, 9.9 * second))).toEqual([false]);
  expect(after(() => writer.video(frame, true, 12 * second))).toEqual([
    true,
    '1f43b67501ffffffffffffffe78207d0',
    'a38781000080010203',
  ]);
  expect(after(() => writer.audio(frame, 11.98 * second))).toEqual([true, 'a38782ffec80010203']);
  expect(after(() => writer.video(frame, false, 42 * second))).toEqual([true, 'a38781753000010203']);
  expect(after(() => writer.audio(frame, 44 * second))).toHaveLength(2);
  expect(after(() => writer.audio(frame, 44.001 * second))).toHaveLength(3);
  expect(after(() => writer.video(frame, false, 74.002 * second))).toHaveLength(3);
  expect(after(() => writer.audio(frame, 42.001 * second))).toEqual([false]);
});

it('brings the parameters of an encoder that has taken over along with its key frames', () => {
  const record = (sequence: number, picture: number) =>
    Uint8Array.of(1, 66, 0, 31, 0xff, 0xe1, 0, 2, 0x67, sequence, 1, 0, 2, 0x68, picture);
  const { writer, written } = write({ vcodec: 'V_MPEG4/ISO/AVC' });
  const blockOf = (vpriv: Uint8Array, key = true) => {
    writer.video(frame, key, 0, vpriv);
    return written.at(-1)?.slice(12);
  };
  expect(blockOf(record(1, 1))).toBe('010203');
  expect(blockOf(record(2, 3))).toBe('000000026702000000026803010203');
  expect(blockOf(record(2, 3), false)).toBe('010203');
  // A decoder has the later ones by now.
  expect(blockOf(record(1, 1))).toBe('000000026701000000026801010203');
});

it('can be read wherever it is cut', () => {
  const bytes: number[] = [];
  const { writer } = write();
  Object.assign(writer.options, { out: (part: Uint8Array) => bytes.push(...part) });
  for (let ms = 0; ms < 5000; ms += 40) {
    writer.video(new Uint8Array(200), ms % 2000 === 0, ms * 1000);
    writer.audio(new Uint8Array(30), ms * 1000);
  }
  const reader = new MatroskaReader();
  for (let at = 0; at < bytes.length; at += 61) reader.push(Buffer.from(bytes.slice(at, at + 61)));
  expect([...reader.tracks.values()]).toEqual([
    { codec: 'V_VP9', isVideo: true, time: 4960, gap: 40, blocks: 125 },
    { codec: 'A_OPUS', isVideo: false, time: 4960, gap: 40, blocks: 125 },
  ]);
});
