import { expect, test } from 'vitest';
import { ledger, sheetOf } from '../fixtures';
import { DataProxy } from '../model/DataProxy';

const VIEW = { width: () => 420, height: () => 300 };

/** Two frozen rows and a frozen column, a hidden and a left-out row, a hidden column, a merge across them. */
function sheetInView(scale: number): DataProxy {
  const texts = Array.from({ length: 40 }, (_, row) => Array.from({ length: 12 }, (_, column) => `${row}:${column}`));
  const record = sheetOf('Sales', texts, { freeze: 'B3', merges: ['D7:F9'] });
  record.rows[3] = { cells: {}, height: 40 };
  record.rows[5] = { cells: {}, hide: true };
  record.rows[6]!.cells[3] = { text: 'merged', merge: [2, 2] };
  record.cols[2] = { width: 33 };
  record.cols[4] = { hide: true };
  const data = new DataProxy('Sales', 0, { view: VIEW, showBottombar: false, showPreviewToolbar: false }).setData(
    record,
  );
  data.exceptRowSet = new Set([10]);
  data.sheetScale = scale;
  return data;
}

test.each([0.5, 1, 2])('at zoom %s each pixel of the view finds the cell that is drawn there', (scale) => {
  const data = sheetInView(scale);
  data.scrollx(50);
  data.scrolly(190);
  const { width, height } = data.headers;
  const inView = data.viewRange();
  const [frozenWidth, frozenHeight] = [data.freezeTotalWidth(), data.freezeTotalHeight()];
  const wrong: string[] = [];
  for (let y = 0; y < data.viewHeight(); y += 3) {
    for (let x = 0; x < data.viewWidth(); x += 7) {
      const { ri, ci, isout } = data.getCellRectByXY(x, y, true);
      if (ri < 0 || ci < 0) {
        if (ri < 0 !== y < height || ci < 0 !== x < width) wrong.push(`${x}, ${y}: no header`);
        continue;
      }
      const { left, top, width: cellWidth, height: cellHeight } = data.getRect({ sri: ri, sci: ci, eri: ri, eci: ci });
      const [inX, inY] = [x - width - left, y - height - top];
      const isInCell = inX >= 0 && inX < cellWidth && inY >= 0 && inY < cellHeight;
      const isInColumns = x < width + frozenWidth || (ci >= inView.sci && ci <= inView.eci);
      const isInRows = y < height + frozenHeight || (ri >= inView.sri && ri <= inView.eri);
      if (isout || !isInCell || !isInColumns || !isInRows) wrong.push(`${x}, ${y}: ${ri}, ${ci}`);
    }
  }
  expect(wrong).toEqual([]);
});

test('a point on merged cells gives the first of them and their whole room', () => {
  const data = sheetInView(1);
  const { left, top } = data.getRect({ sri: 7, sci: 5, eri: 7, eci: 5 });
  const { width, height } = data.headers;
  const point = [left + width + 1, top + height + 1] as const;
  expect(data.getCellRectByXY(...point)).toMatchObject({
    ri: 6,
    ci: 3,
    mergeRi: 6,
    mergeCi: 3,
    left: left + width - 100, // one of the columns is hidden
    top: top + height - 25,
    width: 200,
    height: 75,
  });
  expect(data.getCellRectByXY(...point, true)).toMatchObject({ ri: 7, ci: 5, mergeRi: 6, mergeCi: 3 });
  expect(data.cellRect(6, 3, 0, 0, { sri: 7, sci: 0, eri: 20, eci: 3 }).splitRange).toEqual({
    sri: 7,
    sci: 3,
    width: 100,
    height: 50,
  });
});

test('the end of the sheet, hidden headers and a repeated scroll', () => {
  const data = sheetInView(1);
  expect(data.viewHeight()).toBe(300);
  data.sheetScale = 0.5;
  expect([data.viewHeight(), data.viewHeight(true)]).toEqual([600, 300]);
  expect(data.getCellRectByXY(9999, 9999)).toMatchObject({ ri: 39, ci: 11, isout: true });
  data.settings = { ...data.settings, hideRowCol: true };
  expect(data.getCellRectByXY(0, 0)).toMatchObject({ ri: 0, ci: 0 });
  let moves = 0;
  data.scrolly(100, () => moves++);
  data.scrolly(100, () => moves++);
  data.scrolly(40, () => moves++);
  expect([moves, data.scroll.YDirection, data.scroll.lastY]).toEqual([2, -1, 100]);
  const { ri } = data.scroll;
  data.changeData(() => data.rows.setHide(2, true, 9));
  expect([ri, data.scroll.ri, data.viewRange().sri]).toEqual([3, 12, 12]);
});

test.each([
  ['rows of one height', {}],
  ['rows of two heights', { tall: 10 }],
  ['hidden rows', { tall: 10, hidden: (row: number) => row % 9 === 4 }],
])('over a provider with %s, changed heights agree with a plain sum', (_, options) => {
  const provider = ledger(5000, options);
  const data = new DataProxy('Ledger').setData({ ...sheetOf('Ledger', []), rowProvider: provider });
  for (let edit = 0; edit < 50; edit++) {
    const row = (edit * 997) % 5000;
    if (edit % 5 === 0) data.rows.setHide(row, edit % 2 === 0, row + 7);
    else data.changeData(() => data.rows.setHeight(row, 30 + edit));
  }
  const { axis } = data.rows;
  let top = 0;
  const wrong: number[] = [];
  for (let row = 0; row < 5000; row++) {
    const height = data.rows.isHide(row) ? 0 : (data.rows.get(row)?.height ?? 25);
    const isFound = height === 0 || [top, top + height - 1].every((distance) => axis.at(distance).index === row);
    if (axis.start(row) !== top || axis.size(row) !== height || !isFound) wrong.push(row);
    top += height;
  }
  expect(wrong).toEqual([]);
  expect([axis.total(), data.rows.sumHeight(100, 200)]).toEqual([top, axis.start(200) - axis.start(100)]);
  expect(data.rows.rangeReduceIf(100, 200, 1e9)[0]).toBe(200);
  expect(data.rows.rangeReduceIf(7, 7, 10)).toEqual([7, 0, 25]);
  data.destroy();
  data.destroy();
  expect(provider.destroyed).toBe(1);
});
