// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { startLoaded } from '../../core/started';
import { startChips } from '../../ui/controls/chips';
import { tellUploadsChange } from './upload-changes';
import { startUploadShelf } from './upload-shelf';

const showToast = vi.fn();
let answers: (path: string) => object | Promise<object>;

const song = (title: string) => ({
  id: title,
  title,
  artist: 'Ayla',
  genre: '',
  description: '',
  duration: 186.6,
  created: 0,
  cover: false,
  likes: 3,
  liked: false,
  plays: 0,
  in_library: false,
  mine: false,
  uploader: { id: 2, name: 'Ayla' },
});
const feed = (...titles: string[]) => ({
  ok: true,
  items: titles.map(song),
  total: titles.length,
  artists: 1,
});

const shelf = () => document.querySelector<HTMLElement>('#ucShelf') ?? expect.fail('There is no shelf');
const titles = () =>
  [...shelf().querySelectorAll('.uc-song .row-title')].map(({ textContent }) => textContent);
const press = (selector: string) => shelf().querySelector<HTMLElement>(selector)?.click();
const friendsCame = () => window.dispatchEvent(new CustomEvent('kavoron-friends', { detail: {} }));

beforeAll(() => {
  document.body.innerHTML = '<main id="view-download"><h1 id="homeGreeting"></h1></main>';
  provide(page, { showToast, request: answerWith((path) => answers(path)) });
  startChips();
  startUploadShelf();
  startLoaded();
});
beforeEach(async () => {
  setAuthUser(null);
  answers = (path) => (path.includes('/api/uploads/feed') ? feed('Rastplatz') : { ok: true, items: [] });
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  await vi.waitFor(() => expect(titles()).toEqual(['Rastplatz']));
});

it('shows the order that was chosen last, whichever answer comes last', async () => {
  let answerLate = (_: object) => {};
  answers = (path) => {
    if (path.includes('sort=new')) return new Promise<object>((resolve) => (answerLate = resolve));
    return path.includes('sort=top') ? feed('Beliebter Song') : { ok: true, items: [] };
  };
  press('[data-value="new"]');
  expect(titles()).toEqual([]);
  press('[data-value="top"]');
  await vi.waitFor(() => expect(titles()).toEqual(['Beliebter Song']));
  answerLate(feed('Neuer Song'));
  await new Promise((resolve) => setTimeout(resolve));
  expect(titles()).toEqual(['Beliebter Song']);
});

it('says why no songs came, and keeps those that show', async () => {
  answers = () => ({ ok: false, error: 'Gerade viel los' });
  press('[data-value="hot"]');
  await vi.waitFor(() => expect(shelf().textContent).toContain('Gerade viel los'));
  answers = () => feed('Fernlicht');
  press('[data-click="retry"]');
  await vi.waitFor(() => expect(titles()).toEqual(['Fernlicht']));
  const refuse = vi.fn(() => ({ ok: false }));
  answers = refuse;
  tellUploadsChange();
  await vi.waitFor(() => expect(refuse).toHaveBeenCalledTimes(2));
  await new Promise((resolve) => setTimeout(resolve));
  expect(titles()).toEqual(['Fernlicht']);
});

it('stays away while the server lacks the uploads or nobody is signed in', async () => {
  answers = () => ({ ok: false, httpStatus: 404 });
  press('[data-value="hot"]');
  await vi.waitFor(() => expect(shelf().hidden).toBe(true));
  friendsCame();
  expect(shelf().hidden).toBe(true);
  answers = () => feed('Fernlicht');
  await vi.waitFor(() => {
    friendsCame();
    expect(shelf().hidden).toBe(false);
  });
  setAuthUser(null);
  expect([shelf().hidden, titles()]).toEqual([true, []]);
});

it('takes a like back that the server refuses', async () => {
  answers = () => ({ ok: false, error: 'Zu viele Likes' });
  press('.uc-like');
  const like = () => shelf().querySelector('.uc-like');
  expect([like()?.textContent, like()?.getAttribute('aria-pressed')]).toEqual(['4', 'true']);
  await vi.waitFor(() => expect(showToast).toHaveBeenCalledWith('Zu viele Likes'));
  expect([like()?.textContent, like()?.getAttribute('aria-pressed')]).toEqual(['3', 'false']);
});

it('keeps a like that is pressed while a newer list waits for the pointer to leave', async () => {
  const matches = vi.spyOn(shelf(), 'matches').mockReturnValue(true);
  answers = (path) => (path.includes('/uploads/feed') ? feed('Rastplatz', 'Neu') : { ok: true, items: [] });
  document.dispatchEvent(new Event('visibilitychange'));
  await new Promise((resolve) => setTimeout(resolve));
  press('.uc-like');
  matches.mockRestore();
  shelf().dispatchEvent(new Event('pointerleave'));
  expect([titles().length, shelf().querySelector('.uc-like')?.getAttribute('aria-pressed')]).toEqual([
    2,
    'true',
  ]);
});

it('sends one like after the other, and shows what the server has in the end', async () => {
  const sent: ((reply: object) => void)[] = [];
  answers = () => new Promise((resolve) => sent.push(resolve));
  const like = () => shelf().querySelector('.uc-like')?.textContent;
  press('.uc-like');
  press('.uc-like');
  await vi.waitFor(() => expect([sent.length, like()]).toEqual([1, '3']));
  sent[0]?.({ ok: true });
  await vi.waitFor(() => expect([sent.length, like()]).toEqual([2, '3']));
  sent[1]?.({ ok: false });
  await vi.waitFor(() => expect(like()).toBe('4'));
});

it('neither sends nor shows a like of the former user for the next one', async () => {
  const sent: string[] = [];
  let answer = (_: object) => {};
  answers = (path) => {
    if (!path.endsWith('/like')) return feed('Rastplatz');
    sent.push(path);
    return new Promise((resolve) => (answer = resolve));
  };
  press('.uc-like');
  press('.uc-like');
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  setAuthUser({ id: 2, name: 'Ben', email: '' });
  await vi.waitFor(() => expect(titles()).toEqual(['Rastplatz']));
  answer({ ok: true });
  await new Promise((resolve) => setTimeout(resolve));
  expect([sent.length, shelf().querySelector('.uc-like')?.getAttribute('aria-pressed')]).toEqual([
    1,
    'false',
  ]);
});
