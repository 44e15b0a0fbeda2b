/*
 * Turns three sample reports into ready-made spreadsheet templates that carry their own rows.
 * templateOf rewrites each report's sources to inline JSON, and rowsOf fills them from the sample
 * tables as of now. Sheets and data find each other by the source's name, so names within a report
 * have to be unique.
 */
import type { ReportV2Config } from '../../renderer/contracts/reportTemplate';
import type { Json } from '../../renderer/contracts/widget';
import type { SampleTable } from '../store/tables';
import { addressLabels } from './reports/addressLabels';
import { customerBill } from './reports/customerBill';
import { orderLedger } from './reports/orderLedger';
import type { SampleReport } from './reports/records';
import { tables } from './tables';

/** A ready-made spreadsheet report, with some rows of its own. */
export interface SampleTemplate {
  name: string;
  folder: string;
  picture?: string;
  config: unknown;
  data: unknown[];
}

const ROWS = 50;

/** A sketch of a sheet with a coloured head. */
const sheetPicture = (colour: string) => {
  const lines = Array.from({ length: 7 }, (_, row) => `<path d="M20 ${62 + row * 18}h280"/>`).join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 200"><rect width="320" height="200" fill="#fff"/><rect x="20" y="18" width="120" height="12" rx="3" fill="#303133"/><rect x="20" y="44" width="280" height="18" fill="${colour}"/><g stroke="#dcdfe6">${lines}<path d="M110 44v126M200 44v126"/></g></svg>`;
};

function rowsOf(table: SampleTable | undefined, now: Date): Json[] {
  const rows: Json[] = [];
  // The length is checked before the push, so a lazily generated table stops once its 51st row is
  // drawn, and 12,000 orders are not all built. Cells are matched to columns by position.
  for (const row of table?.rows(now) ?? []) {
    if (rows.length === ROWS) break;
    rows.push(Object.fromEntries(table!.columns.map(({ name }, place) => [name, row[place]])));
  }
  return rows;
}

function templateOf({ name, setting }: SampleReport, folder: string, now: Date, picture?: string): SampleTemplate {
  const { config, data } = setting as { config: ReportV2Config; data: { dataConfig: { id: number; name: string }[] } };
  // id and sourceRef both become the name and replace what the source had, as its own fields are
  // spread first. The entries in data below get the same id.
  const inline = (source: { name?: string }) => ({
    ...source,
    ...{ id: source.name, sourceRef: source.name, sourceType: 'json', type: 1 },
  });
  return {
    name,
    folder,
    picture,
    config: {
      ...config,
      sheets: config.sheets.map((sheet) => ({ ...sheet, dataSources: sheet.dataSources?.map(inline) })),
    },
    data: data.dataConfig.map((entry) => {
      // An id without a table gives an entry with empty columns and rows instead of an error.
      const table = tables.find(({ id }) => id === entry.id) as SampleTable | undefined;
      const columns = table?.columns.map(({ name: column, data_type }) => ({ name: column, data_type })) ?? [];
      const source = { id: entry.name, path: entry.name, name: entry.name, sourceRef: entry.name };
      return { ...source, type: 1, sourceType: 'json', columns, params: [], response_data: rowsOf(table, now) };
    }),
  };
}

export const spreadsheetTemplates = (now: Date): SampleTemplate[] => [
  templateOf(customerBill, '财务', now, sheetPicture('#d6e4ff')),
  templateOf(addressLabels, '销售', now, sheetPicture('#d9f7be')),
  templateOf(orderLedger, '销售', now),
];
