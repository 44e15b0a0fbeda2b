import type { CellStyle, Rect } from '../../../contracts/sheet';
import { cellKey } from '../../../kernel/cells/addresses';
import type { SheetModel, TemplateCell } from '../../engine/read/model';
import type { ExpandedCell, SheetTemplate } from '../template/sheet';
import type { Records } from '../values/Records';
import { type CellWarnings, readWarnings } from '../values/warnings';
import { Member } from './trees';

/** The cells that one template cell has become. Formulas find them by whom they are about. */
export interface Instance {
  row: number;
  col: number;
  records: Records;
  about: Member;
  across: Member;
}

/** A template cell in one column of the output. */
export interface Source {
  cell: TemplateCell;
  templateRow: number;
  col: number;
  across: Member;
  /** What it shows, where that isn't its own content. */
  shows?: TemplateCell;
}

/** A formula that still has to learn which cells its references mean. */
export interface FormulaCell extends Instance {
  record: ExpandedCell;
  cell: TemplateCell;
  templateRow: number;
}

/** Writes the cells of a finished sheet, row by row, and keeps what formulas, merges and heads ask of them afterwards. */
export class SheetWriter {
  readonly rows: ExpandedCell[][] = [];
  /** The template row of each output row, and whom it is about: of what was written there first. */
  readonly templateRows: number[] = [];
  readonly abouts: Member[] = [];
  readonly formulas: FormulaCell[] = [];
  readonly styles: CellStyle[];
  /** Rows that a folded node of a tree hides. */
  readonly folded = new Set<number>();
  columnCount = 0;
  /** All that the sheet is about. */
  readonly all = new Member();
  readonly allAcross = new Member();
  readonly #instances = new Map<string, Instance[]>();
  readonly #indents = new Map<string, number>();
  readonly #warnings = new Map<TemplateCell, CellWarnings | undefined>();

  constructor(
    readonly template: SheetTemplate,
    /** Whether a formula refers to a template cell. */
    readonly isReferred: (row: number, col: number) => boolean,
  ) {
    this.styles = [...template.styles];
  }

  get model(): SheetModel {
    return this.template.model;
  }

  instancesOf(row: number, col: number): readonly Instance[] {
    return this.#instances.get(cellKey(row, col)) ?? [];
  }

  /** Writes a line of sources into an output row. */
  write(row: number, templateRow: number, sources: readonly Source[], records: Records, about: Member): void {
    about.standsAt(row);
    this.templateRows[row] ??= templateRow;
    this.abouts[row] ??= about;
    this.rows[row] ??= [];
    for (const source of sources) this.#put(row, source, records, about);
  }

  #put(row: number, source: Source, records: Records, about: Member): void {
    const { cell, templateRow, col, across } = source;
    const key = cellKey(templateRow, cell.col);
    const record: ExpandedCell = { ...this.template.cells.get(key)!, Row: row, Column: col };
    const value = records.valueOf(source.shows ?? cell, about, across);
    record.Value = value;
    const isFormula = cell.formula !== undefined;
    if (isFormula || this.isReferred(templateRow, cell.col)) {
      const instance = { row, col, records, about, across };
      if (isFormula) this.formulas.push({ ...instance, record, cell, templateRow });
      const known = this.#instances.get(key);
      if (known) known.push(instance);
      else this.#instances.set(key, [instance]);
    }
    const warnStyle = this.#warningsOf(cell, templateRow)?.(isFormula ? undefined : value, records, about, across);
    if (warnStyle) record.warnStyle = warnStyle;
    const linked = records.linkedValues(cell, about, across);
    if (linked) record.PenetrateDict = linked;
    const tree = records.treeOf(cell, about);
    if (tree) record.tree = tree;
    if (tree && !tree.isUnfold) for (let next = row + 1; next <= row + tree.expand; next++) this.folded.add(next);
    const indent = records.indentOf(cell, about);
    if (indent) record.StyleIndex = this.#indented(cell.styleRef, indent);
    if (col >= this.columnCount) this.columnCount = col + 1;
    this.rows[row]!.push(record);
  }

  #indented(styleRef = -1, indent: number): number {
    const key = `${styleRef} ${indent}`;
    const index = this.#indents.get(key) ?? this.styles.push({ ...this.styles[styleRef], indent }) - 1;
    this.#indents.set(key, index);
    return index;
  }

  #warningsOf(cell: TemplateCell, row: number): CellWarnings | undefined {
    if (!this.#warnings.has(cell)) this.#warnings.set(cell, readWarnings(cell, row, this.model));
    return this.#warnings.get(cell);
  }

  /** Joins cells. An area whose first cell is empty gets one. */
  merge({ sr, sc, er, ec }: Rect): void {
    this.rows[sr] ??= [];
    let anchor = this.rows[sr].find(({ Column }) => Column === sc);
    if (!anchor) {
      anchor = { Row: sr, Column: sc, Value: '' };
      this.rows[sr].push(anchor);
    }
    this.columnCount = Math.max(this.columnCount, ec + 1);
    anchor.RowSpan = er - sr + 1;
    anchor.ColumnSpan = ec - sc + 1;
  }
}
