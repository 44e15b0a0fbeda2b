/*
 * Checks what rules and settings do to finished cells: small tables are built with `tableOf`, and
 * the tests read style, bar, sign and alignment from their rows. Text colours and row heights are
 * tested by calling their functions directly. Conditions are observed through a red ground, so
 * those cases cover the way from the stored rule to the drawn style. Each case builds its own
 * tables, and none depends on the order of the tests.
 */
import { expect, test } from 'vitest';
import type { PlainRecord } from '../../../kernel/records';
import type { TableField } from '../model/contracts';
import { field, sumOf, tableOf } from '../testTable';
import { estimateRowHeights } from './heights';
import { textColours } from './textColour';

const RED = '#ff0000';
const style = (look: PlainRecord) => ({ styleEffect: { tableWarn: look } });

/** A table of one column of values, and one that counts them. */
const withRules = (own: PlainRecord, values: unknown[]) =>
  tableOf('BaseTable', {
    rows: values.map((value, place) => [value, place]),
    measures: [field('a', own as Partial<TableField>), field('b', { type: 2 })],
  }).rows;

/** The values for which a condition holds. */
const matching = (condition: PlainRecord, type: 1 | 2 | 3, values: unknown[]) => {
  // The rule belongs to column `a`, whichever column its condition reads. Row and value share
  // their position, so a red first cell tells that the value there met the condition.
  const warn = [{ conditions: [{ column: 'a', ...condition }], ...style({ backgroundColor: RED }) }];
  return values.filter((_, row) => withRules({ type, warn }, values)[row]!.cell(0).style.backgroundColor === RED);
};

/**
 * The empty text and null stand beside 0 to show that empty cells aren't compared as zero, and 'x'
 * that an unreadable one doesn't count as different either.
 */
const numbers = [5, 50, '', null, 0, 'x'];
const texts = ['5', 'a50', '', null, 'b'];
const days = ['2024-01-01 08:30', '2024-01-02', '', '2023-12-31', 'x'];
// Codes above 200 and 100 force a comparison: 103 is code 3 on numbers, 205 is code 5 on texts.
// The unknown 42 falls back to 2, which means "differs" for numbers but "contains" for texts. A
// date written without a time covers its whole day, so 08:30 equals it and isn't later. Column `b`
// holds the positions 0 to 4, so "at least 3" marks the last two rows.
test.each([
  ['equal numbers', { type: 1, value: '5' }, 2, numbers, [5]],
  ['other numbers', { type: 2, value: 5 }, 2, numbers, [50, 0]],
  ['greater ones', { type: 3, value: 4 }, 2, numbers, [5, 50]],
  ['empty numbers', { type: 7 }, 2, numbers, ['', null]],
  ['an unknown code', { type: 42, value: 5 }, 2, numbers, [50, 0]],
  ['an unknown code', { type: 42, value: '5' }, 3, texts, ['5', 'a50']],
  ['texts as numbers', { type: 103, value: 4 }, 3, texts, ['5']],
  ['numbers as texts', { type: 205, value: 0 }, 2, numbers, [50, 0]],
  ['a whole day', { type: 1, value: '2024-01-01' }, 1, days, ['2024-01-01 08:30']],
  ['up to the end of a day', { type: 6, value: '2024-01-01' }, 1, days, ['2024-01-01 08:30', '2023-12-31']],
  ['later than a day', { type: 3, value: '2024-01-01' }, 1, days, ['2024-01-02']],
  ['another column', { column: 'b', data_type: 2, type: 4, value: 3 }, 3, texts, [null, 'b']],
  ['no such column', { column: 'z', type: 1, value: '5' }, 3, texts, []],
] as const)('a warning for %s: %o', (_, condition, type, values, expected) => {
  expect(matching(condition, type, [...values])).toEqual(expected);
});

test('rules follow the calendar', () => {
  // The year comes from the clock because the bound of the rule moves with it; a date written out
  // here would fail in a later year.
  const [now, old] = [`${new Date().getFullYear()}-01-01 09:00`, '2001-01-01'];
  const sinceNewYear = { type: 4, data_type: 1, date_type: 2, date_dynamic_value: '$(3)' };
  expect(matching(sinceNewYear, 1, [old, now])).toEqual([now]);
});

test('entries of a rule say how they join those before them, members of a group how the next one joins', () => {
  const [first, second] = [
    { column: 'a', data_type: 2, type: 1, value: 1 },
    { column: 'a', data_type: 2, type: 1, value: 2 },
  ];
  const count = (conditions: object[]) => {
    const warn = [{ conditions, ...style({ backgroundColor: RED }) }];
    return withRules({ type: 2, warn }, [1, 2, 3]).filter(({ cells }) => cells[0]!.style.backgroundColor).length;
  };
  // The second entry carries its own "or", so 1 and 2 both match.
  expect(count([first, { ...second, logic: 2 }])).toBe(2);
  // The logic of the first entry has nothing before it to join and is ignored. The second falls
  // back to "and", and no value is both 1 and 2.
  expect(count([{ ...first, logic: 2 }, second])).toBe(0);
  // Inside `params` the same two conditions match twice, since there the logic of the first one
  // joins the second.
  expect(count([{ params: [{ ...first, logic: 2 }, second] }])).toBe(2);
  // An empty group holds for no row, so its rule doesn't colour the whole column.
  expect(count([{ params: [] }])).toBe(0);
});

test('later warnings win, those of the cell over those of its row, and settings that are off say nothing', () => {
  const always = { conditions: [{ column: 'a', type: 8 }] };
  const warn = [
    {
      ...always,
      ...style({ backgroundColor: { isOpen: true, value: '#0000ff' }, color: { isOpen: false, value: RED } }),
    },
    { ...always, ...style({ backgroundColor: { isOpen: true, value: '#00ff00' } }) },
    { ...always, scope: 'row', ...style({ backgroundColor: RED, textStyle: { fontWeight: 'bold' } }) },
  ];
  const [own, other] = withRules({ warn }, ['x'])[0]!.cells;
  // The row rule stands last, so its red replaces the green, and its bold is added. The text
  // colour that is switched off leaves no trace.
  expect(own!.style).toEqual({ backgroundColor: RED, fontWeight: 'bold', textAlign: 'left' });
  // Column `b` has no rule of its own and gets its look from the rule with the scope `row`; its
  // number stands on the right.
  expect(other!.style).toEqual({ backgroundColor: RED, fontWeight: 'bold', textAlign: 'right' });
  const [mixed] = withRules({ warn: [warn[2]!, warn[1]!] }, ['x'])[0]!.cells;
  // With the row rule first, the green of the cell rule stands.
  expect(mixed!.style.backgroundColor).toBe('#00ff00');
});

test.each([
  ['#ffe1e1', '#e6f0ff', '#1F2430'],
  ['#103060', '#1F2430', '#FFFFFF'],
  ['#ffe1e1', '#1F2430', undefined],
  ['#ffe1e140', '#e6f0ff', undefined],
  ['yellow', '#1F2430', undefined],
])('on the ground %s of a rule, texts in %s become %s', (ground, text, expected) => {
  // A colour comes back only where text and ground are too close, dark on light or white on dark.
  // It is undefined where the pair is readable, and also for a ground with an alpha part or a
  // colour name.
  expect(textColours(text)(ground)).toBe(expected);
});

// In the first case the range is 200 wide and zero lies at 25 percent: -50 reaches from 0 to 25,
// and 150 from 25 to 100. With fixed bounds, 500 is cut off at 200.
test.each([
  [
    'bars on both sides of zero',
    {},
    [-50, 150],
    [
      { startPercent: 0, percent: 25, color: '#ff7875' },
      { startPercent: 25, percent: 75, color: '#29b6f6' },
    ],
  ],
  [
    'equal values',
    {},
    [7, 7],
    [
      { startPercent: 0, percent: 100 },
      { startPercent: 0, percent: 100 },
    ],
  ],
  [
    'fixed bounds',
    { min: { type: 2, value: 0 }, max: { type: 2, value: 200 } },
    [50, 500],
    [{ percent: 25 }, { percent: 100 }],
  ],
  [
    'a line that the data do not reach',
    { baseline: { type: 'zero' } },
    [50, 100],
    [{ startPercent: 0, percent: 50 }, { percent: 100 }],
  ],
  ['numbers in texts', {}, ['¥1,234', 'x', 0], [{ percent: 100 }, undefined, { percent: 0 }]],
  ['odd sizes', { opacity: 0, height: 100, radius: -3 }, [1, 2], [{ opacity: 0.72, height: 40, radius: 0 }, {}]],
  ['a bar that is off', { open: false }, [1], [undefined]],
])('%s', (_, bar, values, expected) => {
  const rows = withRules({ type: 2, processbar: { open: true, ...bar } }, values);
  // Expected objects name only the keys that matter to a case, while undefined demands that the
  // cell has no bar at all.
  expect(rows.map(({ cells }) => cells[0]!.progress)).toMatchObject(expected);
});

test('a total has no bar, and does not make those of the others shorter', () => {
  const { rows } = tableOf('GroupTable', {
    rows: [
      ['x', 1],
      ['y', 2],
    ],
    dimensions: [field('a')],
    measures: [sumOf('b', { processbar: { open: true, baseline: { type: 'zero' } }, shape: 'star', shapeColor: RED })],
    chartConfig: { total: { totalEvent: [{ TotalSelection: '总合计行' }] } },
  });
  const cells = rows.map((row) => row.cell(1));
  // The longest bar belongs to 2. Were the total of 3 part of the range, the first two would be
  // about 33 and 67.
  expect(cells.map(({ progress }) => progress?.percent)).toEqual([50, 100, undefined]);
  expect(cells.map(({ shape }) => shape)).toEqual([...Array(2).fill({ shape: 'star', color: RED }), undefined]);
});

test('of several signs the last one that holds is drawn', () => {
  const rule = (type: number, shape?: string) => ({ fieldKey: 'a', type, value: 5, shape, color: RED });
  // For 5 only the third rule holds, and having no shape it leaves the star of the field. For 6
  // the later `none` removes the flag, and the star with it.
  const shapeRules = [rule(3, 'flag'), rule(3, 'none'), rule(1), rule(5, 'check')];
  const shapes = withRules({ type: 2, shape: 'star', shapeRules }, [5, 6, 4]).map(
    ({ cells }) => cells[0]!.shape?.shape,
  );
  expect(shapes).toEqual(['star', undefined, 'check']);
});

// The text '12.5' goes left although it reads as a number: the type of the value decides. Among
// custom entries the last match counts, so `b` leaves the centre that `all` gives it.
test.each([
  ['by their kind', {}, ['right', 'left']],
  ['as the table says', { align: 'center' }, ['center', 'center']],
  [
    'column by column',
    {
      align: 'custom',
      customTextAlign: [
        { columns: 'all', value: 'center' },
        { columns: ['b'], value: 'left' },
      ],
    },
    ['center', 'left'],
  ],
])('cells are aligned %s', (_, body, expected) => {
  const [row] = tableOf('BaseTable', {
    rows: [[12.5, '12.5']],
    measures: [field('a'), field('b')],
    chartConfig: { body },
  }).rows;
  expect(row!.cells.map(({ style: { textAlign } }) => textAlign)).toEqual(expected);
});

// At size 12 a line is 17 high and the row adds 10. A column of 100 has room for 83, or 15 letters
// by estimate, so 40 letters take three lines: 3 * 17 + 10 = 61. Six Chinese characters of 12 fit,
// so eleven take two lines. The very long text stops at the highest row, 160.
test.each([
  ['40 letters in a column for 15', 'x'.repeat(40), 100, 12, 61],
  ['a very long text', 'x'.repeat(400), 70, 12, 160],
  ['Chinese characters, twice as wide', '一段很长的中文说明文字', 100, 12, 44],
  ['words that move on as a whole', 'aaaaaaaaaa bbbbbbbbbb', 100, 12, 44],
  ['lines of their own', 'a\nb\nc', 100, 12, 61],
  ['a short one', 'x', 100, 12, 27],
])('the height of a row with %s', (_, text, width, fontSize, height) => {
  const model = tableOf('BaseTable', { rows: [[text, 1]], measures: [field('a'), field('b', { type: 2 })] });
  // Neither setting is 1, so the height isn't fixed and texts wrap; that is why an array with one
  // height per row comes back.
  const chartConfig = { basic: { heightSetting: { type: 2, warpType: 2 } } };
  expect(estimateRowHeights({ model, widths: [width, 50], chartConfig, fontSize })).toEqual(new Float64Array([height]));
});

test.each([
  ['a fixed height as low as its author wants', { type: 1, fixedRowHeight: 20 }, 20],
  ['no less than its text', { type: 1, fixedRowHeight: 4 }, 17],
  ['the usual one where none is set', { type: 1 }, 25],
  ['at least the usual one, where texts are cut', { type: 2, warpType: 1, fixedRowHeight: 20 }, 25],
])('rows have %s', (_, heightSetting, height) => {
  const model = tableOf('BaseTable', { rows: [['x']], measures: [field('a')] });
  // Here one number holds for all rows. The least is a line of 17 for a fixed height, but the
  // usual 25 where texts are merely cut, so 20 stays in the first case and not in the last.
  expect(estimateRowHeights({ model, widths: [90], chartConfig: { basic: { heightSetting } }, fontSize: 12 })).toBe(
    height,
  );
});
