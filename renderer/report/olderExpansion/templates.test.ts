/*
 * Expands small templates over the same four orders with both engines, and holds each result
 * against one expected picture. A case gives a sheet, the lines it should show and its merges, so
 * a difference between the engines fails for the one that strays.
 */
import { expect, test } from 'vitest';
import type { TemplateSheet } from '../../contracts/reportTemplate';
import { by, expand, list, report, shown, sketch, sum, table } from '../engine/fixtures/sketch';
import { expandOlder } from './report';

/**
 * Each pair of year and region has a single record, so a number tells which record a cell was made
 * from. A year's total would be 30 or 70; the second case shows 10 and 20 on lines of their own,
 * as its group doesn't aggregate.
 */
const orders = table(`
  year region amount
  2023 East   10
  2023 West   20
  2024 East   30
  2024 West   40
`);

// A dash is an empty cell, and a formula shows as its source. In the first case a template line
// covers rows 1 and 2, so four records fill rows 1 to 8, the merge A1:B2 comes back as A3:B4,
// A5:B6 and A7:B8, and "end" moves from row 3 to row 9.
test.each<[name: string, sheet: TemplateSheet, lines: string[], merges: string]>([
  [
    'a list whose lines are two rows high shows every record',
    sketch({ A1: list('region'), C1: list('amount'), A3: 'end' }, { merges: ['A1:B2', 'C1:C2'] }),
    ['East - 10', '- - -', 'West - 20', '- - -', 'East - 30', '- - -', 'West - 40', '- - -', 'end - -'],
    'A1:B2 A3:B4 A5:B6 A7:B8 C1:C2 C3:C4 C5:C6 C7:C8',
  ],
  [
    'a value that is two rows high with its line stands on each line',
    sketch(
      { A1: by('year'), B1: sum('amount') },
      { merges: ['A1:A2', 'B1:B2'], groups: [{ range: 'A1:B2', noAggregate: true }] },
    ),
    ['2023 10', '- -', '2023 20', '- -', '2024 30', '- -', '2024 40', '- -'],
    'A1:A2 A3:A4 A5:A6 A7:A8 B1:B2 B3:B4 B5:B6 B7:B8',
  ],
  [
    'a table whose lines are two rows high shows every number',
    sketch({ B1: by('region', 'right'), A2: by('year'), B2: sum('amount', 'both') }, { merges: ['A2:A3', 'B2:B3'] }),
    ['- East West', '2023 10 20', '- - -', '2024 30 40', '- - -'],
    'A2:A3 A4:A5 B2:B3 B4:B5 C2:C3 C4:C5',
  ],
  [
    'a merge at the end of a sheet has all its rows',
    sketch({ A1: list('amount'), A2: 'signature' }, { merges: ['A2:C3'] }),
    ['10 - -', '20 - -', '30 - -', '40 - -', 'signature - -', '- - -'],
    'A5:C6',
  ],
  [
    'a subtotal that is named by a formula keeps its name beside merged values',
    sketch(
      {
        A1: by('year', 'down', { merge: true }),
        B1: by('region'),
        C1: sum('amount'),
        A2: '=A1&"all"',
        C2: '=SUM(C1)',
        A3: 'all',
      },
      { groups: [{ range: 'A1:C3' }] },
    ),
    [
      '2023 East 10',
      '2023 West 20',
      '=A1&"all" - =SUM(C1)',
      '2024 East 30',
      '2024 West 40',
      '=A1&"all" - =SUM(C1)',
      'all - -',
    ],
    'A1:A2 A4:A5',
  ],
  [
    'a value beside inner groups ends with them, whatever stands next to it',
    sketch(
      {
        A1: list('amount'),
        C1: by('year', 'down', { merge: true }),
        D1: by('region'),
        E1: sum('amount'),
        E2: '=SUM(E1)',
      },
      { groups: [{ range: 'C1:E2', children: [{ range: 'D1:E1' }] }] },
    ),
    ['10 - 2023 East 10', '20 - 2023 West 20', '30 - 2024 East 30', '40 - 2024 West 40', '- - - - =SUM(E1)'],
    'C1:C2 C3:C4',
  ],
  [
    'groups without any record leave their empty lines',
    sketch(
      { A1: 'Year', A2: by('year'), B2: by('region'), C2: sum('amount'), A3: 'end' },
      {
        groups: [
          { range: 'A2:C2', filter: { field: 'year', operator: '=', value: 1999 }, children: [{ range: 'B2:C2' }] },
        ],
        merges: ['B2:C2'],
      },
    ),
    ['Year - -', '- - -', 'end - -'],
    'B2:C2',
  ],
])('%s, in both engines', (_, sheet, lines, merges) => {
  const [older] = expandOlder(report(sheet), [{ name: 'orders', response_data: orders as never }]);
  for (const record of [expand(sheet, orders), older!]) {
    // A line that begins with a blank gets a dash for its first cell, as in "- East West".
    expect(shown(record).map((line) => line.replace(/^ /, '- '))).toEqual(lines);
    // Sorted as text, so the order in which an engine lists its merges doesn't matter, but a
    // missing or doubled one does.
    expect(record.merges.toSorted().join(' ')).toBe(merges);
  }
});
