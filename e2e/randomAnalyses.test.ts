/*
 * Sends random analyses over HTTP to a sample server and compares what comes back with a plain
 * calculation over the same rows. Each run stores a table, builds a query and its binding, posts
 * the request and feeds the answer to a data handler, from which both the shown rows and the
 * workbook are taken. The one binding serves the request, the reading of the answer and the
 * export, so the three agree on the fields. The server has to listen before the first run and is
 * closed after the last.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { DataHandler } from '../renderer/charts/core/data/DataHandler';
import type { DataBlock } from '../renderer/contracts/widget';
import type { AdHocDataSet, ShelfField } from '../renderer/contracts/workspace';
import { fieldsOf, runtimeOf } from '../renderer/dashboard/adhoc/chart/fields';
import { normalizeChartDataset } from '../renderer/dashboard/adhoc/query/answer';
import { resolveAdHocChartBinding } from '../renderer/dashboard/adhoc/query/binding';
import { componentTable } from '../renderer/dashboard/adhoc/query/exportTable';
import { buildAdHocAnalysisRequest } from '../renderer/dashboard/adhoc/query/request';
import { queryOf } from '../renderer/dashboard/adhoc/testQuery';
import { createSampleServer } from '../sample-server/server';
import { date, number, text } from '../sample-server/store/tables';
import {
  above,
  begin,
  dice,
  FORMULA,
  figureOf,
  groupRows,
  isNear,
  keptRows,
  pick,
  randomQuestion,
} from './kit/plainFigures';

// The catalogue of charts belongs to a page.
vi.hoisted(() => vi.stubGlobal('location', { origin: '' }));

const server = createSampleServer({ now: new Date('2026-06-15T08:00:00Z') });
beforeAll(() => server.listen());
afterAll(() => server.close());

const stored = [text('大区'), text('城市'), date('日期'), number('金额'), number('数量')];
const columns = [...stored, { ...number('单价'), formula: FORMULA }];

/** What an analysis with random fields and filters shows, and its workbook, as far as it isn't as it should be. */
async function mistakesIn(run: number): Promise<string[]> {
  begin(run);
  const question = randomQuestion({ dimensions: 1 + dice(3), measures: 1 + dice(3) });
  const { data, dimensions, measures, nameIn, control, least } = question;
  // Each run has a table of its own, from 5001 to 5300, so none reads the rows of another.
  const id = 5000 + run;
  // The rows are cut to the five stored columns; 单价 has no stored value and is left to its
  // formula.
  const rows = () => data.data.map((row) => row.slice(0, stored.length) as (string | number | null)[]);
  server.store.add({ id, name: `表${id}`, folder: '', columns, rows });
  const fields = columns.map((column) => ({ ...column, o_name: column.name, valid: true }));
  const dataSet: AdHocDataSet = { id, name: `表${id}`, params: [], fields };
  // The table's field lies underneath and the question's settings on top, so an aggregate or
  // conditions given there win over the definition.
  const onShelf = (own: object): ShelfField => {
    const { name } = own as ShelfField;
    return { ...fields.find((field) => field.name === name), ...own, dataSetId: String(id) } as ShelfField;
  };
  const query = {
    ...queryOf({}),
    rows: dimensions.map(onShelf),
    measures: measures.map(onShelf),
    filters: least === undefined ? [] : [onShelf({ name: '金额', conditions: above(least) })],
  };
  // The number of dimensions decides the chart that competes with the table: Bar for one, GroupBar
  // for two, RectTree for three.
  const type = pick(['GroupTable', ['Bar', 'GroupBar', 'RectTree'][dimensions.length - 1]!]);
  const binding = resolveAdHocChartBinding(query, [dataSet], type);
  // The control travels beside the query as a runtime filter, while the lower bound on 金额 is part
  // of the query itself.
  const runtimeFilters = control
    ? [
        {
          type: 1 as const,
          filed: control.name,
          data_type: 3 as const,
          conditions: [{ value: control.value, search_type: 1 }],
        },
      ]
    : [];
  const answer = await fetch(`${server.url}/api/yqt/datasheet/${id}/analysis_data/`, {
    method: 'POST',
    headers: { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' },
    body: JSON.stringify(buildAdHocAnalysisRequest(binding, { runtimeFilters, dataSets: [dataSet] })),
  });
  const [definitions, extensions] = [{ type }, { adHocRuntime: runtimeOf(binding) }];
  const dataHandler = new DataHandler({ definitions, extensions });
  dataHandler.updateData(fieldsOf(binding, type), normalizeChartDataset((await answer.json()) as DataBlock, binding));

  const namesOf = (row: Parameters<typeof nameIn>[0]) => dimensions.map(({ name }) => nameIn(row, name));
  const expected = groupRows(keptRows(question), namesOf).map((own) => ({
    names: namesOf(own[0]!),
    figures: measures.map((measure) => figureOf(own, measure)),
  }));
  const workbook = componentTable(
    { dataHandler, definitions, extensions } as Parameters<typeof componentTable>[0],
    binding,
  );
  const tables = { shown: dataHandler.getData().data, 'the workbook': workbook?.rows ?? [] };
  // Rows are matched in any order, with the names in the first cells and the figures right behind
  // them. Finding every expected group would not reveal surplus or repeated rows, so the counts
  // are compared too: six rows for five groups is a mistake even if all five are there. A missing
  // workbook counts as one without rows.
  return Object.entries(tables).flatMap(([place, found]) => {
    const isThere = ({ names, figures }: (typeof expected)[number]) =>
      found.some(
        (row) =>
          names.every((name, at) => String(row[at] ?? '') === name) &&
          figures.every((figure, at) => isNear(row[names.length + at], figure)),
      );
    const lost = expected.filter((group) => !isThere(group)).map((group) => JSON.stringify(group));
    if (found.length !== expected.length) lost.push(`${found.length} rows for ${expected.length}`);
    return lost.map((one) => `${place}: ${one} ${JSON.stringify({ run, type, measures })}`);
  });
}

test('analyses and their workbooks show what a plain calculation gives', async () => {
  // The runs follow one another, and the first with mistakes ends the test. Its number is in the
  // message, so that run can be repeated alone.
  for (let run = 1; run <= 300; run++) expect(await mistakesIn(run)).toEqual([]);
});
