import type { CellArea } from '../../../contracts/sheet';
import { cellName, columnName, rangeName, rectOf } from '../../../kernel/cells/addresses';
import { quoteSheetName } from '../../../kernel/cells/references';
import type { DataProxy } from '../../grid/model/DataProxy';
import { type Span, scanFormula } from './scanFormula';

/** What an operand follows. */
const BEFORE = /[=(,+\-*/^&<>:;[]\s*$/;
/** Where an operand goes on, or another one begins. */
const OPERAND = /^\s*[\p{L}\p{N}_.$"'(]/u;

/** Cells as a formula of a sheet names them. -1 stands for whole columns or rows. */
export function addressOf(home: DataProxy | undefined, data: DataProxy, { sri, sci, eri, eci }: CellArea): string {
  const isOwn = home === undefined || home === data;
  const cells = () => {
    const end = data.contentRange();
    if (sci < 0) return rangeName({ sr: sri, sc: 0, er: eri, ec: Math.max(end.eci - 1, 0) });
    // A whole column of its own sheet would hold the formula.
    if (sri < 0) {
      return isOwn
        ? rangeName({ sr: 0, sc: sci, er: Math.max(end.eri - 1, 0), ec: eci })
        : `${columnName(sci)}:${columnName(eci)}`;
    }
    const merge = data.merges.at(sri, sci);
    const isOne = (sri === eri && sci === eci) || (merge?.sr === sri && merge.er === eri && merge.ec === eci);
    return isOne ? cellName(sri, sci) : rangeName(rectOf({ sri, sci, eri, eci }));
  };
  return isOwn ? cells() : `${quoteSheetName(data.name)}!${cells()}`;
}

/** Writes the cells that are pointed at into a formula: the next ones take the place of those before, until something is typed. */
export class Pointing {
  private last: { text: string; span: Span } | undefined;

  /** The formula with the address, and the caret behind it; nothing where no operand is missing. */
  take(text: string, { start, end }: Span, address: string): { text: string; selection: Span } | undefined {
    const { last } = this;
    const isNext = last !== undefined && last.text === text && start === last.span.end && end === start;
    const place = isNext ? last.span : { start, end };
    if (!text.startsWith('=') || (!isNext && !isMissing(text, place))) return undefined;
    const written = text.slice(0, place.start) + address + text.slice(place.end);
    const caret = place.start + address.length;
    this.last = { text: written, span: { start: place.start, end: caret } };
    return { text: written, selection: { start: caret, end: caret } };
  }
}

function isMissing(text: string, { start, end }: Span): boolean {
  const before = text.slice(0, start);
  const { inString, inQuotedSheetName } = scanFormula(before);
  return !inString && !inQuotedSheetName && BEFORE.test(before) && !OPERAND.test(text.slice(end));
}
