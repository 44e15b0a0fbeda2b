/*
 * Builds the sample imports, the schedules that run several of them in order, and the warehouse
 * tables that their runs have filled. Short rows are widened into full records, and the type of a
 * row decides what source and columns it gets. The schedules find their imports by name in the
 * stored list, so they can be built only after the imports have ids. The tables are named like the
 * target sheets of the imports, `dw_` and the name.
 */
import type { EtlTaskRecord } from '../../renderer/contracts/jobs';
import { salesOrders } from '../data/tables/orders';
import { repeatable } from '../random';
import { type Cell, date, number, type SampleTable, text } from '../store/tables';
import type { StoredJob } from './JobBook';

export type StoredImport = EtlTaskRecord & StoredJob;

export const warehouses = [
  { id: 1, name: '数据仓库' },
  { id: 2, name: '归档仓库' },
];

/**
 * Both names start out the same. The type defaults to 3, which the text columns here use;
 * quantities and amounts pass 2, and the budget date passes 1.
 */
const column = (name: string, data_type: 1 | 2 | 3 = 3) =>
  ({ o_name: name, name, data_type, produce_type: 1 }) as const;

/**
 * The backslash keeps the placeholder in the SQL as text instead of letting the template string
 * fill it. Its name and default value are repeated in the `params` of `sourceOf` and have to agree
 * with them.
 */
const DAILY = `select "大区", "产品类别", sum("数量") as "数量", sum("金额") as "金额"
from "销售订单"
where "下单日期" >= '\${起始日期,2020-01-01}'
group by "大区", "产品类别"`;

const dailyColumns = [column('大区'), column('产品类别'), column('数量', 2), column('金额', 2)];

/** Name, kind, application, schedule, and whether it runs by itself. */
type Row = [name: string, type: number, app_type?: number, schedule?: Partial<EtlTaskRecord>, activate?: boolean];

/**
 * Each of these four pairs a `refresh_type` with the one field that belongs to it: times of the
 * day for 0, minutes for 1, a cron expression for 3, and nothing for 2, which never runs by
 * itself.
 */
const at = (refresh_time: string) => ({ refresh_type: 0, refresh_time });
const every = (refresh_interval: number) => ({ refresh_type: 1, refresh_interval });
const byHand = { refresh_type: 2 };
const cron = (refresh_cron: string) => ({ refresh_type: 3, refresh_cron });

/**
 * The order counts, since `imports` picks special cases by place: 2 belongs to a schedule, 12
 * ended only in part. A row put in between moves these to other imports.
 */
const ROWS: Row[] = [
  ['每日销售汇总', 1, undefined, at('07:30')],
  ['旧仓库库存同步', 1, undefined, at('02:00')],
  ['客户档案', 1, undefined, at('08:00,18:30')],
  ['门店预算', 2, undefined, byHand],
  ['汇率', 3, undefined, every(60)],
  ['盘点差异', 4, undefined, cron('0 9 L * *')],
  ['费用审批', 5, 1, at('06:00')],
  ['考勤记录', 5, 2, at('06:10')],
  ['项目周报', 5, 33, at('06:20')],
  ['设备点检单', 5, 36, every(30)],
  ['财务凭证', 5, 24, at('01:00')],
  ['门店零售单', 5, 223, every(15)],
  ['商品资料', 5, 27, at('01:30')],
  ['客户跟进', 5, 50, byHand, false],
  ['采购入库', 5, 217, at('01:40')],
  ['销售出库', 5, 219, at('01:50')],
  ['合同审批', 5, 7, byHand],
  ['月度报表文件', 21, undefined, cron('0 6 1 * *')],
];

/**
 * Shared by `imports` and `schedules`, so that the names looked up are spelled like the names
 * given.
 */
const detailsOf = (topic: string) => `${topic}明细`;

/** Forty imports: one of each kind, and behind them the daily ones of the departments. */
export function imports(now: Date): Omit<StoredImport, 'id'>[] {
  const random = repeatable(47);
  const topics = ['订单', '回款', '发货', '退货', '产量', '质检', '工时', '能耗', '库龄', '采购价', '线索'];
  // Eleven topics with two rows each follow the 18 rows above, which makes 40. Place 18 is
  // therefore the details of the first topic, the second import with mode 1.
  const more = topics.flatMap((topic): Row[] => [
    [detailsOf(topic), 1, undefined, at('03:00')],
    [`${topic}补录`, 2, undefined, byHand, topic !== '线索'],
  ]);
  // The defaults hold only for what a row leaves out. In the record below, `schedule` is spread
  // after `refresh_type: 2` and so replaces it.
  return [...ROWS, ...more].map(([name, type, app_type, schedule = byHand, activate = true], place) => {
    const isFailing = name === '旧仓库库存同步';
    const runs = Math.floor(random() * 300) + 1;
    return {
      organisation: 1,
      name,
      note: '',
      type,
      app_type,
      activate,
      status: 0,
      mode: place === 2 || place === 18 ? 1 : 0,
      schedule_task_name: place === 2 || place === 18 ? '早班数据准备' : undefined,
      last_result: isFailing ? '-1' : place % 13 === 12 ? '部分完成' : '0',
      last_execute_time: new Date(now.getTime() - (1 + place) * 1_900_000).toISOString(),
      execute_count: runs,
      refresh_type: 2,
      ...schedule,
      etl_db: 1,
      sheet_type: 0 as const,
      sheet_name: `dw_${name}`,
      update_type: 0 as const,
      primary_key: '',
      adv_config: {},
      ...sourceOf(type, app_type, isFailing),
    };
  });
}

/**
 * Gives the part of a record that depends on its type; the caller spreads it last. `app_type`
 * matters only for type 5, which is what remains after the checks.
 */
function sourceOf(type: number, app_type: number | undefined, isFailing: boolean): Partial<EtlTaskRecord> {
  if (type === 1 || type === 21) {
    const params = [{ key: '0', name: '起始日期', value_type: 1 as const, default: '2020-01-01' }];
    return {
      data_source: isFailing ? 3 : 1,
      sql_model: { sql: DAILY, params, tested: true },
      columns: dailyColumns,
    };
  }
  if (type === 2) {
    return {
      excels: { file_path: 'sample', filename: '门店预算.xlsx', sheet_name: '预算', header_line: 1, start_line: 'A' },
      columns: [
        column('门店'),
        column('预算', 2),
        {
          ...column('预算日期', 1),
          produce_type: 4,
          default_type: 2,
          default_value: '',
          setting: { data_style: 3, promptBox: '预算从哪一天起有效' },
        },
      ],
    };
  }
  if (type === 4) {
    const custom_config = { code_file: 'sample', code_file_name: 'stock_check.py', sampleLine: 10 };
    return { custom_config, columns: [column('仓库'), column('产品'), column('库存', 2)] };
  }
  // Among the rows above only type 3 ends here, with columns but no settings of a source.
  if (type !== 5) return { columns: [column('currency'), column('amount', 2)] };
  // The method and both columns use keys that the application answers know for `orders.list`.
  if (app_type === 223) {
    const app_params = { method: 'orders.list', filters: { status: '已完成' } };
    return { app: 2, app_params, columns: [column('order_no'), column('paid', 2)] };
  }
  const app = app_type === 24 ? 2 : 4;
  const app_params = app_type === 24 ? { type: '销售订单', fields: ['bill_no', 'amount'] } : { template_name: '' };
  return { app, app_params, columns: [column('bill_no'), column('amount', 2)] };
}

/** As `DAILY` adds them up. */
function dailySales(now: Date): Cell[][] {
  // One entry for each pair of region and category, in the column order of the table that it
  // fills. Two orders of the same pair with 2 and 3 pieces end as one row with 5.
  const totals = new Map<string, [region: Cell, category: Cell, quantity: number, amount: number]>();
  // The values are taken by position: 1, 3, 6 and 7 of a sales order. A new column in front of
  // them would shift what is added up.
  for (const [, region = null, , category = null, , , quantity, amount] of salesOrders.rows(now)) {
    const key = `${region} ${category}`;
    const [, , pieces, sum] = totals.get(key) ?? [region, category, 0, 0];
    totals.set(key, [region, category, pieces + Number(quantity), sum + Number(amount)]);
  }
  // A Map keeps the order in which pairs first appeared; sorting by region and category makes the
  // rows independent of the order of the sales.
  return [...totals.values()].toSorted(([one, own], [other, others]) =>
    `${one}${own}`.localeCompare(`${other}${others}`),
  );
}

/** What earlier runs have left in the warehouse. */
export const warehouseTables: SampleTable[] = [
  {
    id: 131,
    name: 'dw_每日销售汇总',
    folder: '数据仓库',
    columns: [text('大区'), text('产品类别'), number('数量'), number('金额')],
    rows: dailySales,
  },
  {
    id: 132,
    name: 'dw_客户档案',
    folder: '数据仓库',
    columns: [text('客户编号'), text('客户名称'), text('大区'), date('建档日期'), number('信用额度')],
    rows: () =>
      Array.from({ length: 60 }, (_, place) => [`C${1000 + place}`, `客户${place + 1}`, '华东', '2026-01-05', 50_000]),
  },
];

/**
 * Takes the imports as stored, with their ids, because `schedule_config` names its tasks by id and
 * in the order in which they are listed.
 */
export const schedules = (tasks: readonly StoredImport[]): Omit<StoredImport, 'id'>[] => {
  // The first import with the name counts, and a name that is not found becomes 0 rather than
  // shortening the list.
  const ids = (...names: string[]) => names.map((name) => tasks.find((task) => task.name === name)?.id ?? 0);
  const common = { organisation: 1, type: 1, mode: 10, status: 0, last_result: '0', execute_count: 31 };
  return [
    {
      ...common,
      name: '早班数据准备',
      activate: true,
      note: '七点半前完成',
      ...at('06:30'),
      schedule_config: JSON.stringify({ order: ids('客户档案', detailsOf('订单'), '每日销售汇总'), interval: 0 }),
    },
    {
      ...common,
      name: '月末结账',
      activate: true,
      ...cron('0 22 L * *'),
      schedule_config: JSON.stringify({ order: ids('财务凭证', detailsOf('回款')), interval: 5 }),
    },
    { ...common, name: '旧流程（停用）', activate: false, ...byHand, schedule_config: '{"order":[' },
  ];
};
