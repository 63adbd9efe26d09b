/** The analysis of tracks in the running program, where a worker fetches and decodes them. */
import { expect, test } from 'vitest';
import type {} from '../src/page/facades/dj';
import { launch } from './launch';

test('a song is analysed from its file, and one that is missing gives nothing', async () => {
  const { page: open } = await launch({ as: 'lena' });
  const page = await open('main');
  const warned = page.waitForEvent('console', { predicate: (message) => /Analyse/.test(message.text()) });
  const [song, missing] = await page.evaluate(async () => {
    const token = localStorage.getItem('kavoron_auth_token');
    const names = ['Umspannwerk Sieben - Drehstromballett.flac', 'Niemand - Nirgends.mp3'];
    return Promise.all(
      names.map((name) =>
        window.KavoronMixAnalyzer?.analyze(
          name,
          `kavoron-media://track/1/${encodeURIComponent(name)}?token=${token}`,
        ),
      ),
    );
  });
  // For tests the practice server's songs are tones, this one of 440 Hz.
  expect(song).toMatchObject({ duration: 233.78, introStart: 0, key: '11B', style: expect.any(String) });
  expect(missing).toBeNull();
  expect((await warned).text()).toContain('Niemand - Nirgends.mp3');
});
