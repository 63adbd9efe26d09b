import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { pathToFileURL } from 'node:url';
import { afterAll, expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { stationContent } from '../dev/server/radio-sound';
import { launch, playFirstSong } from './launch';

const { page, server } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' }, afterAll);
const main = await page('main');
const title = main.locator('#dtbTitle');
const notice = (text: string) => main.locator('.toast.show', { hasText: text }).waitFor();

/** Whether the equalizer hears something. */
const sounds = () =>
  main.evaluate(() => {
    const audio = Reflect.get(window, 'heard') as AnalyserNode | undefined;
    const samples = new Float32Array(2048);
    audio?.getFloatTimeDomainData(samples);
    return samples.some((sample) => Math.abs(sample) > 0.001);
  });
await main.evaluate(() => {
  window.AnalyserNode = class extends AnalyserNode {
    constructor(context: BaseAudioContext, options?: AnalyserOptions) {
      super(context, options);
      Object.assign(window, { heard: this });
    }
  };
});

/** A station of the user's own choice, which can leave the air. */
async function openStation(name: string, headers: Record<string, string>, favicon = '') {
  const listeners = new Set<ServerResponse>();
  let isOnAir = true;
  const station = createServer((_, response) => {
    if (!isOnAir) {
      response.writeHead(404).end();
      return;
    }
    listeners.add(response);
    const { type, read } = stationContent(0);
    response.writeHead(200, { 'Content-Type': type, ...headers });
    read(0, Number.POSITIVE_INFINITY).pipe(response);
  });
  await new Promise<void>((resolve) => station.listen(0, '127.0.0.1', resolve));
  afterAll(() => {
    station.closeAllConnections();
    station.close();
  });
  const url = `http://127.0.0.1:${(station.address() as AddressInfo).port}/`;
  await Client.as(server, 'lena').post('/api/radio/favorites/add', {
    station_uuid: name,
    name,
    url,
    favicon,
    country: '',
    tags: '',
  });
  return (onAir: boolean) => {
    isOnAir = onAir;
    if (!onAir) for (const listener of listeners) listener.destroy();
  };
}

async function playFavorite(name: string): Promise<void> {
  await main.locator('.tab-btn[data-view="radio"]').click();
  await main.getByRole('button', { name: 'Meine Sender' }).click();
  await main.locator('#radioFavoritesList .row', { hasText: name }).click();
}

it('plays a station through the equalizer, and brings the paused song back at its end', async () => {
  await playFirstSong(main);
  const song = (await title.textContent()) ?? '';
  await main.locator('.tab-btn[data-view="radio"]').click();
  await main.locator('#radioSearchResults .row', { hasText: 'Nachtwelle' }).click();
  await expect.poll(() => title.textContent()).toBe('Nachtwelle');
  await expect.poll(sounds).toBe(true);
  expect(await main.locator('#dtbTimeTotal').textContent()).toBe('LIVE');
  // It would be the paused song that is liked.
  expect(await main.locator('#dtbLike').isVisible()).toBe(false);
  await main.getByRole('button', { name: 'Radio beenden' }).click();
  await expect.poll(() => title.textContent()).toBe(song);
  await expect.poll(sounds).toBe(false);
});

it('takes up a station again that was off the air', async () => {
  const setOnAir = await openStation('Wackelfunk', { 'Access-Control-Allow-Origin': '*' });
  await playFavorite('Wackelfunk');
  await expect.poll(sounds).toBe(true);
  setOnAir(false);
  await notice('„Wackelfunk“ ist abgebrochen');
  await expect.poll(sounds).toBe(false);
  setOnAir(true);
  await expect.poll(sounds).toBe(true);
});

it('also plays a station that lets no page read its sound', async () => {
  await openStation('Sturfunk', {});
  await playFavorite('Sturfunk');
  await expect.poll(() => main.locator('#dtbPlayBtn').getAttribute('aria-busy')).toBe('false');
  expect(await main.locator('#dtbPlayBtn').getAttribute('aria-label')).toBe('Pause');
});

let spies = 0;
it.each(['//stranger.example/share/logo.png', pathToFileURL('assets/img/icon.png').href])(
  "has nothing look into files for a station's icon: %s",
  async (file) => {
    const asked: string[] = [];
    main.on('request', (request) => asked.push(request.url()));
    // Nobody asks twice for the same: when the test is tried again, it would pass by that.
    spies++;
    const icon = `${file}?${spies}`;
    const name = `Lauschfunk ${spies}`;
    await openStation(name, {}, icon);
    await playFavorite(name);
    const port = await main.evaluate(() => window.KavoronConfig?.overlayPort);
    const overlay = (path: string) => fetch(`http://127.0.0.1:${port}/api/${path}`);
    await expect.poll(async () => (await overlay('nowplaying')).json()).toMatchObject({ title: name });
    expect((await overlay('art')).status).toBe(404);
    expect(asked.filter((address) => address.endsWith(icon))).toEqual([]);
  },
);

it("plays a friend's playlist, song by song", async () => {
  await main.locator('.tab-btn[data-view="radio"]').click();
  await main.getByRole('button', { name: 'Community-Radio' }).click();
  await main.locator('#radioCommunityList .row').first().click();
  await expect.poll(() => main.locator('#dtbTimeCurrent').textContent()).toMatch(/0:0[1-9]/);
  const first = await title.textContent();
  await main.locator('#dtbNextBtn').click();
  await expect.poll(() => title.textContent()).not.toBe(first);
  await expect.poll(sounds).toBe(true);
});
