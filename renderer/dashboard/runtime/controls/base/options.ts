import { firstAvailableValue } from '../../../../charts/core/base/filterControls';
import { periodOf } from '../../../../charts/core/data/periods';
import type { LMChart } from '../../../../charts/core/LMChart';
import type { FilterEffect } from '../../../../contracts/dashboard';
import { isEmptyValue } from '../../routing/filters';

/** What a list offers: the text that people read, and the value that is filtered by. */
export interface Choice {
  name: string;
  value: unknown;
}

/** The options that the rows of a control hold, each value once. One without a value would filter nothing. */
export function getOptionData({ dataHandler, extensions }: LMChart): Choice[] {
  const [dimension] = dataHandler.bindDimensions;
  const [measure] = dataHandler.bindMeasures;
  const isAdHoc = Boolean(extensions.dashboardFilter);
  if (!dimension || !(measure || isAdHoc)) return [];
  const names = dataHandler.getFormatDataByColumn(dimension.uuid);
  const raw = dataHandler.getDataByColumn(dimension.uuid);
  // A month that stands for all its days is its own value.
  const isPeriod = periodOf(dimension) !== undefined && (measure?.field ?? dimension.field) === dimension.field;
  const values = isPeriod ? raw : measure ? dataHandler.getDataByColumn(measure.uuid) : [];
  const options = new Map<unknown, Choice>();
  names.forEach((name, row) => {
    const value = isAdHoc ? firstAvailableValue(values[row], raw[row], name) : values[row];
    if (!isEmptyValue(value) && !options.has(value)) options.set(value, { name: String(name ?? ''), value });
  });
  return [...options.values()];
}

/** "10月" comes after "9月". */
const collator = new Intl.Collator(undefined, { numeric: true });

function compare(one: unknown, other: unknown): number {
  const difference = typeof one === 'string' && typeof other === 'string' ? Number.NaN : Number(one) - Number(other);
  return Number.isNaN(difference) ? collator.compare(String(one), String(other)) : difference;
}

/** A sorted copy: 1 ascending, 2 descending, anything else in the order of the data. */
export function getSortData(options: readonly Choice[], sort: unknown): Choice[] {
  const sign = { 1: 1, 2: -1 }[Number(sort)];
  return sign ? options.toSorted((one, other) => sign * compare(one.value, other.value)) : [...options];
}

/** The options of the author's own list. */
function ownOptions({ customOption }: FilterEffect): Choice[] {
  const options = Array.isArray(customOption) ? (customOption as (Partial<Choice> | null)[]) : [];
  return options.flatMap((option) =>
    option ? [{ name: String(option.name ?? option.value ?? ''), value: option.value ?? '' }] : [],
  );
}

/** What a control offers, in the order of its source. */
export const sourceOptions = (control: LMChart, effect: FilterEffect): Choice[] =>
  effect.setOption ? ownOptions(effect) : getOptionData(control);

/** The value that a text of the page's address means: by itself, or by the name that people read. */
export function optionNamed(options: readonly Choice[], text: string): Choice | undefined {
  return options.find(({ value }) => String(value) === text) ?? options.find(({ name }) => name === text);
}
