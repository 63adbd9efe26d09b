// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide } from '../../core/page';
import { type AuthUser, setAuthUser } from '../../core/session';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { byId } from '../../ui/markup/elements';
import { startSmartHome } from './smart-home';

const lena: AuthUser = { id: 1, name: 'Lena', email: 'lena@example.org' };

let answers: Record<string, object>;
let asked: [path: string, body: unknown][];

const address = () => byId('zhUrl', HTMLInputElement);
const press = (id: string) => byId(id).click();

async function show(): Promise<void> {
  window.KavoronSettings?.open('design');
  window.KavoronSettings?.open('smarthome');
  await vi.waitFor(() => expect(byId('zhBox').textContent).not.toBe('Lädt …'));
}

beforeAll(() => {
  openEmptyPage();
  startSettingsWindow();
  startSmartHome();
});

beforeEach(async () => {
  asked = [];
  answers = {
    home: { ok: true, url: '', on: false, events: ['neu'], all_events: ['wecker', 'neu', 'test'] },
  };
  provide(page, {
    showConfirm: vi.fn(async () => true),
    request: answerWith((path, { json }) => {
      asked.push([path, json]);
      return answers[path.split('/').at(-1) ?? ''] ?? { ok: false };
    }),
  });
  setAuthUser(null);
  setAuthUser(lena);
  await show();
});

it('saves what is chosen, and shows the first secret until another user comes', async () => {
  expect([byId('zhTest').matches(':disabled'), byId('zhBox').textContent]).toEqual([
    true,
    expect.stringMatching(/Wecker klingelt\s+neu\s+Eingeschaltet/),
  ]);
  address().value = ' https://pi.example/kavoron ';
  const saved = { ok: true, url: 'https://pi.example/kavoron', on: true, events: ['neu'], secret_set: true };
  answers['home'] = { ...saved, secret: 'GEHEIM' };
  byId('zhBox').querySelector('form')?.requestSubmit();
  await vi.waitFor(() => expect(byId('zhStatus').textContent).toBe('Gespeichert ✓'));
  expect(asked.at(-1)).toEqual(['/api/home', { url: saved.url, on: true, events: ['neu'] }]);

  answers['home'] = saved;
  await show();
  expect(byId('zhSecretBox').textContent).toContain('GEHEIM');
  setAuthUser({ ...lena, id: 2 });
  await show();
  expect(byId('zhBox').innerHTML).not.toContain('GEHEIM');
});

it('leaves what is typed while it saves', async () => {
  address().value = 'https://pi.example';
  answers['home'] = { ok: true, url: 'https://pi.example', on: true, events: [], secret: 'GEHEIM' };
  byId('zhBox').querySelector('form')?.requestSubmit();
  address().value += '/kavoron';
  await vi.waitFor(() => expect(byId('zhStatus').textContent).toBe('Gespeichert ✓'));
  expect(address().value).toBe('https://pi.example/kavoron');
  expect(byId('zhSecretBox').textContent).toContain('GEHEIM');
});

it('shows what was saved to who has left the page meanwhile and come back', async () => {
  address().value = 'https://pi.example';
  let answer = (_: object) => {};
  answers['home'] = new Promise<object>((resolve) => {
    answer = resolve;
  });
  byId('zhBox').querySelector('form')?.requestSubmit();
  answers['home'] = new Promise(() => {});
  window.KavoronSettings?.open('design');
  window.KavoronSettings?.open('smarthome');
  expect(byId('zhBox').textContent).toBe('Lädt …');
  answer({ ok: true, url: 'https://pi.example', on: true, events: [] });
  await vi.waitFor(() => expect(byId('zhStatus').textContent).toBe('Gespeichert ✓'));
  expect(address().value).toBe('https://pi.example');
});

it('makes one secret however often it is pressed, and leaves what is being typed', async () => {
  address().value = 'https://pi';
  answers['secret'] = { ok: true, url: '', secret: 'NEU' };
  press('zhSecret');
  press('zhSecret');
  await vi.waitFor(() => expect(byId('zhSecretBox').textContent).toContain('NEU'));
  expect(asked.filter(([path]) => path === '/api/home/secret')).toHaveLength(1);
  expect([address().value, vi.mocked(page.showConfirm).mock.calls.length]).toEqual(['https://pi', 0]);
  // The next one makes this one invalid.
  provide(page, { showConfirm: async () => false });
  press('zhSecret');
  await new Promise((resolve) => setTimeout(resolve));
  expect(asked.filter(([path]) => path === '/api/home/secret')).toHaveLength(1);
  // The server may have made it, although its answer was lost.
  answers['secret'] = { ok: false, unanswered: true };
  provide(page, { showConfirm: async () => true });
  press('zhSecret');
  await vi.waitFor(() => expect(byId('zhSecretBox').textContent).toBe(''));
});
