/*
 * Times the tree of data sheets and the table of a preview on large made-up data. The data follow
 * from fixed formulas, so each run works on the same values. Filtering and sorting share one tree
 * that is built beforehand, and both preview cases use one answer, once as JSON text and once as
 * it is.
 */
import { bench } from '../../../e2e/kit/bench';
import type { DataAssetFolder } from '../../services/dataAsset';
import { filterResources } from '../../shell/ui/resource/resourceNode';
import { sortTree } from '../../shell/ui/resource/sortTree';
import { toResourceTree } from '../../shell/ui/resource/toResourceTree';
import { isWantedNode, NO_FILTER } from './page/filter';
import { columnsOf, pageOf, sortRows } from './preview/previewTable';

/**
 * 300 folders with 17 sheets each make 5100 sheets.
 */
const root: DataAssetFolder = {
  id: 1,
  name: '数据中心',
  subs: Array.from({ length: 300 }, (_, folder) => ({
    id: folder + 2,
    name: `文件夹 ${folder}`,
    subs: [],
    datasheets: Array.from({ length: 17 }, (_, sheet) => ({
      id: folder * 17 + sheet,
      name: `${'订单库存客户'[sheet % 6]}表 ${(folder * 7919 + sheet) % 5000}`,
      type: 1,
    })),
  })),
};
const read = () => toResourceTree(root, { entities: 'datasheets', type: 'datasheet' });
const tree = [read()];

bench('5000 sheets in 300 folders: the tree is built', { run: read, goal: 'at most 100 ms' });
bench('5000 sheets: filtered by a letter', {
  run: () => filterResources(tree, (node) => isWantedNode(node, '客', NO_FILTER)),
  goal: 'at most 100 ms',
});
bench('5000 sheets: sorted by name', { run: () => sortTree(tree, 'name'), goal: 'at most 100 ms' });

/**
 * Every fifth column holds texts, beginning with column 0. As 7919 and 10 000 share no factor,
 * column 0 has 10 000 different texts, so sorting by it can't profit from repeated ones.
 */
const answer = {
  columns: Array.from({ length: 50 }, (_, column) => `列 ${column}`),
  data: Array.from({ length: 10_000 }, (_, row) =>
    Array.from({ length: 50 }, (_, column) => (column % 5 ? (row * column) % 9973 : `客户 ${(row * 7919) % 10_000}`)),
  ),
};
const text = JSON.stringify(answer);

bench('a preview of 10 000 rows x 50 columns: from the reply to the first page', {
  run: () => {
    const reply = JSON.parse(text);
    const columns = columnsOf(reply, []);
    return pageOf(sortRows(reply.data, columns), { current: 1, pageSize: 20, total: 10_000 });
  },
  // The run parses too, so the goal leaves columns, rows and page half of the parsing time.
  baseline: () => JSON.parse(text),
  goal: 'at most 1.5 times as long as JSON.parse',
});
bench('10 000 rows sorted by a text column', {
  run: () => sortRows(answer.data, columnsOf(answer, []), { position: 0, order: 'ascend' }),
  goal: 'at most 100 ms',
});
