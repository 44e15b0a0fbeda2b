/** The conversations that the company's people have had with their agents, newest first. */
export interface ConversationSeed {
  owner: number;
  title: string;
  hoursAgo: number;
  group?: string;
  pinned?: boolean;
  employee?: string;
  source?: 'client' | 'server';
  turns: TurnSeed[];
}

export interface TurnSeed {
  question: string;
  reasoning?: string;
  /** What the agent did before it answered. */
  tools?: { name: string; purpose: string; input: string; output: string; seconds: number }[];
  answer: string;
  citation?: { source_name: string; page_number: number; snippet: string };
}

export const conversationGroups = [
  { id: 'g-1', name: '经营分析', is_pinned: true, sort_order: 0 },
  { id: 'g-2', name: '采购与库存', is_pinned: false, sort_order: 1 },
  { id: 'g-3', name: '制度与流程', is_pinned: false, sort_order: 2 },
];

const table = (name: string, purpose: string, output: string, seconds = 0.8) => ({
  name: 'fetch_table_data',
  purpose,
  input: JSON.stringify({ table: name }),
  output,
  seconds,
});

const short = (owner: number, hoursAgo: number, title: string, answer: string): ConversationSeed => ({
  owner,
  hoursAgo,
  title,
  turns: [{ question: title, answer }],
});

export const conversationSeeds: ConversationSeed[] = [
  {
    owner: 101,
    title: '三季度各大区回款情况',
    hoursAgo: 2,
    pinned: true,
    turns: [
      {
        question: '三季度各大区的回款进度怎么样？',
        reasoning: '回款在应收台账里，需要按大区汇总，再和目标比较。',
        tools: [
          table(
            '应收台账',
            '读取三季度应收台账',
            '[{"大区":"华东","回款":1124,"目标":1200},{"大区":"华南","回款":902,"目标":950},{"大区":"西南","回款":468,"目标":620}]',
          ),
        ],
        answer: `三季度累计回款 **2,494 万元**，完成目标的 90%。

| 大区 | 回款（万元） | 目标（万元） | 完成率 |
|---|---:|---:|---:|
| 华东 | 1,124 | 1,200 | 94% |
| 华南 | 902 | 950 | 95% |
| 西南 | 468 | 620 | 75% |

西南的缺口主要来自两家客户，均已约定 10 月中旬付款。`,
      },
      {
        question: '西南那两家客户是谁？账期多久？',
        tools: [
          table(
            '应收明细',
            '查询西南大区逾期应收',
            '[{"客户":"川岭机电","金额":86,"账期":60},{"客户":"黔南水务","金额":54,"账期":90}]',
            1.1,
          ),
        ],
        answer: `1. **川岭机电**：86 万元，账期 60 天，逾期 12 天。
2. **黔南水务**：54 万元，账期 90 天，逾期 5 天。

按照信用管理办法，逾期 30 天以内由销售经理跟进[1]。`,
        citation: {
          source_name: '客户信用管理办法.pdf',
          page_number: 4,
          snippet: '逾期三十日以内的应收款，由责任销售经理书面催收。',
        },
      },
    ],
  },
  {
    owner: 101,
    title: '差旅报销标准',
    hoursAgo: 5,
    employee: 'de-2',
    turns: [
      {
        question: '去上海出差，住宿标准是多少？',
        answer: '一线城市的住宿标准是每晚 **500 元**，超出部分需部门负责人审批[1]。',
        citation: {
          source_name: '差旅费管理制度.pdf',
          page_number: 2,
          snippet: '一线城市：主管及以下人员每晚不超过 500 元。',
        },
      },
    ],
  },
  {
    owner: 101,
    title: '低于安全库存的型号',
    hoursAgo: 20,
    group: 'g-2',
    turns: [
      {
        question: '哪些型号低于安全库存？按缺口排序。',
        tools: [table('库存表', '读取当前库存', '[{"型号":"YL-300 工业泵","库存":42,"安全库存":80}]', 0.6)],
        answer: `有 3 个型号低于安全库存：

- **YL-300 工业泵**：库存 42，缺 38
- **DN50 法兰阀**：库存 210，缺 30
- **M8 紧固件套装**：库存 1,150，缺 50`,
      },
    ],
  },
  {
    owner: 101,
    title: '经营例会纪要整理',
    hoursAgo: 27,
    group: 'g-1',
    source: 'client',
    turns: [
      {
        question: '把本地的会议记录整理成三条结论和待办。',
        tools: [
          {
            name: 'Read',
            purpose: '读取会议记录',
            input: '{"path":"例会记录.md"}',
            output: '# 9 月经营例会\n1. 华东新签 3 家经销商……',
            seconds: 0.1,
          },
          {
            name: 'Write',
            purpose: '写入纪要',
            input: '{"path":"例会纪要.md"}',
            output: '已写入 412 个字符',
            seconds: 0.2,
          },
        ],
        answer: `**结论**

1. 华东新签 3 家经销商，四季度目标上调 5%。
2. 采购周期由 21 天缩短到 16 天。
3. 报表系统下月切换，旧系统保留只读。

**待办**：陈浩 10 日前提交经销商授权；孙丽更新供应商清单。`,
      },
    ],
  },
  {
    owner: 101,
    title: '新员工入职流程',
    hoursAgo: 30,
    group: 'g-3',
    turns: [
      {
        question: '新员工第一天要办哪些手续？',
        answer: '按顺序：签订劳动合同、领取工牌和电脑、开通系统账号、参加安全培训。IT 账号由信息技术部当天开通[1]。',
        citation: {
          source_name: '员工手册.pdf',
          page_number: 6,
          snippet: '入职当日，由信息技术部为新员工开通业务系统账号。',
        },
      },
    ],
  },
  short(
    101,
    33,
    '写一条查询本月订单的 SQL',
    "```sql\nselect region, sum(amount) as amount\nfrom orders\nwhere order_date >= date_trunc('month', current_date)\ngroup by region\norder by amount desc;\n```",
  ),
  short(101, 46, '设备停机原因统计', '本周停机 7 次，其中 4 次是换模超时，建议把换模准备提前到上一班完成。'),
  short(101, 50, '供应商交期对比', '交期最稳定的是“江海铸造”，准时率 98%；“恒信紧固件”近两月降到 87%，需要提醒。'),
  short(101, 55, '解释一下毛利率下降的原因', '毛利率下降 1.2 个百分点：钢材价格上涨贡献 0.8，促销折扣贡献 0.4。'),
  short(
    101,
    70,
    '把周报改写得简洁一些',
    '本周完成报表迁移的 6 张核心报表，剩余 4 张计划周三完成；风险是历史数据口径需财务确认。',
  ),
  short(101, 75, '年会预算表模板', '建议分场地、餐饮、节目、奖品、交通五类，每类列出数量、单价和备注，合计自动求和。'),
  short(101, 98, '华南大区客户拜访计划', '本月拜访 12 家客户，优先安排 4 家合同将在 60 天内到期的客户。'),
  short(101, 120, '仓库盘点差异说明', '盘点差异 0.3%，在允许范围内；差异集中在小件紧固件，建议改为称重计数。'),
  short(101, 125, '翻译英文合同条款', '该条款的意思是：买方应在收货后 15 日内检验，逾期未提出异议视为验收合格。'),
  short(101, 143, '生产计划排程建议', '把 YL-300 的两批订单合并生产，可以减少一次换模，节省约 3 小时。'),
  short(101, 150, '本月能耗异常吗', '三号车间夜间能耗偏高 18%，空压机在停产时段仍在运行。'),
  short(101, 168, '培训签到表怎么做', '用填报表单最方便：姓名、部门、签到时间三个字段，扫码即可填写。'),
  short(101, 190, '经销商返利计算', '年度采购额超过 500 万元返 2%，超过 1,000 万元返 3%，按季度结算。'),
  short(101, 215, '客服工单分类', '近 30 天 214 张工单：安装咨询 41%，配件购买 27%，质量反馈 19%，其他 13%。'),
  short(101, 240, '门店选址数据看什么', '先看一公里内人口与竞品数量，再看工作日与周末客流差异。'),
  short(101, 264, '设备保养周期', '工业泵每 2,000 小时换油一次，轴承每年检查一次。'),
  short(101, 290, '如何设置看板的定时刷新', '在看板设置的“数据”页打开自动刷新，最短间隔 1 分钟。'),
  short(101, 312, '发票丢失怎么办', '联系开票方提供加盖发票专用章的复印件，并在报销单中注明原因。'),
  short(101, 350, '写一封催款邮件', '尊敬的客户：贵司 8 月货款 86 万元已到付款日，烦请安排，如已支付请忽略。'),
  short(101, 400, '试用期考核标准', '考核分工作成果、协作、制度遵守三项，70 分以上为通过。'),
  {
    owner: 102,
    title: '九月经营月报要点',
    hoursAgo: 8,
    turns: [
      {
        question: '帮我列出九月经营月报的三个要点。',
        tools: [table('经营月报', '读取九月经营数据', '[{"指标":"营业收入","值":3380,"同比":0.09}]')],
        answer:
          '1. 营业收入 3,380 万元，同比增长 9%。\n2. 费用率下降 0.6 个百分点。\n3. 存货周转天数由 48 天降到 43 天。',
      },
    ],
  },
  short(102, 60, '门店客流对比', '国庆期间客流比平日高 62%，其中社区店增长最明显。'),
  short(103, 12, '华东经销商授权进度', '3 家新经销商中 2 家已签署授权书，1 家等待盖章。'),
];
