/** What doesn't fit the type of a column. */

import type { DataAssetTable, DatasheetColumn, PreviewAnswer } from '../../../contracts/data';
import { FieldType } from '../../../contracts/widget';
import { readColumnDate } from '../../../kernel/dates';
import { amountOf } from '../../../kernel/numbers';
import { isGiven } from '../../../kernel/records';
import type { Say } from '../../../locales/texts';
import { getDataAssetTableData } from '../../../services/datasheet';
import { cellOf, columnsOf } from '../preview/previewTable';

const MOST_ROWS = 1000;

const FITS: Partial<Record<number, (value: unknown) => boolean>> = {
  1: (value) => readColumnDate(value) !== undefined,
  2: (value) => amountOf(value) !== undefined,
};

export interface Strangers {
  count: number;
  /** One of them. */
  example: string;
  /** As many rows were looked at. */
  rows: number;
}

/** The values of a column that are no numbers or dates, though it is declared to hold them; nothing where all are, or none can be read. */
export async function findStrangers(
  { id, columns }: DataAssetTable,
  { o_name, name }: DatasheetColumn,
  type: number,
): Promise<Strangers | undefined> {
  if (!FITS[type]) return undefined;
  const answer = await getDataAssetTableData(
    { type: 'sheet', data_sheet: id, preview_rows: MOST_ROWS, runtime_params: [] },
    { skipErrorMessage: true },
  ).catch(() => undefined);
  const shown = columnsOf(answer ?? {}, columns);
  const place = shown.findIndex(({ key, title }) => [key, title].some((own) => own === o_name || own === name));
  const rows = answer?.data ?? [];
  return place < 0
    ? undefined
    : strangersAmong(
        rows.map((row) => cellOf(row, shown[place]!, place)),
        type,
      );
}

const TOTAL = /^(?:[合总小]\s*计|(?:grand |sub)?total)[:：]?$/i;

/** What the first row that adds up others calls itself: a data sheet counts it like any other. */
function totalAmong(rows: readonly (readonly unknown[])[]): string | undefined {
  const labelOf = (row: readonly unknown[]) => String(row.find(isGiven) ?? '').trim();
  const total = rows.find((row) => TOTAL.test(labelOf(row)) && row.some((value) => amountOf(value) !== undefined));
  return total && labelOf(total);
}

/**
 * What an upload says of rows that are totals, and of the columns in whose types not all of its values fit; the values stay
 * as they are.
 */
export function strangerRemarks(
  answer: PreviewAnswer,
  columns: readonly DatasheetColumn[],
  t: Say<['pages/dataAsset', 'common']>,
): string[] {
  const shown = columnsOf(answer, []);
  const rows = answer.data ?? [];
  const total = totalAmong(rows.map((row) => shown.map((column, place) => cellOf(row, column, place))));
  const remarks = columns.flatMap(({ o_name, name, data_type }) => {
    const place = FITS[data_type] ? shown.findIndex(({ key }) => key === o_name) : -1;
    const values = place < 0 ? [] : rows.map((row) => cellOf(row, shown[place]!, place));
    const found = strangersAmong(values, data_type);
    return found
      ? t(`pages/dataAsset:${data_type === FieldType.date ? 'noDates' : 'noNumbers'}`, { ...found, name })
      : [];
  });
  return total ? [t('pages/dataAsset:totalRow', { label: total }), ...remarks] : remarks;
}

function strangersAmong(values: readonly unknown[], type: number): Strangers | undefined {
  const fits = FITS[type];
  const strangers = fits ? values.filter((value) => isGiven(value) && !fits(value)) : [];
  return strangers.length > 0
    ? { count: strangers.length, example: String(strangers[0]), rows: values.length }
    : undefined;
}
