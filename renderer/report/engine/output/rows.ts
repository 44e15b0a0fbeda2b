import type { CellStyle, RowRecord, SheetCell } from '../../../contracts/sheet';
import { cellKey } from '../../../kernel/cells/addresses';
import type { GridCells } from '../cells';
import type { CellSource, FilledCell } from '../layouts/cell';
import type { MergeIntervalIndex } from '../merges/MergeIntervalIndex';
import type { ModelRow, SheetModel, TemplateCell } from '../read/model';
import { present } from '../read/styles';
import type { StyleRules } from '../styles/rules';
import { dataText } from './dataText';
import { bindObjOf } from './header';
import type { SheetStyles } from './style';

export interface RowSettings {
  model: Pick<SheetModel, 'rows' | 'styles' | 'defaultRowHeight' | 'conditionalFormats'>;
  cells: GridCells;
  merges: MergeIntervalIndex;
  styles: SheetStyles;
  styleRules: StyleRules;
  /** What header cells get beside their own, by their place in the template. */
  headers: ReadonlyMap<string, Partial<SheetCell>>;
}

type Overlay = Pick<FilledCell, 'styleIndex' | 'conditionalStyle' | 'warnStyle'> & Partial<Pick<FilledCell, 'indent'>>;

/** What all cells made from one template cell have in common. */
interface Base {
  cell: SheetCell;
  /** They show data and have a style, and nothing else. */
  isPlain: boolean;
}

/** Makes the rows of a sheet record: all of them at once, or each when it comes on the screen. */
export class SheetRows {
  readonly settings: RowSettings;
  readonly #templateRows: ReadonlyMap<number, ModelRow>;
  readonly #bases = new Map<TemplateCell, Base>();
  readonly #indents = new Map<number, CellStyle>();
  /** Rows that a folded node of a tree hides. */
  readonly #folded = new Set<number>();

  constructor(settings: RowSettings) {
    this.settings = settings;
    this.#templateRows = new Map(settings.model.rows.map((row) => [row.index, row]));
    for (const styles of settings.styleRules.combinations()) this.#styleOf(styles);
    // The styles must be complete before the sheet is loaded, also those of rows that nobody has looked at.
    let folded = 0;
    for (const cell of settings.cells.treeCells()) {
      this.#styleOf(cell);
      const { row, tree } = cell;
      if (!tree || tree.isUnfold) continue;
      // What a folded node has beneath it is hidden already, with all its own nodes.
      for (folded = Math.max(folded, row + 1); folded <= row + tree.expand; folded++) this.#folded.add(folded);
    }
  }

  get count(): number {
    return this.settings.cells.rowCount;
  }

  templateRow(row: number): number {
    return this.settings.cells.templateRowOf(row);
  }

  isHidden(row: number): boolean {
    return this.#folded.has(row) || this.#templateRows.get(this.templateRow(row))?.hide === true;
  }

  height(row: number): number | undefined {
    const { styleRules } = this.settings;
    const ruled = styleRules.setsHeights ? styleRules.heightOf(row) : undefined;
    return ruled ?? this.#templateRows.get(this.templateRow(row))?.height ?? this.settings.model.defaultRowHeight;
  }

  /** Whether any row may have a height of its own, or none. */
  get areEven(): boolean {
    const { defaultRowHeight, rows } = this.settings.model;
    const own = rows.some(({ height, hide }) => height !== undefined || hide);
    return defaultRowHeight === undefined && !own && this.#folded.size === 0 && !this.settings.styleRules.setsHeights;
  }

  /** The cells of a row: all of them, or those in some columns. */
  cells(row: number, firstColumn = 0, lastColumn = Number.POSITIVE_INFINITY): RowRecord['cells'] {
    const cells: RowRecord['cells'] = {};
    for (const [{ sources }, item] of this.settings.cells.shapesOf(row)) {
      // From the right, so that the record has its size at once: growing takes longer than the cells.
      for (let place = sources.length - 1; place >= 0; place--) {
        const source = sources[place]!;
        const { col } = source;
        if (col >= firstColumn && col <= lastColumn) cells[col] ??= this.#sheetCell(source, row, item);
      }
    }
    for (const { sr, sc, er, ec } of this.settings.merges.startingIn(row)) {
      if (sc < firstColumn || sc > lastColumn) continue;
      cells[sc] ??= {};
      cells[sc].merge = [er - sr, ec - sc];
    }
    return cells;
  }

  row(row: number): RowRecord {
    const record: RowRecord = { cells: this.cells(row) };
    const height = this.height(row);
    if (height !== undefined) record.height = height;
    if (this.isHidden(row)) record.hide = true;
    return record;
  }

  #sheetCell(source: CellSource, row: number, item: number): SheetCell {
    const { cell: base, isPlain } = this.#baseOf(source);
    if (isPlain && !source.isNode) {
      // So are nearly all cells of a large sheet. Their members written out, they are made twice as fast.
      const { styleRef, o_r, o_c, bindObj } = base;
      return { text: dataText(source.textOf(source.recordOf(item))), styleRef, o_r, o_c, bindObj };
    }
    const made = { ...base };
    const cell = this.settings.cells.fill(source, row, item);
    const { text, formula, formulaBinding, conditionalStyle, tree, penetrateContext } = cell;
    if (formula === undefined && text !== undefined) made.text = source.showsData ? dataText(text) : text;
    const styleRef = this.#styleOf(cell);
    if (styleRef !== undefined) made.styleRef = styleRef;
    if (formulaBinding) made.formulaBinding = formulaBinding;
    if (conditionalStyle) made.conditionalStyle = conditionalStyle;
    if (tree) made.tree = tree;
    if (penetrateContext) made.PenetrateDict = penetrateContext;
    return made;
  }

  #baseOf({ cell: template, templateRow }: CellSource): Base {
    let base = this.#bases.get(template);
    if (!base) {
      base = this.#createBase(template, templateRow);
      this.#bases.set(template, base);
    }
    return base;
  }

  #createBase(template: TemplateCell, templateRow: number): Base {
    const { col, text, binding, expansion, barcodeType, collapsible, warn, rowSpan, colSpan, formula, ...own } =
      template;
    const hasPlace = formula !== undefined || binding !== undefined;
    const cell: SheetCell = present({
      ...own,
      formula,
      barCodeType: barcodeType,
      ...(hasPlace && { o_r: templateRow, o_c: col }),
      bindObj: bindObjOf(template),
      ...this.settings.headers.get(cellKey(templateRow, col)),
    });
    // Places for what each cell fills in: a copy that has to grow is made ten times slower.
    const room: SheetCell = {};
    if (hasPlace || text !== undefined) room.text = formula ?? null;
    if (formula !== undefined) room.formulaBinding = undefined;
    const isBare = Object.keys(cell).sort().join() === 'bindObj,o_c,o_r,styleRef';
    return { cell: { ...room, ...cell }, isPlain: isBare && this.settings.styleRules.isEmpty };
  }

  /** The grid draws a cell by one style, so that what is laid over its own becomes a style too. */
  #styleOf({ styleIndex, conditionalStyle, warnStyle, indent }: Overlay): number | undefined {
    const { styles } = this.settings;
    let index = styleIndex;
    if (conditionalStyle) index = styles.derive(index, conditionalStyle);
    if (warnStyle) index = styles.derive(index, warnStyle);
    if (indent) index = styles.derive(index, this.#indentStyle(indent));
    return index;
  }

  #indentStyle(indent: number): CellStyle {
    const style = this.#indents.get(indent) ?? { indent };
    this.#indents.set(indent, style);
    return style;
  }
}
