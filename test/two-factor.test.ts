/*
 * Signs one account in twice: first with a code, where a malformed one, a wrong one that is
 * abandoned and a mailed one follow each other, then without, as the same device comes back. At
 * the end the second factor is switched off with a code computed from the account's secret, and
 * the server's own state is read to confirm it.
 */
import { expect, it } from 'vitest';
import { authenticatorCode, factorOf } from '../dev/server/second-factor';
import { launch, signIn } from './launch';

it('signs in with a code, and the next time without, since the device is trusted', async () => {
  const { page, server } = await launch({ server: { accounts: ['nora'] } });
  const main = await page('main');
  const nora = server.world.account('nora');
  if (!nora) throw new Error('There is no Nora');

  // Not awaited yet, since the sign-in can't finish before the code below is accepted.
  const signedIn = signIn(main, 'nora');
  const code = main.locator('#tf2Code:focus');
  await code.fill('12 34');
  await main.keyboard.press('Enter');
  await main.getByText('Bitte den 6-stelligen Code eingeben.').waitFor();
  // While a slow server still looks at the code, the user goes back and starts anew.
  server.fault('POST /api/auth/2fa/verify', { delay: 400, times: 1 });
  await code.fill('000000');
  await main.getByRole('button', { name: 'Zurück' }).click();
  await main.getByRole('button', { name: 'Anmelden', exact: true }).click();
  await main.getByRole('button', { name: 'Stattdessen per E-Mail' }).click();
  await main.getByText('Neuer Code an nora@example.org gesendet.').waitFor();
  // Keeps the subject's digits alone, which are then typed with a space in the middle, as in 123
  // 456.
  const mailed = server.world.mails.at(-1)?.subject.replace(/\D/g, '') ?? '';
  await code.fill(`${mailed.slice(0, 3)} ${mailed.slice(3)}`);
  await signedIn;

  const settings = main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' });
  await settings.click();
  await main.getByRole('button', { name: 'Abmelden', exact: true }).click();
  await signIn(main, 'nora');

  // The app's code switches it off.
  await settings.click();
  await main.getByRole('button', { name: 'Ausschalten' }).click();
  await main.locator('#tfCode').fill(authenticatorCode(factorOf(nora).secret));
  await main.locator('#tfState', { hasText: 'Aus' }).waitFor();
  expect(factorOf(nora).method).toBeNull();
});
