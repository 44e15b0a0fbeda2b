/*
 * Turns a column's `processbar` setting into a function that gives the bar of a row, as
 * percentages of a common range. The setup runs once per column: the range comes first, then the
 * line from which bars grow, which must lie inside it, then look and warnings. What is left for
 * each row is to read its value, place it and pick a colour.
 */
import { resolveColor } from '../../../charts/core/theme/resolveColor';
import { type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import { fieldOf } from '../model/columns';
import type { CellProgress, TableColumn } from '../model/contracts';
import { createRuleTest, type RuleContext } from './conditions';

export interface ProgressRange {
  min: number;
  max: number;
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** The number of a cell, or the one in its text: "¥1,234" is 1234. */
export function progressNumber(value: unknown): number | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  if (value === null || value === undefined) return undefined;
  const digits = String(value).replace(/[^\d.+-]/g, '');
  // Number('') is 0, so a text without digits would pass as zero; NaN makes it undefined instead,
  // as "1-2" is.
  const number = digits === '' ? Number.NaN : Number(digits);
  return Number.isFinite(number) ? number : undefined;
}

/** What the bars run from and to. Bounds that follow the data make room for the line from which bars grow. */
export function resolveProgressRange(bar: PlainRecord, data: ProgressRange): ProgressRange {
  const [least, most, baseline] = [recordOf(bar.min), recordOf(bar.max), recordOf(bar.baseline)];
  const isFixed = (bound: PlainRecord) => Number(bound.type) === 2;
  const finite = (value: unknown, fallback: number) => (Number.isFinite(Number(value)) ? Number(value) : fallback);
  let min = finite(isFixed(least) ? least.value : data.min, 0);
  let max = finite(isFixed(most) ? most.value : data.max, 100);
  // NaN where no line is set: both comparisons below are then false and the bounds stay. With
  // values from 50 to 100 and a line at zero, min becomes 0, and 50 fills half. A fixed bound
  // doesn't move.
  const line = baseline.type === 'zero' ? 0 : baseline.type === 'fixed' ? Number(baseline.value) : Number.NaN;
  if (!isFixed(least) && line < min) min = line;
  if (!isFixed(most) && line > max) max = line;
  return min > max ? { min: max, max: min } : { min, max };
}

/**
 * Without a usable setting, bars grow from zero if the range spans it, else from the end nearest
 * to zero: min for 50 to 100, max for -100 to -50.
 */
export function resolveProgressBaseline(bar: PlainRecord, { min, max }: ProgressRange): number {
  const { type, value } = recordOf(bar.baseline);
  if (type === 'fixed' && Number.isFinite(Number(value))) return clamp(Number(value), min, max);
  if (type === 'zero' || (min < 0 && max > 0)) return clamp(0, min, max);
  return max <= 0 ? max : min;
}

const numberOr = (value: unknown, fallback: number) => (Number.isFinite(Number(value)) ? Number(value) : fallback);

/** The bar of each row. `dataRange` reads the column, which takes a while, only where a bar needs it. */
export function progressOf(
  column: TableColumn,
  context: RuleContext,
  dataRange: () => ProgressRange | undefined,
): ((row: number) => CellProgress | undefined) | undefined {
  const bar = recordOf(fieldOf(column)?.processbar);
  const data = bar.open === true && !column.isNumber ? dataRange() : undefined;
  if (!data) return undefined;
  const range = resolveProgressRange(bar, data);
  const baseline = resolveProgressBaseline(bar, range);
  const width = range.max - range.min;
  const percentOf = (value: number) => clamp(((value - range.min) / width) * 100, 0, 100);
  const basePercent = width === 0 ? 0 : percentOf(baseline);
  // With `||`, a height or opacity of 0 counts as not set and takes the default; other sizes are
  // clamped.
  const look = {
    trackColor: resolveColor(bar.trackColor) || 'transparent',
    height: clamp(Number(bar.height) || 14, 2, 40),
    radius: clamp(numberOr(bar.radius, 0), 0, 20),
    opacity: clamp(Number(bar.opacity) || 0.72, 0.05, 1),
    onlyBar: bar.showValue === false || Boolean(bar.onlyBar),
  };
  const positive = resolveColor(recordOf(bar.positiveValue).color) || '#29b6f6';
  const negative = resolveColor(recordOf(bar.negativeValue).color) || '#ff7875';
  const warnings = recordsIn(bar.warnings).map((rule) => ({
    test: createRuleTest(rule, column, context),
    color: resolveColor(rule.color) || resolveColor(recordOf(rule.styleEffect).color),
  }));
  return (row) => {
    const value = progressNumber(context.source.value(row, column.index));
    if (value === undefined) return undefined;
    // Equal values leave no width to divide by, so all but zero fill the bar.
    const percent = width === 0 ? (value === 0 ? 0 : 100) : percentOf(value);
    // The first rule that holds decides; if it has no colour, the side of the baseline does.
    const warned = warnings.find(({ test }) => test(row))?.color;
    return {
      basePercent,
      startPercent: Math.min(percent, basePercent),
      percent: Math.abs(percent - basePercent),
      color: warned || (value < baseline ? negative : positive),
      ...look,
    };
  };
}
