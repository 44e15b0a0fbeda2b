import type { CellStyle, Rect } from '../../../contracts/sheet';
import { cellKey } from '../../../kernel/cells/addresses';
import { SheetStyles } from '../../engine/output/style';
import type { SheetModel, TemplateCell } from '../../engine/read/model';
import type { ExpandedCell, SheetTemplate } from '../template/sheet';
import type { Records } from '../values/Records';
import { type CellLook, readLook } from '../values/warnings';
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
  readonly styles: SheetStyles;
  /** Rows that a folded node of a tree hides. */
  readonly folded = new Set<number>();
  columnCount = 0;
  /** All that the sheet is about. */
  readonly all = new Member();
  readonly allAcross = new Member();
  readonly #instances = new Map<string, Instance[]>();
  readonly #indents = new Map<number, CellStyle>();
  readonly #looks = new Map<TemplateCell, CellLook | undefined>();

  constructor(
    readonly template: SheetTemplate,
    /** Whether a formula refers to a template cell. */
    readonly isReferred: (row: number, col: number) => boolean,
  ) {
    this.styles = new SheetStyles(template.model.styles);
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
    const look = this.#lookOf(cell, templateRow)?.({ value: isFormula ? undefined : value, records, about, across });
    if (look?.warning) record.warnStyle = [look.warning];
    if (look?.format) record.StyleIndex = this.styles.derive(cell.styleRef, look.format);
    const linked = records.linkedValues(cell, about, across);
    if (linked) record.PenetrateDict = linked;
    const tree = records.treeOf(cell, about);
    if (tree) record.tree = tree;
    if (tree && !tree.isUnfold) for (let next = row + 1; next <= row + tree.expand; next++) this.folded.add(next);
    const indent = records.indentOf(cell, about);
    if (indent) record.StyleIndex = this.styles.derive(record.StyleIndex as number, this.#indented(indent));
    if (col >= this.columnCount) this.columnCount = col + 1;
    this.rows[row]!.push(record);
  }

  /** One record for each depth, so that its cells share a style. */
  #indented(indent: number): CellStyle {
    const style = this.#indents.get(indent) ?? { indent };
    this.#indents.set(indent, style);
    return style;
  }

  #lookOf(cell: TemplateCell, row: number): CellLook | undefined {
    if (!this.#looks.has(cell)) this.#looks.set(cell, readLook(cell, row, this.model));
    return this.#looks.get(cell);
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
