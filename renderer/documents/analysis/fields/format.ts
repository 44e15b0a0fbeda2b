/*
 * Turns the value of a field into the text that a document shows. `normalizeDocumentFieldFormat`
 * first brings settings under newer or older names into one complete shape.
 * `formatDocumentFieldValue` then settles empty values, has the number scaled, rounded and
 * grouped, and lastly trims and adds the affixes. Tokens enter through `getDocumentFieldFormat`,
 * which reads either one JSON attribute or several older ones. The number writers are cached for
 * the whole module.
 */
import { unitStyle } from '../../../charts/core/data/format/steps';
import { unitFor } from '../../../kernel/numberFormat';
import { amountOf } from '../../../kernel/numbers';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';

/** How the value of a field is written in a document. */
export interface DocumentFieldFormat {
  /** Groups of digits: 0 none, 1 of three, 2 of four. */
  quantile: number;
  /** The unit: 0 none, 1 to 4 thousands to hundred millions, 5 percent. */
  multiplying: number;
  /** How many decimals; empty for as many as the value has. */
  decimal: number | '';
  /**
   * Taken off just where the written text starts with it, and before `addPrefix` is put on.
   */
  removePrefix: string;
  removeSuffix: string;
  addPrefix: string;
  addSuffix: string;
  /**
   * Type 1 switches the replacement on; it then also stands in for the number 0.
   */
  replaceNull: { type: 0 | 1; value: string };
  /**
   * Has no part in the written value; `describeToken` shows it in place of the field's name.
   */
  newName: string;
}

/**
 * The position of a word is its code in `multiplying`, so the order matters: 'tenThousand' is 2
 * and 'percent' is 5.
 */
const SCALES = ['', 'thousand', 'tenThousand', 'million', 'hundredMillion', 'percent'];
const MOST_DECIMALS = 12;

/**
 * Anything that is no number becomes 0, which means no unit and no grouping.
 */
const numberOf = (value: unknown): number => Number(value) || 0;
const textOf = (value: unknown): string => String(value ?? '');

/**
 * An unknown word gives -1 from `indexOf` and is raised to 0, no unit. Codes, also those written
 * as text, pass through.
 */
function unitOf(scale: unknown): unknown {
  return typeof scale === 'string' && Number.isNaN(Number(scale)) ? Math.max(0, SCALES.indexOf(scale)) : scale;
}

/** A whole number that a document can show; all else leaves the value its own decimals. */
export function getDocumentFieldDecimalPlaces(decimal: unknown): number | '' {
  // Without this check an empty setting would become 0 and cut off all decimals, as `Number('')`
  // is 0.
  const count = isGiven(decimal) ? Number(decimal) : Number.NaN;
  return Number.isInteger(count) && count >= 0 && count <= MOST_DECIMALS ? count : '';
}

/** A format of any age, complete. */
export function normalizeDocumentFieldFormat(format: unknown): DocumentFieldFormat {
  // A newer name wins as soon as it is present, even if its value is empty; the older one is
  // looked at and translated just when the newer is missing.
  const given = recordOf(format);
  const read = (name: string, older: string, translate = (value: unknown) => value) =>
    name in given ? given[name] : translate(given[older]);
  const { type, value } = recordOf(given.replaceNull);
  return {
    quantile: numberOf(read('quantile', 'thousandSeparator', (isGrouped) => (isGrouped === true ? 1 : 0))),
    multiplying: numberOf(read('multiplying', 'scale', unitOf)),
    decimal: getDocumentFieldDecimalPlaces(read('decimal', 'decimalPlaces')),
    removePrefix: textOf(given.removePrefix),
    removeSuffix: textOf(given.removeSuffix),
    addPrefix: textOf(read('addPrefix', 'prefix')),
    addSuffix: textOf(read('addSuffix', 'suffix')),
    replaceNull: { type: numberOf(type) ? 1 : 0, value: textOf(value) },
    newName: textOf(given.newName),
  };
}

/**
 * Commas go into the whole part alone, so the decimals are split off first. The pattern asks for a
 * digit before each comma, which keeps '-123456' from becoming '-,123,456': with groups of three
 * it gives '-123,456'.
 */
export function groupDocumentFieldNumber(text: string, quantile: number): string {
  if (!quantile) return text;
  const [whole = '', ...decimals] = text.split('.');
  const size = quantile === 2 ? 4 : 3;
  return [whole.replace(new RegExp(`(?<=\\d)(?=(\\d{${size}})+$)`, 'g'), ','), ...decimals].join('.');
}

/** By their decimals: to make one takes as long as to write a hundred numbers. */
const writers = new Map<number | undefined, Intl.NumberFormat>();

/**
 * Without a number of places, up to six decimals are written and no zeros are added; with one,
 * exactly that many appear.
 */
function writeNumber(value: number, places: number | undefined): string {
  const writer =
    writers.get(places) ??
    new Intl.NumberFormat('zh-CN', {
      useGrouping: false,
      signDisplay: 'negative', // -3.25 is no "-0万"
      minimumFractionDigits: places ?? 0,
      maximumFractionDigits: places ?? 6,
    });
  writers.set(places, writer);
  return writer.format(value);
}

function writeValue(value: unknown, format: DocumentFieldFormat): string {
  const { multiplying, decimal, quantile, removeSuffix: removed } = format;
  // Text that is no amount, such as '2026-01-31', is returned as it is, without unit, decimals or
  // grouping.
  const number = amountOf(value);
  if (number === undefined) return String(value);
  const { text, size, places } = unitFor(
    number,
    { ...unitStyle(multiplying), removed },
    decimal === '' ? undefined : decimal,
  );
  // Grouping comes before the unit is appended, as its pattern counts digits up to the end of the
  // whole part.
  return groupDocumentFieldNumber(writeNumber(number / size, places), quantile) + text;
}

/** The text that stands for a value. */
export function formatDocumentFieldValue(value: unknown, format?: unknown): string {
  const own = normalizeDocumentFieldFormat(format);
  const { replaceNull, removePrefix, removeSuffix, addPrefix, addSuffix } = own;
  const isEmpty = !isGiven(value) || (typeof value === 'number' && !Number.isFinite(value));
  // Strict equality: the number 0 is replaced, the text '0' is not.
  const isReplaced = replaceNull.type === 1 && (isEmpty || value === 0);
  // The dash stands alone, without prefix or suffix.
  if (isEmpty && !isReplaced) return '-';
  // The replacement takes the same path as a value, so a numeric one is also scaled and rounded,
  // while 'N/A' stays as it is.
  let text = writeValue(isReplaced ? replaceNull.value : value, own);
  if (removePrefix && text.startsWith(removePrefix)) text = text.slice(removePrefix.length);
  if (removeSuffix && text.endsWith(removeSuffix)) text = text.slice(0, -removeSuffix.length);
  return addPrefix + text + addSuffix;
}

/** The format that a token of any age carries. */
export function getDocumentFieldFormat(attributes: Readonly<Record<string, string>>): DocumentFieldFormat {
  const own = attributes['data-doc-field-format'];
  if (own !== undefined) return normalizeDocumentFieldFormat(parse(own));
  const grouping = attributes['data-doc-field-grouping'];
  return normalizeDocumentFieldFormat({
    decimal: attributes['data-doc-field-decimals'],
    quantile: grouping === 'true' ? 1 : 0,
    addPrefix: attributes['data-doc-field-prefix'],
    addSuffix: attributes['data-doc-field-suffix'],
  });
}

/**
 * Broken JSON must not stop a document from opening, so it yields an empty record and thereby the
 * default format.
 */
function parse(text: string): PlainRecord {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}
