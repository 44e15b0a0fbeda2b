import { expect, test } from 'vitest';
import type { SheetRecord } from '../../../contracts/sheet';
import { ledger, sheetOf } from '../fixtures';
import { DataProxy } from './DataProxy';

/** The same numbers in every run. */
function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return Math.floor((state / 2147483648) * below);
  };
}

const copyOf = (record: SheetRecord): unknown => JSON.parse(JSON.stringify(record));
/** Hidden rows of a provider show in no record. */
const stateOf = (data: DataProxy) => ({ record: copyOf(data.getData()), height: data.rows.totalHeight() });

function editAtRandom(data: DataProxy, random: (below: number) => number): void {
  const { selector } = data;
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
      selector.set(...anyCell());
      data.paste((['all', 'text', 'format'] as const)[random(3)]);
    },
  ];
  edits[random(edits.length)]!();
}

/** Every merge stands once in the list and once in its anchor, and no two of them share a cell. */
function expectSoundMerges(data: DataProxy): void {
  const listed = data.merges.ranges.map(({ sr, sc, er, ec }) => `${sr},${sc}:${er - sr},${ec - sc}`);
  const anchors: string[] = [];
  data.rows.each((ri) => {
    data.rows.eachCells(ri, (ci, { merge }) => merge && anchors.push(`${ri},${ci}:${merge.join()}`));
  });
  expect(anchors.sort()).toEqual(listed.sort());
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
    const handedOut = data.getData();
    for (let edit = 0; edit < 40; edit++) {
      editAtRandom(data, random);
      expectSoundMerges(data);
      const state = stateOf(data);
      if (JSON.stringify(state) !== JSON.stringify(states.at(-1))) states.push(state);
    }
    const last = states.length - 1;
    for (let step = last; step > 0; step--) {
      expect(stateOf(data)).toEqual(states[step]);
      expect(data.undo()).toBe(true);
    }
    expect(stateOf(data)).toEqual(states[0]);
    expect(copyOf(handedOut)).toEqual(states[0]!.record);
    expect(data.undo()).toBe(false);
    while (data.redo());
    expect(stateOf(data)).toEqual(states[last]);
  }
});
