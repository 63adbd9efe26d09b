import { expect, it } from 'vitest';
import { links } from '../dev/server/routes/account/linked-app-routes';
import { homes } from '../dev/server/routes/account/smart-home-routes';
import { launch } from './launch';

it('keeps the order of its cards, whichever comes late, also for the keyboard', async () => {
  const { page } = await launch({ as: 'lena', server: { accounts: ['lena'] } });
  const main = await page('main');
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.locator('#amazonCard').waitFor();
  const headings = main
    .locator('.st-page.on')
    .locator('> .ac-sec, > .card > .label')
    .filter({ visible: true });
  const places = async () => {
    const found = await headings.evaluateAll((all) =>
      all.map((heading) => [heading.getBoundingClientRect().top, heading.textContent] as const),
    );
    return found.sort(([a], [b]) => a - b).map(([, text]) => text);
  };
  const order = await places();
  const wanted = [
    'Sicherheit',
    'Zwei-Faktor-Anmeldung',
    'Musik & Verbindungen',
    'Musik übernehmen',
    'Alexa / Echo',
  ];
  expect(order.filter((text) => text !== 'Verknüpfte Apps')).toEqual([
    ...wanted,
    'Für dich',
    'Dein Rückblick',
  ]);

  // One that comes only now lands in its place, and takes the keyboard from nobody.
  await main.locator('#imList').focus();
  await main.evaluate(() => {
    const late = document.querySelector('#twoFactorCard');
    late?.parentElement?.append(late);
  });
  expect(await main.locator(':focus').getAttribute('id')).toBe('imList');
  const reached = new Set<string | undefined>();
  await main.locator('#twoFactorCard button').first().focus();
  while (reached.size < 5 && !reached.has('')) {
    reached.add(await main.evaluate(() => document.activeElement?.closest('.card')?.id ?? ''));
    await main.keyboard.press('Tab');
  }
  const cards = ['twoFactorCard', 'importCard', 'linkedAppsCard', 'amazonCard', 'wrappedCard'];
  expect([...reached]).toEqual(cards);
});

it('links an app by its code, and tells the smart home of the sleep timer', async () => {
  const { page, server } = await launch({ as: 'lena', server: { accounts: ['lena'] } });
  const main = await page('main');
  const lena = server.world.account('lena');
  if (!lena) throw new Error('There is no Lena');
  // Its name must not push the buttons out of reach.
  const endless = 'Endlos'.repeat(50);
  links(lena).push({ id: 2, app: 'endless', name: endless, created: 1_780_000_000, last_used: null });
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.locator('#lkCode').pressSequentially('abcd efgh');
  await main.keyboard.press('Enter');
  await main.getByRole('button', { name: 'Erlauben' }).click();
  const apps = main.locator('.lk-row');
  await apps.filter({ hasText: 'Tarsiloo' }).getByText('noch nicht benutzt').waitFor();
  await apps.filter({ hasText: 'Raspberry Pi' }).getByRole('button').click();
  await main.locator('.modal-box').getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => links(lena).map(({ name }) => name)).toEqual([endless, 'Tarsiloo']);

  await main.getByRole('tab', { name: 'Smart Home' }).click();
  await main.locator('#zhUrl').fill('https://pi.example/kavoron');
  await main.getByLabel('Schlaf-Timer gestartet').check();
  await main.getByRole('button', { name: 'Speichern' }).click();
  await main.getByText('nur jetzt sichtbar').waitFor();
  await main.evaluate(() => window.KavoronZeit?.sleep(5));
  await expect.poll(() => homes(lena).told).toEqual(['schlaf_start']);
});
