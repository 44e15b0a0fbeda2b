/** The rows that the steps of data processing give, as the server answers them. */
import { chance, dice, pick } from '../../../e2e/kit/plainFigures';
import type { DatasheetColumn } from '../../../renderer/contracts/data';
import { stepKinds } from '../../../renderer/data/visual/kinds';
import { salesOrders } from '../../../sample-server/data/tables/orders';
import { comparison } from '../Comparison';

/**
 * The source's columns as a datasheet would have them before any step: each still under its
 * original name and valid.
 */
const fields = salesOrders.columns.map((column): DatasheetColumn => ({ ...column, o_name: column.name, valid: true }));
const field = () => pick(fields).name;
/**
 * At least one, as the list's length starts at 1.
 */
const several = <Value>(make: () => Value) => Array.from({ length: 1 + dice(2) }, make);
/**
 * Field names stand in backticks and have to be columns of the sales orders.
 */
const CODES = ["IF(`金额` > 300, '高', '低')", 'YEAR(`下单日期`)', 'CONCAT(`大区`, `城市`)', 'ROUND(`金额` / 7, 1)'];
const MEMBERS = ['field', 'operator', 'value', 'function', 'name', 'label', 'result', 'direction', 'logic'];
/**
 * Each member is handed its own name as the fallback, so `label` and `result`, which have no entry
 * in SETTINGS, simply hold `label` and `result`. A fallback that is text also keeps `settingOf`
 * from making records within records.
 */
const record = () =>
  Object.fromEntries([...MEMBERS, 'left_field', 'right_field'].map((key) => [key, settingOf(key, key)]));

/** What stands in the settings of steps, by its name: fields are found by their ending, all else that is a list has records. */
const SETTINGS: Record<string, () => unknown> = {
  name: () => `n${dice(100)}`,
  operator: () => 1 + dice(12),
  value: () => pick(['华东', '3', 3, '2026-02', '2026', '', 'a', 0, '1,000', null]),
  function: () => pick(['sum', 'count', 'dcount', 'avg', 'min', 'max']),
  direction: () => pick(['asc', 'desc']),
  logic: () => pick(['or', 'and']),
  expression: () => pick(CODES),
  labels: () => [{ ...record(), conditions: several(record) }],
  sheet: () => salesOrders.id,
  unit: () => pick(['day', 'month', 'year', 'hour', 'minute']),
  part: () => pick(['year', 'quarter', 'month', 'week', 'weekday', 'day', 'hour']),
  values: () => ['华东', '华南'],
  output_names: () => ['p', 'q'],
  separator: () => pick(['公', ',', '东']),
  into: () => pick(['rows', 'columns']),
};
/**
 * The first rule that fits wins: an entry in SETTINGS, then the endings `field` and `_fields`,
 * then a list, which is filled with records. Anything else keeps its default, so `left_field` gets
 * one column name and a key ending in `_fields` gets a list of them.
 */
function settingOf(key: string, own: unknown): unknown {
  if (SETTINGS[key]) return SETTINGS[key]();
  if (key.endsWith('field')) return field();
  return key.endsWith('_fields') ? several(field) : Array.isArray(own) ? several(record) : own;
}

/** The settings that a kind of step begins with, and those that it looks at. */
function settingsOf(code: string) {
  const kind = stepKinds.find((one) => one.code === code)!;
  const defaults: Record<string, unknown> = kind.defaults(fields);
  const keys = new Set(Object.keys(defaults));
  // Notes each setting that is read, also those that the defaults lack. `keys.add` returns the
  // set, which is truthy, so the expression goes on to give the value itself.
  const seen = new Proxy(defaults, { get: (own, key) => keys.add(String(key)) && own[String(key)] });
  // Called only for what they read; their results are dropped. The proxy covers the top level, so
  // reads inside nested records are not noted.
  for (const look of [kind.reads, kind.yields, kind.check]) look(seen, fields);
  // A key that was read but has no default, no entry and no telling ending becomes undefined, and
  // the request's JSON leaves it out.
  return Object.fromEntries(Array.from(keys, (key) => [key, settingOf(key, defaults[key])]));
}

export default {
  'steps of data processing': comparison({
    names: () => stepKinds.map(({ code }) => code),
    times: 25,
    // Sometimes another kind of step goes first, so that the step in question works on rows that
    // are already changed. It is always the last.
    input: (type) => ({
      steps: [...(chance(3) ? [pick(stepKinds).code] : []), type].map((own) => ({
        type: own,
        config: settingsOf(own),
      })),
    }),
    output: async ({ steps }) => {
      const empty = { name: '', note: '', group_id: null };
      // A step's place is its id: two steps are `0` and `1`, and `until` below then names `1`, the
      // step in question.
      const nodes = steps.map((step, id) => ({ ...empty, ...step, id: String(id) }));
      const until = String(steps.length - 1);
      const answer = await fetch('/api/yqt/datasheet/visual/preview/', {
        method: 'POST',
        headers: { authorization: `token ${localStorage.getItem('token')}`, 'content-type': 'application/json' },
        body: JSON.stringify({ processing_source: salesOrders.id, nodes, until, preview_rows: 20 }),
      });
      // An answer without columns still gives an output, with an empty list, so its diagnostics
      // can be compared.
      const { columns = [], data, diagnostics } = await answer.json();
      const problems = JSON.stringify(diagnostics);
      return { problems, columns: columns.map((own: DatasheetColumn) => [own.o_name, own.data_type]), rows: data };
    },
  }),
};
