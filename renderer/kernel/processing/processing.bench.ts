/*
 * Times two parts of processing: the building of parent chains over a tree of 100,000 rows, and a
 * run of five confirmed steps over 1000 rows. Both inputs are built once while the module loads,
 * so their cost stays out of the timed functions. The chains are held against a plain Map of the
 * same trimmed ids, the five steps against a fixed time.
 */
import { bench } from '../../../e2e/kit/bench';
import type { DatasheetColumn } from '../../contracts/data';
import { buildRelationChains } from './hierarchy';
import { executePipeline, PROCESS_NODE_TYPES } from './pipeline';
import type { PipelineNode, Row } from './records';

/**
 * Places 1 to 5 point to n1; place 6 gives floor(5 / 5) + 1 = 2, so n7 stands below n2.
 */
const WIDTH = 5;
/** A tree in which each row has five below it, eight levels deep. */
const tree: Row[] = Array.from({ length: 100_000 }, (_, place) => ({
  id: `n${place + 1}`,
  above: place ? `n${Math.floor((place - 1) / WIDTH) + 1}` : '',
}));

bench('the chains of 100,000 rows', {
  run: () => buildRelationChains(tree, 'id', 'above', 20, []).length,
  baseline() {
    const index = new Map<string, Row>();
    for (const row of tree) index.set(String(row.id).trim(), row);
    return index.size;
  },
  goal: 'at most 3 times as long as an index of the rows',
});

const rows: Row[] = Array.from({ length: 1000 }, (_, place) => ({ a: String(place), b: place % 7, c: place }));
const fields = ['a', 'b', 'c'].map((name): DatasheetColumn => ({ o_name: name, name, data_type: 3, valid: true }));
const { SELECT_FIELDS, ORDER_FIELDS, CAST_FIELDS, EXPAND_COLUMNS } = PROCESS_NODE_TYPES;
/**
 * The last step asks for columns 6 and 5, which the input rows lack, so it has to follow the
 * expanding step.
 */
const chain = [
  { type: SELECT_FIELDS, config: { fields: ['a', 'b', 'c'] } },
  { type: ORDER_FIELDS, config: { fields: ['c', 'a'] } },
  { type: CAST_FIELDS, config: { fields: ['a', 'b'], dataType: 2 } },
  {
    type: EXPAND_COLUMNS,
    config: { indexField: 'b', rowFields: ['a'], rowValues: ['0', '1', '2', '3', '4', '5', '6'], valueFields: ['c'] },
  },
  { type: ORDER_FIELDS, config: { fields: ['6', '5'] } },
].map((node, id): PipelineNode => ({ ...node, id: String(id), configStatus: 'submitted' }));

bench('five steps over 1000 rows', { run: () => executePipeline(rows, fields, chain), goal: 'at most 20 ms' });
