import type { FormulaReference } from '../../../contracts/sheet';
import { type CellRef, type FormulaNode, parseFormulaText, REPORT } from '../../formula/syntax/index';
import { parseReferenceFilters, type ReferenceFilter, type ReferenceSelector, selectorFromBracket } from './selectors';

/** A reference of a formula, and where in the text it stands. */
export interface FormulaRef {
  /** What the grid is told of it, whatever it means. */
  written: Omit<FormulaReference, 'kind'>;
  ref: CellRef;
  /** The other corner of a range. */
  last?: CellRef;
  selector?: ReferenceSelector;
  filters: readonly ReferenceFilter[];
  /** Its place takes many values, as the arguments of SUM do. */
  wantsSet: boolean;
  /** Its values belong to those of another reference, one by one, as in SUMIF. */
  isAligned: boolean;
}

export interface ParsedFormula {
  refs: readonly FormulaRef[];
  /** Why the formula can't be read. */
  fault?: string;
}

/** The functions that take all cells of a reference. Elsewhere one value is wanted. */
const SET_FUNCTIONS =
  /^(?:SUM|PRODUCT|COUNT|COUNTA|COUNTBLANK|AVG|AVERAGE|MIN|MAX|MEDIAN|LARGE|SMALL|RANK|STDEV|VAR)(?:IFS?)?(?:\.[A-Z]+)?$/;

export const takesSet = (name: string): boolean => SET_FUNCTIONS.test(name.toUpperCase());

/** They find a value by its place, or by what stands in that place elsewhere. */
const LOOKUPS = /^(?:[VHX]?LOOKUP|X?MATCH|INDEX|FILTER|SORTBY|SUMPRODUCT|CORREL|PEARSON|SLOPE|INTERCEPT|FORECAST)$/;

const isReference = ({ kind }: FormulaNode) => kind === 'reference' || kind === 'range';

/**
 * Whether a function looks from one reference to another: for a value in this one, and for its neighbour in that one. With
 * two arguments, as in COUNTIF, the second is but what is looked for.
 */
const aligns = (name: string, args: readonly FormulaNode[]) =>
  name === 'COUNTBLANK' ||
  LOOKUPS.test(name) ||
  (/IFS?$/.test(name) && args.length > 2 && args.filter(isReference).length > 1);

/** The references of a formula, in the order in which they are read. Those to other sheets are not ours. */
export function parseFormulaAst(formula: string): ParsedFormula {
  const refs: FormulaRef[] = [];
  let fault: string | undefined;
  const visit = (node: FormulaNode, wantsSet: boolean, isAligned = false): void => {
    switch (node.kind) {
      case 'invalid':
        fault ??= node.message;
        break;
      case 'function': {
        const name = node.name.toUpperCase();
        for (const argument of node.args) visit(argument, takesSet(name), aligns(name, node.args));
        break;
      }
      case 'binary':
        visit(node.left, wantsSet, true);
        visit(node.right, wantsSet, true);
        break;
      case 'unary':
        visit(node.argument, wantsSet, isAligned);
        break;
      case 'array':
        for (const row of node.rows) for (const entry of row) visit(entry, false);
        break;
      case 'range':
      case 'reference': {
        const isOurs = node.sheetName === undefined && (node.kind === 'reference' || isBounded(node.last));
        if (isOurs) refs.push({ ...readReference(node, formula, wantsSet), isAligned });
      }
    }
  };
  visit(parseFormulaText(formula, REPORT, true)!, false);
  return fault === undefined ? { refs } : { refs, fault };
}

const isBounded = ({ row, col }: CellRef) => Number.isFinite(row) && Number.isFinite(col);

function readReference(
  node: Extract<FormulaNode, { kind: 'range' | 'reference' }>,
  formula: string,
  wantsSet: boolean,
): Omit<FormulaRef, 'isAligned'> {
  const { start, end } = node;
  const writtenAt = ({ row, col }: CellRef) => ({
    token: formula.slice(start, end),
    templateRow: row,
    templateCol: col,
    sourceSpan: { start, end },
  });
  if (node.kind === 'range') {
    const { first, last } = node;
    const written = { ...writtenAt(first), endTemplateRow: last.row, endTemplateCol: last.col };
    return { written, ref: first, last, filters: [], wantsSet: true };
  }
  const { ref, qualifiers, mark } = node;
  const bracket = qualifiers.find((text) => text.startsWith('['));
  // A bracket says more than the mark before the address.
  const selector = bracket ? selectorFromBracket(bracket) : markSelector(mark);
  const filters = qualifiers.filter((text) => text.startsWith('{')).flatMap(parseReferenceFilters);
  const written = { ...writtenAt(ref), ...(selector && { selector }) };
  return { written, ref, selector, filters, wantsSet };
}

const markSelector = (mark: string | undefined): ReferenceSelector | undefined =>
  mark === undefined ? undefined : { kind: mark === '&' ? 'ordinal' : 'context' };
