import { expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { connections } from '../dev/server/outside/sign-in';
import { launch } from './launch';

it('finds Amazon’s sign-in page under its own name, and the way back', async () => {
  const { app, server } = await launch({ server: { accounts: ['lena'] } });
  const lena = Client.as(server, 'lena');
  const { login_url, nonce } = await lena.post('/api/alexa/amazon/link');
  const landing = await app.evaluate(async ({ BrowserWindow }, address) => {
    const window = new BrowserWindow({ show: false, webPreferences: { partition: 'amazon' } });
    await window.loadURL(address);
    const redirected = new Promise<string>((resolve) => {
      window.webContents.on('will-redirect', (event, url) => {
        event.preventDefault();
        resolve(url);
      });
    });
    await window.webContents.executeJavaScript('document.querySelector("button").click()');
    return redirected;
  }, login_url);
  expect(landing).toMatch(/^https:\/\/www\.amazon\.de\/ap\/maplanding\?/);

  const finish = (url: string) => lena.post('/api/alexa/amazon/finish', { nonce, url });
  expect(await finish(login_url)).toMatchObject({ ok: false });
  expect(await finish(landing)).toMatchObject({ ok: true });
  const account = server.world.account('lena');
  expect(account && [...connections(account)]).toEqual(['amazon']);
});
