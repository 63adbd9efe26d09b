// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { smallerCover, trackAddress } from './addresses';

it.each([
  ['/api/library/art/A%20-%20B.mp3?token=x', '/api/library/art/A%20-%20B.mp3?s=160&token=x'],
  ['https://server/api/catalogue/art/7?s=600', 'https://server/api/catalogue/art/7?s=160'],
  ['https://server/api/catalogue/art/7', 'https://server/api/catalogue/art/7?s=160'],
  ['https://elsewhere/art/7.jpg?v=1', 'https://elsewhere/art/7.jpg?v=1'],
])('asks for a smaller picture where there is one: %s', (address, smaller) => {
  expect(smallerCover(address, 160)).toBe(smaller);
});

it('has an address for a track whose name holds half a character', () => {
  expect(trackAddress('B\udce4r 🎸.mp3')).toContain(`/${encodeURIComponent('B\ufffdr 🎸.mp3')}?`);
});
