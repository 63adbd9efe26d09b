// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';

const area = vi.hoisted(() => ({ isFetched: () => {}, fetched: Promise.resolve() }));
area.fetched = new Promise((resolve) => {
  area.isFetched = resolve;
});
vi.mock('../admin-area/admin-area', async () => {
  await area.fetched;
  const { addSection } = await import('../../frame/settings/settings-sections');
  addSection({ key: 'admin', title: '', sub: '', color: '', icon: '' });
  return { showArea() {} };
});

it("opens the administrators' area as soon as it is there", async () => {
  openEmptyPage();
  const { page, provide } = await import('../../core/page');
  const { storeToken } = await import('../../core/session');
  const { startSettingsWindow } = await import('../../frame/settings/settings-window');
  const { startAdministrators } = await import('./administrators');
  provide(page, { request: answerWith(async () => ({ ok: true, is_admin: true })) });
  storeToken('token');
  startSettingsWindow();
  startAdministrators();
  window.KavoronAdmin?.open();
  area.isFetched();
  await vi.waitFor(() => expect(window.KavoronSettings?.isOn('admin')).toBe(true));
});
