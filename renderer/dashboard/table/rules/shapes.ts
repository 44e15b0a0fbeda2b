/*
 * Settles which sign a cell shows and in which colour. For one column, shapeOf reads the rules and
 * the field's own settings once, turns each rule into a test with a finished sign, and returns a
 * function that is then asked row by row. Names are checked against the option list, so an unknown
 * one draws nothing.
 */
import { fieldOf } from '../model/columns';
import type { CellShape, TableColumn } from '../model/contracts';
import { createTest, type RuleContext, rulesOf } from './conditions';

const [BLUE, GREEN, AMBER, RED] = ['#1677ff', '#52c41a', '#faad14', '#f5222d'];

/** The signs that a cell may carry: names in records, what is drawn, and the colours that designers begin with. */
export const TABLE_SHAPE_OPTIONS: readonly { value: string; symbol: string; color: string }[] = [
  { value: 'none', symbol: '', color: '' },
  { value: 'circle', symbol: '●', color: BLUE },
  { value: 'square', symbol: '■', color: BLUE },
  { value: 'triangleUp', symbol: '▲', color: GREEN },
  { value: 'triangleDown', symbol: '▼', color: RED },
  { value: 'diamond', symbol: '◆', color: BLUE },
  { value: 'star', symbol: '★', color: AMBER },
  { value: 'flag', symbol: '⚑', color: RED },
  { value: 'arrowUp', symbol: '↑', color: GREEN },
  { value: 'arrowRight', symbol: '→', color: AMBER },
  { value: 'arrowDown', symbol: '↓', color: RED },
  { value: 'check', symbol: '✓', color: GREEN },
  { value: 'cross', symbol: '✕', color: RED },
];

const SYMBOLS = new Map(TABLE_SHAPE_OPTIONS.map(({ value, symbol }) => [value, symbol]));

export const symbolOf = ({ shape }: CellShape): string => SYMBOLS.get(shape) ?? '';

/**
 * The symbol of 'none' is an empty string and so falsy: 'none' ends as undefined, just like an
 * unknown name.
 */
const normalizeShape = (shape: unknown): string | undefined =>
  typeof shape === 'string' && SYMBOLS.get(shape) ? shape : undefined;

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
    // The first key that is neither null nor undefined names the column. The date keys are spread
    // last and so win over those in the rule.
    const condition = { ...rule, field: fieldKey ?? named ?? older ?? name, type, value, ...date };
    const shape = normalizeShape(rule.shape ?? field?.shape);
    return { test: createTest(condition, column, context), shape: shape && { shape, color: String(rule.color ?? '') } };
  });
  // A matching last rule without a sign gives undefined; signs of earlier rules don't show
  // through.
  return (row) => shapes.findLast(({ test }) => test(row))?.shape || undefined;
}
