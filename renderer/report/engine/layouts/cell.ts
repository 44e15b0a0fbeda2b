import type { CellStyle, CellValue, FormulaBinding, TreeCellMeta } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import type { Column } from '../../../kernel/frame/Column';
import { isRecord } from '../../../kernel/records';
import { valuesOf } from '../data/group';
import { periodOf, recordField } from '../data/periods';
import { sortFieldNames } from '../data/sort';
import type { ReadonlyDataFrame } from '../data/store';
import { TREE_DEPTH, TREE_DESCENDANTS } from '../data/tree';
import type { TemplateCell } from '../read/model';
import type { FieldRef, RegionPlan } from '../records';

/** Dimension values by which a cell of a cross table is found: those of its row, or those of its column. */
export interface Keys {
  dimensions: readonly FieldRef[];
  frame: ReadonlyDataFrame;
  /** The record that holds them, where it isn't the row's own. */
  record?: number;
}

/** What a row below a group is about: all rows of the group, which begins in a row of its own. */
export interface ClosedGroups {
  /** The first output row of each group. */
  starts: ArrayLike<number>;
  /** The template columns whose values the group stands for. */
  columns: readonly number[];
}

/** The records from which the repeated cells of a template row take their values. */
export interface Filling {
  frame: ReadonlyDataFrame;
  /** Of a cell inside a region. */
  plan?: RegionPlan;
  /** The column that a bound cell shows, where it isn't that of its own field. */
  value?: Column;
  /** The record of an item: always the same one, or the one that a table of items and columns names. */
  record?: number | { table: Int32Array; width: number; place: number };
  rowKeys?: Keys;
  colKeys?: Keys;
  /** The cells of one item belong together, and are told from those of the next by its number. */
  keyedByItem?: boolean;
  /** Of a row that closes groups. */
  closes?: ClosedGroups;
  /** For each record how many rows follow that repeat the value of a dimension. */
  runs?: ReadonlyMap<string, Int32Array>;
}

/** One template cell in one output column: all that the cells made from it have in common. */
export class CellSource {
  readonly value: Column | undefined;
  readonly #links: readonly [key: string, Column][];
  readonly #runs: Int32Array | undefined;
  readonly #isIndented: boolean;

  constructor(
    readonly cell: TemplateCell,
    readonly templateRow: number,
    readonly col: number,
    readonly filling?: Filling,
  ) {
    const { binding } = cell;
    this.value = filling?.value ?? (binding && filling && valuesOf(filling.frame, binding));
    this.#links = filling ? linkedColumns(cell, (name) => filling.frame.find(name)) : [];
    this.#runs = binding && filling?.runs?.get(dimensionKey({ ...binding, col: cell.col }));
    this.#isIndented = filling?.plan?.tree !== undefined && cell.col === indentColumn(filling.plan, cell.col);
  }

  /** Whether its cells may be nodes of a tree. */
  get isNode(): boolean {
    return this.#isIndented || this.#runs !== undefined;
  }

  /** The record of an item; negative when it has none. */
  recordOf(item: number): number {
    const record = this.filling?.record;
    if (record === undefined) return item;
    return typeof record === 'number' ? record : (record.table[item * record.width + record.place] ?? -1);
  }

  get showsData(): boolean {
    return this.value !== undefined || this.cell.binding !== undefined;
  }

  textOf(record: number): CellValue {
    if (this.showsData) return record < 0 ? null : ((this.value?.at(record) as CellValue) ?? null);
    return this.cell.formula === undefined ? this.cell.text : undefined;
  }

  /** The values that links of this cell take along, by the names that they ask for. */
  linkedValues(record: number): Readonly<Record<string, CellValue>> | undefined {
    if (this.#links.length === 0 || record < 0) return undefined;
    return Object.freeze(Object.fromEntries(this.#links.map(([key, column]) => [key, column.at(record) as CellValue])));
  }

  indentOf(record: number): number | undefined {
    const depth = this.#isIndented ? Number(this.filling!.frame.column(TREE_DEPTH)?.at(record)) : 0;
    return depth > 0 ? depth * Number(this.filling?.plan?.tree?.indentSize ?? 1) : undefined;
  }

  treeOf(record: number): TreeCellMeta | undefined {
    const tree = this.filling?.plan?.tree;
    if (!tree || record < 0) return undefined;
    const beneath = this.#isIndented ? this.filling!.frame.column(TREE_DESCENDANTS)?.at(record) : 0;
    const rows = this.#runs?.[record] || Number(beneath ?? 0);
    return rows > 0 ? createTreeCellMeta(tree, rows) : undefined;
  }
}

/** The values of a key, those of its own record or of an item's. */
export const keyValues = ({ dimensions, frame, record }: Keys, item: number): CellValue[] =>
  dimensions.map(({ field, source }) => frame.column(field, source)?.at(record ?? item) as CellValue);

const indentColumn = ({ tree, range }: RegionPlan, own: number): number => Number(tree?.indentCol ?? range?.sc ?? own);

/** Dimensions are told apart by their source, field and place. */
export const dimensionKey = ({ source, field, col }: { source: string; field: string; col: number }): string =>
  `${source}\0${field}\0${col}`;

/** Links name fields in their parameters of type 1, alone or behind their source. */
export function linkedColumns(
  { links, binding }: TemplateCell,
  find: (name: string) => Column | undefined,
): [string, Column][] {
  const period = periodOf(binding?.field ?? '');
  const isOwn = (key: string) => sortFieldNames(key).includes(recordField(binding!.field));
  return (Array.isArray(links) ? links : []).flatMap(({ params }) =>
    (Array.isArray(params) ? params : []).flatMap((param): [string, Column][] => {
      const key = isRecord(param) && Number(param.type) === 1 ? String(param.value ?? '') : '';
      const column = key ? find(key) : undefined;
      // A cell that stands for a month takes all of it along.
      return column ? [[key, period && isOwn(key) ? column.map(period) : column]] : [];
    }),
  );
}

export const createTreeCellMeta = (tree: Json, expand: number): TreeCellMeta => ({
  type: 1,
  expand,
  isUnfold: tree.defaultExpanded !== false,
  icon: tree.showIcon !== false,
  foldIcon: String(tree.foldIcon || 'fa fa-minus-square-o'),
  unfoldIcon: String(tree.unfoldIcon || 'fa fa-plus-square-o'),
});

/**
 * One cell of the output. It holds only what is its own and reads the rest from its source: a large report has millions
 * of them, each for a moment.
 */
export class FilledCell {
  readonly text: CellValue;
  declare formulaBinding?: FormulaBinding;
  declare warnStyle?: CellStyle;
  declare conditionalStyle?: CellStyle;
  readonly #record: number;

  constructor(
    readonly source: CellSource,
    readonly row: number,
    readonly item: number,
  ) {
    this.#record = source.recordOf(item);
    this.text = source.textOf(this.#record);
  }

  get col() {
    return this.source.col;
  }
  get styleIndex() {
    return this.source.cell.styleRef;
  }
  get formula() {
    return this.source.cell.formula;
  }
  get penetrateContext() {
    return this.source.linkedValues(this.#record);
  }
  get indent() {
    return this.source.indentOf(this.#record);
  }
  get tree() {
    return this.source.treeOf(this.#record);
  }
}
