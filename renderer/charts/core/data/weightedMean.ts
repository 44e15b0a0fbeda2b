import { type Expression, parseExpression } from '../../../kernel/expression';
import { precision } from '../../../kernel/numbers';

/** From the name of a calculated field to its formula over other columns of the dataset. */
export type FormulaColumns = Readonly<Record<string, string>>;

/** The calculated columns among the columns of a dataset. */
export function getFormulaColumns(columns: readonly { name: string; formula?: string }[]): FormulaColumns {
  return Object.fromEntries(columns.flatMap(({ name, formula }) => (formula ? [[name, formula]] : [])));
}

/** A formula names columns as they are or, with other characters in the name, between backquotes. */
export const parseColumnFormula = (formula: string): Expression | undefined =>
  parseExpression(formula, { isName: () => true });

/**
 * The mean of a calculated column, weighted by what it is calculated from: the formula over the sums of its columns.
 * Each list holds one sum per group.
 */
export function weightedMeans(expression: Expression, sums: ReadonlyMap<string, readonly unknown[]>, groups: number) {
  return Array.from({ length: groups }, (_, group) => {
    const value = expression.evaluate((name) => Number(sums.get(name)?.[group]));
    return Number.isFinite(value) ? precision(Number(value)) : null;
  });
}
