import { expect, it } from 'vitest';
import { launch, launchServer, playFirstSong } from './launch';

/** From one question to the server to the next. */
const PACE = 10_000;

it('people find each other by code, and see soon who is there and what they hear', {
  timeout: 120_000,
}, async () => {
  const server = await launchServer({ accounts: ['lena', 'leer'] });
  const programs = await Promise.all(['lena', 'leer'].map((as) => launch({ server, as })));
  const [lena, other] = await Promise.all(programs.map((program) => program.page('main')));
  if (!lena || !other) throw new Error('A window is missing');
  const soon = { timeout: PACE + 5000 };

  await lena.locator('#kavFriends').getByRole('button', { name: 'Freund hinzufügen' }).first().click();
  const code = (await lena.locator('#kfCode').textContent()) ?? '';

  await other.locator('#kavFriends').getByRole('button', { name: 'Freund hinzufügen' }).first().click();
  await other.keyboard.type(`${code}\n`);
  await other.getByText('Anfrage an Lena gesendet').waitFor();

  // A half-written text outlives the polls that bring the request.
  await lena.locator('#kfAddIn').fill('KAV-');
  await lena.getByRole('button', { name: 'Annehmen' }).click(soon);
  await lena.locator('#kfFriends').getByText('Neu hier').waitFor();
  expect(await lena.locator('#kfAddIn').inputValue()).toBe('KAV-');

  await lena.keyboard.press('Escape');
  await playFirstSong(lena);
  const title = (await lena.locator('#dtbTitle b').textContent()) ?? '';
  await other.locator('#kavFriends .kf-row', { hasText: title }).waitFor(soon);

  await other.getByRole('button', { name: 'Entfernen' }).click();
  await other.getByRole('button', { name: 'OK', exact: true }).click();
  await other.locator('#kavFriends').getByText('Noch keine Freunde.').waitFor();
});
