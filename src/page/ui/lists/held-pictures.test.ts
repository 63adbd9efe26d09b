// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { holdPictures, lineIsFree } from './held-pictures';

const picture = (name: string, complete = false) => {
  const image = Object.assign(new Image(), { src: `http://localhost/${name}`, loading: 'lazy' });
  // An own property covers the getter of the class, so the test itself decides which picture
  // counts as loaded.
  Object.defineProperty(image, 'complete', { value: complete });
  document.body.append(image);
  return image;
};

it('asks for no pictures while the line is taken, and then for all that were wanted', async () => {
  const images = [picture('comes'), picture('is there', true)];
  const shown = () => images.map((image) => image.getAttribute('src')?.split('/').at(-1));
  holdPictures(true);
  images.push(picture('new'));
  let isFree = false;
  void lineIsFree().then(() => {
    isFree = true;
  });
  // Promise callbacks run before a timer does, so a promise completed too early would show here,
  // and the observer has had its turn to take the src from 'new'.
  await new Promise((resolve) => setTimeout(resolve));
  expect([...shown(), isFree]).toEqual([undefined, 'is there', undefined, false]);
  holdPictures(false);
  await lineIsFree();
  expect([...shown(), isFree]).toEqual(['comes', 'is there', 'new', true]);
});
