/*
 * Checks how two authors' changes to one report are joined, first inside a single sheet with
 * `joinSheet`, then across sheets and their formulas with `joinReports`. Short strings are built
 * into sheets, and the joined sheets are written back in the same notation, so a case compares
 * plain text and the names of the clashes. Versions go in as before, own, theirs.
 */
import { describe, expect, test } from 'vitest';
import type { TemplateSheet } from '../../../contracts/reportTemplate';
import { joinReports, type ReportParts } from './join';
import { joinSheet } from './joinSheet';

/** Rows as lines, cells as words; "*" makes one bold, "-" stands for none. */
const sheet = (lines: string, more: Partial<TemplateSheet> = {}): TemplateSheet => ({
  name: '月报',
  styles: [{ fill: { color: 'red' } }, { font: { bold: true } }],
  rows: lines.split('/').map((line, index) => ({
    index,
    cells: line.split(' ').flatMap((word, col) => {
      if (word === '-') return [];
      // Style 1 is the bold one. A sheet joined cell by cell numbers its styles anew by use, so
      // this cell can come back with `styleRef` 0.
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

// Where both changed "a", the own a1 stays, yet c2 still comes in. With a new row on top, "a"
// turns up where "c" stood, so cells count as moved and the own sheet stays whole.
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

// Only `merges` differs in the second version, so comparing cells alone would let b1 slip in under
// A1:B1 without a clash.
test('a cell that somebody has written is never hidden below one that the other one has merged', () => {
  const merged = sheet('a b', { merges: ['A1:B1'] });
  expect(joinSheet(sheet('a b'), sheet('a b1'), merged).clashes).toEqual(['']);
});

describe('formulas and the sheets to which they point', () => {
  /** "汇总: =数据!A2 | 数据: a/b" has two sheets. */
  const report = (text: string) => ({
    config: {
      version: '2.0' as const,
      sheets: text.split(' | ').map((part) => {
        const [name = '', lines = ''] = part.split(': ');
        // One cell per row, in column A: b is A2 in "a/b" and A3 in "n/a/b". Here "-" is ordinary
        // text, not a missing cell.
        const rows = lines.split('/').map((word, index) => ({
          index,
          cells: [{ col: 0, ...(word.startsWith('=') ? { formula: word } : { text: word }) }],
        }));
        return { name, rows };
      }),
    },
    datasets: [],
  });
  const textOf = ({ config }: ReportParts) =>
    config.sheets
      .map(({ name, rows }) => `${name}: ${rows?.map(({ cells }) => cells[0]!.formula ?? cells[0]!.text).join('/')}`)
      .join(' | ');

  // A renamed sheet is recognised by equal rows, or else by its place, as with 流水, whose rows
  // differ too. A new row makes =数据!A2 mean a instead of b, so both sheets stay own.
  test.each<[string, own: string, theirs: string, joined: string, clashes: string[]]>([
    ['another name', '汇总: =数据!A2 | 数据: a/b', '汇总: - | 明细: a/b', '汇总: =明细!A2 | 明细: a/b', []],
    ['another own name', '汇总: - | 明细: a/b', '汇总: =数据!A2 | 数据: a/b', '汇总: =明细!A2 | 明细: a/b', []],
    ['two other names', '汇总: x | 明细: a/b', '汇总: - | 流水: a/c', '汇总: x | 明细: a/c', []],
    [
      'a new row',
      '汇总: =数据!A2 | 数据: a/b',
      '汇总: - | 数据: n/a/b',
      '汇总: =数据!A2 | 数据: a/b',
      ['数据', '汇总'],
    ],
    [
      'an own new row',
      '汇总: - | 数据: n/a/b',
      '汇总: =数据!A2 | 数据: a/b',
      '汇总: - | 数据: n/a/b',
      ['数据', '汇总'],
    ],
    ['been taken out', '汇总: =数据!A2 | 数据: a/b', '汇总: -', '汇总: =数据!A2 | 数据: a/b', ['数据', '汇总']],
    ['other values', '汇总: =数据!A2 | 数据: a/b', '汇总: - | 数据: a/c', '汇总: =数据!A2 | 数据: a/c', []],
  ])('hold together when the sheet has got %s', (_case, own, theirs, joined, clashes) => {
    const result = joinReports(report('汇总: - | 数据: a/b'), report(own), report(theirs));
    expect([textOf(result.value), result.clashes]).toEqual([joined, clashes]);
  });

  // In each case the other author's new row moves b to A3. The second case needs another pass: 汇总
  // first keeps 数据 own, and only then does the other author's =数据!A3 in 图表 become wrong.
  test.each<[string, before: string, own: string, theirs: string]>([
    [
      'an older formula, in a sheet that both have recast',
      '汇总: =数据!A2 | 数据: a/b',
      '汇总: x/=数据!A2 | 数据: a/b',
      '汇总: =数据!A3 | 数据: n/a/b',
    ],
    [
      'the formula of a third sheet, which has followed the new row',
      '汇总: - | 数据: a/b | 图表: =数据!A2',
      '汇总: =数据!A2 | 数据: a/b | 图表: =数据!A2',
      '汇总: - | 数据: n/a/b | 图表: =数据!A3',
    ],
    [
      'the same beside a sheet that both have changed',
      '数据: a/b | 图表: =数据!A2',
      '数据: a/b2 | 图表: =数据!A2',
      '数据: n/a/b | 图表: =数据!A3',
    ],
  ])('%s never reads another row than before', (_case, before, own, theirs) => {
    const result = joinReports(report(before), report(own), report(theirs));
    expect(textOf(result.value)).toBe(own);
    expect(result.clashes).toContain('数据');
  });
});
