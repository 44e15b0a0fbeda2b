/*
 * Holds the cards that a new conversation offers, together with the scripts that answer them. A
 * card's text is what the user sends; findStarter knows it by its beginning and returns a script
 * tied to the language of that text. The scripts use the device, ask the user or fetch figures,
 * and tell the result as they go. Those that ask first wait in step 1, read stage.answers and go
 * on in a second step, which the local end closes.
 */
import type { AgentRun } from './AgentRun';
import { finishWithCharts, tellFigures } from './conversation';
import { type FigureAnswer, NUMBER, numberIn, said } from './figures';
import { buildPage } from './livePages';
import {
  begin,
  finish,
  questionEvent,
  type Say,
  type Script,
  type Stage,
  sayIn,
  speakerOf,
  type Texts,
  usage,
  useDevice,
} from './stage';

interface Starter {
  id: string;
  title: Texts;
  /** What the card writes for the user. By its beginning the agent knows what is wanted, and in which language. */
  content: Texts;
  /**
   * `say` is already bound to the language in which the card was sent, so a script gives both
   * texts and never checks the language itself.
   */
  play(run: AgentRun, stage: Stage, say: Say): Promise<void>;
}

/** The data sheet with the sales and targets of each region by month. */
const MONTHLY_RESULTS = '126';

/** What a new conversation offers to begin with: each shows something that an agent does on this machine or with the user. */
const starters: Starter[] = [
  {
    id: 'pt-folder',
    title: { zh: '读取文件夹', en: 'Read a folder' },
    content: {
      zh: '把销售月报取到我的文件夹，再看看里面有什么。',
      en: 'Fetch the sales into my folder and list what is in it.',
    },
    async play(run, stage, say) {
      const step = await begin(run);
      await run.type(step, say('先把数据取到本机。', 'First I fetch the data to this machine.'));
      const fetched = await useDevice(run, stage, {
        step,
        number: 1,
        tool: 'fetch_table_data',
        purpose: say('取回销售月报', 'Fetch the monthly sales'),
        input: { table_ids: [MONTHLY_RESULTS] },
      });
      // Comes after the fetch, so that the list can show what the fetch has left in the folder. It
      // runs even when the fetch has failed.
      const listed = await useDevice(run, stage, {
        step,
        number: 2,
        tool: 'Ls',
        purpose: say('列出文件夹', 'List the folder'),
        input: {},
      });
      // The first error there is replaces the whole list in the answer; the fetch comes before the
      // listing.
      const failure = fetched.error_message ?? listed.error_message;
      const files = String(listed.tool_output ?? '').split('\n');
      await run.type(
        step,
        failure ??
          `${say('文件夹里现在有：', 'Your folder now holds:')}\n\n${files.map((file) => `- \`${file}\``).join('\n')}\n\n${say(
            '读取不用您批准；要写入或运行命令时，我会先问您。输入框下方可以换成您自己的文件夹。',
            'I may read without asking. Before I write or run anything, I ask you. Below the message box you can choose a folder of your own.',
          )}`,
      );
      await finish(run, step);
    },
  },
  {
    id: 'pt-file',
    title: { zh: '写一份文件', en: 'Write a file' },
    content: {
      zh: '把上半年各大区的销售写成一份汇总，保存到我的文件夹。',
      en: 'Write the sales of the first half into a file in my folder.',
    },
    // Fetches the table before announcing the file, so that the text does not promise a summary
    // that is still to be worked out.
    async play(run, stage, say) {
      const step = await begin(run);
      const { table } = await stage.figures.ask(say('上半年各大区的销售额', 'sales by region in the first half'));
      await run.type(step, say('汇总已写好，现在保存。', 'The summary is ready. Now I save it.'));
      const { status } = await useDevice(run, stage, {
        step,
        number: 1,
        tool: 'Write',
        purpose: say('保存销售汇总', 'Save the summary'),
        input: { path: say('销售汇总.csv', 'sales.csv'), content: csvOf(table) },
      });
      // Any status but success, a refusal included, is told as nothing saved; the run completes
      // either way.
      const answer =
        status === 'success'
          ? say('已保存。点下面的文件可以预览。', 'Saved. Click the file below to look at it.')
          : say('好的，没有保存任何内容。', 'All right, nothing was saved.');
      // The line breaks set this apart from the first sentence, which stands in the same step.
      await run.type(step, `\n\n${answer}`);
      await finish(run, step);
    },
  },
  {
    id: 'pt-question',
    title: { zh: '先问再答', en: 'Ask before you answer' },
    content: {
      zh: '分析最近{{几个月}}个月的销售变化，先问我要看哪个大区。',
      en: 'Ask me for a region and show its sales of {{number}} months.',
    },
    async play(run, stage, say) {
      const step = await begin(run);
      await run.type(step, say('好的，先确认两件事。', 'Gladly. Two questions first.'));
      // Returns only how the question ended. What the user chose lies in stage.answers, where
      // regionFigures picks it up.
      const answer = await stage.ask(questionEvent(run, step, 1, regionQuestionsIn(say)));
      const next = run.idOf('s', 2);
      await run.emit({ type: 'agent_start', step_id: next, agent_name: speakerOf(run), step_index: 1 });
      if (answer !== 'submitted') {
        await run.type(next, say('没关系，想好了再告诉我。', 'No matter. Tell me when you have decided.'));
        return end(run, next);
      }
      const found = await regionFigures(stage, say);
      // Number 2, because the question has already taken tool call 1.
      await tellFigures(run, { step: next, number: 2, answer: found, say });
      await end(run, next);
    },
  },
  {
    id: 'pt-plan',
    title: { zh: '执行计划', en: 'Run a plan' },
    content: {
      zh: '检查库存并给出补货建议：先列出步骤，我同意后再执行。',
      en: 'Check the stock: show me a plan and run it when I agree.',
    },
    async play(run, stage, say) {
      const step = await begin(run);
      const steps = [
        say('读取各仓库的库存', 'Read the stock of each warehouse'),
        say('找出低于安全库存的型号', 'Find the models below their safety stock'),
        say('算出补货数量', 'Work out how many to order'),
      ];
      const list = (done: string) => steps.map((text, index) => `${index + 1}. ${text}${done}`).join('\n');
      await run.type(step, `${say('计划如下：', 'This is the plan:')}\n\n${list('')}`);
      const answer = await stage.ask(
        questionEvent(run, step, 1, [
          {
            id: 'start',
            header: say('执行', 'Start'),
            question: say('现在执行吗？', 'Shall I run it now?'),
            options: [
              { label: say('执行', 'Run it'), value: 'yes' },
              { label: say('先不执行', 'Not now'), value: 'no' },
            ],
            multi_select: false,
            allow_free_text: false,
            required: true,
          },
        ]),
      );
      const next = run.idOf('s', 2);
      await run.emit({ type: 'agent_start', step_id: next, agent_name: speakerOf(run), step_index: 1 });
      // 'submitted' alone is no consent, since the option 'no' is submitted as well. Both must
      // hold before the plan runs.
      if (answer !== 'submitted' || stage.answers.start?.values?.[0] !== 'yes') {
        await run.type(next, say('好的，计划先放着。', 'All right, the plan can wait.'));
        return end(run, next);
      }
      const short = await stage.figures.ask(say('低于安全库存的产品', 'products below their safety stock'));
      const rows = short.table?.all ?? [];
      // Adds the quantity to order as a last column: column 3 minus column 2, counted from 0. A
      // row with 40 and 100 in these places gets 60.
      const wanted = rows.map((row) => [...row, Number(row[3]) - Number(row[2])]);
      // One result for each entry of steps, in the same order: the query, the rows found, and the
      // rows cut down to warehouse, product and quantity. A step added above needs its result
      // here, or its output would be undefined.
      const results = [short.query, rows, wanted.map(([warehouse, product, , , count]) => [warehouse, product, count])];
      // All results exist by now; the loop only plays them out as one tool call after another.
      for (const [index, purpose] of steps.entries()) {
        const call = { step_id: next, call_id: run.idOf('t', index + 1), activity_id: run.idOf('a', index + 1) };
        const tool_output = JSON.stringify(results[index]);
        await run.emit({ type: 'tool_start', ...call, tool_name: 'fetch_table_data', purpose });
        await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.6, tool_output }, 600);
      }
      // One heading more than the table has, to match the column added to wanted. In the line
      // below the headings, the first two columns keep the default alignment and the rest are set
      // to the right.
      const head = [...(short.table?.columns ?? []), say('建议补货', 'Order')];
      await run.type(
        next,
        `${say(`三步都已完成。有 ${rows.length} 项需要补货：`, `All three steps are done. ${rows.length} need more:`)}\n\n${[
          head,
          head.map((_name, place) => (place < 2 ? '---' : '---:')),
          ...wanted,
        ]
          .map((row) => `| ${row.join(' | ')} |`)
          .join('\n')}`,
      );
      await end(run, next);
    },
  },
  {
    id: 'pt-page',
    title: { zh: '做一个页面', en: 'Build a page' },
    content: {
      zh: '把各城市的销售做成一个可以筛选的页面。',
      en: 'Build a page of the sales by city that I can filter.',
    },
    play: (run, { figures }, say) => buildPage(run, figures, say),
  },
  {
    id: 'pt-charts',
    title: { zh: '画几张图', en: 'Draw some charts' },
    content: {
      zh: '用图表说明最近一年的销售：变化、构成和各大区。',
      en: 'Show me the sales of the last 12 months in charts: change, parts and regions.',
    },
    async play(run, { figures }, say) {
      const step = await begin(run);
      await run.type(step, say('正在画图……', 'Drawing…'));
      // Asked one after another, so the charts keep this order. The text before them shows the
      // user at once that work is under way.
      const charts = [
        await figures.ask(say('每月销售额', 'sales by month')),
        await figures.ask(say('用饼图说明各产品类别的销售额占比', 'share of sales by category as a pie chart')),
        await figures.ask(say('用柱状图说明各大区的销售额', 'bar chart of sales by region')),
      ];
      return finishWithCharts(run, step, charts);
    },
  },
];

/** The cards as records of the server. */
export const starterTemplates = starters.map(({ id, title, content }) => ({
  id,
  title: title.zh,
  content: content.zh,
  english: { title: title.en, content: content.en },
  skill_id: null,
  skill_name: '',
  related_datasheets: [],
  is_pinned: false,
}));

/** The script behind the card from which the message comes, in its language. */
export function findStarter(message: string): Script | undefined {
  // The first match wins, so no card's beginning may be the start of another's.
  for (const { content, play } of starters) {
    for (const language of ['zh', 'en'] as const) {
      // Only the part before a placeholder is compared: the card with {{几个月}} is known by 分析最近,
      // whatever number the user puts in. A card without one must open the message in full, though
      // more may follow. No content may begin with {{, as the empty beginning would match every
      // message.
      const [beginning = ''] = content[language].split('{{');
      // play is called apart from its card, so it cannot rely on `this`.
      if (message.startsWith(beginning)) return (run, stage) => play(run, stage, sayIn(language));
    }
  }
  return undefined;
}

/**
 * The counterpart of finish for scripts that end in their second step: the message id ends in 2,
 * and the usage is 3600 + 320 = 3920 tokens.
 */
async function end(run: AgentRun, step: string): Promise<void> {
  await run.emit({ type: 'agent_end', step_id: step, content: '' });
  const metadata = { token_usage: usage(3600, 320) };
  await run.end('completed', { message_id: `m-${run.number}-2`, final_step_id: step, metadata });
}

/**
 * Headings first, then every row, each closed by a line break. Values are joined by bare commas,
 * so they must not contain commas, quotes or line breaks themselves.
 */
const csvOf = (table: FigureAnswer['table']) =>
  [table?.columns, ...(table?.all ?? [])].map((row) => `${row?.join()}\n`).join('');

const MONTHS = said({ zh: `(${NUMBER.zh})个月`, en: `(${NUMBER.en}) months?` });
const MOST_MONTHS = 12;

/** The sales of the region that the user has named, for as many months as the question asks for. */
function regionFigures({ message, answers, figures }: Stage, say: Say): Promise<FigureAnswer> {
  const { values = [], text = '' } = answers.region ?? {};
  // Free text wins over a chosen option.
  const place = text || values[0] || '';
  // The question about figures is optional, so an empty choice falls back to sales.
  const chosen = answers.figures?.values?.length ? answers.figures.values : [say('销售额', 'sales')];
  // slice(1) drops the match as a whole, and find takes the first group that is filled, whichever
  // language it belongs to. Without a match the count is undefined.
  const count = MONTHS.exec(message.toLowerCase())?.slice(1).find(Boolean);
  // 6 stays 6 and 24 becomes 12. A count read as 0 is replaced by 3, so the period is never empty.
  const months = Math.min(numberIn(count) || 3, MOST_MONTHS);
  const measures = chosen.join(say('和', ' and '));
  // Puts the choices back into one sentence, since figures.ask takes words. Six months, East and
  // both figures give "sales and orders in East by month in the last 6 months".
  return figures.ask(
    say(`最近${months}个月${place}每月的${measures}`, `${measures} in ${place} by month in the last ${months} months`),
  );
}

/**
 * The ids region and figures are the keys under which regionFigures finds the answers, so they
 * change together. The values end up in its sentence, which is why the English figures are in
 * lower case there while their labels are not.
 */
const regionQuestionsIn = (say: Say) => [
  {
    id: 'region',
    header: say('范围', 'Region'),
    question: say('分析哪个大区？', 'Which region?'),
    options: [
      { label: say('华东', 'East'), value: say('华东', 'East') },
      { label: say('华南', 'South'), value: say('华南', 'South') },
    ],
    multi_select: false,
    allow_free_text: true,
    required: true,
  },
  {
    id: 'figures',
    header: say('指标', 'Figures'),
    question: say('看哪些指标？', 'Which figures?'),
    options: [
      { label: say('销售额', 'Sales'), value: say('销售额', 'sales') },
      { label: say('订单数', 'Orders'), value: say('订单数', 'orders') },
    ],
    multi_select: true,
    allow_free_text: false,
    required: false,
  },
];
