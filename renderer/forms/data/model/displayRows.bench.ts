/*
 * Times toDisplayRows with grouping and row filtering on made-up records; schema, fields and
 * conditions are prepared once, outside the timed run.
 */
import { bench } from '../../../../e2e/kit/bench';
import type { FormField, FormSchema } from '../../../contracts/form';
import { toDisplayRows } from './displayRows';
import { fieldsOf } from './fields';
import { fitCondition } from './filters';

const columns = (count: number, name: string): Record<string, FormField> =>
  Object.fromEntries(Array.from({ length: count }, (_, place) => [`${name}${place}`, { type: 'number', title: name }]));

const schema: FormSchema = {
  type: 'object',
  properties: {
    ...columns(30, 'field'),
    items: { type: 'array', title: '明细', items: { type: 'object', properties: columns(10, 'column') } },
  },
};
/**
 * Remainders of 7 make values repeat, so groups hold several records: seed 5 with three keys gives
 * 5, 6, 0.
 */
const values = (keys: string[], seed: number) =>
  Object.fromEntries(keys.map((key, place) => [key, (seed + place) % 7]));
const own = Object.keys(columns(30, 'field'));
const inner = Object.keys(columns(10, 'column'));
const records = Array.from({ length: 100 }, (_, id) => ({
  ...{ id, form_id: 1, create_time: '', update_time: '' },
  data: { ...values(own, id), items: Array.from({ length: 8 }, (_item, place) => values(inner, id + place)) },
}));
const fields = fieldsOf(schema);
/**
 * Under "and" a row goes when either column is 6: record 0 keeps places 0 to 4 and 7 of its eight.
 */
const conditions = ['items.column0', 'items.column1'].map((field) =>
  fitCondition({ field, operator: 'lte', value: 5 }, fields),
);

// In each record field1 is field0 plus one, modulo 7, so each outer group holds just one inner
// group.
bench('100 records with 500 rows: grouped twice, with two conditions', {
  run: () =>
    toDisplayRows(records, {
      ...{ schema, fields, filter: { logic: 'and', conditions } },
      groups: ['field0', 'field1'].map((field) => ({ id: field, field, sortType: 'option' })),
      labelOf: (_field, value) => String(value),
    }),
  goal: 'at most 10 ms',
});
