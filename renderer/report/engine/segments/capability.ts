/*
 * Holds the tools by which a region is let through to be described instead of stored, or is
 * refused with a reason. firstRefusal runs a list of checks in order, and the predicates on merges
 * and cells are what such checks are built from.
 */
import type { Rect } from '../../../contracts/sheet';
import { growsRight } from '../analyze/groups';
import { cellsIn } from '../plan/estimate';
import { keepsSheetWhole } from '../provider/decision';
import type { SheetModel, TemplateCell } from '../read/model';
import { rangeToRect } from '../read/validate';

export type CapabilityResult = { ok: true } | { ok: false; reason: string };

export const ACCEPTED: CapabilityResult = { ok: true };
export const refuse = (reason: string): CapabilityResult => ({ ok: false, reason });

/**
 * The test in a pair is a function, so a costly one runs only if no check before it has refused.
 */
type Check = [reason: string, refuses: () => boolean] | CapabilityResult;

/** The first check that refuses decides. */
export function firstRefusal(...checks: (Check | (() => CapabilityResult))[]): CapabilityResult {
  for (const check of checks) {
    if (Array.isArray(check)) {
      if (check[1]()) return refuse(check[0]);
      continue;
    }
    const result = typeof check === 'function' ? check() : check;
    if (!result.ok) return result;
  }
  return ACCEPTED;
}

/**
 * The edges belong to the rectangles: rows 0 to 2 and rows 2 to 5 meet, if their columns do.
 */
export const meets = (one: Rect, other: Rect): boolean =>
  one.sr <= other.er && one.er >= other.sr && one.sc <= other.ec && one.ec >= other.sc;

/**
 * A merge counts even if only a part of it lies in the range.
 */
export const mergesIn = (model: SheetModel, range: Rect): Rect[] =>
  model.merges.map(rangeToRect).filter((merge) => meets(merge, range));

/** Whether a region's rows may come from a provider: the sheet stays whole, and no style follows values. */
export function checkVirtualOutputCapability(model: SheetModel, range: Rect): CapabilityResult {
  const cells = cellsIn(model, range);
  return firstRefusal(
    ['split-sheet-paging', () => !keepsSheetWhole(model.paging)],
    ['conditional-formats', () => model.conditionalFormats.some((format) => meets(format.range, range))],
    ['dynamic-cell-style', () => cells.some(hasWarning)],
    ['tree-cell', () => cells.some(({ collapsible }) => collapsible)],
  );
}

const hasWarning = ({ warn }: TemplateCell) => Boolean(warn?.length);

/** A cell that shows more than a value. */
export const isSpecial = (cell: TemplateCell): boolean => Boolean(cell.formula || cell.collapsible) || hasWarning(cell);

export const isSpecialOrWide = (cell: TemplateCell): boolean => isSpecial(cell) || growsRight(cell);
