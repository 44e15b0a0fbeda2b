import { fieldOf } from '../model/columns';
import type { CellShape, TableColumn } from '../model/contracts';
import { createTest, type RuleContext, rulesOf } from './conditions';

/** The signs that a cell may carry, by their names in records. */
export const SHAPES: Readonly<Record<string, string>> = {
  circle: '●',
  square: '■',
  triangleUp: '▲',
  triangleDown: '▼',
  diamond: '◆',
  star: '★',
  flag: '⚑',
  arrowUp: '↑',
  arrowRight: '→',
  arrowDown: '↓',
  check: '✓',
  cross: '✕',
};

/** For the designers; the first one takes the sign away. */
export const SHAPE_NAMES: readonly string[] = ['none', ...Object.keys(SHAPES)];

const normalizeShape = (shape: unknown): string | undefined =>
  typeof shape === 'string' && Object.hasOwn(SHAPES, shape) ? shape : undefined;

/** The sign of each row; nothing for a column without any. Of several rules that a row meets the last one holds. */
export function shapeOf(
  column: TableColumn,
  context: RuleContext,
): ((row: number) => CellShape | undefined) | undefined {
  const field = fieldOf(column);
  const rules = rulesOf(column, 'shapeRules');
  const own = normalizeShape(field?.shape);
  if (rules.length === 0) {
    const shape = own && { shape: own, color: String(field?.shapeColor ?? '') };
    return shape ? () => shape : undefined;
  }
  const shapes = rules.map((rule) => {
    const { fieldKey, field: named, column: older, name, type, value, dateMode } = rule;
    const isRelative = Number(dateMode) === 2;
    const date = isRelative ? { date_type: 2, date_dynamic_value: value } : {};
    const condition = { ...rule, field: fieldKey ?? named ?? older ?? name, type, value, ...date };
    const shape = normalizeShape(rule.shape ?? field?.shape);
    return { test: createTest(condition, column, context), shape: shape && { shape, color: String(rule.color ?? '') } };
  });
  return (row) => shapes.findLast(({ test }) => test(row))?.shape || undefined;
}
