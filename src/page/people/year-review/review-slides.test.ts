// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { create, html } from '../../ui/markup/markup';
import type { YearReview } from './review-record';
import { slidesOf } from './review-slides';

const draw = (review: Partial<YearReview>) => create(html`<div>${slidesOf(review)}</div>`);
const artist = { artist: '<b>Band</b>', plays: 30, minutes: 1234 };
const music = { plays: 40, minutes: 5000, top_artists: [artist], months: [10, 40, 0, 40] };

it.each<[string, Partial<YearReview>, string]>([
  ['nothing was heard', {}, 'opening nothing summary closing'],
  [
    'no artist is known',
    { ...music, top_artists: [] },
    'opening time songs type month streak summary closing',
  ],
  ['there is everything', music, 'opening time artists songs type month streak summary closing'],
])('tells what there is to tell when %s', (_, review, expected) => {
  expect([...draw(review).children].map((slide) => slide.classList.item(1)).join(' ')).toBe(expected);
});

it('shows names as they are, and marks the best months, of which a silent year has none', () => {
  expect(draw(music).querySelector('.artists h2')?.textContent).toBe('<b>Band</b>');
  const best = (months: number[]) =>
    [...draw({ ...music, months }).querySelectorAll('.yr-chart > div')].flatMap((month, index) =>
      month.classList.contains('best') ? index : [],
    );
  expect([best(music.months), best(Array(12).fill(0))]).toEqual([[1, 3], []]);
});

it('names days and months in the language of the page', () => {
  const tf = (_: string, ...values: string[]) => values.join(' ');
  vi.stubGlobal('KavoronI18n', { lang: 'ru', t: (text: string) => text, tf });
  const slides = draw({ ...music, top_day: { date: '14. Januar', minutes: 35 } });
  expect(slides.querySelector('.yr-chart')?.textContent).toBe('ЯФМАМИИАСОНД');
  expect(slides.querySelector('.streak')?.textContent).toContain('14 января 35');
});
