import { type Cell, number, type SampleTable, text } from '../../store/tables';

const WAREHOUSES = ['上海仓', '广州仓', '成都仓', '武汉仓', '天津仓'];

/** Each warehouse sends something to every other one. */
function* pairs(): Generator<Cell[]> {
  for (const [from, source] of WAREHOUSES.entries()) {
    for (const [to, target] of WAREHOUSES.entries()) {
      if (from !== to) yield [target, source, 40 + ((from * 37 + to * 53) % 160)];
    }
  }
}

/** Transfers between the same five warehouses: what flows out comes back in the end. */
export const transfers: SampleTable = {
  id: 110,
  name: '仓库调拨',
  folder: '销售',
  columns: [text('调入仓库'), text('调出仓库'), number('箱数')],
  rows: pairs,
};
