import { afterAll, expect, test } from 'vitest';
import type { MixEvent } from '../src/page/facades/dj';
import { launch, playFirstSong } from './launch';

const { page } = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
const main = await page('main');

const beats = { smart: true, beatmatch: true, rateable: true, bpm: 127.6, bpmTo: 124 };

const mix = (detail: Partial<MixEvent>) =>
  main.evaluate((detail) => {
    const songs = { id: 'mix', from: 'Ada - Eins & <b>.mp3', to: 'Ada - Zwei.flac', L: 60 };
    window.dispatchEvent(new CustomEvent('kavoron-mix', { detail: { ...songs, ...detail } as MixEvent }));
  }, detail);
const cancel = () => main.evaluate(() => window.dispatchEvent(new Event('kavoron-mix-cancel')));
const kinds = () => main.locator('.mix-kind').allTextContents();
const thumb = (name: string) => main.getByRole('button', { name });

test.for([
  {
    what: 'a planned mix',
    detail: beats,
    bar: '✦ Smart-Mix · 128 → 124 BPM',
    large: 'BEAT-MIX · 128 → 124 BPM',
  },
  {
    what: 'songs of one tempo',
    detail: { ...beats, bpmTo: 128.2 },
    bar: '✦ Smart-Mix · 128 BPM',
    large: 'BEAT-MIX · 128 BPM',
  },
  { what: 'a cut', detail: { ...beats, beatmatch: false }, bar: '✦ Smart-Mix', large: 'SMART-MIX' },
  { what: 'a crossfade', detail: { smart: false }, bar: '⇄ Überblenden', large: 'ÜBERBLENDEN' },
])('shows $what in the top bar, and large while the player fills the window', async (each) => {
  await mix(each.detail);
  expect(await kinds()).toEqual([each.bar]);
  expect(await main.locator('.mix-lane').innerText()).toContain('Ada - Eins & <b>');
  if (!(await main.locator('#dtbTitle').innerText()).includes('Konfetti')) await playFirstSong(main);
  await main.locator('#dtbTitle').click();
  await main.locator('#fsPlayer.show').waitFor();
  await mix(each.detail);
  expect(await kinds()).toEqual([each.bar, each.large]);
  await cancel();
  await expect.poll(kinds).toEqual([]);
  await main.keyboard.press('Escape');
});

test('asks how a planned mix was, unless it was cut short', async () => {
  await main.evaluate(() => {
    const lastMix = { id: 'other', smart: true, tech: 'cut', bucket: 'pop>pop|s', at: Date.now() };
    Object.assign(window.KavoronCrossfade?._state ?? {}, { lastMix });
  });
  await mix({ ...beats, L: 1 });
  await thumb('Guter Übergang').waitFor();
  await mix({ smart: false, L: 1 });
  await thumb('Guter Übergang').waitFor({ state: 'hidden' });
  await mix({ ...beats, L: 1, id: 'other' });
  await thumb('Schlechter Übergang').click();
  expect(await main.evaluate(() => window.KavoronCrossfade?.lastMix?.thumb)).toBe(-1);
  await main.getByText('Danke – nächstes Mal anders ✦').waitFor();
  expect(await main.locator('#fsPlayer.show').count()).toBe(0);

  await mix({ ...beats, L: 1 });
  await cancel();
  await main.waitForTimeout(2500);
  expect(await thumb('Guter Übergang').isVisible()).toBe(false);
});
