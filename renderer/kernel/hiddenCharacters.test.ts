/*
 * Pins how shownFileName spells out hidden characters, folds runs of blanks into one space and
 * leaves joiners within emojis alone.
 */
import { expect, test } from 'vitest';
import { shownFileName } from './hiddenCharacters';

test.each([
  ['evil\u202egnp.exe', 'evil\\u{202e}gnp.exe'],
  [`rechnung.pdf${'\u00a0\u3000'.repeat(99)}.exe`, 'rechnung.pdf .exe'],
  ['a\u3164\u2800\u034f.js', 'a\\u{3164}\\u{2800}\\u{34f}.js'],
  ['费用 明细 ⚠️👩‍💻.xlsx', '费用 明细 ⚠️👩‍💻.xlsx'],
])('a file %j reads as what it is', (name, shown) => {
  expect(shownFileName(name)).toBe(shown);
});
