import type { QueryOption, QueryParam } from '../../contracts/query';
import type { Id, Json } from '../../contracts/widget';
import { isMissing } from '../../kernel/records';
import { compareValues, sortTexts } from '../../kernel/textOrder';

export type Option = QueryOption;

/** The rows of a dataset from which parameters take their options. */
export interface SheetResult {
  id?: Id;
  name: string;
  response_data: Json[];
}

/** What authors call the choice of all. */
const SAYS_ALL = /^\s*(?:全部|所有|不限|all)\s*$/i;

/**
 * The choices that an author has written, without empty lines. A name alone is the value too, but for one among others that
 * says so, or that alone has no value: that means all.
 */
export function fixedOptions({ options }: QueryParam): Option[] {
  const written = (Array.isArray(options) ? options : []).flatMap((option: Partial<Option> | null) => {
    const name = String(option?.name ?? option?.value ?? '');
    const value = option?.value ?? '';
    return name || value !== '' ? [{ name, value }] : [];
  });
  const isOnlyOne = written.filter(({ value }) => value === '').length === 1;
  const meansAll = (name: string) => written.length > 1 && (isOnlyOne || SAYS_ALL.test(name));
  return written.map(({ name, value }) => ({ name, value: value === '' && !meansAll(name) ? name : value }));
}

/** The columns that hold names and values. Whoever has chosen one of the two means it for both. */
export function optionColumns({ sheetOptions }: QueryParam): Record<'show' | 'actual', string> {
  const { actual = '', show = '' } = sheetOptions ?? {};
  return { show: show || actual, actual: actual || show };
}

/** The options that rows give, each name once. */
export function optionsOfRows(rows: readonly Json[], param: QueryParam): readonly Option[] {
  const { actual, show } = optionColumns(param);
  const options = new Map<unknown, Option>();
  for (const row of rows) {
    const name = row[show];
    const value = row[actual];
    if (isMissing(name) || isMissing(value) || options.has(name)) continue;
    options.set(name, { name: String(name), value });
  }
  return inOrder(options, Number(param.order));
}

const ASCENDING = 1;

function inOrder(options: ReadonlyMap<unknown, Option>, order: number): Option[] {
  if (!order) return [...options.values()];
  const names = [...options.keys()];
  const areTexts = names.every((name) => typeof name === 'string');
  const sorted = areTexts ? sortTexts(names) : names.sort(compareValues);
  if (order !== ASCENDING) sorted.reverse();
  return sorted.map((name) => options.get(name)!);
}

/** The options in a dataset's answer, each value once. */
export function optionsOfAnswer(
  { columns, data }: { columns: readonly string[]; data: readonly unknown[][] },
  param: QueryParam,
): Option[] {
  const placeOf = (column: string) => Math.max(0, columns.indexOf(column));
  const names = optionColumns(param);
  const [show, actual] = [placeOf(names.show), placeOf(names.actual)];
  const options = new Map<string, Option>();
  for (const row of data) {
    const value = row[actual];
    if (isMissing(value) || options.has(String(value))) continue;
    options.set(String(value), { name: String(row[show] ?? value), value });
  }
  return [...options.values()];
}

const byValue = new WeakMap<readonly Option[], Map<string, Option>>();

function valuesOf(options: readonly Option[]): Map<string, Option> {
  let known = byValue.get(options);
  if (!known) {
    // Of options with one value the first counts.
    known = new Map(options.toReversed().map((option) => [String(option.value), option]));
    byValue.set(options, known);
  }
  return known;
}

const QUOTED = /^(['"])(.*)\1$/s;

/**
 * The option that a value from outside means. All are compared as texts, since addresses and saved queries know no
 * numbers; and some saved queries hold their values in quotes.
 */
export function optionOf(options: readonly Option[], value: unknown): Option | undefined {
  const text = String(value);
  const known = valuesOf(options);
  const found = known.get(text);
  if (found) return found;
  const [, quote, inner = ''] = QUOTED.exec(text) ?? [];
  return quote ? known.get(inner.replaceAll(quote + quote, quote)) : undefined;
}
