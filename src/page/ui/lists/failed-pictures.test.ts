// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { html, render } from '../markup/markup';
import { startPictures } from './failed-pictures';

it('shows the icon in place of a picture that fails, and asks for it again', () => {
  vi.useFakeTimers();
  startPictures();
  render(document.body, html`<i></i><img src="https://x.test/a.png" alt="" loading="lazy" /><b></b>`);
  const picture = document.querySelector('img') as HTMLImageElement;
  const ask = vi.spyOn(picture, 'src', 'set');
  for (const pause of [10_000, 20_000]) {
    picture.dispatchEvent(new Event('error'));
    vi.advanceTimersByTime(pause - 1);
    expect(document.querySelector('img')).toBeNull();
    vi.advanceTimersByTime(1);
    expect(document.querySelector('i + img')).toBe(picture);
  }
  // In its old place it would stay the picture that failed.
  expect(ask.mock.calls).toEqual([['https://x.test/a.png'], ['https://x.test/a.png']]);
});
