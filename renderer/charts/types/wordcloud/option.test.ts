/*
 * Checks which palette the words take, and that their colours are spread out yet stay the same for
 * the same name.
 */
import { expect, test } from 'vitest';
import { colourOfWord, coloursOf } from './option';

// The first palette wins over the second, and one fixed colour serves a theme without either.
test.each([
  [{ colorPalette: ['a'], colorPalette10: ['b'] }, ['a']],
  [{ colorPalette10: ['b'] }, ['b']],
  [{}, ['#538FE2']],
])('the words of a theme with %j', (tokens, colours) => expect(coloursOf(tokens)).toEqual(colours));

test('words take all colours, and keep theirs', () => {
  const colours = ['a', 'b', 'c'];
  const words = Array.from({ length: 60 }, (_, place) => colourOfWord(`word ${place}`, colours));
  expect(new Set(words).size).toBe(3);
  expect(colourOfWord('word 0', colours)).toBe(words[0]);
});
