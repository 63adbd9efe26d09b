// @vitest-environment happy-dom
import { existsSync } from 'node:fs';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { storeToken } from '../../core/session';
import type { Badges, Flair } from '../../facades/people';
import { create, html } from '../../ui/markup/markup';
import { startBadges } from './badges';

let badges: Badges;

beforeAll(() => {
  openEmptyPage();
  startBadges();
  if (!window.KavoronBadges) throw new Error('There are no badges');
  badges = window.KavoronBadges;
});

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const shown = (markup: { text: string }) =>
  [...markup.text.matchAll(/src="([^"]+)" width="(\d+)"/g)].map(
    ([, address, width]) => `${address} ${width}`,
  );

it('has both pictures of every badge and rank', () => {
  const ids = [...Object.keys(badges.NAMES), ...badges.RANKS.map((_, index) => `rank_${index + 1}`)];
  expect(ids).toHaveLength(59);
  const addresses = ids.flatMap((id) => [badges.img(id, 32), badges.img(id, 34)].flatMap(shown));
  const missing = addresses.filter((address) => !existsSync(`assets/page/${address.split(' ')[0]}`));
  expect([addresses.length, missing]).toEqual([118, []]);
  for (const id of ['beta', 'rank_0', 'rank_10', 'constructor', '../x']) expect(badges.img(id).text).toBe('');
});

it.each<[string, Partial<Flair>, Parameters<Badges['flair']>[2], string[]]>([
  [
    'rank and three badges',
    { rank: 3, badges: ['night', 'radio', 'xmas', 'admin'] },
    {},
    ['rank_3.svg 17', 'night.svg 15', 'radio.svg 15', 'xmas.svg 15'],
  ],
  [
    'as many badges as asked',
    { rank: 9, badges: ['night', 'radio'] },
    { max: 1 },
    ['rank_9.svg 17', 'night.svg 15'],
  ],
  ['nothing for what has no picture', { rank: 0, badges: ['beta'] }, {}, []],
  ['no badges from a server that sends none', { rank: 1, badges: undefined as never }, {}, ['rank_1.svg 17']],
])('stands behind a name: %s', (_, flair, options, pictures) => {
  const record = { rank: 0, rank_name: '', badges: [], frame: null, ...flair };
  expect(shown(badges.flair(record, 15, options))).toEqual(pictures.map((name) => `badges/mini/${name}`));
});

it('shows the badge under the pointer in full, with what the server says of it', () => {
  const rest = (element: Element, milliseconds: number) => {
    element.dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));
    vi.advanceTimersByTime(milliseconds);
  };
  const row = create(
    html`<p>${badges.flair({ rank: 3, rank_name: '<b>', badges: ['night'], frame: null }, 20)}</p>`,
  );
  document.body.append(row);
  const [rank, night] = row.querySelectorAll('img');
  if (!rank || !night) throw new Error('There are no pictures');
  const card = () => document.querySelector('#kbTip.show')?.textContent.trim();

  rest(night, 100);
  rest(row, 200);
  expect(card()).toBeUndefined();
  rest(rank, 200);
  expect(card()).toBe('Rang 3 · <b>');
  badges.learn([
    { id: 'night', name: '', desc: 'Nachts wach', icon: '', color: '', earned: true, progress: 1 },
  ]);
  rest(night, 200);
  expect(card()).toBe('NachteuleNachts wach');
  window.dispatchEvent(new Event('scroll'));
  expect(card()).toBeUndefined();
});

it('reports each kind of achievement once in five minutes', () => {
  const asked: unknown[] = [];
  provide(page, { request: answerWith((_, { json }) => [asked.push(json)]) });
  storeToken('token');
  for (const kind of ['eq', 'eq', 'album', 'eq'] as const) badges.ping(kind);
  vi.advanceTimersByTime(5 * 60_000);
  badges.ping('eq');
  expect(asked).toEqual([{ kind: 'eq' }, { kind: 'album' }, { kind: 'eq' }]);
});
