import { expect, test } from 'vitest';
import type { TemplateSheet } from '../../../contracts/reportTemplate';
import { joinSheet } from './joinSheet';

/** Rows as lines, cells as words; "*" makes one bold, "-" stands for none. */
const sheet = (lines: string, more: Partial<TemplateSheet> = {}): TemplateSheet => ({
  name: '月报',
  styles: [{ fill: { color: 'red' } }, { font: { bold: true } }],
  rows: lines.split('/').map((line, index) => ({
    index,
    cells: line.split(' ').flatMap((word, col) => {
      if (word === '-') return [];
      return [{ col, text: word.replace('*', ''), ...(word.endsWith('*') && { styleRef: 1 }) }];
    }),
  })),
  ...more,
});
const written = ({ rows = [], styles = [] }: TemplateSheet) =>
  rows
    .map(({ cells }) =>
      cells
        .map(({ text, styleRef }) => `${text}${styleRef === undefined ? '' : styles[styleRef]?.font?.bold && '*'}`)
        .join(' '),
    )
    .join('/');

test.each([
  ['other cells', 'a b/c d', 'a1 b/c d', 'a b*/c d2', 'a1 b*/c d2', []],
  ['new cells', 'a b', 'a b x', 'a b/y', 'a b x/y', []],
  ['the same cell', 'a b/c', 'a1 b/c', 'a2 b/c2', 'a1 b/c2', ['']],
  ['cells, while rows move', 'a b/c d', 'a1 b/c d', 'new/a b/c d', 'a1 b/c d', ['']],
  ['cells, while columns move', 'a b/c d', 'a b/c d1', 'x a b/x c d', 'a b/c d1', ['']],
])('two authors of one sheet change %s', (_, before, own, theirs, joined, clashes) => {
  const result = joinSheet(sheet(before), sheet(own), sheet(theirs));
  expect([written(result.value), result.clashes]).toEqual([joined, clashes]);
});

test('a cell that somebody has written is never hidden below one that the other one has merged', () => {
  const merged = sheet('a b', { merges: ['A1:B1'] });
  expect(joinSheet(sheet('a b'), sheet('a b1'), merged).clashes).toEqual(['']);
});
