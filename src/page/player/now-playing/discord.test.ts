// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import type { DesktopBridge } from '../../../shared/bridge';
import { page, provide, state } from '../../core/page';
import { settingsPage } from '../../frame/settings/settings-pages';
import type { PlayerStateRecord } from '../../server/player-operations';
import { byId } from '../../ui/markup/elements';
import { startDiscordCard, updateDiscordPresence } from './discord';

const playing: PlayerStateRecord = {
  ok: true,
  playing: true,
  current: 'Band - Song.mp3',
  position_ms: 0,
  duration_ms: 60_000,
  finished: false,
  art: 'https://server/art?token=secret',
};

it('ends what the page before this one has told, and did not live to end', async () => {
  const clearDiscordActivity = vi.fn();
  window.DesktopBridge = { clearDiscordActivity } as unknown as DesktopBridge;
  await updateDiscordPresence();
  await updateDiscordPresence();
  expect(clearDiscordActivity).toHaveBeenCalledTimes(1);
});

it('sends the presence once a change, and the link only as long as the switch is on', async () => {
  const updateDiscordActivity = vi.fn();
  const clearDiscordActivity = vi.fn();
  window.DesktopBridge = { updateDiscordActivity, clearDiscordActivity } as unknown as DesktopBridge;
  const request = vi.fn(async () => ({ ok: true, url: 'https://share/1/' }));
  provide(page, { request: request as typeof page.request });
  const lena = { id: 1, email: '', name: 'Lena' };
  provide(state, { currentAuthUser: lena });
  document.body.append(settingsPage('community'));
  startDiscordCard();

  await updateDiscordPresence(playing);
  await updateDiscordPresence(playing);
  byId('discordListenToggle').click();
  await updateDiscordPresence(playing);
  byId('discordListenToggle').click();
  await updateDiscordPresence(playing);
  await updateDiscordPresence();
  state.currentAuthUser = null;
  await updateDiscordPresence(playing);

  const links = updateDiscordActivity.mock.calls.map(([{ listenUrl, artUrl }]) => [listenUrl, artUrl]);
  const shared = ['https://share/1', 'https://share/1/art'];
  expect(links).toEqual([shared, [undefined, undefined], shared]);
  expect([request.mock.calls.length, clearDiscordActivity.mock.calls.length]).toEqual([1, 1]);
});
