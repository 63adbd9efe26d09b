// @vitest-environment happy-dom
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide } from '../../core/page';
import type { RequestOptions } from '../../core/request';
import { type AuthUser, setAuthUser } from '../../core/session';
import type { BadgeEntry, ProfileResponse } from '../../facades/people';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { startSidebar } from '../../frame/sidebar/sidebar';
import { byId } from '../../ui/markup/elements';
import { create, html } from '../../ui/markup/markup';
import { startBadges } from '../badges/badges';
import { avatar } from './avatar';
import { monthOf } from './profile-parts';
import { startProfiles } from './profiles';

const lena: AuthUser = { id: 1, name: 'Lena', email: 'lena@example.org' };
const jonas: AuthUser = { id: 2, name: 'Jonas', email: 'jonas@example.org' };

const badge = (id: string, earned = true): BadgeEntry => ({
  id,
  name: id,
  desc: '',
  icon: '🧪',
  color: '#112233',
  progress: 0.5,
  earned,
});

const profile = (more: Partial<ProfileResponse> = {}) => ({
  ok: true,
  name: 'Lena',
  bio: 'Sammelt Platten',
  showcase: ['night'],
  showcase_auto: true,
  mine: true,
  rank: null,
  quest: null,
  playlists: [],
  badges: [...['night', 'radio', 'xmas', 'summer', 'beta'].map((id) => badge(id)), badge('admin', false)],
  ...more,
});

let answer: (path: string, options: RequestOptions) => object | Promise<object>;
const cards = () => window.KavoronProfileUI ?? Promise.reject(new Error('There are no profiles'));
const toast = vi.fn();

beforeAll(() => {
  openEmptyPage();
  startSidebar();
  startSettingsWindow();
  startBadges();
  startProfiles();
  window.KavoronSettings?.open('account');
});

beforeEach(() => {
  answer = () => profile();
  toast.mockClear();
  provide(page, { showToast: toast, request: answerWith((path, options) => answer(path, options)) });
  setAuthUser(null);
  setAuthUser(lena);
});

describe('a picture', () => {
  it.each([
    ['abc', 'A', 234, 274],
    ['  anna', 'A', undefined, undefined],
    ['', '?', 0, 40],
    ['   ', '?', undefined, undefined],
    ['🎸x', '🎸', undefined, undefined],
  ])('has initial and colours of the name "%s"', (name, initial, from, to) => {
    const element = create(avatar(name, 40));
    expect(element.textContent.trim()).toBe(initial);
    if (from !== undefined)
      expect(element.getAttribute('style')).toContain(`--from:hsl(${from} 70% 55%);--to:hsl(${to} 70%`);
  });

  it.each([
    [26, 'gold', 'kf-av no-i18n ring gold', null],
    [44, 'gold', 'kf-av no-i18n', 'frames/frame_gold.svg'],
    [44, 'rainbow', 'kf-av no-i18n', null],
  ])('of %i pixels wears the frame "%s"', (size, frame, look, picture) => {
    const element = create(avatar('A', size, null, null, frame as 'gold'));
    expect(element.className.trim()).toBe(look);
    expect(element.querySelector('.kf-frame')?.getAttribute('src') ?? null).toBe(picture);
  });

  it('never loads what is no picture on the web', () => {
    const element = create(avatar('A', 40, null, 'javascript:alert(1)'));
    expect(element.querySelector('img')?.getAttribute('src')).toBe('/javascript:alert(1)');
  });
});

it('tells the month where the user is', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect([monthOf('2026-03-31 23:30:00'), monthOf('gestern'), monthOf(null)]).toEqual(['April 2026', '', '']);
  vi.unstubAllEnvs();
});

describe('the card of a profile', () => {
  const text = () => document.getElementById('pfPop')?.textContent.replace(/\s+/g, ' ').trim();

  it('shows the one that was opened last, and none after it has closed', async () => {
    const ends: (() => void)[] = [];
    answer = (path) =>
      new Promise((resolve) => ends.push(() => resolve(profile({ name: path, mine: false }))));
    const ui = await cards();
    ui.openCard(7);
    ui.openCard(8);
    ends[1]?.();
    await vi.waitFor(() => expect(text()).toContain('/api/profile/8'));
    ends[0]?.();
    ui.openCard(9);
    ui.closeCard();
    ends[2]?.();
    await new Promise((resolve) => setTimeout(resolve));
    expect(text()).toBeUndefined();
  });

  it('stays beside a conversation in use, and goes with a press elsewhere', async () => {
    (await cards()).openCard(7);
    const conversation = create(html`<p data-fid="7"></p>`);
    document.body.append(conversation);
    const isOpenAfterPress = (target: Element) => {
      target.dispatchEvent(new Event('pointerdown', { bubbles: true }));
      return text() !== undefined;
    };
    expect([conversation, document.body].map(isOpenAfterPress)).toEqual([true, false]);
    conversation.remove();
  });

  it('says what failed, and goes with its user', async () => {
    answer = () => ({ ok: false, httpStatus: 404 });
    (await cards()).openCard(7);
    await vi.waitFor(() => expect(text()).toBe('Profil nicht verfügbar – Server-Update nötig?'));
    setAuthUser(jonas);
    expect(text()).toBeUndefined();
  });
});

it('drops the former user’s profile from the own card, also when the new one can’t be read', async () => {
  const card = document.querySelector<HTMLElement>('.kf-hero');
  await vi.waitFor(() => expect(card?.textContent).toContain('Sammelt Platten'));
  answer = () => ({ ok: false });
  setAuthUser(jonas);
  expect(card?.textContent).toContain('jonas@example.org');
  await new Promise((resolve) => setTimeout(resolve));
  expect(card?.textContent).not.toContain('Sammelt Platten');
});

describe('the editor', () => {
  const editor = () => {
    const shown = byId('pfEdit');
    // The former one may still fade out.
    if (!shown.classList.contains('show')) throw new Error('There is no editor');
    return shown;
  };
  const open = async () => {
    (await cards()).openEditor();
    await vi.waitFor(editor);
  };
  const press = (action: string) => editor().querySelector<HTMLElement>(`[data-click="${action}"]`)?.click();

  it('keeps badges that are tapped quickly, in order and at most three', async () => {
    let kept = ['night'];
    const sent: unknown[] = [];
    answer = async (path, { json }) => {
      await new Promise((resolve) => setTimeout(resolve, 5));
      if (path !== '/api/me/showcase') return profile({ showcase: kept, showcase_auto: false });
      kept = (json as { badges: string[] }).badges;
      sent.push(kept);
      return { ok: true };
    };
    await open();
    for (const id of ['radio', 'xmas', 'summer', 'beta', 'admin']) press(`badge ${id}`);
    expect(toast.mock.calls).toEqual([['Höchstens 3 Abzeichen – erst eins abwählen']]);
    press('badge night');
    await vi.waitFor(() =>
      expect(sent).toEqual([
        ['night', 'radio'],
        ['night', 'radio', 'xmas'],
        ['radio', 'xmas'],
      ]),
    );
    const chosen = () =>
      [...editor().querySelectorAll('.pf-badge.on')].map(({ textContent }) => textContent.trim());
    expect(chosen()).toHaveLength(2);
  });

  it('takes back a badge that the server refuses', async () => {
    answer = (path) => (path === '/api/me/showcase' ? { ok: false, error: 'Geht nicht' } : profile());
    await open();
    const chosen = () => editor().querySelectorAll('.pf-badge.on').length;
    press('badge radio');
    expect(chosen()).toBe(2);
    await vi.waitFor(() => expect([chosen(), toast.mock.calls]).toEqual([1, [['Geht nicht']]]));
  });

  it('stays open with what was typed when it can’t be saved', async () => {
    await open();
    const status = editor().querySelector<HTMLInputElement>('[name="status"]');
    if (status) status.value = 'Neu';
    answer = () => ({ ok: false, error: 'Zu lang' });
    press('save');
    await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('Zu lang'));
    expect([editor().isConnected, status?.value]).toEqual([true, 'Neu']);
  });
});
