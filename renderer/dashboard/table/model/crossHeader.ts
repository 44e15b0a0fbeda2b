import type { BranchAxis, HeaderBranch, HeaderCell, TableColumn, TableField, TotalSetting } from './contracts';
import type { Group, Grouping, IsFolded } from './Grouping';
import { scopesOf, totalName } from './totals';

/** The columns under one heading: a combination of the upper dimensions, a folded group of them, or a total. */
export interface Block extends Group {
  total?: { setting: TotalSetting; place: number };
}

/** The blocks with their totals, each beside what it sums up. A folded group is its own total. */
export function withTotalBlocks(
  shown: readonly Group[],
  grouping: Grouping,
  fields: readonly TableField[],
  totals: readonly TotalSetting[],
): Block[] {
  const before = new Map<number, Block[]>();
  const behind = new Map<number, Block[]>();
  const scopes = scopesOf(totals, fields);
  for (const [place, setting] of totals.entries()) {
    const scope = scopes[place];
    if (scope === undefined || scope >= grouping.depth - 1) continue;
    const isFirst = setting.TotalPosition === 'left' || setting.TotalPosition === 'top';
    for (const group of grouping.groupsAt(scope)) {
      const inside = shown.filter(({ start, end }) => start >= group.start && end <= group.end);
      if (inside.length === 0 || inside[0]!.level <= scope) continue;
      const [places, item] = isFirst ? [before, group.start] : [behind, group.end];
      places.set(item, [...(places.get(item) ?? []), { ...group, total: { setting, place } }]);
    }
  }
  return shown.flatMap((group) => [...(before.get(group.start) ?? []), group, ...(behind.get(group.end) ?? [])]);
}

interface CrossHeaderRequest {
  columns: readonly TableColumn[];
  /** How many columns stand before the values. */
  lead: number;
  blocks: readonly Block[];
  grouping: Grouping;
  /** The names of the dimensions across the top, and how the value of a group is written. */
  names: readonly string[];
  write(group: Group): string;
  /** What stands over a column itself. */
  nameOf(column: TableColumn): string;
  foldedRows: IsFolded | undefined;
  foldedColumns: IsFolded | undefined;
  rowBranches: readonly string[];
  columnBranches: readonly string[];
}

/** Folds all branches of an axis; nothing where there are none. */
function foldAll(axis: BranchAxis, branches: readonly string[], isFolded: IsFolded | undefined): HeaderBranch[] {
  if (branches.length === 0) return [];
  return [{ axis, isExpanded: !isFolded || branches.some((key) => !isFolded(key)) }];
}

/** A row for each dimension across the top, and one with the names of all columns. */
export function createCrossHeader(request: CrossHeaderRequest): HeaderCell[][] {
  const { columns, lead, blocks, grouping, names, write, foldedColumns } = request;
  const depth = names.length;
  const measures = (columns.length - lead) / Math.max(1, blocks.length);
  const groupCell = (group: Group): HeaderCell => {
    const key = grouping.keyOf(group);
    const branches = grouping.isBranch(group)
      ? [{ axis: 'column' as const, key, isExpanded: !foldedColumns?.(key) }]
      : [];
    return { key, text: write(group), rowSpan: 1, colSpan: 0, branches };
  };
  const upper = names.map((name, level) => {
    const corner: HeaderCell = {
      key: `corner:${level}`,
      text: name,
      rowSpan: 1,
      colSpan: lead,
      branches: level === 0 ? foldAll('column', request.columnBranches, foldedColumns) : [],
    };
    const cells = [corner];
    let last: { start: number; cell: HeaderCell } | undefined;
    for (const block of blocks) {
      const { total, start } = block;
      if (level <= block.level) {
        const group = grouping.groupOf(start, level);
        if (last?.start !== group.start) {
          last = { start: group.start, cell: groupCell(group) };
          cells.push(last.cell);
        }
        last.cell.colSpan += measures;
        // What a folded group hides leaves it the room.
        if (level === block.level && !total) last.cell.rowSpan = depth - level;
        continue;
      }
      last = undefined;
      if (!total || level > block.level + 1) continue;
      const text = totalName(total.setting);
      cells.push({ key: `total:${total.place}:${start}`, text, rowSpan: depth - level, colSpan: measures });
    }
    return cells;
  });
  const firstDimension = columns.find(({ kind }) => kind === 'row-dimension');
  const leaves = columns.map((column): HeaderCell => {
    const { key } = column;
    return {
      key,
      columnKey: key,
      text: request.nameOf(column),
      rowSpan: 1,
      colSpan: 1,
      branches: column === firstDimension ? foldAll('row', request.rowBranches, request.foldedRows) : [],
    };
  });
  return [...upper, leaves];
}
