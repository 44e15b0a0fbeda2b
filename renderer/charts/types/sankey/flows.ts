import type { PlainRecord } from '../../../kernel/records';
import { chartshow } from '../../core/base/chartshow';
import { largestPlaces } from '../shared/largest';

/** A member of one of the two dimensions. */
export interface FlowNode extends PlainRecord {
  name: string;
  /** The dimension: 0 the first, 1 the second. */
  col: 0 | 1;
  id?: string;
}

export interface Flow extends PlainRecord {
  source: string;
  target: string;
  value: number;
  /** The members of the first and the second dimension. */
  ends: [to: string, from: string];
  /** The row, if it is a single one. */
  dataIndex?: number;
}

/** What a row calls one of its ends. */
const endName = (value: unknown): string => String(value ?? '-');

/** Names that are whole numbers come first, by their size. */
const isIndex = (name: string) => /^(0|[1-9]\d*)$/.test(name) && Number(name) < 2 ** 32 - 1;

function inOrder(names: Iterable<string>): string[] {
  const all = [...names];
  const numbers = all.filter(isIndex).sort((one, other) => Number(one) - Number(other));
  return [...numbers, ...all.filter((name) => !isIndex(name))];
}

/** Whether some flow comes back to where it began. */
function holdsRing(flows: readonly Flow[]): boolean {
  const targets = new Map<string, string[]>();
  const open = new Map<string, number>();
  for (const { source, target } of flows) {
    targets.set(source, [...(targets.get(source) ?? []), target]);
    open.set(target, (open.get(target) ?? 0) + 1);
  }
  // Whatever nothing flows into can't be in a ring: it goes, with its flows.
  const free = [...targets.keys()].filter((name) => !open.get(name));
  let left = flows.length;
  for (let name = free.pop(); name !== undefined; name = free.pop()) {
    for (const target of targets.get(name) ?? []) {
      left--;
      open.set(target, open.get(target)! - 1);
      if (open.get(target) === 0) free.push(target);
    }
  }
  return left > 0;
}

const flowBetween = (target: string, source: string, value: number, dataIndex?: number): Flow => ({
  source,
  target,
  value,
  dataIndex,
  ends: [target, source],
});

/** Of a dimension with very many members, all but the largest are one. */
function joinSmall(flows: Flow[]): Flow[] {
  const [nameTarget, nameSource] = [0, 1].map((end) => {
    const sizes = new Map<string, number>();
    for (const { ends, value } of flows) sizes.set(ends[end]!, (sizes.get(ends[end]!) ?? 0) + value);
    const members = [...sizes.keys()];
    const largest = new Set(largestPlaces([...sizes.values()]).map((place) => members[place]));
    return ({ ends }: Flow) => (largest.has(ends[end]) ? ends[end]! : chartshow.t('qita'));
  }) as [(flow: Flow) => string, (flow: Flow) => string];
  const joined = new Map<string, Flow>();
  const own = flows.filter((flow) => {
    const ends = [nameTarget(flow), nameSource(flow)] as const;
    if (ends[0] === flow.target && ends[1] === flow.source) return true;
    const key = JSON.stringify(ends);
    joined.set(key, flowBetween(...ends, (joined.get(key)?.value ?? 0) + flow.value));
    return false;
  });
  return [...own, ...joined.values()];
}

/**
 * Flows from the second dimension of each row to the first. Both share their names, unless that would make a ring, which
 * can't be drawn: then each dimension has nodes of its own.
 */
export function flowsOf(rows: readonly (readonly unknown[])[]): { data: FlowNode[]; links: Flow[] } {
  const all = rows
    .map(([to, from, value], dataIndex) => flowBetween(endName(to), endName(from), Number(value), dataIndex))
    .filter(({ value }) => value > 0 && Number.isFinite(value));
  const links = joinSmall(all);
  if (holdsRing(links)) return apart(links);
  const columns = new Map<string, 0 | 1>();
  for (const { source, target } of links) columns.set(source, 1).set(target, 0);
  return { data: inOrder(columns.keys()).map((name) => ({ name, col: columns.get(name)! })), links };
}

/** The nodes with the rows that flow into each of them, or out where nothing flows in. */
export function withRows(nodes: readonly FlowNode[], flows: readonly Flow[]): FlowNode[] {
  const rowsAt = (end: 'source' | 'target') => {
    const rows = new Map<string, number[]>();
    for (const flow of flows) rows.set(flow[end], []);
    for (const flow of flows) if (flow.dataIndex !== undefined) rows.get(flow[end])!.push(flow.dataIndex);
    return rows;
  };
  const [into, out] = [rowsAt('target'), rowsAt('source')];
  const rowsOf = ({ id, name }: FlowNode) => into.get(id ?? name) ?? out.get(id ?? name);
  return nodes.map((node) => ({ ...node, sourceIndexes: rowsOf(node) }));
}

function apart(links: readonly Flow[]): { data: FlowNode[]; links: Flow[] } {
  const nodesOf = (col: 0 | 1, names: string[]): FlowNode[] =>
    inOrder(new Set(names)).map((name) => ({ id: `${col}:${name}`, name, col }));
  return {
    data: [
      ...nodesOf(
        1,
        links.map(({ source }) => source),
      ),
      ...nodesOf(
        0,
        links.map(({ target }) => target),
      ),
    ],
    links: links.map((link) => ({ ...link, source: `1:${link.source}`, target: `0:${link.target}` })),
  };
}
