import { type Expression, parseExpression } from '../../../kernel/expression';

/** From the name of a calculated field to its formula over other columns of the dataset. */
export type FormulaColumns = Readonly<Record<string, string>>;

/** The calculated columns among the columns of a dataset. */
export function getFormulaColumns(columns: readonly { name: string; formula?: string }[]): FormulaColumns {
  return Object.fromEntries(columns.flatMap(({ name, formula }) => (formula ? [[name, formula]] : [])));
}

/** A formula names columns as they are or, with other characters in the name, between backquotes. */
export const parseColumnFormula = (formula: string): Expression | undefined =>
  parseExpression(formula, { isName: () => true });
