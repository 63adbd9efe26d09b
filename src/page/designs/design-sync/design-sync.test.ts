// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import type { DesignSyncRecord } from '../../facades/designs';
import { startDesignPage } from '../../frame/design-page/design-page';
import { startLayout } from '../../frame/settings/layout';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import '../../player/fullscreen/fullscreen-design';
import { committedDesign } from '../design-record/committed-design';
import { startDesignRecord } from '../design-record/design-record';
import { startDesignStudio } from '../design-studio/design-studio-entry';
import { startDesignSync } from './design-sync';

interface AccountLook {
  data: object | null;
  updated: number;
  device?: string;
}
/** What the server holds for the account, and what it has been sent. */
let account: AccountLook;
let sent: DesignSyncRecord[];
let isDown = false;
/** Whether its answers get lost. */
let isMute = false;
/** What the server waits for before it takes a look. */
let busy: Promise<void> | undefined;
let user = 100;

const status = () => document.getElementById('dsyncText')?.textContent;
const settle = () => vi.advanceTimersByTimeAsync(1300);
const pull = async () => {
  window.dispatchEvent(new Event('focus'));
  await vi.advanceTimersByTimeAsync(0);
};
const later = () => vi.advanceTimersByTimeAsync(25_000);
/** The same user comes back, as after a restart. */
async function restart(): Promise<void> {
  const id = user;
  setAuthUser(null);
  setAuthUser({ id, name: 'Lena', email: '' });
  await vi.advanceTimersByTimeAsync(0);
}

beforeAll(async () => {
  vi.useFakeTimers();
  provide(page, {
    request: answerWith(async (_, { json }) => {
      if (isDown) throw new TypeError('Failed to fetch');
      if (!json) return { ok: true, ...account };
      await busy;
      const { data } = json as { data: DesignSyncRecord };
      sent.push(data);
      account = { data, updated: account.updated + 1 };
      if (isMute) throw new TypeError('Failed to fetch');
      return { ok: true, updated: account.updated };
    }),
  });
  openEmptyPage();
  startSettingsWindow();
  startDesignRecord();
  startDesignStudio();
  startDesignPage();
  startLayout();
  startDesignSync();
  const { startLoaded } = await import('../../core/started');
  startLoaded();
});

beforeEach(async () => {
  [account, sent, isDown] = [{ data: null, updated: 0 }, [], false];
  page.applyTheme('dark');
  setAuthUser(null);
  await settle();
  setAuthUser({ id: ++user, name: 'Lena', email: '' });
  await vi.advanceTimersByTimeAsync(0);
});
afterEach(() => vi.restoreAllMocks());

it('gives a new account its look, sends changes once, and leaves what other platforms add', async () => {
  expect(sent).toMatchObject([{ v: 1, custom: false, classic: 'dark', theme: { muted: '#8A8F9C' } }]);
  account = { data: { ...sent[0], tv: { zoom: 2 } }, updated: account.updated };
  await later();
  await pull();
  page.setSidebarMode('compact');
  page.applyTheme('forest');
  page.setSidebarMode('full');
  await settle();
  expect(sent.slice(1)).toMatchObject([
    { classic: 'forest', layout: { sidebar: 'full' }, theme: { accent: '#3DDC84' }, tv: { zoom: 2 } },
  ]);
  page.applyTheme('forest');
  await settle();
  expect(sent).toHaveLength(2);
});

it('takes a newer look of another device, and sends nothing back', async () => {
  const theme = { accent: '#FACC15', fs_visualizer_theme: 'aura' };
  account = {
    data: { custom: true, theme, layout: { miniplayer_pos: 'middle', sidebar: 'compact' } },
    updated: 9,
  };
  await later();
  await pull();
  expect([committedDesign()?.accent, state.fsTheme]).toEqual(['#FACC15', 'aura']);
  expect([document.body.dataset['miniplayerPos'], document.body.dataset['sidebar']]).toEqual([
    'top',
    'compact',
  ]);

  const classic = { custom: false, classic: 'rose', theme: { ...theme, fs_visualizer_theme: 'wave' } };
  account = { data: classic, updated: 10, device: 'Handy' };
  await later();
  await pull();
  expect([committedDesign(), document.documentElement.dataset['theme'], state.fsTheme]).toEqual([
    null,
    'rose',
    'wave',
  ]);
  expect(status()).toBe('Design von Handy übernommen');
  await settle();
  expect(sent).toHaveLength(1);
});

it('keeps the look that is on its way, though another device was quicker', async () => {
  await later();
  busy = new Promise((resolve) => setTimeout(resolve, 5000));
  page.applyTheme('forest');
  await settle();
  account = { data: { custom: false, classic: 'rose' }, updated: 9 };
  await pull();
  await later();
  busy = undefined;
  expect([document.documentElement.dataset['theme'], account.data]).toMatchObject([
    'forest',
    { classic: 'forest' },
  ]);
});

it('never takes its own earlier look for that of another device', async () => {
  isMute = true;
  page.applyTheme('forest');
  await settle();
  isMute = false;
  isDown = true;
  page.applyTheme('rose');
  await settle();
  isDown = false;
  await later();
  await pull();
  expect([document.documentElement.dataset['theme'], account.data]).toMatchObject([
    'rose',
    { classic: 'rose' },
  ]);
});

it('sends a look that the account may no longer hold', async () => {
  isMute = true;
  page.applyTheme('forest');
  await settle();
  isMute = false;
  page.applyTheme('dark');
  await settle();
  expect(account.data).toMatchObject({ classic: 'dark' });
});

it('takes from another device also what it had once sent itself', async () => {
  isDown = true;
  page.applyTheme('forest');
  await settle();
  const forest = window.KavoronDesignSync?.snapshot() ?? null;
  isDown = false;
  for (const data of [{ custom: false, classic: 'rose' }, forest]) {
    account = { data, updated: account.updated + 9 };
    await later();
    await pull();
  }
  expect(document.documentElement.dataset['theme']).toBe('forest');
});

it("gives users their own look back after somebody else's, and never mixes the two", async () => {
  page.applyTheme('forest');
  await settle();
  const forest = account;
  const enter = (id: number) => {
    setAuthUser(null);
    setAuthUser({ id, name: 'Mira', email: '' });
  };
  account = { data: { custom: false, classic: 'rose' }, updated: 5 };
  enter(++user);
  // Quicker than the answer with the account's look
  page.setSidebarMode('compact');
  await settle();
  expect(document.documentElement.dataset['theme']).toBe('rose');
  account = forest;
  enter(user - 1);
  await settle();
  expect(document.documentElement.dataset['theme']).toBe('forest');
  expect(sent.map(({ classic }) => classic)).toEqual(['dark', 'forest']);
});

it('tries a look again that could not be applied, and never reports it as taken', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const beneath = page.applyTheme;
  page.applyTheme = () => {
    throw new Error('No');
  };
  account = { data: { custom: false, classic: 'rose' }, updated: 20, device: 'Handy' };
  await later();
  await pull();
  expect(status()).not.toContain('übernommen');
  page.applyTheme = beneath;
  await later();
  await pull();
  expect(document.documentElement.dataset['theme']).toBe('rose');
  expect(sent).toHaveLength(1);
});

it('sends later what an outage has held back, also after a restart, unless another device was quicker', async () => {
  isDown = true;
  page.applyTheme('forest');
  await settle();
  expect(status()).toBe('Server nicht erreichbar – wird später übertragen');
  isDown = false;
  await restart();
  expect(sent.at(-1)?.classic).toBe('forest');

  isDown = true;
  page.applyTheme('sunset');
  await settle();
  isDown = false;
  account = { data: { custom: false, classic: 'rose' }, updated: 99 };
  await restart();
  await settle();
  expect([document.documentElement.dataset['theme'], sent.at(-1)?.classic]).toEqual(['rose', 'forest']);
});

it('keeps to itself what the studio only tries on', async () => {
  const studio = window.KavoronDesignStudio;
  page.setFsTheme('cover');
  await settle();
  const before = sent.length;
  await studio?.open('player');
  await vi.waitFor(() => expect(studio?.isOpen()).toBe(true));
  document.querySelector<HTMLElement>('#designStudio [data-choice] [data-v="bars"]')?.click();
  expect(state.fsTheme).toBe('bars');
  await settle();
  studio?.close(true);
  expect([state.fsTheme, document.documentElement.dataset['theme']]).toEqual(['cover', 'dark']);
  await settle();
  expect(sent).toHaveLength(before);
});
