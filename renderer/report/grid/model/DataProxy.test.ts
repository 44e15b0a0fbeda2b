/*
 * Drives a `DataProxy` through edits, undo, folding, hiding and loading, and compares what it
 * hands out with what is expected. The random test keeps a copy of the state after each edit that
 * changed something, then walks back and forth through these copies with undo and redo. The other
 * tests each load a small record or a provider of many rows and pin down one rule, such as what
 * makes up one step of undo. Hidden state is mostly read from the row and column axes, because
 * rows made on demand don't carry it in the record.
 */
import { expect, test } from 'vitest';
import type { SheetRecord } from '../../../contracts/sheet';
import { ledger, randomFrom, sheetOf } from '../fixtures';
import { DataProxy } from './DataProxy';

/**
 * The copy shares nothing with the model, so later edits can't alter it, and JSON drops functions
 * such as those of a row provider.
 */
const copyOf = (record: SheetRecord): unknown => JSON.parse(JSON.stringify(record));
/** Hidden rows of a provider show in no record. */
const stateOf = (data: DataProxy) => ({ record: copyOf(data.getData()), height: data.rows.totalHeight() });

function editAtRandom(data: DataProxy, random: (below: number) => number): void {
  const { selector } = data;
  // Staying within 12 rows and 6 columns makes the edits meet on the same cells, even in a sheet
  // of 1000 rows.
  const anyCell = (): [number, number] => [random(Math.min(data.rows.len, 12)), random(Math.min(data.cols.len, 6))];
  selector.set(...anyCell());
  if (random(2)) selector.setEnd(...anyCell());
  const edits = [
    () => data.setSelectedCellText(`text ${random(5)}`, 'finished'),
    () => data.setSelectedCellText(`=A${random(9) + 1}+SUM(B2:C${random(9) + 2})`, 'finished'),
    () => data.setSelectedCellAttr('font-bold', random(2) === 1),
    () => data.setSelectedCellAttr('bgcolor', `#00${random(3)}`),
    () =>
      data.setSelectedCellAttr('border', { mode: ['all', 'outside', 'none'][random(3)], style: 'thin', color: '#000' }),
    () => data.setSelectedCellAttr('formula', 'SUM'),
    () => data.setSelectedCellAttr('merge', random(3) > 0),
    () => data.insert(random(2) ? 'row' : 'column', random(3) + 1),
    () => data.insertRBottom(),
    () => data.insertCR(),
    () => data.delete(random(2) ? 'row' : 'column'),
    () => data.deleteCell((['all', 'text', 'format'] as const)[random(3)]),
    () => data.hideRowsOrCols(),
    () => data.pasteFromText('1\t2\n3\t4'),
    () => data.setFreeze(random(3), random(3)),
    () => {
      if (random(2)) data.cut();
      else data.copy();
      // The clipboard has its own range by now, so moving the selection only chooses where to
      // paste.
      selector.set(...anyCell());
      data.paste((['all', 'text', 'format'] as const)[random(3)]);
    },
  ];
  // Only the chosen edit runs, and it draws its own random values at that moment.
  edits[random(edits.length)]!();
}

/** Every merge stands once in the list and once in its anchor, and no two of them share a cell. */
function expectSoundMerges(data: DataProxy): void {
  // Written as the anchor and the further rows and columns, just as a cell stores its merge: D2:E3
  // becomes `1,3:1,1`.
  const listed = data.merges.ranges.map(({ sr, sc, er, ec }) => `${sr},${sc}:${er - sr},${ec - sc}`);
  const anchors: string[] = [];
  data.rows.each((ri) => {
    data.rows.eachCells(ri, (ci, { merge }) => merge && anchors.push(`${ri},${ci}:${merge.join()}`));
  });
  // The list and the walk over the cells may differ in order, so both are sorted. A merge missing
  // on one side, or standing twice, makes them unequal.
  expect(anchors.sort()).toEqual(listed.sort());
  // The query gives the merges that touch an area; if it finds only the merge itself, no other one
  // overlaps it.
  for (const merge of data.merges.ranges) expect(data.merges.query(merge)).toEqual([merge]);
}

test.each([
  [
    'stored rows',
    () =>
      sheetOf(
        'Sales',
        [
          ['a', 1, '=B1'],
          ['b', '', 'c', { text: 'm', merge: [1, 1] }],
          ['', 3],
          ['d'],
          [5, '=SUM(B1:B3)', '', '', '', 6],
        ],
        { merges: ['D2:E3'] },
      ),
  ],
  [
    'a row provider',
    () => ({
      name: 'Ledger',
      styles: [],
      merges: [],
      rows: { len: 0 },
      cols: { len: 6 },
      rowProvider: ledger(1000, { tall: 7 }),
    }),
  ],
])('random edits of a sheet with %s are undone and redone exactly', (_, record) => {
  for (let seed = 1; seed <= 12; seed++) {
    const random = randomFrom(seed);
    const data = new DataProxy('sheet').setData(record());
    const states = [stateOf(data)];
    // Taken before the first edit and compared at the end, to show that a record once handed out
    // stays as it was.
    const handedOut = data.getData();
    for (let edit = 0; edit < 40; edit++) {
      editAtRandom(data, random);
      expectSoundMerges(data);
      const state = stateOf(data);
      // An edit that changes nothing makes no step of undo. Leaving it out keeps one state for
      // each step, which the walk back relies on.
      if (JSON.stringify(state) !== JSON.stringify(states.at(-1))) states.push(state);
    }
    const last = states.length - 1;
    // Each state is compared before the undo that leaves it, so the loop ends at state 0, where a
    // further undo must return false.
    for (let step = last; step > 0; step--) {
      expect(stateOf(data)).toEqual(states[step]);
      expect(data.undo()).toBe(true);
    }
    expect(stateOf(data)).toEqual(states[0]);
    expect(copyOf(handedOut)).toEqual(states[0]!.record);
    expect(data.undo()).toBe(false);
    // The call itself does the work: it repeats until no step is left to redo.
    while (data.redo());
    expect(stateOf(data)).toEqual(states[last]);
  }
});

test('all that is typed into a cell at one time is one step, and text set at once is another', () => {
  const data = new DataProxy().setData(sheetOf('Sales', [['old', 'b']]));
  const reports: unknown[] = [];
  // Set after loading, so that the load itself is not among the reports.
  data.change = (record) => reports.push(record.rows[0]?.cells[0]?.text);
  for (const text of ['n', 'ne', 'new']) data.setSelectedCellText(text);
  // The text is already there, so nothing is reported, but `finished` seals the step: what is
  // written to the same cell next begins a new one.
  data.setSelectedCellText('new', 'finished');
  data.setCellText(0, 0, 'newer');
  data.setCellText(0, 0, 'newer');
  expect(reports).toEqual(['n', 'ne', 'new', 'newer']);
  // Each entry is the text after a successful undo, or false if there was nothing to undo.
  const undone = [0, 1].map(() => data.undo() && data.getCellTextOrDefault(0, 0));
  expect([undone, data.history.canUndo, data.history.canRedo]).toEqual([['new', 'old'], false, true]);
});

test('writes outside a change are one step when the task ends, and a change that fails leaves nothing', async () => {
  const data = new DataProxy().setData(sheetOf('Sales', [['a', 'b']]));
  const before = data.getData();
  // Written without `changeData`: asking for the cell opens a loose change by itself.
  data.rows.getCellOrNew(0, 0).text = 'x';
  const between = data.getData();
  data.rows.getCellOrNew(0, 1).text = 'y';
  // Lets the pending end of the loose change run before the record is read again.
  await Promise.resolve();
  expect([before, between, data.getData()].map(({ rows }) => [0, 1].map((ci) => rows[0]!.cells[ci]!.text))).toEqual([
    ['a', 'b'],
    ['x', 'b'],
    ['x', 'y'],
  ]);
  // Fails after rows were inserted and the freeze was set, so both must be taken back: one row and
  // `[0, 0]` are expected below.
  const fail = () =>
    data.changeData(() => {
      data.selector.set(0, 0);
      data.insert('row', 3);
      data.setFreeze(1, 1);
      throw new Error('halfway');
    });
  expect(fail).toThrow('halfway');
  // The two undos take back the two writes, which the record read between them has parted. The
  // failed change adds no step of its own.
  expect([data.rows.len, data.freeze, data.undo() && data.undo(), data.getCellTextOrDefault(0, 0)]).toEqual([
    1,
    [0, 0],
    true,
    'a',
  ]);
});

test('a record sets what the model knows and keeps the rest, but reaches no part of the model itself', () => {
  const width = () => 500;
  const data = new DataProxy('', 0, { view: { width, height: () => 300 }, mode: 'read' });
  // Parsed from text because `__proto__` in an object literal would set the prototype, while
  // `JSON.parse` makes it a plain key that reaches the loader.
  const saved = JSON.parse(
    `{"name": "Sales", "freeze": "C3", "settings": {"showGrid": false, "view": {}, "row": {"height": 30}},
      "interfaceData": {"rows": {}}, "getData": 1, "changes": 2, "selector": 3, "constructor": 4, "__proto__": {"polluted": 5}}`,
  );
  // A key that is present but undefined must not replace the default, so `viewReportType` stays 0.
  data.setData({ ...saved, viewReportType: undefined });
  // C3 is the first cell that scrolls: two rows and two columns before it are frozen, and it is
  // saved as C3 again.
  expect([data.name, data.freeze, data.viewReportType, data.getData().freeze]).toEqual(['Sales', [2, 2], 0, 'C3']);
  // The view functions come from the host; the empty `view` in the record must not displace them.
  expect(data.settings).toMatchObject({ showGrid: false, mode: 'read', view: { width } });
  expect([data.rows.getHeight(0), Reflect.get(data, 'interfaceData'), Reflect.get(data, 'polluted')]).toEqual([
    30,
    { rows: {} },
    undefined,
  ]);
  expect(new DataProxy().getData()).toMatchObject({
    name: 'sheet',
    _index: 0,
    freeze: 'A1',
    dataGroupConfig: [{ name: '分组1', group: { type: 2 } }],
  });
});

test('cells of older records are read in the words of today', () => {
  const older = {
    text: 'a',
    data_type: '2',
    Expansion: 1,
    style: 0,
    templateRow: 3,
    dataConfig: { value: 'orders.amount', axisType: 2, Aggregate: 1, data_type: '2' },
  };
  // Rows stand here under their numbers beside `len`, and row 1 has a height but no cells.
  const record = { ...sheetOf('Sales', [[older]]), rows: { len: 3, 0: { cells: { 0: older } }, 1: { height: 40 } } };
  const data = new DataProxy().setData(record as unknown as SheetRecord);
  // Codes become words and `orders.amount` is split into source and field. Style 0 is a valid
  // place in the list and must not get lost as a falsy value.
  expect(data.getCell(0, 0)).toEqual({
    text: 'a',
    dataType: 'number',
    expansion: 'down',
    styleRef: 0,
    o_r: 3,
    binding: { source: 'orders', field: 'amount', role: 'measure', aggregate: 'sum', fieldType: 'number' },
  });
  expect([data.rows.getHeight(1), data.getCell(1, 0)]).toEqual([40, null]);
});

/**
 * `expand` counts the lines after the cell that belong to it: rows below for type 1, columns to
 * the right for type 2.
 */
const tree = (expand: number, isUnfold = true, type: 1 | 2 = 1) => ({
  text: 'node',
  tree: { type, expand, isUnfold, icon: true, foldIcon: 'minus', unfoldIcon: '' },
});

test('a tree cell hides and shows what belongs to it, and undo does too', () => {
  const data = new DataProxy().setData(
    sheetOf('Tree', [
      [tree(3)],
      [tree(1, false)],
      ['leaf'],
      ['leaf'],
      ['', tree(2, true, 2), tree(1, false, 2), 'x', 'y'],
    ]),
  );
  const hidden = () => [0, 1, 2, 3, 4].filter((row) => data.rows.isHide(row));
  expect(data.treeIcon(0, 0)).toBe('minus');
  // Row 0 owns the next three rows, so rows 1 to 3 disappear, including the inner node in row 1.
  data.setUnfolded(0, 0, false);
  expect([hidden(), data.treeIcon(0, 0), data.getData().rows[2]?.hide]).toEqual([
    [1, 2, 3],
    'fa fa-plus-square-o',
    true,
  ]);
  // Unfolding rows also opens the nodes inside: row 1 was loaded as folded and is unfolded now.
  // Undo has to restore that flag together with the hidden rows.
  data.setUnfolded(0, 0, true);
  expect([hidden(), data.isUnfolded(1, 0)]).toEqual([[], true]);
  data.undo();
  expect([hidden(), data.isUnfolded(1, 0)]).toEqual([[1, 2, 3], false]);
  // Column 1 owns columns 2 and 3. Column 2 is itself a folded node that owns column 3, which is
  // why column 3 stays hidden when column 1 opens again.
  data.setUnfolded(4, 1, false);
  expect([1, 2, 3, 4].map((column) => data.cols.isHide(column))).toEqual([false, true, true, false]);
  data.setUnfolded(4, 1, true);
  // What a folded column inside hides stays hidden.
  expect([1, 2, 3, 4].map((column) => data.cols.isHide(column))).toEqual([false, false, true, false]);
});

test('folding 500,000 rows on demand takes none of them out of the provider', () => {
  // Rows 2 to 499,999 are hidden, which is 499,998 rows and just what the tree cell in row 1 owns.
  // That leaves 500,002 rows of 25 pixels.
  const provider = ledger(1_000_000, { hidden: (row) => row > 1 && row < 500_000 });
  const cell = tree(499_998, false);
  // Taken out before it is replaced; otherwise the new function would call itself without end.
  const { getRow } = provider;
  provider.getRow = (row) => (row === 1 ? { cells: { 0: cell } } : getRow(row));
  const data = new DataProxy().setData({ ...sheetOf('Tree', []), cols: { len: 3 }, rowProvider: provider });
  expect([data.isUnfolded(1, 0), data.rows.totalHeight()]).toEqual([false, 500_002 * 25]);
  data.setUnfolded(1, 0, true);
  expect([data.isUnfolded(1, 0), data.rows.totalHeight()]).toEqual([true, 1_000_000 * 25]);
  // Only the row of the tree cell is stored, since its own flag changed. The rows it shows again
  // are not copied into the record.
  expect(Object.keys(data.getData().rows)).toEqual(['1', 'len']);
  data.undo();
  expect(data.rows.totalHeight()).toBe(500_002 * 25);
});

test('whoever selects a million rows and presses Delete or pastes is refused at once', () => {
  const data = new DataProxy().setData({ ...sheetOf('Ledger', []), cols: { len: 3 }, rowProvider: ledger(1_000_000) });
  const reasons: string[] = [];
  const refuse = (reason: string) => reasons.push(reason);
  // Copied while the selection is still small, so that it is the size of the target that gets the
  // paste refused.
  data.copy();
  data.selector.range = { sri: 0, sci: 0, eri: 999_999, eci: 2 };
  data.deleteCell('text', refuse);
  data.paste('text', refuse);
  data.autofill(data.selector.range, refuse);
  expect(reasons).toEqual(Array(3).fill('选中的行太多，无法修改'));
  expect([data.rows.hasStored, data.history.canUndo]).toEqual([false, false]);
});

test('hidden rows and columns at the ends of a sheet come back with their neighbours', () => {
  const data = new DataProxy('Sales').setData(sheetOf('Sales', [['a', 'b', 'c', 'd'], ['a'], ['a'], ['a']]));
  const shown = () => [data.rows, data.cols].map(({ axis }) => [0, 1, 2, 3].filter((line) => axis.size(line) > 0));
  for (const areColumns of [true, false]) {
    for (const line of [0, 1, 3]) {
      // The same number serves as row and column, so one loop can hide lines of either kind.
      data.selector.set(line, line);
      data.hideRowsOrCols(areColumns);
    }
  }
  expect(shown()).toEqual([[2], [2]]);
  data.selector.set(2, 2);
  data.unhideRowsOrCols(true);
  expect(shown()).toEqual([[2], [0, 1, 2, 3]]);
  data.unhideRowsOrCols(false);
  expect(shown()[0]).toEqual([0, 1, 2, 3]);
});

test('a validation of a template holds for all cells that its own has become', () => {
  const record = sheetOf('Form', [['x'], ['x'], ['x'], ['x']], { validations: [{ range: 'A2', type: 'number' }] });
  const invalid = (data: DataProxy) => [0, 1, 2, 3].filter((row) => data.isInvalid(row, 0));
  expect(invalid(new DataProxy().setData(record))).toEqual([1]);
  // `or` gives the template row of each shown row. Rows 1 and 2 both come from template row 1,
  // which is A2, so both are checked; row 3 comes from row 2 and is not.
  expect(invalid(new DataProxy().setData({ ...record, or: { 0: 0, 1: 1, 2: 1, 3: 2 } }))).toEqual([1, 2]);
});

test('an empty cell that a change leaves behind is not there, also when the change itself is kept', () => {
  const data = new DataProxy().setData(sheetOf('Sales', [['a'], []]));
  const before = stateOf(data);
  data.changeData(() => {
    data.rows.getCellOrNew(0, 0).text = 'b';
    // Asking for the cell creates it, but nothing is written to it, so neither undo nor redo may
    // leave a trace of it.
    data.rows.getCellOrNew(1, 0);
  });
  const after = stateOf(data);
  expect(data.undo() && stateOf(data)).toEqual(before);
  expect(data.redo() && stateOf(data)).toEqual(after);
});

test('rows on demand that were emptied take no paper, except below a merged cell that reaches there', () => {
  const made = ledger(100);
  const provider = { ...made, getRow: (row: number) => (row < 60 ? made.getRow(row) : { cells: { 0: { text: '' } } }) };
  const data = new DataProxy('Ledger').setData({ ...sheetOf('Ledger', []), cols: { len: 3 }, rowProvider: provider });
  // Rows 0 to 59 are used, and the end lies one behind the last of them.
  expect(data.contentRange().eri).toBe(60);
  // The merge begins in row 49, within the used rows, and ends in row 69, so the content now ends
  // at 70.
  data.merges.names = ['B50:B70'];
  expect(data.contentRange().eri).toBe(70);
});
