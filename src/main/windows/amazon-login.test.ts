import { expect, it, vi } from 'vitest';

vi.mock('electron', () => ({ BrowserWindow: class {}, ipcMain: {}, shell: {}, app: {} }));
vi.mock('./main-window', () => ({ getMainWindow: () => null }));
const { isLanding, isSignIn } = await import('./amazon-login');

const CODE = '?openid.oa2.authorization_code=abc';

it.each([
  ['https://www.amazon.de/ap/signin?x=1', true, false],
  ['https://www.amazon.co.uk/ap/signin?x=1', true, false],
  ['http://www.amazon.de/ap/signin?x=1', false, false],
  ['https://www.amazon.de.example.org/ap/signin?x=1', false, false],
  ['https://www.amazon.de@example.org/ap/signin?x=1', false, false],
  ['https://www.amazon.de/ap/signin', false, false],
  ['', false, false],
  [`https://www.amazon.de/ap/maplanding${CODE}`, false, true],
  ['https://www.amazon.de/ap/maplanding?x=1', false, false],
  [`https://example.org/ap/maplanding${CODE}`, false, false],
  [`https://example.org/?next=/ap/maplanding${CODE}`, false, false],
])('%s', (address, signIn, landing) => {
  expect([isSignIn(address), isLanding(address)]).toEqual([signIn, landing]);
});
