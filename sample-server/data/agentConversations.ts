/** The conversations that the company's people have had with their agents, newest first. */
export interface ConversationSeed {
  /**
   * Id of the person who asked. The seeds below use 101, 102 and 103, and most of them belong to
   * 101.
   */
  owner: number;
  /**
   * A task in agentTasks.ts names the conversation of its last run by this exact text, as the
   * daily stock check does with 低于安全库存的型号, so a title changed here has to be changed there too.
   */
  title: string;
  /**
   * An age rather than a date, so the seeds keep their distance from each other whatever day they
   * are read.
   */
  hoursAgo: number;
  /**
   * Id of an entry in conversationGroups; without one the conversation belongs to no group.
   */
  group?: string;
  pinned?: boolean;
  /**
   * Id of a digital employee, in the same form as the employee ids in bots.ts.
   */
  employee?: string;
  /**
   * Set only by the seed whose tools read and write local files; the others leave it undefined, so
   * readers have to allow for that.
   */
  source?: 'client' | 'server';
  turns: TurnSeed[];
}

export interface TurnSeed {
  question: string;
  reasoning?: string;
  /** What the agent did before it answered. */
  tools?: { name: string; purpose: string; input: string; output: string; seconds: number }[];
  /** Without one the question is about figures, which the data sheets answer. */
  answer?: string;
  /**
   * The source name has to be a key of the documents in agentDocuments.ts, and pages count from 1:
   * page 2 of the travel rules is entry 1 of their list. The snippet repeats the text of that page
   * word for word, and the answer marks the quoted statement with [1].
   */
  citation?: { source_name: string; page_number: number; snippet: string };
}

/**
 * Seeds point to these ids through their group field, so an id changed here has to be changed
 * there as well.
 */
export const conversationGroups = [
  { id: 'g-1', name: '经营分析', is_pinned: true, sort_order: 0 },
  { id: 'g-2', name: '采购与库存', is_pinned: false, sort_order: 1 },
  { id: 'g-3', name: '制度与流程', is_pinned: false, sort_order: 2 },
];

/**
 * Makes a conversation of a single turn whose title doubles as the question. Without an answer the
 * turn carries undefined, which makes it a question about figures, as with 各产品线的毛利率. The age comes
 * before the title in the arguments.
 */
const short = (owner: number, hoursAgo: number, title: string, answer?: string): ConversationSeed => ({
  owner,
  hoursAgo,
  title,
  turns: [{ question: title, answer }],
});

/**
 * Newest first holds within one owner, not across the list: 101 runs from 2 to 400 hours, then 102
 * starts again at 8 and 103 at 12.
 */
export const conversationSeeds: ConversationSeed[] = [
  {
    owner: 101,
    title: '上个月各大区的销售额',
    hoursAgo: 2,
    pinned: true,
    turns: [
      {
        question: '上个月各大区的销售额和占比？',
        reasoning: '销售额在销售订单里，需要按大区汇总，再看各占多少。',
      },
      { question: '上个月华东卖得最好的 5 个产品？' },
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
    turns: [{ question: '哪些产品低于安全库存？' }],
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
            output: '# 经营例会\n1. 华东新签三家经销商……',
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

1. 华东新签三家经销商。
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
    `\`\`\`sql
select "大区", sum("金额") as "销售额"
from "销售订单"
where "下单日期" >= date('now', 'start of month')
group by "大区"
order by 2 desc
\`\`\``,
  ),
  short(101, 46, '设备停机原因统计', '最常见的是换模超时，建议把换模准备提前到上一班完成。'),
  short(101, 50, '供应商交期对比', '交期最稳定的是“江海铸造”；“恒信紧固件”近两月常有延误，需要提醒。'),
  short(101, 55, '各产品线的毛利率'),
  short(101, 70, '把周报改写得简洁一些', '核心报表大多已经迁移，其余周三完成；风险是历史数据口径需财务确认。'),
  short(101, 75, '年会预算表模板', '建议分场地、餐饮、节目、奖品、交通五类，每类列出数量、单价和备注，合计自动求和。'),
  short(101, 98, '华南大区客户拜访计划', '先拜访合同快到期的客户，再拜访近三个月没有下单的客户。'),
  short(101, 120, '仓库盘点差异说明', '差异集中在小件紧固件，建议改为称重计数。'),
  short(101, 125, '翻译英文合同条款', '该条款的意思是：买方应在收货后 15 日内检验，逾期未提出异议视为验收合格。'),
  short(101, 143, '生产计划排程建议', '把 YL-300 的两批订单合并生产，可以减少一次换模。'),
  short(101, 150, '本月能耗异常吗', '三号车间夜间能耗偏高：空压机在停产时段仍在运行。'),
  short(101, 168, '培训签到表怎么做', '用填报表单最方便：姓名、部门、签到时间三个字段，扫码即可填写。'),
  short(101, 190, '经销商返利计算', '按年度采购额分档返利，每季度结算；各档比例见经销商合同。'),
  short(101, 215, '客服工单分类', '建议分四类：安装咨询、配件购买、质量反馈和其他。'),
  short(101, 240, '门店选址数据看什么', '先看一公里内人口与竞品数量，再看工作日与周末客流差异。'),
  short(101, 264, '设备保养周期', 'YL-300 工业泵每 2,000 小时换油一次，轴承每年检查一次。'),
  short(101, 290, '如何设置看板的定时刷新', '在图表的编辑器里打开“动效”，启用“自动刷新”并填写间隔。'),
  short(101, 312, '发票丢失怎么办', '联系开票方提供加盖发票专用章的复印件，并在报销单中注明原因。'),
  short(101, 350, '写一封催款邮件', '尊敬的客户：贵司上月的货款已到付款日，烦请安排，如已支付请忽略。'),
  short(101, 400, '试用期考核标准', '考核分工作成果、协作、制度遵守三项。'),
  short(102, 8, '上个月销售额前 5 名的产品'),
  short(102, 60, '门店客流对比', '国庆期间客流明显高于平日，其中社区店增长最多。'),
  short(103, 12, '华东经销商授权进度', '三家新经销商的授权书都已寄出，还有一家等待盖章。'),
];
