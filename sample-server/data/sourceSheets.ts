/*
 * Adds six data sheets to the store, numbered 121 to 126 and each fed another way: a query, a
 * workbook, a web service, a form, a merge of two sheets and a chain of visual steps. The
 * constants hold the query, script, steps and request. For each sheet addSourceSheets pairs the
 * content, which gives the rows, with the source_config or more that describes the same source, so
 * a change to one half often has to be made in the other. The last two build on sheets 101 and 105
 * by number.
 */
import type { SheetParam, SheetSource, VisualNode } from '../../renderer/contracts/data';
import { SHEET } from '../../renderer/contracts/data';
import type { Json } from '../../renderer/contracts/widget';
import type { DatasheetsControl } from '../routes/datasheets';
import type { SampleServer } from '../server';
import type { SheetContent } from '../sources/SheetSources';
import { readWebService } from '../sources/webServices';
import { date, dayText, number, type SampleColumn, text } from '../store/tables';
import { administrator } from './company';
import { SHOP_COLUMNS, sampleWorkbook, shopSales } from './sampleWorkbook';

const param = (name: string, value_type: 1 | 2, usual: string, more: Partial<SheetParam> = {}): SheetParam => ({
  ...{ key: name, name, value_type, default: usual, note: '', ...more },
});

/**
 * The two escaped placeholders stay in the SQL as text, each a parameter name followed by its
 * default; only start is filled in here. With a start of 2024-10-01 the query holds
 * ${起始日期,2024-10-01}.
 */
const MONTHLY_SQL = (
  start: string,
) => `select substr("下单日期", 1, 7) as "月份", "大区", sum("金额") as "销售额", count(*) as "订单数"
from "销售订单"
where "大区" in (\${大区,华东,华南}) and "下单日期" >= \${起始日期,${start}}
group by 1, 2
order by 1, 2`;

/**
 * Goes into source_config only: the rows of sheet 125 come from derive, which does the same join
 * in SQL. Months are cut to seven characters on both sides, since the days of orders would not
 * match the first days of the targets.
 */
const TARGET_SCRIPT = `# tables 按名称保存所选的数据表，结果赋给 result
orders = tables['销售订单']
orders['月份'] = orders['下单日期'].str[:7]
sales = orders.groupby(['大区', '月份'], as_index=False)['金额'].sum()

goals = tables['月度指标']
goals['月份'] = goals['月份'].str[:7]
goals = goals.groupby(['大区', '月份'], as_index=False)['目标'].sum()

result = sales.merge(goals, on=['大区', '月份'], how='left')
`;

/**
 * Steps 1 to 3 belong to group-1, the same three that addSourceSheets takes with slice(0, 3); the
 * two limits have to move together.
 */
const step = (id: number, type: string, config: Json, name = ''): VisualNode => ({
  ...{ id: `step-${id}`, type, name, note: '', enabled: true, group_id: id < 4 ? 'group-1' : null, config },
});

/** Sales by region and month with their target and share. */
const STEPS: VisualNode[] = [
  step(1, 'filter', { logic: 'and', conditions: [{ field: '金额', operator: 3, value: 0 }] }),
  step(2, 'formula_column', { name: '月份', expression: "CONCAT(LEFT(`下单日期`, 7), '-01')", data_type: 1 }),
  step(3, 'group_by', {
    group_fields: ['大区', '月份'],
    aggregations: [{ field: '金额', function: 'sum', name: '销售额' }],
  }),
  step(4, 'left_join', {
    ...{ sheet: 105, kind: 'left', select_fields: ['目标'] },
    conditions: [
      { left_field: '大区', right_field: '大区' },
      { left_field: '月份', right_field: '月份' },
    ],
  }),
  step(5, 'group_by', {
    group_fields: ['大区', '月份'],
    aggregations: [
      { field: '销售额', function: 'max', name: '销售额' },
      { field: '目标', function: 'sum', name: '目标' },
    ],
  }),
  step(6, 'aggregate_column', { name: '当月合计', group_fields: ['月份'], field: '销售额', function: 'sum' }),
  step(7, 'formula_column', { name: '占比', expression: 'ROUND(`销售额` / `当月合计`, 4)', data_type: 2 }),
  step(8, 'sort', {
    rules: [
      { field: '月份', direction: 'desc' },
      { field: '销售额', direction: 'desc' },
    ],
  }),
];

/**
 * Used both for reading the rows and for describing the source. 100 pages of 100 records make
 * 10,000, so max_pages and max_rows are reached together.
 */
const HTTP_CONFIG = {
  schema_version: 1,
  request: { method: 'GET', path: '/waybills', query: [], headers: [], body: null },
  response: { format: 'json', records_path: 'data.items' },
  pagination: {
    ...{ mode: 'page', page_param: 'page', page_size_param: 'page_size' },
    ...{ page_start: 1, page_size: 100, max_pages: 100, max_rows: 10_000 },
  },
  incremental: { enabled: false },
};

interface SourceSheet {
  id: number;
  name: string;
  note: string;
  type: (typeof SHEET)[keyof typeof SHEET];
  columns: SampleColumn[];
  content: SheetContent;
  source_config?: SheetSource;
  more?: object;
}

/** One data sheet of each kind of source. */
export function addSourceSheets(server: SampleServer, { sources }: Pick<DatasheetsControl, 'sources'>): void {
  const { store, now } = server;
  // The month may go below zero, and Date then rolls into the year before: in March it is 2 - 5 =
  // -3, the first of October. That makes six months with the current one.
  const sql = MONTHLY_SQL(dayText(new Date(now.getFullYear(), now.getMonth() - 5, 1)));
  const monthly = [
    param('大区', 2, '华东,华南'),
    param('起始日期', 1, dayText(new Date(now.getFullYear(), now.getMonth() - 5, 1))),
  ];
  const travel = {
    type: 'form',
    form: 701,
    params: [param('目的地', 1, '', { column_id: 'place', operator: 'contains' })],
  } as const;
  // Step 2 sets each order to the first of its month to match the months in sheet 105. That sheet
  // has a row for each of two departments, so step 4 doubles every region and month; step 5
  // therefore takes the max of 销售额, which is repeated, and the sum of 目标, which is split.
  const table = {
    name: '',
    processing_source: 101,
    visual_config: {
      nodes: STEPS,
      groups: [{ id: 'group-1', name: '按月汇总', node_ids: STEPS.slice(0, 3).map(({ id }) => id) }],
    },
  };
  const file = 'sample-workbook';
  sources.keepFile(file, { field: 'file', name: '季度经营.xlsx', type: '', content: sampleWorkbook(now) });
  const base = 'https://api.logistics.example/v2';
  const sheets: SourceSheet[] = [
    {
      ...{ id: 121, name: '大区月销售', note: '按大区和月份汇总的销售额', type: SHEET.sql },
      columns: [text('月份'), text('大区'), number('销售额'), number('订单数')],
      content: { query: sql, queryParams: monthly },
      source_config: { type: 'db', data_source: 1, sql, params: monthly },
      more: { params: monthly },
    },
    {
      ...{ id: 122, name: '门店日报', note: '季度经营.xlsx 的第一张工作表', type: SHEET.workbook },
      columns: [date(SHOP_COLUMNS[0]!), text(SHOP_COLUMNS[1]!), number(SHOP_COLUMNS[2]!), number(SHOP_COLUMNS[3]!)],
      content: { rows: () => shopSales(now) },
      source_config: { type: 'excel', file, filename: '季度经营.xlsx', sheet_name: '门店销售', header: 1 },
    },
    {
      ...{ id: 123, name: '运单跟踪', note: '物流接口返回的运单，共两页', type: SHEET.http },
      columns: [text('waybill_no'), text('carrier'), text('city'), date('sent_at'), number('weight'), text('status')],
      content: { rows: () => readWebService(base, HTTP_CONFIG, now).data },
      source_config: { type: 'http_api', connection_id: '1', request_config: HTTP_CONFIG },
    },
    {
      ...{ id: 124, name: '差旅报销记录', note: '表单“差旅报销单”的记录', type: SHEET.form },
      columns: store.columns(1701, administrator),
      content: sources.formContent({ ...travel, params: [...travel.params] }),
      source_config: { ...travel, params: [...travel.params] },
      more: { params: [...travel.params] },
    },
    {
      ...{ id: 125, name: '销售与目标', note: '销售订单与月度指标按大区、月份关联', type: SHEET.composite },
      columns: [text('大区'), text('月份'), number('金额'), number('目标')],
      content: {
        derive(reader) {
          const [orders, goals] = [sources.keyed(101, reader).select, sources.keyed(105, reader).select];
          // Both sides are summed to one row per region and month before the join, so the two
          // departments in the targets can't multiply the sales.
          const grouped = (table: string, day: string, amount: string) =>
            `select "大区", substr("${day}", 1, 7) as "月份", sum("${amount}") as "${amount}" from (${table}) group by 1, 2`;
          // The values stand in the order in which the two subqueries appear in the SQL, orders
          // first.
          return {
            sql: `select s."大区", s."月份", s."金额", g."目标" from (${grouped(orders.sql, '下单日期', '金额')}) s
              left join (${grouped(goals.sql, '月份', '目标')}) g on g."大区" = s."大区" and g."月份" = s."月份"`,
            values: [...orders.values, ...goals.values],
          };
        },
      },
      source_config: { type: 'merge', source_sheets: [101, 105], parse_script: TARGET_SCRIPT },
    },
    {
      ...{ id: 126, name: '大区月度达成', note: '不写 SQL，用八个步骤得到销售额、目标和占比', type: SHEET.visual },
      columns: [text('大区'), date('月份'), number('销售额'), number('目标'), number('当月合计'), number('占比')],
      content: sources.steps(table),
      more: { processing_source: table.processing_source, visual_config: table.visual_config },
    },
  ];
  // Splits off what only the record takes; addNew gets the other fields with the content spread
  // over them. On the record more is assigned last, so it wins over note and source_config.
  for (const { content, note, source_config, more, ...sheet } of sheets) {
    store.addNew({ ...sheet, folder: '销售', ...content });
    const record = server.areas.dataAssets.find(sheet.id, 1, administrator);
    if (record) Object.assign(record, { note, source_config, ...more });
  }
}
