import type { CellStyle, CellValue, Rect, WarnRule } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { isRecord } from '../../../kernel/records';
import type { GridCells } from '../cells';
import { compileFilter } from '../data/filter';
import { type Instances, lowerBound } from '../formula/instances';
import type { CellSource, FilledCell } from '../layouts/cell';
import type { SheetModel } from '../read/model';
import { matchCondition } from './conditions';

/** How far the style of a warning reaches. */
type Reach = 'cell' | 'row' | 'column';

interface RuleStyle {
  style: CellStyle;
  reach: Reach;
  height?: number;
  width?: number;
}

/** The cells made from one template cell, and for each which of its rules holds. */
interface Ruled extends Instances {
  styles: readonly RuleStyle[];
  /** The number of the rule for each row, from 1. */
  holding: Uint16Array;
}

const REACHES: Record<number, Reach> = { 2: 'row', 4: 'row', 3: 'column', 5: 'column' };

/**
 * The styles that follow values: warnings of cells, and formats of ranges. Which rule holds where is found once, and a
 * cell asks for its styles when somebody reads it.
 */
export class StyleRules {
  readonly #instances: readonly Instances[];
  readonly #warnings: readonly Ruled[];
  readonly #rowWarnings: readonly Ruled[];
  readonly #ownWarnings: ReadonlyMap<CellSource, Ruled>;
  /** Of the warnings for whole columns the last one of each, by output column. */
  readonly #columnWarnings = new Map<number, { row: number; rule: RuleStyle }>();
  readonly #formats: readonly Ruled[];

  constructor(cells: GridCells, formats: SheetModel['conditionalFormats']) {
    this.#instances = cells
      .rowsByShape()
      .flatMap(({ shape, rows, items }) => shape.sources.map((source) => ({ source, shape, rows, items })));
    this.#warnings = this.#instances.flatMap((instances) => readWarnings(instances, cells));
    this.#ownWarnings = new Map(this.#warnings.map((ruled) => [ruled.source, ruled]));
    this.#rowWarnings = this.#warnings.filter((ruled) => holdingStyles(ruled).some(({ reach }) => reach === 'row'));
    for (const { holding, rows, styles, source } of this.#warnings) {
      const place = holding.findLastIndex((rule) => rule > 0 && styles[rule - 1]!.reach === 'column');
      const known = this.#columnWarnings.get(source.col);
      if (place >= 0 && !(known && known.row > rows[place]!)) {
        this.#columnWarnings.set(source.col, { row: rows[place]!, rule: styles[holding[place]! - 1]! });
      }
    }
    this.#formats = formats.flatMap(({ range, rules }) =>
      this.#instances.flatMap((instances) => readFormat(instances, range, rules)),
    );
  }

  get isEmpty(): boolean {
    return this.#warnings.length === 0 && this.#formats.length === 0;
  }

  apply(cell: FilledCell): void {
    const warning = this.#warningOf(cell);
    if (warning) cell.warnStyle = warning.style;
    const format = this.#formats.findLast((ruled) => ruled.source === cell.source && ruleAt(ruled, cell.row));
    if (format) cell.conditionalStyle = ruleAt(format, cell.row)!.style;
  }

  /** Where several warnings reach a cell, that of the last cell counts, row by row. */
  #warningOf({ row, col, source }: FilledCell): RuleStyle | undefined {
    const ofColumn = this.#columnWarnings.get(col);
    if (ofColumn && ofColumn.row > row) return ofColumn.rule;
    let found = ofColumn?.row === row ? { col, rule: ofColumn.rule } : undefined;
    const own = this.#ownWarnings.get(source);
    const ownRule = own && ruleAt(own, row);
    if (ownRule?.reach === 'cell') found = { col, rule: ownRule };
    for (const ruled of this.#rowWarnings) {
      const rule = ruleAt(ruled, row);
      if (rule?.reach === 'row' && ruled.source.col >= (found?.col ?? 0)) found = { col: ruled.source.col, rule };
    }
    return found?.rule ?? ofColumn?.rule;
  }

  /** Warnings may also set the height of the rows that they reach, and the width of the columns. */
  heightOf(row: number): number | undefined {
    const inRow = this.#warnings.map((ruled) => ruleAt(ruled, row)).findLast((rule) => rule?.height !== undefined);
    return (
      inRow?.height ?? [...this.#columnWarnings.values()].find(({ rule }) => rule.height !== undefined)?.rule.height
    );
  }

  get setsHeights(): boolean {
    return this.#warnings.some((ruled) => holdingStyles(ruled).some(({ height }) => height !== undefined));
  }

  widthOf(column: number): number | undefined {
    return this.#warnings
      .flatMap((ruled) => holdingStyles(ruled).filter(({ reach }) => reach === 'row' || ruled.source.col === column))
      .findLast(({ width }) => width !== undefined)?.width;
  }

  /** Every pair of styles that may lie over a cell of the sheet, so that the grid can be given them all beforehand. */
  *combinations(): Iterable<Pick<FilledCell, 'styleIndex' | 'conditionalStyle' | 'warnStyle'>> {
    for (const { source, rows } of this.#instances) {
      const formats = this.#formats.filter((ruled) => ruled.source === source).flatMap(holdingStyles);
      const own = this.#ownWarnings.get(source);
      const warnings = [
        ...(own ? holdingStyles(own).filter(({ reach }) => reach === 'cell') : []),
        ...this.#rowWarnings
          .filter((ruled) => ruled.rows[0]! <= rows.at(-1)! && ruled.rows.at(-1)! >= rows[0]!)
          .flatMap(holdingStyles),
        ...(this.#columnWarnings.has(source.col) ? [this.#columnWarnings.get(source.col)!.rule] : []),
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

function ruleAt({ rows, holding, styles }: Ruled, row: number): RuleStyle | undefined {
  const place = lowerBound(rows, row);
  return rows[place] === row && holding[place]! > 0 ? styles[holding[place]! - 1] : undefined;
}

/** The styles whose rule holds for some row. */
const holdingStyles = ({ holding, styles }: Ruled): RuleStyle[] =>
  styles.filter((_, index) => holding.includes(index + 1));

/** Notes for each row the first rule that holds; nothing when none holds anywhere. */
function findHolding(instances: Instances, styles: readonly RuleStyle[], ruleFor: (place: number) => number): Ruled[] {
  const holding = Uint16Array.from(instances.rows, (_, place) => ruleFor(place) + 1);
  return holding.some((rule) => rule > 0) ? [{ ...instances, styles, holding }] : [];
}

const valueAt = ({ source, items }: Instances, place: number): CellValue =>
  source.cell.formula === undefined ? source.textOf(source.recordOf(items[place]!)) : undefined;

function readWarnings(instances: Instances, cells: GridCells): Ruled[] {
  const rules = (instances.source.cell.warn ?? []).filter(({ stylesConfig }) => isRecord(stylesConfig));
  if (rules.length === 0) return [];
  const tests = rules.map(({ filter }) => (filter ? compileFilter(filter, readerOf(instances, cells)) : undefined));
  return findHolding(instances, rules.map(warningStyle), (place) => tests.findIndex((test) => !test || test(place)));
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
    return { style: Object.freeze(style), reach: REACHES[Number(rule.act_on)] ?? 'cell', height, width };
  });

/** A condition looks at the cell itself, or at the one in the column of another template cell ("4:2") on the same row. */
const readerOf =
  (instances: Instances, cells: GridCells) =>
  (name: string): ((place: number) => unknown) => {
    const column = Number.parseInt(name.split(':')[1] ?? '', 10);
    if (Number.isNaN(column)) return (place) => valueAt(instances, place);
    const { source, shape, rows } = instances;
    const copy = source.filling?.colKeys?.record;
    const beside = shape.sources.filter(({ cell }) => cell.col === column);
    const other = beside.find(({ filling }) => filling?.colKeys?.record === copy) ?? beside[0];
    if (other) return (place) => valueAt({ ...instances, source: other }, place) ?? null;
    return (place) => cells.valueAt(rows[place]!, column) ?? null;
  };

type FormatRules = SheetModel['conditionalFormats'][number]['rules'];

/** Formats name template cells, and follow them to all their copies. A formula has no value yet, and so no format. */
function readFormat(instances: Instances, range: Rect, rules: FormatRules): Ruled[] {
  const { templateRow, cell } = instances.source;
  if (cell.formula !== undefined || !holdsCell(range, templateRow, cell.col)) return [];
  const styles = rules.map((rule) =>
    styleOfRule(rule, () => ({ style: Object.freeze({ ...rule.style }), reach: 'cell' })),
  );
  return findHolding(instances, styles, (place) => {
    const value = valueAt(instances, place);
    if (value === undefined || value === null) return -1;
    return rules.findIndex(({ condition, values }) => matchCondition(value, condition, values));
  });
}
