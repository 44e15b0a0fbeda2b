/** The rows above each row, where a sheet holds a hierarchy: by a code with a part for each level, or by the parent's id. */
import type { DatasheetColumn, Diagnostic } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import { error, fieldNamed, type Row } from './records';

/** The top first. A level whose row is missing is empty. */
export type Chain = (Row | undefined)[];

/** A chain with one more level, in a list of just its length: one that grows keeps room for twenty more. */
function extended(chain: Chain, row: Row | undefined): Chain {
  const longer: Chain = new Array(chain.length + 1);
  for (let level = 0; level < chain.length; level++) longer[level] = chain[level];
  longer[chain.length] = row;
  return longer;
}

const keyOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value).trim());

const ROOTS = new Set(['', '0', '-1']);
export const isRootParentValue = (key: string): boolean => ROOTS.has(key);

/** Characters for each level: a whole number from 1. */
export function getHierarchyLength(value: unknown): number {
  const length = Number(value);
  return Number.isInteger(length) && length >= 1 ? length : 1;
}

/** Whoever takes a field of notes for the code would get a column for each letter. */
const MOST_LEVELS = 100;

export function buildOneColumnChains(
  rows: readonly Row[],
  codeField: string,
  config: Json,
  diagnostics: Diagnostic[],
): Chain[] {
  const codes = rows.map((row) => keyOf(row[codeField]));
  const first = codes.find(Boolean);
  if (!first) {
    if (rows.length) diagnostics.push(error('relation_not_found', '未识别到一列模式所需的层级标识'));
    return [];
  }
  const isFixed = codes.every((code) => !code || code.length === first.length);
  const width = isFixed ? getHierarchyLength(config.divideLength) : 1;
  if (codes.some((code) => code.length > MOST_LEVELS * width)) {
    const details = { field: codeField, maxDepth: MOST_LEVELS };
    diagnostics.push(error('depth_limit', '层级关系超过最大深度', details));
    return [];
  }
  const index = new Map<string, Row>();
  for (const [place, code] of codes.entries()) if (code && !index.has(code)) index.set(code, rows[place]!);

  // Rows share what is above them: each part of a code is looked up once.
  const above = new Map<string, Chain>([['', []]]);
  function chainOf(prefix: string, length: number): Chain {
    const id = isFixed ? prefix.padEnd(length, '0') : prefix;
    const end = Math.max(0, Math.ceil(prefix.length / width) - 1) * width;
    return extended(chainAbove(prefix.slice(0, end), length), index.get(id));
  }
  function chainAbove(prefix: string, length: number): Chain {
    let chain = above.get(prefix);
    if (!chain) {
      chain = chainOf(prefix, length);
      above.set(prefix, chain);
    }
    return chain;
  }
  return codes.map((code) => {
    if (code) return chainOf(code, code.length);
    diagnostics.push(error('empty_node_id', '分层依据字段存在空值', { field: codeField }));
    return [];
  });
}

/** The two fields of the relation, when both are there and differ. */
export function resolveOneColumnRelation(
  _rows: readonly Row[],
  fields: readonly DatasheetColumn[],
  config: Json,
): { relation: { nodeField: string; parentField: string } | null } {
  const nodeField = keyOf(config.relationNodeField || config.nodeField);
  const parentField = keyOf(config.relationParentField || config.parentField);
  const isKnown = nodeField !== parentField && [nodeField, parentField].every((key) => key && fieldNamed(fields, key));
  return { relation: isKnown ? { nodeField, parentField } : null };
}

const ROOT = -2;
const LOST = -1;

export function buildRelationChains(
  rows: readonly Row[],
  nodeField: string,
  parentField: string,
  maxDepth: number,
  diagnostics: Diagnostic[],
): Chain[] {
  const index = new Map<string, number>();
  let count = 0;
  // From the end, so that of several rows with an id the first one keeps it.
  for (let rowIndex = rows.length - 1; rowIndex >= 0; rowIndex--) {
    const key = keyOf(rows[rowIndex]![nodeField]);
    if (!key) continue;
    index.set(key, rowIndex);
    count++;
  }
  /** By row: the row that holds its id; -1 without an id. */
  const holders = new Int32Array(rows.length);
  for (let rowIndex = 0; rowIndex < rows.length; rowIndex++) holders[rowIndex] = rowIndex;
  if (count < rows.length || index.size < count) {
    for (const [rowIndex, row] of rows.entries()) {
      const key = keyOf(row[nodeField]);
      const holder = index.get(key) ?? -1;
      holders[rowIndex] = holder;
      if (holder === rowIndex) continue;
      const details = { rowIndex, field: nodeField };
      diagnostics.push(
        holder < 0
          ? error('empty_node_id', '节点标识字段存在空值', details)
          : error('duplicate_node_id', '节点标识字段存在重复值', { ...details, value: key }),
      );
    }
  }
  /** By row: the one that holds its parent's id. */
  const parents = new Int32Array(rows.length);
  let lastKey = '';
  let lastParent = ROOT;
  for (let rowIndex = 0; rowIndex < rows.length; rowIndex++) {
    const key = keyOf(rows[rowIndex]![parentField]);
    // Rows with the same parent often stand together.
    if (key !== lastKey) {
      lastParent = isRootParentValue(key) ? ROOT : (index.get(key) ?? LOST);
      lastKey = key;
    }
    parents[rowIndex] = lastParent;
  }
  /** By the row that holds an id: the last walk that came past it. */
  const visits = new Int32Array(rows.length).fill(-1);
  const chains: Chain[] = new Array(rows.length);
  const reachesRoot = new Uint8Array(rows.length);

  function walk(rowIndex: number): Chain {
    const chain: Row[] = [];
    let current = rowIndex;
    for (let step = 0; step < maxDepth; step++) {
      const holder = holders[current]!;
      if (holder < 0 || visits[holder] === rowIndex) {
        diagnostics.push(error('cycle', '构建结果中存在死循环列，请重新调整配置数据', { rowIndex }));
        return chain.reverse();
      }
      visits[holder] = rowIndex;
      chain.push(rows[current]!);
      const parent = parents[current]!;
      if (parent === ROOT) {
        reachesRoot[rowIndex] = 1;
        return chain.reverse();
      }
      if (parent === LOST) {
        const details = { rowIndex, value: keyOf(rows[current]![parentField]), field: parentField };
        diagnostics.push(error('orphan', '父节点标识未找到对应节点', details));
        return chain.reverse();
      }
      current = parent;
    }
    diagnostics.push(error('depth_limit', '层级关系超过最大深度', { rowIndex, maxDepth }));
    return chain.reverse();
  }

  for (let rowIndex = 0; rowIndex < rows.length; rowIndex++) {
    const parent = parents[rowIndex]!;
    const above = parent >= 0 && reachesRoot[parent] ? chains[parent] : undefined;
    // What is above a row is known when its parent came before it. A row with another's id may meet itself there.
    if (above && above.length < maxDepth && holders[rowIndex] === rowIndex) {
      chains[rowIndex] = extended(above, rows[rowIndex]);
      reachesRoot[rowIndex] = 1;
    } else chains[rowIndex] = walk(rowIndex);
  }
  return chains;
}
