/** A DJ's broadcast from the manager's button to the listeners, and what disturbs it. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { Client } from '../dev/server/client';
import { fromProgram, type ProgramBroadcast } from '../dev/server/live/ingest';
import { type Launched, launch, playFirstSong, signIn } from './launch';

let program: Launched;
let main: Page;
const lena = () => program.server.world.account('lena');

/** The latest, which may have ended. */
function broadcast(): ProgramBroadcast {
  const account = lena();
  const latest = account && fromProgram(account).broadcast;
  if (!latest) throw new Error('There is no broadcast');
  return latest;
}
const status = () => main.locator('#oamSt').textContent();
const button = (name: string) => main.locator('#oamGo').getByRole('button', { name });

async function goLive(): Promise<void> {
  await button('Live gehen').dblclick();
  await button('Beenden').waitFor();
}

beforeAll(async () => {
  program = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' }, afterAll);
  main = await program.page('main');
  await main.evaluate(() => window.KavoronSettings?.open('community'));
  await main.locator('#onairMgrToggle').check();
  await main.keyboard.press('Escape');
  await playFirstSong(main);
  await main.getByRole('button', { name: 'On Air Manager' }).click();
  await main.locator('#oamQual').selectOption('480');
  await main.locator('#oamTitle').fill('Nachtschicht');
});

it('sends picture and sound to listeners, also while the program is minimised, until the DJ ends it', async () => {
  await main.locator('#oamSrcs').getByRole('button', { name: 'Kamera' }).click();
  await goLive();
  await program.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.minimize());
  const listener = Client.as(program.server, 'jonas');
  const { live } = await listener.get('/api/onair/live');
  const dj = live.find(({ id }: { id: number }) => id === lena()?.id);
  expect(dj).toMatchObject({ title: 'Nachtschicht', cam: true, now: { file: expect.any(String) } });
  await expect.poll(() => broadcast().isReady(), { timeout: 20_000 }).toBe(true);
  const [video, audio] = broadcast().stream.tracks.values();
  expect([video?.codec, audio?.codec]).toEqual(['V_MPEG4/ISO/AVC', 'A_OPUS']);
  const playlist = await listener.request(`/api/onair/hls/${dj.id}/live.m3u8`);
  expect(await playlist.text()).toContain('#EXTINF');
  expect(broadcast().warnings).toEqual([]);
  await expect.poll(status, { timeout: 10_000 }).toContain('Zuschauer');

  await program.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.restore());
  await button('Beenden').dblclick();
  await main.getByRole('button', { name: 'OK', exact: true }).dblclick();
  await expect.poll(() => broadcast().end).toBe('');
  expect(await status()).toContain('Bereit');
});

it('outlives a broken connection, and tells the DJ of it', async () => {
  await goLive();
  await expect.poll(() => broadcast().stream.video?.blocks, { timeout: 10_000 }).toBeGreaterThan(0);
  const lift = program.server.fault('*', { status: 503 });
  await expect.poll(status, { timeout: 15_000 }).toContain('Verbindung wackelt – ein paar Sekunden fehlen.');
  lift();
  const { time = 0 } = broadcast().stream.video ?? {};
  // The server waits twelve seconds for what was lost; here its clock runs faster.
  const [now, start] = [Date.now(), performance.now()];
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now + 10 * (performance.now() - start));
  onTestFinished(() => clock.mockRestore());
  await expect.poll(() => broadcast().stream.video?.time, { timeout: 20_000 }).toBeGreaterThan(time + 2000);
  expect(broadcast().end).toBeUndefined();

  await Client.as(program.server, 'lena').post('/api/onair/start', { title: 'Anderswo', quality: '480' });
  await main
    .getByRole('alert')
    .filter({ hasText: /anderen Gerät live gegangen|wurde beendet/ })
    .waitFor();
});

it("leaves the broadcast to the browser's recorder when the encoder can't start, and ends it with the sign-in", async () => {
  await main.evaluate(() => {
    window.MediaStreamTrackProcessor = new Proxy(window.MediaStreamTrackProcessor, {
      construct(Processor, [init]) {
        if (init.track.kind === 'audio') throw new Error('No sound here');
        return new Processor(init);
      },
    });
  });
  await goLive();
  expect(broadcast().codec).toMatch(/^video\/webm/);
  await expect.poll(() => broadcast().isReady(), { timeout: 30_000 }).toBe(true);

  await main.evaluate(() => window.KavoronSettings?.open('account'));
  await main.getByRole('button', { name: 'Abmelden' }).first().click();
  await expect.poll(() => broadcast().end).toBe('');
  await signIn(main, 'lena');
  await main.getByRole('button', { name: 'On Air Manager' }).click();
  expect(await status()).toContain('Bereit');
});

it('lets a DJ without a mouse go live and moderate the chat, and tells listeners when the program is quit', async () => {
  await expect.poll(() => button('Live gehen').isEnabled()).toBe(true);
  await button('Live gehen').press('Enter');
  await button('Beenden').waitFor();
  expect(await main.evaluate(() => document.activeElement?.textContent)).toContain('Beenden');

  const listener = Client.as(program.server, 'jonas');
  const message = main.locator('#oamChat li', { hasText: 'Werbung' });
  for (const text of ['Werbung', 'Noch mehr Werbung']) {
    await listener.post(`/api/onair/chat/${lena()?.id}`, { text });
  }
  await message.nth(1).waitFor();
  await message.first().getByRole('button', { name: 'Löschen' }).press('Enter');
  await expect.poll(() => message.count()).toBe(1);
  await message.getByRole('button', { name: 'Stummschalten' }).press('Enter');
  await main.getByRole('button', { name: 'OK', exact: true }).press('Enter');
  await expect.poll(() => message.count()).toBe(0);

  await program.app.evaluate(({ app }) => void setTimeout(() => app.quit()));
  await expect.poll(() => broadcast().end).toBe('');
});
