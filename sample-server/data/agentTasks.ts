/** What agents do by themselves, with the runs of the last ten days. */
const HOUR = 3600_000;

export interface TaskSeed {
  name: string;
  prompt: string;
  schedule_type: 'cron' | 'interval' | 'once' | 'manual';
  /** Milliseconds between its runs, and how many there were. */
  every: number;
  count: number;
  /** The title of the conversation of the last run. */
  conversation?: string;
  [field: string]: unknown;
}

export const taskSeeds: TaskSeed[] = [
  {
    name: '每日库存检查',
    prompt: '检查低于安全库存的型号并提醒采购。',
    schedule_type: 'cron',
    cron_expr: '0 8 * * *',
    digital_employee: 'de-1',
    every: 24 * HOUR,
    count: 10,
    conversation: '低于安全库存的型号',
  },
  {
    name: '周一销售周报',
    prompt: '汇总上周各大区销售额，写成一页周报。',
    schedule_type: 'cron',
    cron_expr: '0 9 * * 1',
    task_mode: 'planned',
    every: 7 * 24 * HOUR,
    count: 2,
  },
  {
    name: '热销产品提醒',
    prompt: '列出本周卖得最好的 5 个产品。',
    schedule_type: 'interval',
    interval_minutes: 720,
    is_running: true,
    every: 12 * HOUR,
    count: 20,
  },
  {
    name: '年度盘点准备',
    prompt: '按仓库生成盘点清单，发给各仓库主管。',
    schedule_type: 'once',
    is_enabled: false,
    every: HOUR,
    count: 0,
  },
  {
    name: '整理下载的发票',
    prompt: '把文件夹中的发票按月份和供应商归类，写一份清单。',
    schedule_type: 'manual',
    execution_target: 'client',
    access_mode: 'full',
    every: 8 * HOUR,
    count: 28,
  },
];

export const publishedPlan = `# 周一销售周报

## 步骤

1. 读取上周各大区的订单和销售额。
2. 与前一周比较，找出变化超过 10% 的大区。
3. 写成一页周报，先结论后数据。

## 结果

发给经营管理部。
`;

/** What the agent makes of a plan that the user talks over with it. */
export const revisedPlan = (name: string, wish: string) => `# ${name}

## 步骤

1. 读取上周各大区的订单和销售额，金额用万元。
2. 与前一周比较，找出变化超过 10% 的大区。
3. 为每个变化写一句原因。
4. 写成一页周报，先结论后数据。

## 要求

- ${wish}
- 数据缺失时说明，不要估计。

## 结果

发给经营管理部，抄送各大区经理。
`;
