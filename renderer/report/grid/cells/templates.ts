import type { QueryParamValue } from '../../../contracts/query';
import { parameterText } from '../../../dashboard/records/penetration';
import { columnName, parseCell } from '../../../kernel/cells/addresses';

/** A runtime parameter with the name that authors know it by. */
export interface NamedParameter extends QueryParamValue {
  showName?: string;
}

/** What the tokens in a cell's text stand for. */
export interface TemplateValues {
  TOTAL_PAGE: number;
  CUR_PAGE: number;
  $PARAM: readonly NamedParameter[];
}

const TOKEN =
  /\$PARAM\(([^)]*)\)|\$\$?(TOTAL_PAGE|CUR_PAGE)\(\)|\$\$(TOTAL_PAGE|CUR_PAGE)|\$\((TOTAL_PAGE|CUR_PAGE)\)/g;

export const hasTemplate = (text: string): boolean => text.includes('$') && text.search(TOKEN) >= 0;

const fill = (text: string, values: TemplateValues, write: (value: string) => string): string =>
  text.replace(TOKEN, (_, parameter: string | undefined, ...pages: (keyof TemplateValues | undefined)[]) => {
    if (parameter === undefined) return write(String(values[pages.slice(0, 3).find(Boolean)!]));
    const found = values.$PARAM.findLast(({ showName }) => showName === parameter);
    return write(parameterText(found?.value));
  });

/** Puts parameters and page numbers in place of their tokens. A parameter that nobody knows is empty. */
export const new_templateFun = (text: string, values: TemplateValues): string => fill(text, values, (value) => value);

const doubled = (value: string) => value.replaceAll('"', '""');
const literal = (value: string) =>
  /^\d/.test(value) && String(Number(value)) === value ? value : `"${doubled(value)}"`;
const QUOTED_OR_NOT = /"(?:[^"]|"")*"?|[^"]+/g;

/** The same in a formula. A value stands there as a number or as a text, and never becomes a part of the formula. */
export const fillFormula = (formula: string, values: TemplateValues): string =>
  formula.replace(QUOTED_OR_NOT, (part) => fill(part, values, part.startsWith('"') ? doubled : literal));

/** The rows of a page, from 0, the last one included; which row of the template each shown row came from. */
interface PageRows {
  sri: number;
  eri: number;
  templateRowOf(row: number): number | undefined;
}

/** The first cell behind each "$page(": all that its row of the template became on this page, as a list. */
export function rewritePageFormula(formula: string, { sri, eri, templateRowOf }: PageRows): string {
  if (!formula.startsWith('=') || !/\$page\(/i.test(formula)) return formula;
  return formula.replace(/(\$page\(\s*)(\$?[A-Z]{1,4}\$?\d+)/gi, (_, start: string, reference: string) => {
    const { row = -1, col = 0 } = parseCell(reference) ?? {};
    const cells: string[] = [];
    for (let shown = sri; shown <= eri; shown++) {
      if (templateRowOf(shown) === row) cells.push(columnName(col) + (shown + 1));
    }
    return start + cells.join(',');
  });
}
