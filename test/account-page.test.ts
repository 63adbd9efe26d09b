import { expect, it } from 'vitest';
import { launch } from './launch';

it('keeps the order of its cards, whichever comes late, also for the keyboard', async () => {
  const { page } = await launch({ as: 'lena', server: { accounts: ['lena'] } });
  const main = await page('main');
  await main.locator('#sidebar').getByTitle('Einstellungen').click();
  await main.evaluate(() => {
    const cards = `<section class="card"><h3 class="label">Dein Rückblick</h3><button>Ansehen</button></section>
      <section class="card" id="amazonCard"><h3 class="label">Alexa</h3><button>Verbinden</button></section>`;
    document.querySelector('.st-page.on')?.insertAdjacentHTML('afterbegin', cards);
  });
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
  const wanted = ['Sicherheit', 'Zwei-Faktor-Anmeldung', 'Musik & Verbindungen', 'Musik übernehmen', 'Alexa'];
  expect(order.filter((text) => text !== 'Verknüpfte Apps')).toEqual([
    ...wanted,
    ...['Für dich', 'Dein Rückblick', 'Weiteres', 'Account'],
  ]);

  await main.getByRole('button', { name: 'Verbinden', exact: true }).focus();
  await main.keyboard.press('Tab');
  expect(await main.locator(':focus').textContent()).toBe('Ansehen');
});
