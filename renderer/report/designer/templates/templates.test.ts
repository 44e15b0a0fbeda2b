/*
 * Follows a report into a template and templates into a report. The first test exports `config`
 * with `datasets` and looks for lost rows, doubled sources and leaked access data. The table test
 * reads rows from differently shaped answers. The last test appends one template twice and checks
 * that names and the references to them change together.
 */
import { expect, test } from 'vitest';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { appendTemplate } from './append';
import { exportSpreadsheetTemplate } from './exportTemplate';
import { sampleRows } from './samples';

const binding = { source: 'kd07', field: '金额', role: 'measure' as const, value: 'kd07.金额' };
const link = { type: 3 as const, url: 'Costs', openType: 1, params: [] };
/**
 * Both sheets name `kd07`, and `Sales` has two sources without a name, so the export has
 * duplicates of both kinds to drop.
 */
const config: ReportV2Config = {
  version: '2.0',
  viewReportType: 2,
  apiConfig: { url: 'u', key: 'key-7', secret: 'secret-7' },
  parameters: { paramsManagement: { paramsConfig: [{ id: 1, name: '客户', linkSheet: 'kd07' }] } },
  sheets: [
    {
      name: 'Sales',
      dataSources: [{ name: 'kd07', sourceRef: '101' }, {}, {}],
      groups: [{ range: 'A1:A1', filter: { params: [{ params: [{ column: 'kd07.金额' }] }] } as never }],
      treeReport: { group: 'A1-A1' },
      rows: [
        {
          index: 0,
          cells: [
            { col: 0, binding, links: [link] },
            { col: 1, formula: '=Costs!A1+GETFIELD("kd07","金额")+GETFIELD("订单","金额")' },
          ],
        },
      ],
    },
    { name: 'Costs', dataSources: [{ name: 'kd07', sourceRef: '101' }], rows: [] },
  ],
};
/**
 * `kd07` has an `oname` unlike its name, `rates` has the same one twice, and `gone` is the dataset
 * whose rows can't be fetched.
 */
const datasets: ReportDatasetEntry[] = [
  { name: 'kd07', oname: '订单', id: 101, type: 4, columns: [{ name: '金额', data_type: 2 }] },
  {
    name: 'rates',
    oname: 'rates',
    type: 2,
    ...{ url: 'https://a.example?token=secret-8', headers: { key: 'secret-9' } },
  },
  { name: 'gone', id: 9, type: 4 },
];

test('a template has each dataset once, with its first rows and without the way to it', async () => {
  const percents: number[] = [];
  const { template, dataSources, warnings } = await exportSpreadsheetTemplate({
    designerData: { config, data: datasets },
    async fetchSampleRows({ name }) {
      if (name === 'gone') throw new Error('表已删除');
      return { columns: ['金额'], data: Array.from({ length: 60 }, (_, place) => [place]) };
    },
    onProgress: ({ percent }) => percents.push(percent),
  });
  // A nameless source is numbered by its sheet, not by its own place: both of those in `Sales`, at
  // index 0, become `source_1`, and only the first is kept. `rates` has no id or path, so its name
  // serves as `requestId`.
  expect(dataSources.map(({ name, sheetName, requestId }) => [name, sheetName, requestId])).toEqual([
    ['kd07', 'Sales', 101],
    ['source_1', 'Sales', 'source_1'],
    ['rates', undefined, 'rates'],
    ['gone', undefined, 9],
  ]);
  // A failed fetch ends in a warning; the dataset itself stays in the template, with no rows.
  expect(warnings).toEqual([{ source: 'gone', message: '表已删除' }]);
  expect(percents).toEqual([5, 15, 15, 30, 45, 60, 85, 100]);
  const [orders, , rates, gone] = template.data as ReportDatasetEntry[];
  expect(orders).toMatchObject({ name: 'kd07', oname: '订单', id: 'kd07', type: 1, columns: [{ name: '金额' }] });
  // Of the 60 rows the first 50 stay, so the last is at place 49, and the bare `[49]` has become a
  // record by its column name.
  expect([orders!.response_data!.length, orders!.response_data![49], gone!.response_data]).toEqual([
    50,
    { 金额: 49 },
    [],
  ]);
  expect(rates).not.toHaveProperty('oname');
  // The reference `101` has given way to the name, by which the dataset in the template is now
  // known.
  expect((template.config as ReportV2Config).sheets[1]!.dataSources).toEqual([
    { name: 'kd07', id: 'kd07', sourceRef: 'kd07', sourceType: 'json', type: 1 },
  ]);
  expect(JSON.stringify(template)).not.toMatch(/secret|key-7/);
});

// Covers nothing at all, a row that is no record, rows nested two levels deep, a mix of arrays and
// records under `columns`, and `data` without `columns`.
test.each([
  [null, []],
  [
    [{ a: 1 }, 2],
    [{ a: 1 }, 2],
  ],
  [{ response_data: { rows: [{ a: 1 }] } }, [{ a: 1 }]],
  [{ columns: [{ name: 'a' }], data: [[1], { a: 2 }] }, [{ a: 1 }, { a: 2 }]],
  [{ data: [{ a: 1 }] }, [{ a: 1 }]],
])('rows are read from %j', (answer, rows) => {
  expect(sampleRows(answer)).toEqual(rows);
});

test('a template that is added twice has names of its own each time, and refers to itself', () => {
  const own = { config, datasets: datasets.slice(0, 1) };
  const report = { config: { version: '2.0' as const, sheets: [{ name: 'Costs', rows: [] }] }, datasets: [] };
  const once = appendTemplate(report, own);
  const twice = appendTemplate(once, own);
  // The first time only `Costs` is taken. The second time `Sales` is too, and `Costs(1)` as well,
  // so the count goes on to 2.
  expect(twice.config.sheets.map(({ name }) => name)).toEqual(['Costs', 'Sales', 'Costs(1)', 'Sales(1)', 'Costs(2)']);
  expect(twice.datasets.map(({ name, oname }) => [name, oname])).toEqual([
    ['kd07', '订单'],
    ['kd072', undefined],
  ]);
  expect(twice.datasets[1]).toHaveProperty('sourceRef', 'kd072'); // the first one's name would hide its rows
  const [first, second] = [1, 3].map((place) => twice.config.sheets[place]!);
  const formulas = [first, second].map((sheet) => sheet!.rows![0]!.cells[1]!.formula);
  // The brackets in the new sheet name call for quotes. The second copy has no `oname`, so the
  // field asked for by `订单` has to go by `kd072` as well.
  expect(formulas).toEqual([
    `='Costs(1)'!A1+GETFIELD("kd07","金额")+GETFIELD("订单","金额")`,
    `='Costs(2)'!A1+GETFIELD("kd072","金额")+GETFIELD("kd072","金额")`,
  ]);
  // Filter, binding and link have to move along with the names, or the second copy would show the
  // rows and sheets of the first.
  expect(second).toMatchObject({
    dataSources: [{ name: 'kd072', sourceRef: 'kd072' }, {}, {}],
    groups: [{ filter: { params: [{ params: [{ column: 'kd072.金额' }] }] } }],
    treeReport: { enabled: true },
    rows: [{ cells: [{ binding: { source: 'kd072', value: 'kd072.金额' }, links: [{ url: 'Costs(2)' }] }, {}] }],
  });
  expect(twice.config.viewReportType).toBe(2);
  // The parameter is there once, although the template was added twice.
  expect(twice.config.parameters).toMatchObject({ paramsManagement: { paramsConfig: [{ name: '客户' }] } });
});
