import { describe, expect, it } from 'vitest';
import { createTranslation } from './translate-text';

const dictionary = {
  Start: 'Home',
  Suchen: 'Search',
  'Länge:': 'Length:',
  'Songs …': 'Songs, more',
  'Schritt {0} von {1}': 'Step {0} of {1}',
  '{1} gefällt {0}': '{0} likes {1}',
  '{0} Songs': '{0} tracks',
  '{0} Songs im Radio': '{0} tracks on air',
  '{0} %': 'never used',
  '🎉 {0}': 'Party: {0}',
  'Zwei Wörter': 'Two words',
  Leer: '',
};
const { t, tf } = createTranslation(() => dictionary);

describe('a text is found', () => {
  it.each([
    ['as it stands', 'Start', 'Home'],
    ['between blanks, which stay', '\n  Start ', '\n  Home '],
    ['over two lines', 'Zwei\n    Wörter', 'Two words'],
    ['behind a symbol and before a mark', '🔍 Suchen …', '🔍 Search …'],
    ['with its colon set apart', 'Länge :', 'Length:'],
    ['with its mark behind a symbol', '✓ Songs …', '✓ Songs, more'],
    ['with others in the places of its placeholders', 'Schritt 3 von 12', 'Step 3 of 12'],
    ['with a name that holds the same words', 'Schritt 3 von 12 von 13', 'Step 3 of 12 von 13'],
    ['in another order', 'Start gefällt Lena', 'Lena likes Start'],
    ['by the more exact one of two', '7 Songs im Radio', '7 tracks on air'],
    ['by its symbol alone', '🎉 Lena', 'Party: Lena'],
    ['and taken away', ' Leer ', '  '],
  ])('%s', (_, german, translated) => {
    expect(t(german)).toBe(translated);
    expect(t(german)).toBe(translated);
  });
});

it.each(['', '12 %', '…', 'Unbekanntes  Wort', 'constructor', 'toString'])('leaves %j as it is', (text) => {
  expect(t(text)).toBe(text);
});

it('leaves names alone that were filled in', () => {
  expect(t('Love 9 Songs')).toBe('Love 9 tracks');
  expect(t(tf('{1} gefällt {0}', ['Best Of 9 Songs', 'Lena']))).toBe('Best Of 9 Songs likes Lena');
  expect(t(tf('Schritt {0} von {1}', [1, '2 Songs']))).toBe('Step 1 of 2 Songs');
});

it('waits for its dictionary', () => {
  let found: typeof dictionary | undefined;
  const { t: late } = createTranslation(() => found);
  expect(late('Start')).toBe('Start');
  found = dictionary;
  expect(late('Start')).toBe('Home');
});
