import type { CellArea, DataGroup, GroupRange, SheetCell } from '../../../contracts/sheet';
import { cellName, holdsCell, holdsRange, intersection, parseRange, rectOf } from '../../../kernel/cells/addresses';
import type { WorkbookFace } from '../contracts';
import type { DataProxy } from '../model/DataProxy';
import { createDefaultDataGroup } from './dataGroup';

export const Relation = { Contains: 0, Inside: 1, Apart: 2, Crosses: 3 } as const;
type Relation = (typeof Relation)[keyof typeof Relation];

/** How one range lies to another; equal ones contain each other. */
export function relation(current: CellArea, last: CellArea): Relation {
  const [one, other] = [rectOf(current), rectOf(last)];
  if (holdsRange(one, other)) return Relation.Contains;
  if (holdsRange(other, one)) return Relation.Inside;
  return intersection(one, other) ? Relation.Crosses : Relation.Apart;
}

/** The name of a group: "A1-C4". */
export const groupLabel = ({ sri, sci, eri, eci }: CellArea): string => `${cellName(sri, sci)}-${cellName(eri, eci)}`;

type Namer = (column: number, row: number) => string;
type StoredRange = Omit<GroupRange, keyof CellArea> & Partial<CellArea>;

/** As templates store them: with the names of their corners in place of the indexes. */
export const formatGroup = (
  ranges: readonly GroupRange[],
  namer: Namer = (column, row) => cellName(row, column),
  data?: { rows: { len: number }; cols: { len: number } },
): StoredRange[] =>
  ranges.map((range) => {
    const { sri, sci, eri, eci, children, ...rest } = range;
    // A selected header has no index: the range is the whole sheet.
    const isWhole = data && (sri < 0 || sci < 0);
    const [first, last] = isWhole
      ? [namer(0, 0), namer(data.cols.len - 1, data.rows.len - 1)]
      : [namer(sci, sri), namer(eci, eri)];
    return {
      ...rest,
      position: `${first}:${last}`,
      ...(children && { children: formatGroup(children, namer, data) as GroupRange[] }),
    };
  });

/** The way back: a stored name becomes indexes. @public */
export const TransformatGroup = (ranges: readonly (GroupRange | StoredRange)[]): GroupRange[] =>
  ranges.map((range) => {
    const read = range.position && range.sri === undefined ? parseRange(range.position) : undefined;
    return {
      ...range,
      ...(read && { sri: read.sr, sci: read.sc, eri: read.er, eci: read.ec }),
      ...(range.children && { children: TransformatGroup(range.children) }),
    } as GroupRange;
  });

/** The indexes of a stored range; one that can't be read stands for the whole sheet. */
export function groupPosition(
  position: string | undefined,
  { rowHead = [], columnHead = [] }: { rowHead?: readonly unknown[]; columnHead?: readonly unknown[] },
): CellArea {
  const range = position ? parseRange(position) : undefined;
  return range
    ? { sri: range.sr, sci: range.sc, eri: range.er, eci: range.ec }
    : { sri: 0, sci: 0, eri: rowHead.length - 1, eci: columnHead.length - 1 };
}

export interface OlderRange extends CellArea {
  no_agg: boolean;
  repeat: DataGroup['repeat'];
  children?: OlderRange[];
  [more: string]: unknown;
}

/** Stored ranges as the older pipeline reads them. */
export const loopGroupConfig = (
  ranges: readonly Record<string, unknown>[],
  heads: Parameters<typeof groupPosition>[1],
): OlderRange[] =>
  ranges.map(({ position, noagg, no_agg = noagg, repeat, children, ...rest }) => ({
    ...rest,
    // Converted templates have the indexes, stored ones the name.
    ...(Number.isInteger(rest.sri) ? (rest as unknown as CellArea) : groupPosition(position as string, heads)),
    no_agg: Boolean(no_agg),
    repeat: repeat && typeof repeat === 'object' ? (repeat as DataGroup['repeat']) : createDefaultDataGroup('').repeat,
    ...(Array.isArray(children) && { children: loopGroupConfig(children, heads) }),
  }));

type GroupLike = CellArea | DataGroup;

/** The area that a data group or a single range covers. */
const firstArea = (group: GroupLike): CellArea | undefined =>
  'group' in group ? group.group?.manger?.[0] : group.sri === undefined ? undefined : group;

const holds = (group: GroupLike, ri: number, ci: number): boolean => {
  const area = firstArea(group);
  return area !== undefined && holdsCell(rectOf(area), ri, ci);
};

/** The first group that holds the first selected cell. */
export const checkIsGroup = <Group extends GroupLike>(groups: readonly Group[], data: DataProxy): Group | false =>
  groups.find((group) => holds(group, data.selector.range.sri, data.selector.range.sci)) ?? false;

/** The data group that has a cell in any of its ranges. */
export const checkCellIsGroup = (groups: readonly DataGroup[], ri: number, ci: number): DataGroup | undefined =>
  groups.find(({ group }) => group.manger.some((range) => holdsCell(rectOf(range), ri, ci)));

/** Whether a list has an equal range, at any depth. */
export const eachGroupConfig = (area: CellArea, ranges: readonly GroupRange[]): boolean =>
  ranges.some((range) => groupLabel(range) === groupLabel(area) || eachGroupConfig(area, range.children ?? []));

function boundCells(data: DataProxy, area: CellArea): { row: number; col: number; cell: SheetCell }[] {
  return [...data.rows.iterateRange(area)].flatMap(({ cells }) => cells.filter(({ cell }) => cell.binding?.field));
}

/** Whether the range lists its rows instead of aggregating them. */
export const isNoAgg = (range: CellArea, { sheet }: Pick<WorkbookFace, 'sheet'>): boolean =>
  boundCells(sheet.data, range).some(({ cell }) => cell.binding?.role === 'detail');

/** A range over all that the sheet uses, and in it one over the rows that repeat. */
export function autoGroup(spreadSheet: Pick<WorkbookFace, 'sheet'>): StoredRange[] {
  const { data } = spreadSheet.sheet;
  const { eri, eci } = data.contentRange();
  const whole = { sri: 0, sci: 0, eri: Math.max(eri - 1, 0), eci: Math.max(eci - 1, 0) };
  const rows = boundCells(data, whole).map(({ row }) => row);
  const repeated = { ...whole, sri: Math.min(...rows), eri: Math.max(...rows) };
  const isNested = rows.length > 0 && relation(repeated, whole) === Relation.Inside;
  const range = (area: CellArea): GroupRange => ({
    ...area,
    label: groupLabel(area),
    noagg: isNoAgg(area, spreadSheet),
  });
  return formatGroup([{ ...range(whole), children: isNested ? [range(repeated)] : [] }]);
}
