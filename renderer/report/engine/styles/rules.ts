import type { CellValue, Rect, WarnRule } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { isRecord } from '../../../kernel/records';
import type { GridCells, RowShape } from '../cells';
import { compileFilter } from '../data/filter';
import type { CellSource, FilledCell } from '../layouts/cell';
import type { SheetModel } from '../read/model';
import { type Instances, lowerBound } from '../references/instances';
import { matchCondition } from './conditions';
import type { FormulaValue } from './ReportFormulas';
import { type Reach, RuledCells, type RuleStyle } from './RuledCells';

const REACHES: Record<number, Reach> = { 2: 'row', 4: 'row', 3: 'column', 5: 'column' };

/** What one template cell has become in one column: of a region that is repeated, the cells of each copy. */
interface RuledCopies {
  copies: RuledCells[];
  /** The first row of each. */
  starts: number[];
}

function copiesOf(warnings: readonly RuledCells[]): RuledCopies[] {
  const found = new Map<string, RuledCopies>();
  for (const ruled of warnings) {
    const { source, rows } = ruled.instances;
    const key = [source.templateRow, source.cell.col, source.col].join();
    const { copies, starts } = found.get(key) ?? { copies: [], starts: [] };
    copies.push(ruled);
    starts.push(rows[0]!);
    found.set(key, { copies, starts });
  }
  return [...found.values()];
}

/** The styles that follow values: warnings of cells, and formats of ranges. A cell asks for them when it is read. */
export class StyleRules {
  readonly #instances: readonly Instances[];
  readonly #warnings: readonly RuledCells[];
  readonly #ownWarnings: ReadonlyMap<CellSource, RuledCells>;
  readonly #rowWarnings: readonly RuledCopies[];
  #ofColumns: ReadonlyMap<number, { row: number; rule: RuleStyle }> | undefined;
  readonly #formats: ReadonlyMap<CellSource, readonly RuledCells[]>;

  constructor(cells: GridCells, formats: SheetModel['conditionalFormats'], formulaValue: FormulaValue) {
    const isWarned = ({ sources }: RowShape) => sources.some(({ cell }) => cell.warn?.length);
    // Most sheets have no such styles, and nobody needs to know where their cells are.
    const ruled = formats.length > 0 || cells.shapes.some(isWarned) ? cells.rowsByShape() : [];
    this.#instances = ruled.flatMap(({ shape, rows, items }) =>
      shape.sources.map((source) => ({ source, shape, rows, items })),
    );
    this.#warnings = this.#instances.flatMap((instances) => readWarnings(instances, cells, formulaValue) ?? []);
    this.#ownWarnings = new Map(this.#warnings.map((ruled) => [ruled.instances.source, ruled]));
    this.#rowWarnings = copiesOf(this.#warnings.filter(({ styles }) => styles.some(({ reach }) => reach === 'row')));
    this.#formats = new Map(
      this.#instances.flatMap((instances) => {
        const ruled = formats.flatMap(({ range, rules }) => readFormat(instances, range, rules) ?? []);
        return ruled.length > 0 ? [[instances.source, ruled]] : [];
      }),
    );
  }

  /** Of the warnings for whole columns the last one of each, by output column. */
  get #columnWarnings(): ReadonlyMap<number, { row: number; rule: RuleStyle }> {
    if (this.#ofColumns) return this.#ofColumns;
    const found = new Map<number, { row: number; rule: RuleStyle }>();
    for (const ruled of this.#warnings) {
      const last = ruled.findLast(({ reach }) => reach === 'column');
      const { col } = ruled.instances.source;
      const known = found.get(col);
      if (last && !(known && known.row > last.row)) found.set(col, last);
    }
    this.#ofColumns = found;
    return found;
  }

  get isEmpty(): boolean {
    return this.#warnings.length === 0 && this.#formats.size === 0;
  }

  apply(cell: FilledCell): void {
    const warning = this.#warningOf(cell);
    if (warning) cell.warnStyle = warning.style;
    const formats = this.#formats.get(cell.source) ?? [];
    const format = formats.findLast((ruled) => ruled.on(cell.row));
    if (format) cell.conditionalStyle = format.on(cell.row)!.style;
  }

  /** Where several warnings reach a cell, that of the last cell counts, row by row. */
  #warningOf({ row, col, source }: FilledCell): RuleStyle | undefined {
    const ofColumn = this.#columnWarnings.get(col);
    if (ofColumn && ofColumn.row > row) return ofColumn.rule;
    let found = ofColumn?.row === row ? { col, rule: ofColumn.rule } : undefined;
    const own = this.#ownWarnings.get(source)?.on(row);
    if (own?.reach === 'cell') found = { col, rule: own };
    for (const { copies, starts } of this.#rowWarnings) {
      const ruled = copies[lowerBound(starts, row + 1) - 1];
      const rule = ruled?.on(row);
      const from = copies[0]!.instances.source.col;
      if (rule?.reach === 'row' && from >= (found?.col ?? 0)) found = { col: from, rule };
    }
    return found?.rule ?? ofColumn?.rule;
  }

  /** Warnings may also set the height of the rows that they reach, and the width of the columns. */
  heightOf(row: number): number | undefined {
    const inRow = this.#warnings.map((ruled) => ruled.on(row)).findLast((rule) => rule?.height !== undefined);
    return (
      inRow?.height ?? [...this.#columnWarnings.values()].find(({ rule }) => rule.height !== undefined)?.rule.height
    );
  }

  get setsHeights(): boolean {
    return this.#warnings.some(({ styles }) => styles.some(({ height }) => height !== undefined));
  }

  widthOf(column: number): number | undefined {
    return this.#warnings
      .map((ruled) => {
        const isOwn = ruled.instances.source.col === column;
        return ruled.findLast(({ width, reach }) => width !== undefined && (isOwn || reach === 'row'));
      })
      .findLast((found) => found)?.rule.width;
  }

  /** Every pair of styles that may lie over a cell of the sheet, so that the grid can be given them all beforehand. */
  *combinations(): Iterable<Pick<FilledCell, 'styleIndex' | 'conditionalStyle' | 'warnStyle'>> {
    for (const { source, rows } of this.#instances) {
      const formats = (this.#formats.get(source) ?? []).flatMap(({ styles }) => styles);
      const own = this.#ownWarnings.get(source)?.styles ?? [];
      const ofRows = this.#rowWarnings
        .filter(({ copies, starts }) => {
          const last = copies[lowerBound(starts, rows.at(-1)! + 1) - 1];
          return last && last.instances.rows.at(-1)! >= rows[0]!;
        })
        .flatMap(({ copies }) => copies[0]!.styles.filter(({ reach }) => reach === 'row'));
      const ofColumn = this.#columnWarnings.get(source.col);
      const warnings = [
        ...own.filter(({ reach }) => reach === 'cell'),
        ...ofRows,
        ...(ofColumn ? [ofColumn.rule] : []),
      ];
      for (const format of [undefined, ...formats]) {
        for (const warning of [undefined, ...warnings]) {
          if (!format && !warning) continue;
          yield { styleIndex: source.cell.styleRef, conditionalStyle: format?.style, warnStyle: warning?.style };
        }
      }
    }
  }
}

const valueAt = ({ source, items }: Instances, place: number): CellValue =>
  source.textOf(source.recordOf(items[place]!));

function readWarnings(instances: Instances, cells: GridCells, formulaValue: FormulaValue): RuledCells | undefined {
  const rules = (instances.source.cell.warn ?? []).filter((rule) => isRecord(rule?.stylesConfig));
  if (rules.length === 0) return undefined;
  const tests = rules.map(({ filter }) =>
    filter ? compileFilter(filter, readerOf(instances, cells, formulaValue)) : undefined,
  );
  const styles = rules.map(warningStyle);
  return new RuledCells(instances, styles, (place) => tests.findIndex((test) => !test || test(place)));
}

/** One record for each rule, whatever the number of its cells: the sheet gets one style for each pair of them. */
const ruleStyles = new WeakMap<object, RuleStyle>();

function styleOfRule(rule: object, read: () => RuleStyle): RuleStyle {
  const known = ruleStyles.get(rule) ?? read();
  ruleStyles.set(rule, known);
  return known;
}

const warningStyle = (rule: WarnRule): RuleStyle =>
  styleOfRule(rule, () => {
    const { height, width, ...style } = rule.stylesConfig!;
    const reach = REACHES[Number(rule.act_on)] ?? 'cell';
    return { style: Object.freeze(style), reach, height: pixels(height), width: pixels(width) };
  });

/** Authors type sizes, which are stored as they were typed. */
const pixels = (size: unknown): number | undefined => (Number(size) > 0 ? Number(size) : undefined);

/** A condition looks at the cell itself, or at the one in the column of another template cell ("4:2") on the same row. */
const readerOf =
  (instances: Instances, cells: GridCells, formulaValue: FormulaValue) =>
  (name: string): ((place: number) => unknown) => {
    const column = Number.parseInt(name.split(':')[1] ?? '', 10);
    const { source, shape, rows } = instances;
    const shownBy = (shown: CellSource) => (place: number) =>
      shown.cell.formula === undefined
        ? valueAt({ ...instances, source: shown }, place)
        : formulaValue(rows[place]!, shown.col);
    if (Number.isNaN(column)) return shownBy(source);
    const copy = source.filling?.colKeys?.record;
    const beside = shape.sources.filter(({ cell }) => cell.col === column);
    const other = beside.find(({ filling }) => filling?.colKeys?.record === copy) ?? beside[0];
    const read = other
      ? shownBy(other)
      : (place: number) => cells.valueAt(rows[place]!, column) ?? formulaValue(rows[place]!, column);
    return (place) => read(place) ?? null;
  };

type FormatRules = SheetModel['conditionalFormats'][number]['rules'];

/** Formats name template cells, and follow them to all their copies. Formulas within their range have none. */
function readFormat(instances: Instances, range: Rect, rules: FormatRules): RuledCells | undefined {
  const { templateRow, cell } = instances.source;
  if (cell.formula !== undefined || !holdsCell(range, templateRow, cell.col)) return undefined;
  const styles = rules.map((rule) =>
    styleOfRule(rule, () => ({ style: Object.freeze({ ...rule.style }), reach: 'cell' })),
  );
  return new RuledCells(instances, styles, (place) => {
    const value = valueAt(instances, place);
    if (value === undefined || value === null) return -1;
    return rules.findIndex(({ condition, values }) => matchCondition(value, condition, values));
  });
}
