/*
 * Builds a small orders data set and queries on it, so that tests can write fields as plain names.
 * Names on rows, columns and measures all go through `orderField`, which looks up the column in
 * `orders`; measures are first split into name and aggregation.
 */
import type { DatasheetColumn } from '../../contracts/data';
import type { AdHocDataSet, ComponentQuery, ShelfField } from '../../contracts/workspace';
import { createVisualEncodings } from './encodings/capabilities';

/** The fields of the demo's orders, and queries on them, for tests. */

const column = (name: string, data_type: 1 | 2 | 3, axis_type = 1): DatasheetColumn => ({
  name,
  o_name: name,
  data_type,
  axis_type,
  valid: true,
});

export const orders: AdHocDataSet = {
  id: 101,
  name: '销售订单',
  fields: [
    column('下单日期', 1),
    ...['大区', '城市', '产品类别', '产品', '客户'].map((name) => column(name, 3)),
    column('数量', 2, 2),
    column('金额', 2, 2),
    column('状态', 2),
  ],
  params: [],
};

/** A field of the orders as it stands on a shelf. */
export function orderField(name: string, more: Partial<ShelfField> = {}): ShelfField {
  const found = orders.fields.find((field) => field.name === name);
  // A name that `orders` lacks spreads nothing here, so it gives a field without a type and no
  // error. `more` comes last and can replace anything before it.
  return { ...found, field: name, name, dataSetId: '101', ...more };
}

/** "金额:mean" is a measure with its aggregation. */
const measure = (text: string) => {
  const [name = '', aggregate] = text.split(':');
  // "金额" alone leaves the key `aggregate` out altogether.
  return orderField(name, aggregate ? { aggregate } : {});
};

type Shelves = { rows?: string[]; columns?: string[]; measures?: string[] } & Partial<
  Pick<ComponentQuery, 'filters' | 'drilldown' | 'encodings'>
>;

/**
 * `more` is spread last: given filters, drilldown or encodings replace the defaults whole, without
 * merging.
 */
export const queryOf = ({ rows = [], columns = [], measures = [], ...more }: Shelves): ComponentQuery => ({
  rows: rows.map((name) => orderField(name)),
  columns: columns.map((name) => orderField(name)),
  measures: measures.map(measure),
  filters: [],
  drilldown: {},
  sorts: [],
  encodings: createVisualEncodings(),
  ...more,
});
