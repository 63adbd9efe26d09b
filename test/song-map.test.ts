import { afterAll, expect, test } from 'vitest';
import { launch } from './launch';

/** 30 seconds of kicks at 120 beats per minute as a WAV file, with a break from the fifth bar to the eighth. */
function beatFile(): string {
  const rate = 22_050;
  const samples = Int16Array.from({ length: 30 * rate }, (_, i) => {
    const beat = (2 * i) / rate;
    const kick =
      beat >= 16 && beat < 32 ? 0 : Math.exp(-6 * (beat % 1)) * Math.sin(55 * Math.PI * (beat % 1));
    return 20_000 * kick + 2000 * Math.sin((2 * Math.PI * 660 * i) / rate);
  });
  const header = Buffer.alloc(44);
  header.write('RIFF');
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(2 * rate, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  return `data:audio/wav;base64,${Buffer.concat([header, Buffer.from(samples.buffer)]).toString('base64')}`;
}

const program = await launch({}, afterAll);
const address = beatFile();

test('a song is mapped once, a broken file ends only its own job, and the map outlasts the page', async () => {
  const page = await program.page('main');
  const made = await page.evaluate(async (address) => {
    const maps = window.KavoronSongMap;
    if (!maps) throw new Error('There are no song maps');
    const heard: string[] = [];
    maps.onReady((name) => heard.push(name));
    const broken = maps.analyze('broken.mp3', 'data:audio/mpeg;base64,AAAA');
    const both = Promise.all([maps.analyze('beat.wav', address), maps.analyze('beat.wav', address)]);
    const wasPending = maps.isPending('beat.wav');
    const [map, other] = await both;
    return {
      heard,
      pending: [wasPending, maps.isPending('beat.wav')],
      isOne: map === other && map === maps.get('beat.wav'),
      broken: await broken,
      bpm: Math.round(map?.bpm ?? 0),
      build: map?.sections.find(({ type }) => type === 'build'),
      outside: [maps.val(map, 'k', -1), maps.val(map, 'k', map?.beats ?? 0), maps.sectionAt(map, -1)],
    };
  }, address);
  expect(made).toEqual({
    heard: ['beat.wav'],
    pending: [true, false],
    isOne: true,
    broken: null,
    bpm: 120,
    build: expect.objectContaining({ s: 4, e: 8 }),
    outside: [0, 0, null],
  });

  await page.reload();
  const kept = await page.evaluate(async () => {
    const maps = window.KavoronSongMap;
    const atFirst = maps?.get('beat.wav');
    const stored = await maps?.analyze('beat.wav', 'data:,');
    maps?.forget('beat.wav');
    return { atFirst, name: stored?.name, forgotten: await maps?.load('beat.wav') };
  });
  expect(kept).toEqual({ atFirst: null, name: 'beat.wav', forgotten: null });
});

test('where no worker can be had the page makes the map itself, and the next map has a worker again', async () => {
  const page = await program.page('main');
  const made = await page.evaluate(async (address) => {
    const { Worker } = window;
    const started: string[] = [];
    const beatsOf = async (name: string) => (await window.KavoronSongMap?.analyze(name, address))?.beats;
    window.Worker = class {
      constructor() {
        throw new Error('No workers here');
      }
    } as unknown as typeof Worker;
    const alone = await beatsOf('alone.wav');
    window.Worker = class extends Worker {
      constructor(...given: ConstructorParameters<typeof Worker>) {
        super(...given);
        started.push(String(given[0]));
      }
    };
    return { isSame: alone === (await beatsOf('aside.wav')), alone, started };
  }, address);
  expect(made).toEqual({
    alone: expect.any(Number),
    isSame: true,
    started: [expect.stringContaining('map-worker')],
  });
});
