/*
 * Sample conversations for the gallery, one for each value of `state` in the address. Small
 * builders fill in the fields that messages, timeline steps and tool records have in common, and
 * the larger pieces below are put together from them and shared between samples. A step of the
 * timeline points to its tool record by call id, so the two have to be changed together. The
 * gallery page hands the messages to the chat manager and serves approvals and interactions as
 * pending requests.
 */
import type { InteractionItem, Message, ToolRecord } from '../../../renderer/agent/core/types';
import { regionQuestions } from '../../../sample-server/agent/regionQuestions';

/** One state of a conversation, with what waits in it. */
export interface ChatSample {
  /**
   * In the order of the conversation; the gallery page loads or appends them as they stand.
   */
  messages: Message[];
  /**
   * Having at least one also makes the gallery page report a tool call that waits on the device.
   */
  approvals?: Record<string, unknown>[];
  interactions?: Partial<InteractionItem>[];
}

/**
 * A fixed time, the same on each run. Date.UTC counts months from 0, so 8 is September, and
 * time(3) is 02:03 UTC.
 */
const time = (minute: number) => new Date(Date.UTC(2025, 8, 12, 2, minute)).toISOString();
/**
 * What is given in `more` comes last and wins over the defaults. Without it, a question has minute
 * 0 and turn 1.
 */
const user = (id: string, content: string, more: Partial<Message> = {}): Message => ({
  id,
  role: 'user',
  content,
  created_at: time(0),
  turn_id: 1,
  ...more,
});
/**
 * The defaults describe a plain text answer; errors, other speakers and extra parts are laid over
 * them through `more`.
 */
const agent = (id: string, content: string, more: Partial<Message> = {}): Message => ({
  id,
  role: 'assistant',
  content,
  content_type: 'text',
  agent_name: 'Lumo',
  created_at: time(1),
  ...more,
});
/**
 * With `as const` the kind stays the literal 'text' and not any string, which the type of a
 * timeline step needs. The order is 0 in all three kinds of step, so their place in the array
 * gives the sequence.
 */
const text = (id: string, content: string, is_streaming = false) =>
  ({ id, kind: 'text', content, is_streaming, order: 0 }) as const;
/**
 * Takes seconds and stores milliseconds: 2.4 gives a start of 1 and an end of 2401, which is 2400
 * ms apart.
 */
const reasoning = (id: string, content: string, seconds: number, is_streaming = false) =>
  ({ id, kind: 'reasoning', content, is_streaming, order: 0, started_at: 1, ended_at: 1 + seconds * 1000 }) as const;
/**
 * A step holds no details of the tool, just the id of its record: call('t1') belongs to tool('t1',
 * …) in the same message.
 */
const call = (id: string, more = {}) =>
  ({ id: `tool-${id}`, kind: 'tool', tool_call_id: id, is_streaming: false, order: 0, ...more }) as const;
/**
 * Finished unless `more` says otherwise. Calls within a sub-agent are built with it too, and
 * nested under sub_tools.
 */
const tool = (call_id: string, name: string, more: Partial<ToolRecord> = {}): ToolRecord => ({
  name,
  call_id,
  activity_id: `a-${call_id}`,
  status: 'done',
  ...more,
});

/**
 * The numbers add up and should stay so: 4800 + 400 = 5200 in total, and 3000 + 1800 = 4800 for
 * the prompt.
 */
const usage = {
  total_tokens: 5200,
  prompt_tokens: 4800,
  completion_tokens: 400,
  context_size: 128_000,
  detail: { history: 3000, tools: 1800 },
};

/**
 * The table bears out the text: 1124 + 902 + 468 = 2494 against a goal of 2770, which is 90%. The
 * marks [1] and [2] refer to the entries of citations by their index, so both have to exist there.
 */
const analysis = `三季度累计回款 **2,494 万元**，完成目标的 90%，逾期按信用管理办法处理[1]。

| 大区 | 回款（万元） | 目标（万元） | 完成率 |
|---|---:|---:|---:|
| 华东 | 1,124 | 1,200 | 94% |
| 华南 | 902 | 950 | 95% |
| 西南 | 468 | 620 | 75% |

## 要点

1. 华东仍是增长主力，主要来自工业泵系列。
2. 西南的缺口来自两家客户：
   - 川岭机电：86 万元，逾期 12 天
   - 黔南水务：54 万元，逾期 5 天
3. 下月起由销售经理每周跟进[2]。

> 口径：按到账日期统计，不含预收款。

需要的话，我可以把它做成一张看板，或者导出为表格。`;

/**
 * Two ways to say where a passage stands: by page number, or by a path of headings.
 */
const citations = [
  {
    index: 1,
    source_name: '客户信用管理办法.pdf',
    page_number: 4,
    snippet: '逾期三十日以内的应收款，由责任销售经理书面催收；超过三十日的，报区域总监。',
    document_id: 'doc-1',
  },
  { index: 2, source_name: '销售例会纪要.docx', heading_path: ['九月', '待办'], snippet: '每周一更新回款进度。' },
];

/**
 * An answer without content of its own: what it shows comes from the timeline and the tools. The
 * second call is a sub-agent, tied to its record by call id and by sub_step_id. Its inner calls t3
 * to t5 appear only in sub_tools, and one of them failed although the sub-agent as a whole is
 * done.
 */
const work: Message = agent('work', '', {
  timeline: [
    reasoning('w1', '回款在应收台账里，需要按大区汇总，再和目标比较。先读台账，再让数据分析师核对口径。', 2.4),
    text('w2', '我先读取应收台账，再请数据分析师核对。'),
    call('t1'),
    call('t2', { is_sub_agent: true, sub_step_id: 's2' }),
  ],
  tools: [
    tool('t1', 'fetch_table_data', {
      purpose: '读取三季度应收台账',
      duration: 0.8,
      input: '{"table":"应收台账"}',
      output: '[{"大区":"华东","回款":1124}]',
    }),
    tool('t2', 'data_analyst', {
      display_name: '数据分析师',
      is_sub_agent: true,
      sub_step_id: 's2',
      sub_duration: 4.2,
      sub_tools: [
        tool('t3', 'fetch_table_data'),
        tool('t4', 'run_script', { status: 'error' }),
        tool('t5', 'run_script'),
      ],
    }),
  ],
});

const helper = agent('helper', '三季度口径一致，差异来自两笔预收款，已剔除。', {
  agent_name: '数据分析师',
  parent_step_id: 's1',
});

/**
 * Markdown chosen to strain the layout: a long word without a break, code in three languages, and
 * a table of twelve columns whose last cell is empty in one row. The notes on parameters come in
 * two spellings, one with `note` and one with `desc`. Backticks are escaped because the text is
 * itself a template string.
 */
const rich = `# 一级标题 Heading one

正文里有**粗体**、*斜体*、~~删除线~~、\`inline_code\`、[链接](https://example.com)和自动链接 https://example.com/report。English words mixed with 中文 should keep their spacing and wrap well, even with a_very_long_identifier_that_never_ends_and_has_no_space_in_it_at_all.

## 代码

\`\`\`sql
select region, sum(amount) as amount -- 按大区汇总
from orders
where order_date >= date_trunc('month', current_date)
group by region
order by amount desc;
\`\`\`

\`\`\`python
def growth(current: float, last: float) -> float:
    """环比"""
    return (current - last) / last if last else 0.0
\`\`\`

\`\`\`json
{"region": "华东", "amount": 1286, "items": [1, 2, null, true]}
\`\`\`

### 清单

- [x] 读取数据
- [ ] 核对口径
- [ ] 发送通知

#### 宽表

| 订单号 | 客户 | 大区 | 产品 | 数量 | 单价 | 金额 | 税率 | 下单日期 | 交付日期 | 状态 | 备注 |
|---|---|---|---|---:|---:|---:|---:|---|---|---|---|
| SO-20250901-001 | 江海铸造有限公司 | 华东 | YL-300 工业泵 | 12 | 8,600 | 103,200 | 13% | 2025-09-01 | 2025-09-21 | 生产中 | 分两批交付 |
| SO-20250903-014 | 川岭机电 | 西南 | DN50 法兰阀 | 240 | 135 | 32,400 | 13% | 2025-09-03 | 2025-09-18 | 已发货 | |

---

<PARAM_NOTES>[{"name":"start_date","note":"统计开始日期"},{"name":"region","desc":"大区，可多选"}]</PARAM_NOTES>

结束语。`;

/**
 * HTML arrives in two ways: in a fenced block without scripts, and bare in the text with a chart
 * drawn by a script. Text before and after shows where each block ends.
 */
const htmlBlock = `没有脚本的页面：

\`\`\`html
<style>h3{color:#0a7}.box{display:flex;gap:12px}.box div{padding:12px 20px;background:#eef;border-radius:8px}</style>
<h3>本月概览</h3><div class="box"><div>订单 214</div><div>回款 2,494 万</div></div>
\`\`\`

带图表的页面：

<div id="chart" style="height:260px"></div>
<script src="https://cdn.jsdelivr.net/npm/echarts@5/dist/echarts.min.js"></script>
<script>
const chart = echarts.init(document.getElementById('chart'));
chart.setOption({ tooltip: {}, xAxis: { data: ['华东', '华南', '西南'] }, yAxis: {}, series: [{ type: 'bar', data: [1124, 902, 468] }] });
</script>

以上为结果。`;

/**
 * Three ways to reach a file: a relative path, an artifact on the local device and a download URL.
 * Counted by 1024, the sizes are 18 KB, 24 bytes and 1.2 MB, and the last name is long enough to
 * need shortening or wrapping.
 */
const files = [
  { filename: '回款汇总.xlsx', relative_path: 'out/回款汇总.xlsx', size: 18_432 },
  { filename: '汇总.csv', storage: 'local_device', artifact_id: 'l-1', size: 24 },
  { filename: '三季度回款分析（含各大区明细与逾期客户名单）.pdf', download_url: '/x.pdf', size: 1_258_291 },
];

/**
 * The type is marked `as const` because the object is declared on its own, where it would
 * otherwise widen to string.
 */
const artifact = {
  type: 'html_bi_artifact' as const,
  artifact_id: 'h-1',
  id: 'h-1',
  name: '三季度回款看板',
  status: 'draft',
  created_at: time(3),
  updated_at: time(3),
};

/**
 * Counted from now, unlike time, so that a deadline is still ahead when the page opens: minutes(4)
 * lies 240,000 ms in the future.
 */
const minutes = (count: number) => new Date(Date.now() + count * 60_000).toISOString();

/**
 * `long` makes 500 pairs and flattens them into 1000 messages, with the index in each id to keep
 * the ids apart. `streaming` has unfinished steps and tools, and ends with a notice that another
 * agent is still to come. `problems` tells apart an error with no answer, an error after part of
 * the answer, a cancelled run and a handoff to another agent. `waiting` has approvals and
 * interactions open at once, and its approval runs out four minutes after loading.
 */
export const samples: Record<string, ChatSample> = {
  answer: {
    messages: [
      user('q1', '三季度各大区的回款进度怎么样？', {
        metadata: {
          resources: [{ type: 'datasheet', id: 7, name: '应收台账' }],
          attachments: [
            { name: '目标.xlsx', id: 'f-1' },
            { name: '说明.docx', id: 'f-2' },
          ],
        },
      }),
      work,
      helper,
      agent('a1', analysis, {
        citations,
        token_usage: usage,
        file_links: files,
        metadata: { html_bi_artifacts: [artifact] },
      }),
    ],
  },
  long: {
    messages: Array.from({ length: 500 }, (_, index) => [
      user(`q${index}`, `第 ${index} 个问题：各大区的回款进度怎么样？`),
      agent(`a${index}`, analysis, { citations, timeline: work.timeline, tools: work.tools }),
    ]).flat(),
  },
  rich: { messages: [user('q1', '给我看看所有格式。\n第二行\n第三行'), agent('a1', rich, { token_usage: usage })] },
  html: { messages: [user('q1', '画一张图'), agent('a1', htmlBlock)] },
  streaming: {
    messages: [
      user('q1', '比较各大区的库存。'),
      {
        ...agent('a1', '华东仓库存 3,480 件，比上月少 6%。'),
        role: 'agent',
        is_streaming: true,
        timeline: [
          reasoning('r1', '核对华东大区的库存，再比较上月。需要先看安全库存的设置，再看在途的订单，', 3, true),
          call('t1', { is_streaming: true }),
          call('t2', { is_sub_agent: true, sub_step_id: 's2', is_streaming: true }),
          text('x1', '华东仓库存 **3,480** 件，比上月', true),
        ],
        tools: [
          tool('t1', 'fetch_table_data', { status: 'running', purpose: '读取当前库存' }),
          tool('t2', 'data_analyst', {
            display_name: '数据分析师',
            status: 'running',
            is_sub_agent: true,
            sub_step_id: 's2',
            sub_tools: [tool('t3', 'fetch_table_data'), tool('t4', 'run_script', { status: 'running' })],
          }),
        ],
      },
      {
        ...agent('p1', ''),
        role: 'agent',
        is_loading: true,
        is_pending_agent_notice: true,
        status_text: '正在思考...',
      },
    ],
  },
  problems: {
    messages: [
      user('q1', '汇总各大区的回款'),
      agent('e1', '处理异常: 429 too many requests', {
        content_type: 'error',
        metadata: { error_message: '429 too many requests' },
      }),
      user('q2', '再试一次'),
      agent('e2', '正在汇总各大区的回款，稍等片刻。', {
        content_type: 'error',
        timeline: [text('x', '正在汇总各大区的回款，稍等片刻。')],
        metadata: { error_message: 'connection reset by peer' },
      }),
      user('q3', '继续'),
      agent('c1', '第 1 批订单已核对。\n第 2 批订单已核对。', {
        metadata: { interrupted: true, cancel_reason: '用户取消了本次对话' },
      }),
      user('q4', '税务怎么处理？'),
      agent('h1', '', {
        timeline: [call('t1')],
        tools: [tool('t1', 'handoff_to_expert', { is_handoff: true, to_agent: '财务专家', purpose: '' })],
      }),
      agent('h2', '增值税专用发票须在开具之日起 360 日内勾选确认。', {
        agent_name: '财务专家',
        metadata: { final_output_policy: 'handoff', token_usage: usage },
      }),
    ],
  },
  waiting: {
    messages: [user('q1', '把结果发给张三和李四'), agent('a1', '通知内容已拟好，发送前请您确认。')],
    approvals: [
      {
        approval_id: 'p-1',
        tool_name: 'send_message_to_contact',
        tool_input: {
          records: [
            { 收件人: '张三', 备注: '' },
            { 收件人: '李四', 备注: '抄送经营管理部' },
          ],
        },
        created_at: time(1),
        expires_at: minutes(4),
      },
    ],
    interactions: [
      {
        interaction_id: 'r-1',
        kind: 'action_review',
        created_at: time(2),
        payload: { title: '发布看板', description: '发布后，华东大区的 12 位同事可以查看。', 看板: '三季度回款看板' },
      },
      {
        interaction_id: 'q-1',
        kind: 'question',
        created_at: time(3),
        payload: {
          questions: regionQuestions,
        },
      },
    ],
  },
};
