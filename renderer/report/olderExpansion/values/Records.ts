import type { CellValue, TreeCellMeta } from '../../../contracts/sheet';
import type { Column } from '../../../kernel/frame/Column';
import { isRowDimension } from '../../engine/data/regionRows';
import type { ReadonlyDataFrame } from '../../engine/data/store';
import { createTreeCellMeta, dimensionKey, linkedColumns } from '../../engine/layouts/cell';
import { isAcross } from '../../engine/layouts/crossTable';
import type { TemplateCell } from '../../engine/read/model';
import type { RegionPlan } from '../../engine/records';
import { ALL, type Member } from '../expand/trees';
import { findColumn } from '../intake/datasets';
import { totalOf } from './aggregate';

const NONE: readonly number[] = [];

/** The records of a group, and what its cells show of them. */
export class Records {
  readonly #columns = new Map<TemplateCell, Column | undefined>();
  readonly #links = new Map<TemplateCell, readonly [name: string, Column][]>();
  /** For each member the records that it shares with each column. */
  readonly #crossings = new WeakMap<Member, Map<Member, number[]>>();

  constructor(
    readonly frame: ReadonlyDataFrame,
    readonly plan: Partial<RegionPlan> = {},
    /** Of a cross table: the column that each record belongs to. */
    readonly columnOf: ReadonlyMap<number, Member> = new Map(),
    /** Whether each line is a single record. */
    readonly isList = false,
  ) {}

  /** The records that a row and a column have in common. */
  rowsAt(about: Member, across: Member): readonly number[] {
    if (across.level === ALL) return about.rows;
    let byColumn = this.#crossings.get(about);
    if (!byColumn) {
      byColumn = new Map();
      for (const row of about.rows) {
        const column = this.columnOf.get(row)!;
        const rows = byColumn.get(column);
        if (rows) rows.push(row);
        else byColumn.set(column, [row]);
      }
      this.#crossings.set(about, byColumn);
    }
    return byColumn.get(across) ?? NONE;
  }

  #columnOf(cell: TemplateCell): Column | undefined {
    if (!this.#columns.has(cell)) {
      const { field, source } = cell.binding!;
      this.#columns.set(cell, this.frame.column(field, source) ?? findColumn(this.frame, field));
    }
    return this.#columns.get(cell);
  }

  valueOf(cell: TemplateCell, about: Member, across: Member): CellValue {
    const { binding } = cell;
    if (!binding || cell.formula !== undefined) return cell.formula ?? cell.text ?? null;
    // The head of a column is about it in every row.
    const rows = isAcross(cell) && across.level !== ALL ? across.rows : this.rowsAt(about, across);
    const column = this.#columnOf(cell);
    if (rows.length === 0 && about.rows.length === 0 && about.level !== ALL) return this.#nameOf(cell, about);
    if (rows.length === 0)
      return about.level === ALL && across.level === ALL ? totalOf(column, rows, binding.aggregate) : null;
    const isLine = about.children.length === 0 && about.level !== ALL;
    const { role, aggregate } = binding;
    if (isLine && (this.isList || role !== 'measure')) return (column?.at(rows[0]!) as CellValue) ?? null;
    return totalOf(column, rows, aggregate || (role === 'measure' ? 'sum' : 'first'));
  }

  /** A line that only other tables have something for still names its value, once or wherever it is merged. */
  #nameOf({ col, binding }: TemplateCell, about: Member): CellValue {
    const first = this.plan.dimensions?.find(isRowDimension);
    const member = about.at(0);
    const isNamed = first?.col === col && member && (binding?.merge || about.first === member.first);
    return isNamed ? member.value : null;
  }

  /** What links of a cell take along, by the names that they ask for. */
  linkedValues(cell: TemplateCell, about: Member, across: Member): Readonly<Record<string, CellValue>> | undefined {
    if (!cell.links) return undefined;
    let links = this.#links.get(cell);
    if (!links) {
      links = linkedColumns(cell, (name) => findColumn(this.frame, name));
      this.#links.set(cell, links);
    }
    const [row] = this.rowsAt(about, across);
    if (row === undefined || links.length === 0) return undefined;
    return Object.fromEntries(links.map(([name, column]) => [name, column.at(row) as CellValue]));
  }

  indentOf({ col }: TemplateCell, { depth }: Member): number {
    const { tree, range } = this.plan;
    return depth > 0 && col === Number(tree?.indentCol ?? range?.sc) ? depth * Number(tree?.indentSize ?? 1) : 0;
  }

  /** A node of a tree report: by ids in its first column, else where the value of a dimension begins. */
  treeOf({ col, binding }: TemplateCell, about: Member): TreeCellMeta | undefined {
    const { tree, range, dimensions = [], layout, children } = this.plan;
    if (!tree || !binding || about.level === ALL) return undefined;
    if (tree.idField && tree.parentField) {
      return col === Number(tree.indentCol ?? range?.sc) && about.beneath > 0
        ? createTreeCellMeta(tree, about.beneath)
        : undefined;
    }
    // Only a plain list has its dimensions for levels.
    if (layout !== 'expand' || children?.length || !dimensions.every(isRowDimension)) return undefined;
    const level = dimensions.findIndex((dimension) => dimensionKey(dimension) === dimensionKey({ ...binding, col }));
    const member = level < 0 || level === dimensions.length - 1 ? undefined : about.at(level);
    const isFirst = member?.first === about.first && (member.value !== '' || tree.includeEmpty === true);
    const beneath = isFirst ? member.leaves().length - 1 : 0;
    return beneath > 0 ? createTreeCellMeta(tree, beneath) : undefined;
  }
}
