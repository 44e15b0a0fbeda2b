import { groupBy } from 'lodash';
import type { CellStyle, CellValue, Rect, RowRecord, SheetCell } from '../../../contracts/sheet';
import { dataText } from '../../engine/output/dataText';
import { SheetStyles } from '../../engine/output/style';
import type { SheetModel, TemplateCell } from '../../engine/read/model';
import { present } from '../../engine/read/styles';
import type { FormulaValue } from '../../engine/styles/ReportFormulas';
import type { OlderCell } from '../../grid/legacy/converters';
import type { CellBase, SheetTemplate } from '../template/sheet';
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
  shown: SheetCell;
  cell: TemplateCell;
}

/** A cell whose warnings are tested when the formulas know their cells. */
interface WarnedCell extends Instance {
  shown: SheetCell;
  cell: TemplateCell;
  value: CellValue;
  warning: NonNullable<CellLook['warning']>;
}

/** What is known of a template cell, for all cells that are made from it. */
interface Made extends CellBase {
  /** Those that formulas refer to. */
  instances?: Instance[];
  look?: CellLook;
}

/** Writes the cells of a finished sheet, row by row, and keeps what formulas, merges and heads ask of them afterwards. */
export class SheetWriter {
  readonly rows: RowRecord['cells'][] = [];
  /** The template row of each output row, and whom it is about: of what was written there first. */
  readonly templateRows: number[] = [];
  readonly abouts: Member[] = [];
  /** The template row that was written there last: while a group is laid out, its own. */
  readonly latestRows: number[] = [];
  readonly formulas: FormulaCell[] = [];
  readonly #warned: WarnedCell[] = [];
  readonly styles: SheetStyles;
  /** Rows that a folded node of a tree hides. */
  readonly folded = new Set<number>();
  columnCount = 0;
  /** All that the sheet is about. */
  readonly all = new Member();
  readonly allAcross = new Member();
  readonly #made = new Map<TemplateCell, Made>();
  readonly #lines: { row: number; sources: readonly Source[] }[] = [];
  readonly #indents = new Map<number, CellStyle>();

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

  instancesOf(cell: TemplateCell): readonly Instance[] {
    return this.#made.get(cell)?.instances ?? [];
  }

  /** Writes a line of sources into an output row. */
  write(row: number, templateRow: number, sources: readonly Source[], records: Records, about: Member): void {
    about.standsAt(row);
    this.templateRows[row] ??= templateRow;
    this.latestRows[row] = templateRow;
    this.abouts[row] ??= about;
    this.rows[row] ??= {};
    this.#lines.push({ row, sources });
    for (const source of sources) this.rows[row]![source.col] = this.#cellOf(row, source, records, about);
  }

  #cellOf(row: number, source: Source, records: Records, about: Member): SheetCell {
    const { cell, templateRow, col, across } = source;
    const { finished, instances, look } = this.#madeOf(cell, templateRow);
    const value = records.valueOf(source.shows ?? cell, about, across);
    const shown: SheetCell = { ...finished, text: (source.shows ?? cell).binding ? dataText(value) : value };
    if (col >= this.columnCount) this.columnCount = col + 1;
    const isFormula = cell.formula !== undefined;
    if (isFormula || instances) {
      const instance = { row, col, records, about, across };
      instances?.push(instance);
      if (isFormula) this.formulas.push({ ...instance, shown, cell });
    }
    if (look) {
      // An empty cell of the template is no nought.
      const isBlank = value === null && !(source.shows ?? cell).binding;
      const known = isFormula || isBlank ? undefined : value;
      const format = look.format(known);
      if (format) shown.styleRef = this.styles.derive(cell.styleRef, format);
      const { warning } = look;
      if (warning) this.#warned.push({ row, col, records, about, across, shown, cell, value: known, warning });
    }
    const linked = records.linkedValues(cell, about, across);
    if (linked) shown.PenetrateDict = linked;
    if (records.plan.tree) this.#addNode(shown, row, cell, records, about);
    return shown;
  }

  /** Notes on each cell the warning that holds for it, and says whether any does. */
  warn(formulaValue: () => FormulaValue): boolean {
    if (this.#warned.length === 0) return false;
    const valueAt = formulaValue();
    const onRow = groupBy(this.formulas, 'row');
    let hasWarnings = false;
    for (const { row, col, shown, cell, value, warning, ...subject } of this.#warned) {
      const held = warning({
        ...subject,
        value: cell.formula === undefined ? value : valueAt(row, col),
        formulaValue: (other) => {
          const found = onRow[row]?.filter((formula) => formula.cell === other) ?? [];
          const beside = found.find(({ across }) => across === subject.across) ?? found[0];
          return beside && valueAt(row, beside.col);
        },
      });
      if (!held) continue;
      shown.warnStyle = [held];
      hasWarnings = true;
    }
    return hasWarnings;
  }

  #addNode(shown: SheetCell, row: number, cell: TemplateCell, records: Records, about: Member): void {
    const tree = records.treeOf(cell, about);
    if (tree) shown.tree = tree;
    if (tree && !tree.isUnfold) for (let next = row + 1; next <= row + tree.expand; next++) this.folded.add(next);
    const indent = records.indentOf(cell, about);
    if (indent) shown.styleRef = this.styles.derive(shown.styleRef, this.#indented(indent));
  }

  /** One record for each depth, so that its cells share a style. */
  #indented(indent: number): CellStyle {
    const style = this.#indents.get(indent) ?? { indent };
    this.#indents.set(indent, style);
    return style;
  }

  #madeOf(cell: TemplateCell, row: number): Made {
    let made = this.#made.get(cell);
    if (!made) {
      const instances = this.isReferred(row, cell.col) ? [] : undefined;
      made = { ...this.template.bases.get(cell)!, instances, look: readLook(cell, row, this.model) };
      this.#made.set(cell, made);
    }
    return made;
  }

  /** Joins cells. An area whose first cell is empty gets one. */
  merge({ sr, sc, er, ec }: Rect): void {
    this.rows[sr] ??= {};
    this.rows[sr][sc] ??= { text: '' };
    this.rows[sr][sc].merge = [er - sr, ec - sc];
    this.columnCount = Math.max(this.columnCount, ec + 1);
  }

  /** The cells as the older pipeline writes them: all that their template cells say, with their own places and values. */
  olderCells(): OlderCell[] {
    return this.#lines.flatMap(({ row, sources }) =>
      sources.map(({ cell, col }) => {
        const {
          text,
          styleRef,
          merge = [0, 0],
          formulaBinding,
          warnStyle,
          tree,
          PenetrateDict,
        } = this.rows[row]![col]!;
        return present({
          ...this.template.bases.get(cell)!.older,
          ...{ Row: row, Column: col, Value: text, StyleIndex: styleRef },
          ...{ RowSpan: merge[0] + 1, ColumnSpan: merge[1] + 1, formulaBinding, warnStyle, tree, PenetrateDict },
        });
      }),
    );
  }
}
