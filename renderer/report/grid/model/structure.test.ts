/*
 * Checks that whatever names cells keeps up when rows, columns and cut cells move: formulas in
 * each sheet, merges, groups, print rows, pictures and warnings. Each test builds a workbook from
 * plain records, drives a DataProxy through its selector and then insert, delete, cut or paste,
 * and compares texts or settings. Most of them then undo, because the steps in each sheet's own
 * history must follow the changes too. Rows and columns in calls count from 0, while names such as
 * A3 count from 1.
 */
import { expect, test } from 'vitest';
import type { DataGroup, SheetRecord } from '../../../contracts/sheet';
import { parseRange } from '../../../kernel/cells/addresses';
import { randomFrom, sheetOf, workbookOf } from '../fixtures';
import { createDefaultDataGroup } from '../groups/dataGroup';
import type { DataProxy } from './DataProxy';
import { nameFollower } from './follow';

const texts = (data: DataProxy, column = 0) =>
  Array.from({ length: data.rows.len }, (_, row) => data.getCellTextOrDefault(row, column));

// Two rows put in before row 2 turn A3 into A5 and A2:A3 into A4:A5, and the lower-case sheet name
// in "=sales!A3" stays as it was typed.
test('formulas of every sheet follow rows that come and go, and undo brings back what was lost', () => {
  const { datas } = workbookOf(
    sheetOf('Sales', [[1], [2], [3], ['=A3+Costs!A3']]),
    sheetOf('Costs', [['=sales!A3'], ['=SUM(Sales!A2:A3)'], ['=A1']]),
  );
  const [sales, costs] = datas as [DataProxy, DataProxy];
  // This goes into the history of Costs before Sales changes, so the undo and redo below can show
  // whether a stored step was rewritten as well.
  costs.setCellText(2, 0, '=Sales!A3*2');
  sales.selector.set(1, 0);
  sales.insert('row', 2);
  expect(texts(sales)).toEqual(['1', '', '', '2', '3', '=A5+Costs!A3']);
  expect(texts(costs)).toEqual(
    ['=Sales!A5', '=SUM(Sales!A4:A5)', '=Sales!A5*2'].map((text, row) => (row ? text : '=sales!A5')),
  );

  // Index 4 is row 5, which holds the 3. A single reference to it becomes #REF!, while the range
  // A4:A5 still has a row left and shrinks to A4:A4.
  sales.selector.set(4, 0);
  sales.delete('row');
  expect(texts(costs)).toEqual(['=#REF!', '=SUM(Sales!A4:A4)', '=#REF!*2']);
  // A step of the other sheet that is older than both changes comes back as they left it.
  costs.undo();
  // "=A1" names a cell of Costs itself, so changes to Sales leave it alone. The redo then has to
  // give #REF!, not the "=Sales!A3*2" that was typed.
  expect(texts(costs)[2]).toBe('=A1');
  costs.redo();
  expect(texts(costs)[2]).toBe('=#REF!*2');

  // Undo in Sales also repairs the formulas of Costs, although the number in #REF! is gone from
  // their text: A5 returns first, then A3.
  sales.undo();
  expect(texts(costs)).toEqual(['=sales!A5', '=SUM(Sales!A4:A5)', '=Sales!A5*2']);
  sales.undo();
  expect(texts(costs)).toEqual(['=sales!A3', '=SUM(Sales!A2:A3)', '=Sales!A3*2']);
  sales.redo();
  sales.redo();
  expect(texts(costs)).toEqual(['=#REF!', '=SUM(Sales!A4:A4)', '=#REF!*2']);
});

test('whatever two sheets do and undo, each formula still names the cell that it was written for', () => {
  // Each seed gives a repeatable run of 60 random steps, in which both sheets take back and repeat
  // changes independently of each other.
  for (let seed = 1; seed <= 40; seed++) {
    const random = randomFrom(seed);
    const names = Array.from({ length: 8 }, (_, row) => [`cell ${row}`]);
    const [target, source] = workbookOf(
      sheetOf('Target', names),
      sheetOf(
        'Source',
        names.map(() => ['']),
      ),
    ).datas as [DataProxy, DataProxy];
    const select = (row: number, last = row) => {
      target.selector.range = { sri: row, sci: 0, eri: last, eci: 0 };
    };
    const anyRow = () => random(target.rows.len);
    const steps: (() => unknown)[] = [
      () => target.insert('row', random(3) + 1, anyRow()),
      () => {
        const row = anyRow();
        // Takes one or two rows, but no more than the sheet still has.
        select(row, Math.min(row + random(2), target.rows.len - 1));
        target.delete('row');
      },
      () => {
        select(anyRow());
        target.cut();
        // Pasting goes to the first row without text, since pasting over a name would remove that
        // cell for another reason than the one tested. When no row is free, the cut is left
        // without a paste.
        const empty = Array.from({ length: target.rows.len }, (_, row) => row).find(
          (row) => !target.getCell(row, 0)?.text,
        );
        if (empty === undefined) return;
        select(empty);
        target.paste();
      },
      () => target.undo(),
      () => target.redo(),
      () => source.undo(),
      () => source.redo(),
      () => {
        const row = anyRow();
        const name = target.getCellTextOrDefault(row, 0);
        if (!name) return;
        const place = random(8);
        // Formula and expected name are written in one change, so that undo and redo in Source
        // can't part them.
        source.changeData(() => {
          source.writeText(place, 0, `=Target!A${row + 1}`);
          source.writeText(place, 1, name);
        });
      },
    ];
    for (let step = 0; step < 60; step++) {
      steps[random(steps.length)]!();
      for (let row = 0; row < 8; row++) {
        const formula = source.getCellTextOrDefault(row, 0);
        if (!formula) continue;
        const name = source.getCellTextOrDefault(row, 1);
        // "=Target!A4" gives "4", and so the text at index 3. A formula that ends in #REF! has no
        // match, which is right only when the name is nowhere in Target.
        const found = /A(\d+)$/.exec(formula)?.[1];
        const isThere = texts(target).includes(name);
        // Seed and step stand on both sides only so that a failed comparison shows which run to
        // repeat.
        expect([found ? texts(target)[Number(found) - 1] : undefined, seed, step]).toEqual([
          isThere ? name : undefined,
          seed,
          step,
        ]);
      }
    }
  }
});

test('a renamed sheet is found by formulas of all ages', () => {
  const jump = { text: 'go', links: [{ type: 3, url: 'Sales', openType: 1, params: [] }] };
  const { datas } = workbookOf(sheetOf('Sales', [[1]]), sheetOf('Costs', [['=Sales!A1'], [jump]]));
  const costs = datas[1]!;
  costs.setCellText(0, 0, 5);
  costs.setCellText(0, 0, '=Sales!A1+1');
  // Takes one function for formulas and one for the sheet names that links jump to.
  const rename = () =>
    costs.changes.follow(
      nameFollower(
        (formula) => formula.replaceAll('Sales!', 'Income!'),
        (name) => (name === 'Sales' ? 'Income' : name),
      ),
    );
  costs.changeData(() => {
    rename();
    costs.rows.setCellText(0, 1, 'renamed');
  });
  expect([texts(costs)[0], costs.getCell(1, 0)?.links]).toEqual([
    '=Income!A1+1',
    [{ ...jump.links[0], url: 'Income' }],
  ]);
  // The three undos take back "renamed", the second formula and the 5. The new sheet name stays
  // even in the oldest text, because following a name rewrites the history instead of adding a
  // step to it.
  for (let step = 0; step < 3; step++) costs.undo();
  expect([texts(costs)[0], costs.getCellTextOrDefault(0, 1)]).toEqual(['=Income!A1', '']);
});

/**
 * Each call builds new objects, so the record and the expected values share none. Rows 1 to 9 here
 * are A2 to C10 in the label.
 */
const group = (): DataGroup => ({
  ...createDefaultDataGroup('分组1'),
  group: {
    type: 1,
    manger: [
      {
        label: 'A2-C10',
        sri: 1,
        sci: 0,
        eri: 9,
        eci: 2,
        children: [{ label: 'A9-C10', sri: 8, sci: 0, eri: 9, eci: 2 }],
      },
    ],
  },
  header: {
    open: true,
    range: 'A2:C2',
    columns: [
      { column: 'B9', type: [1] },
      { column: 'B2', type: [2] },
    ],
  },
});

test('everything that names rows shrinks to what is left of them', () => {
  // These columns are "row:column" from 0, so "8:1" is B9. The last one names no cell and has to
  // stay untouched.
  const warn = [
    { filter: { params: [{ params: [{ column: '6:1' }, { column: '8:1' }, { column: 'sales.amount' }] }] } },
  ];
  const record = {
    ...sheetOf('Sales', [...Array.from({ length: 12 }, (_, row) => [row]), [{ text: 'x', warn }]]),
    freeze: 'B3',
    merges: ['A8:B11'],
    // Not every template says where its header stands.
    dataGroupConfig: [group(), { ...group(), header: { open: true, columns: group().header.columns } }],
    groupConfig: group().group.manger,
    _sheetPaging: {
      type: 3,
      targetGroup: 'A2-C10',
      repeatRowHead: { start: 1, end: 2 },
      repeatRowFoot: { start: 9, end: 12 },
    },
    treeReportConfig: {
      group: 'A2-C10',
      icon: true,
      foldIcon: '',
      unfoldIcon: '',
      isUnfold: true,
      isHierarchyEmpty: false,
    },
    columnsReportConfig: { range: 'A9-C10', type: 1, count: 2 },
    printOptions: { repeat: { repeatRowHead: { start: 9, end: 10 } } },
    waterMaskImageConfig: { '10:1': { url: 'x', cell: 'B11' }, '8:0': { url: 'y', cell: 'A9' } },
  } as unknown as SheetRecord;
  const data = workbookOf(record).datas[0]!;
  // The whole record as text, to show at the end that two undos bring back every setting.
  const before = JSON.stringify(data.getData());
  data.selector.set(8, 0);
  data.selector.setEnd(9, 0);
  // The merge that is selected with them reaches two rows further.
  data.selector.range = { sri: 8, sci: 0, eri: 9, eci: 0 };
  // Rows 9 and 10 go, which are the indexes 8 and 9. What lies wholly in them disappears or is
  // switched off, what reaches beyond them shrinks, and what lies below moves up by two.
  data.delete('row');

  expect(data.groupConfig).toMatchObject([{ label: 'A2-C8', eri: 7, children: [] }]);
  expect(data.dataGroupConfig[0]).toMatchObject({
    group: { manger: [{ label: 'A2-C8' }] },
    header: { range: 'A2:C2', columns: [{ column: 'B2' }] },
  });
  expect(data.dataGroupConfig[1]!.header).toMatchObject({ columns: [{ column: 'B2' }] });
  // Repeated rows count from 1: of 9 to 12 the last two are left, and they are now 9 and 10.
  expect(data._sheetPaging).toMatchObject({
    targetGroup: 'A2-C8',
    repeatRowHead: { end: 2 },
    repeatRowFoot: { start: 9, end: 10 },
  });
  expect(data.treeReportConfig?.group).toBe('A2-C8');
  expect(data.columnsReportConfig?.range).toBe(null);
  expect(data.printOptions?.repeat?.repeatRowHead).toMatchObject({ enable: false });
  // The key and the cell name of a picture must change together: "10:1" with B11 becomes "8:1"
  // with B9.
  expect(data.waterMaskImageConfig).toEqual({ '8:1': { url: 'x', cell: 'B9' } });
  expect(data.merges.names).toEqual(['A8:B9']);
  expect(data.getCell(10, 0)?.warn?.[0]?.filter?.params).toEqual([
    { params: [{ column: '6:1' }, { column: '' }, { column: 'sales.amount' }] },
  ]);

  // Three rows at the top move the freeze from [2, 1] to [5, 1] and the shrunken group from A2-C8
  // to A5-C11.
  data.insert('row', 3, 0);
  expect(data.freeze).toEqual([5, 1]);
  expect(data.groupConfig[0]?.label).toBe('A5-C11');
  data.undo();
  data.undo();
  expect(JSON.stringify(data.getData())).toBe(before);
});

test('a group whose cells are cut and pasted elsewhere goes with them, and comes back', () => {
  const record = {
    ...sheetOf(
      'Sales',
      Array.from({ length: 20 }, (_, row) => [row, row, row]),
    ),
  };
  const data = workbookOf({ ...record, dataGroupConfig: [group()], validations: [{ range: 'B3' }] }).datas[0]!;
  const cut = (name: string, row: number) => {
    const { sr, sc, er, ec } = parseRange(name)!;
    data.selector.range = { sri: sr, sci: sc, eri: er, eci: ec };
    data.cut();
    data.selector.set(row, 0);
    data.paste();
    return [data.dataGroupConfig[0]!.group.manger[0]!.label, data.validations![0]!.range];
  };
  // Only part of the group is cut, so it stays, while the validation lies wholly inside and moves
  // 11 rows, from B3 to B14.
  expect(cut('A2:C3', 12)).toEqual(['A2-C10', 'B14']);
  data.undo();
  // Now the whole group is cut and moves 9 rows. The target starts at row 10, the last row of the
  // cut range, so the two overlap.
  expect(cut('A1:C10', 9)).toEqual(['A11-C19', 'B12']);
  data.undo();
  expect([data.dataGroupConfig, data.validations]).toEqual([
    [{ ...group(), id: expect.anything() }],
    [{ range: 'B3' }],
  ]);
});

test('a merge whose first row goes keeps its content and the rows that are left', () => {
  // The merge covers six rows, A3 to A8: its first cell and five more. Text and style stand in
  // that first cell alone.
  const record = sheetOf('Sales', [
    ['a'],
    ['b'],
    [{ text: 'merged', styleRef: 0, merge: [5, 0] }],
    [],
    [],
    [],
    [],
    [],
    ['=A3'],
  ]);
  const data = workbookOf({ ...record, styles: [{ color: 'red' }], merges: ['A3:A8'] }).datas[0]!;
  data.selector.range = { sri: 2, sci: 0, eri: 4, eci: 0 };
  // Three of the six rows go, among them the first. The content has to pass to the first row left,
  // and [5, 0] becomes [2, 0].
  data.delete('row');
  expect(data.merges.names).toEqual(['A3:A5']);
  expect(data.getCell(2, 0)).toEqual({ text: 'merged', styleRef: 0, merge: [2, 0] });
});

test('columns come in beside the selection, and merges there keep their first cell', () => {
  const record = sheetOf('Sales', [['a', 'b', { text: 'm', merge: [0, 1] }, '', 'e', '=C1&E1']], { merges: ['C1:D1'] });
  const data = workbookOf(record).datas[0]!;
  data.selector.range = { sri: 0, sci: 2, eri: 0, eci: 2 };
  // The new column comes in right of C, inside the merge C1:D1, which therefore grows to E1. C1
  // stays and E1 becomes F1 in the formula.
  data.insertCR();
  expect([data.merges.names, data.getCell(0, 2)?.merge, data.getCellTextOrDefault(0, 6)]).toEqual([
    ['C1:E1'],
    [0, 2],
    '=C1&F1',
  ]);
  data.selector.set(0, 0);
  // This one comes in left of A, so everything moves by one column and the merge keeps its size.
  data.insert('column');
  expect([data.merges.names, data.getCellTextOrDefault(0, 7)]).toEqual([['D1:F1'], '=D1&G1']);
});
