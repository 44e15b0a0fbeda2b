import { type Cell, number, type SampleTable, text } from '../../store/tables';

/** Each with its place, as longitude and latitude. */
const WAREHOUSES = [
  ['上海仓', '121.47,31.23'],
  ['广州仓', '113.26,23.13'],
  ['成都仓', '104.07,30.66'],
  ['武汉仓', '114.31,30.59'],
  ['天津仓', '117.20,39.08'],
] as const;

/** Each warehouse sends something to every other one. */
function* pairs(): Generator<Cell[]> {
  for (const [from, [source, start]] of WAREHOUSES.entries()) {
    for (const [to, [target, end]] of WAREHOUSES.entries()) {
      if (from !== to) yield [target, source, 40 + ((from * 37 + to * 53) % 160), start, end];
    }
  }
}

/** Transfers between the same five warehouses: what flows out comes back in the end. */
export const transfers: SampleTable = {
  id: 110,
  name: '仓库调拨',
  folder: '销售',
  columns: [text('调入仓库'), text('调出仓库'), number('箱数'), text('调出坐标'), text('调入坐标')],
  rows: pairs,
};
