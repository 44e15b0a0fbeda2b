import type { QueryParam } from '../../contracts/query';
import type { Json } from '../../contracts/widget';
import { listOf } from '../../kernel/records';
import { layerOf } from '../records';
import { optionColumns } from './options';
import { isEmptyValue } from './values';

interface Chosen {
  param: QueryParam;
  value: unknown;
}

/** Whether a choice of one parameter narrows what the other offers. */
export const narrows = (upper: QueryParam, lower: QueryParam): boolean =>
  layerOf(upper) > 0 && layerOf(upper) < layerOf(lower) && upper.linkSheet === lower.linkSheet;

/** What the layers above a parameter leave of its dataset: for each column the texts that may stand there. */
export function narrowingOf<Entry extends Chosen>(lower: QueryParam, all: readonly Entry[]): [string, string[]][] {
  return all
    .filter(({ param, value }) => narrows(param, lower) && !isEmptyValue(value))
    .map(({ param, value }) => [optionColumns(param).actual, listOf(value).map(String)]);
}

export function narrowRows(rows: readonly Json[], narrowing: readonly [string, string[]][]): readonly Json[] {
  let left = rows;
  for (const [column, texts] of narrowing) {
    const [only] = texts;
    const wanted = new Set(texts);
    left = left.filter(
      texts.length === 1 ? (row) => String(row[column]) === only : (row) => wanted.has(String(row[column])),
    );
  }
  return left;
}
