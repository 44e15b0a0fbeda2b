import type { CellValue } from '../../../contracts/sheet';
import { parseCell } from '../../../kernel/cells/addresses';
import type { CellRef } from '../../formula/syntax/index';

/**
 * One template cell may have become thousands of cells. What stands behind an address in a formula chooses among them:
 * "C3[!2]" is the second, "C3[A3:-1]" the one at the value before, and "C3{A3="East"}" those that meet a condition.
 */
export type ReferenceSelector =
  /** "$A3": the one that belongs to the formula's own place. */
  | { kind: 'context' }
  /** "&A3": not a cell, but which value of its dimension the formula stands at. */
  | { kind: 'ordinal' }
  | { kind: 'globalSequence'; selectorIndex: number; horizontalSelectorIndex?: number; order: 'expansionOrder' }
  /** Without a descriptor the text can't be read. */
  | { kind: 'hierarchical'; raw: string; descriptor?: HierarchicalDescriptor };

export interface HierarchicalDescriptor {
  vertical?: HierarchySegment;
  horizontal?: HierarchySegment;
  /** Several dimensions, the outermost first. */
  layers?: HierarchySegment[];
}

export interface HierarchySegment {
  /** The template cell whose values are counted. */
  dimension: CellRef;
  /** Without one, all of them. */
  offset?: ReferenceOffset;
}

export interface ReferenceOffset {
  /** Counted from the first, from the last, or from the formula's own place. */
  type: 'absolute' | 'absolute-reverse' | 'relative';
  value: number;
}

export interface ReferenceFilter {
  left: CellRef;
  operator: string;
  right: { kind: 'contextReference'; ref: CellRef } | { kind: 'literal'; value: CellValue };
}

/** What a bracket says, with its "[" and "]". */
export function selectorFromBracket(bracket: string): ReferenceSelector {
  const text = bracket.slice(1, -1).trim();
  const sequence = /^!(\d+)\s*(?:;\s*!(\d+))?$/.exec(text);
  if (!sequence) return { kind: 'hierarchical', raw: bracket, descriptor: parseHierBracketContent(text) };
  const [, index, horizontal] = sequence;
  return {
    kind: 'globalSequence',
    selectorIndex: Number(index),
    ...(horizontal !== undefined && { horizontalSelectorIndex: Number(horizontal) }),
    order: 'expansionOrder',
  };
}

function parseHierBracketContent(text: string): HierarchicalDescriptor | undefined {
  const semicolon = text.indexOf(';');
  if (semicolon >= 0) {
    const vertical = parseHierSegment(text.slice(0, semicolon));
    const horizontal = parseHierSegment(text.slice(semicolon + 1));
    return vertical || horizontal ? { ...(vertical && { vertical }), ...(horizontal && { horizontal }) } : undefined;
  }
  const layers = text.split(',').flatMap((part) => parseHierSegment(part) ?? []);
  if (layers.length === 0) return undefined;
  return text.includes(',') ? { vertical: layers[0], layers } : { vertical: layers[0] };
}

function parseHierSegment(text: string): HierarchySegment | undefined {
  const match = /^\s*([a-z]+\d+)\s*(?::(.*))?$/i.exec(text);
  const cell = match && parseCell(match[1]!);
  if (!cell) return undefined;
  const offset = parseOffsetStr(match[2] ?? '');
  return { dimension: cell, ...(offset && { offset }) };
}

/** An offset without digits has no value, and so chooses nothing. */
function parseOffsetStr(text: string): ReferenceOffset | undefined {
  const written = text.trim();
  if (written === '') return undefined;
  if (written.startsWith('!')) {
    return { type: 'absolute-reverse', value: Math.abs(Number.parseInt(written.slice(1), 10)) };
  }
  return { type: /^[+-]/.test(written) ? 'relative' : 'absolute', value: Number.parseInt(written, 10) };
}

const FILTER = /^([a-z]+\d+)\s*(>=|<=|<>|=|>|<)\s*(?:\$([a-z]+\d+)|"([^"]*)"|(-?\d+(?:\.\d+)?))$/i;

/** The conditions in a pair of braces. A part of another form is none. */
export function parseReferenceFilters(braces: string): ReferenceFilter[] {
  return braces
    .slice(1, -1)
    .split('&&')
    .flatMap((part) => {
      const [, left, operator, context, text, number] = FILTER.exec(part.trim()) ?? [];
      const cell = left && parseCell(left);
      const ref = context && parseCell(context);
      if (!cell || !operator || (context && !ref)) return [];
      const right: ReferenceFilter['right'] = ref
        ? { kind: 'contextReference', ref }
        : { kind: 'literal', value: text ?? Number(number) };
      return [{ left: cell, operator, right }];
    });
}
