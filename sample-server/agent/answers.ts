/*
 * Answers a fixed set of questions without calling a tool. A message is matched by its beginning,
 * and the language of the match picks the answer; what comes back is a script that runs later,
 * when it is handed a run. That script types the text into one step, ends the step with its
 * citation, and then ends the run. The questions also serve, with the greetings, as the table by
 * which Chinese texts are shown in English.
 */
import { documentIdOf } from '../data/agentDocuments';
import { begin, type Script, type Texts, usage } from './stage';

interface Answer {
  /** By its beginning the agent knows the question. */
  question: Texts;
  /**
   * Markdown. A "[1]" in it needs a `source`, since `tell` gives its single citation the index 1.
   */
  answer: Texts;
  /** Of a document that the answer quotes as "[1]". */
  source?: { source_name: string; page_number: number; snippet: string };
}

/** What the digital employees are asked on their cards, and what else needs no tool. */
const answers: Answer[] = [
  {
    question: { zh: '本月各大区销售额排名', en: 'Which regions sold most this month?' },
    answer: {
      zh: '**华东**排第一，占三个大区的一半。\n\n| 名次 | 大区 | 销售额（万元） |\n|---:|---|---:|\n| 1 | 华东 | 453 |\n| 2 | 华南 | 334 |\n| 3 | 西南 | 119 |',
      en: '**East** comes first, with half of all sales.\n\n| Rank | Region | Sales (10,000 CNY) |\n|---:|---|---:|\n| 1 | East | 453 |\n| 2 | South | 334 |\n| 3 | Southwest | 119 |',
    },
  },
  {
    question: { zh: '哪些客户超过 30 天没有下单？', en: 'Which customers have not ordered for 30 days?' },
    answer: {
      zh: '有 2 家，建议本周回访：\n\n| 客户 | 城市 | 距上次下单 |\n|---|---|---:|\n| 客户16 | 苏州 | 47 天 |\n| 客户6 | 杭州 | 34 天 |',
      en: 'There are two. I would call them this week:\n\n| Customer | City | Last order |\n|---|---|---:|\n| 客户16 | Suzhou | 47 days ago |\n| 客户6 | Hangzhou | 34 days ago |',
    },
  },
  {
    question: { zh: '去上海出差的住宿标准是多少？', en: 'What may a hotel in Shanghai cost?' },
    answer: {
      zh: '每晚不超过 **500 元**。超出部分由部门负责人审批[1]。',
      en: 'Up to **500 CNY** a night. The head of your department has to approve more[1].',
    },
    source: {
      source_name: '差旅费管理制度.pdf',
      page_number: 2,
      snippet: '一线城市：主管及以下人员每晚不超过 500 元。',
    },
  },
  {
    question: { zh: '发票丢失怎么办？', en: 'What if I have lost an invoice?' },
    answer: {
      zh: '1. 联系开票方，取得加盖发票专用章的复印件。\n2. 把复印件附在报销单后。\n3. 在报销单中注明原因。',
      en: '1. Ask the seller for a copy with the stamp for invoices.\n2. Attach it to your claim.\n3. Say in the claim what happened.',
    },
  },
  {
    question: { zh: '写一份本周的周报', en: "Write this week's report" },
    answer: {
      zh: '## 本周周报\n\n**结论**：新签 3 单，回款 126 万元，均好于上周。\n\n**进展**\n\n- 华东两家老客户续签了年度合同。\n- 逾期应收减少 18 万元。\n\n**下周**\n\n- 回访 30 天没有下单的客户。\n- 确认西南推迟的两笔订单。',
      en: "## This week's report\n\n**In short**: 3 new contracts and 1.26 million CNY received, both better than last week.\n\n**Done**\n\n- Two customers in the East renewed for a year.\n- Overdue payments fell by 180,000 CNY.\n\n**Next week**\n\n- Call the customers who have not ordered for 30 days.\n- Confirm the two late orders of the Southwest.",
    },
  },
];

/** The script that answers one of these questions, in its language. */
export function findAnswer(message: string): Script | undefined {
  // The first match wins, so a question that begins like a longer one would have to stand after
  // it.
  for (const { question, answer, source } of answers) {
    // Words after the question do no harm, but a space before it or another case does: "Write this
    // week's report, please" is found, "write this week's report" is not.
    const language = (['zh', 'en'] as const).find((language) => message.startsWith(question[language]));
    if (language) return (run) => tell(run, answer[language], source);
  }
  return undefined;
}

/**
 * The order is fixed: the step has to exist before text is typed into it, and nothing can follow
 * `end`, which stores the messages and closes the streams.
 */
async function tell(run: Parameters<Script>[0], text: string, source: Answer['source']): Promise<void> {
  const step = await begin(run);
  await run.type(step, text);
  const citations = source && [{ index: 1, ...source, document_id: documentIdOf(source.source_name) }];
  // The content is empty because the text has already gone out in pieces. This event also makes
  // `emit` add the step's timeline to the frame.
  await run.emit({ type: 'agent_end', step_id: step, content: '', citations });
  const metadata = { token_usage: usage(1900, 140) };
  // For run 3 the message is `m-3-1`.
  await run.end('completed', { message_id: `m-${run.number}-1`, final_step_id: step, metadata });
}

/** What agents and digital employees say of themselves. */
const greetings: Texts[] = [
  { zh: '通用助手：查数据、读文档、做看板', en: 'Helps with data, documents and dashboards' },
  { zh: '汇总和解释业务数据', en: 'Sums up figures and explains them' },
  { zh: '依据公司制度回答问题', en: 'Answers by the rules of the company' },
  { zh: '您好，我是小岭，想看哪个大区的数据？', en: "Hello, I'm 小岭. Which region are you interested in?" },
  { zh: '报销、发票、预算，都可以问我。', en: 'Ask me about expenses, invoices and budgets.' },
];

/**
 * Keyed by the whole Chinese text, unlike the search by beginnings above. The answers themselves
 * are not in it, so `inEnglish` gives them back unchanged.
 */
const english = new Map([...greetings, ...answers.map(({ question }) => question)].map(({ zh, en }) => [zh, en]));

/** For readers of English; what users have written themselves stays. */
export const inEnglish = (text: string): string => english.get(text) ?? text;
