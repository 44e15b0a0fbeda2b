/*
 * Answers a chat message from data sheets or documents and streams the answer as events of a run.
 * A message is tried in a fixed order: first as a request for a report, then as a question for
 * figures, then as a search in the documents, and last it gets a text on what could be asked.
 * Figures pass through `tellFigures`, which shows the tool call, keeps a table as CSV and types
 * the text, all within the step that `begin` opened. Two things outlive a run in
 * `run.conversation`: the last question understood, on which a follow-up is read, and the files
 * kept so far. Each path must end the run once, by `finish`, `finishWithCharts` or `tellPassage`.
 */
import type { AgentRun } from './AgentRun';
import { type FigureAnswer, type FigureQuestion, type Language, languageOf, nameIn, said, Wording } from './figures';
import { fileNameIn, questionIn } from './fileWish';
import { begin, finish, type Say, type Script, type Stage, sayIn, type Texts, usage, useDevice } from './stage';

/** How well a text must fit where its reader has not chosen what to search. */
const LEAST_SCORE = 0.5;

/** The rows behind an answer, as the tool tells them that has read them. */
export const toldRows = ({ table, text }: FigureAnswer): string =>
  JSON.stringify(
    table?.rows.map((row) => Object.fromEntries(row.map((value, place) => [table.columns[place], value]))) ?? text,
  );

/** Shows an answer with the rows that it was made of. `number` is one of the run's tool calls. */
export async function tellFigures(
  run: AgentRun,
  { step, number = 1, answer, say }: { step: string; number?: number; answer: FigureAnswer; say: Say },
): Promise<void> {
  const { query, table, text } = answer;
  // Start and result carry the same ids, which ties them together. A step that tells several
  // answers needs another `number` for each, or their ids would be the same.
  const call = { step_id: step, call_id: run.idOf('t', number), activity_id: run.idOf('a', number) };
  const purpose = say('读取并汇总数据', 'Read and add up the data');
  await run.emit({ type: 'tool_start', ...call, tool_name: 'fetch_table_data', purpose });
  await run.emit({
    type: 'tool_result',
    ...call,
    status: 'success',
    duration: 0.4,
    tool_input: JSON.stringify(query),
    tool_output: toldRows(answer),
  });
  if (table) await keepFile(run, step, table, say);
  await run.type(step, text);
}

/** Spreadsheets read "-6.8%" as a number, with the minus of texts they don't. */
const quotedCell = (value: unknown) => {
  // Null and undefined become an empty cell. The minus is replaced only before a digit, so a lone
  // “−” that stands for no value stays as it is.
  const text = String(value ?? '').replace(/^−(?=\d)/, '-');
  // A quote within a cell is doubled and the cell is put in quotes: `a "b", c` becomes `"a ""b"",
  // c"`. Without this its comma would start a new column.
  return /[",\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
};

function csvOf({ columns, all }: NonNullable<FigureAnswer['table']>): string {
  // The file takes `all`, while `toldRows` tells only `rows`. The column names go through the same
  // quoting as the cells, and the last line ends with a line break too.
  const text = [columns, ...all].map((row) => `${row.map(quotedCell).join()}\n`).join('');
  // Text of nothing but ASCII has the same bytes in UTF-8 as in the older encodings, so it goes
  // without the mark.
  return /\P{ASCII}/u.test(text) ? `\ufeff${text}` : text; // by which spreadsheets know how it is written
}

async function keepFile(run: AgentRun, step: string, table: NonNullable<FigureAnswer['table']>, say: Say) {
  const filename = say(`查询结果 ${run.number}.csv`, `result ${run.number}.csv`);
  const file = { filename, relative_path: `output/${filename}` };
  const content = csvOf(table);
  // The content is stored before the event tells of the file, so that whoever follows the link
  // finds it. Files of earlier answers stay in the new object.
  run.conversation.files = { ...run.conversation.files, [file.relative_path]: content };
  // The size counts bytes, not characters: a Chinese character takes three in UTF-8, and so does
  // the mark at the start.
  await run.emit({ type: 'message_files', step_id: step, file_links: [{ ...file, size: Buffer.byteLength(content) }] });
}

/** Writes an answer into the folder of its user, who is asked first, and tells what became of it. */
async function saveFile(run: AgentRun, stage: Stage, step: string, { table, text }: FigureAnswer, say: Say) {
  const kind = table ? 'csv' : 'txt';
  // A name in the message wins over the usual one, whatever its ending. What is written depends on
  // `table` alone.
  const path = fileNameIn(stage.message) ?? say(`查询结果 ${run.number}.${kind}`, `result ${run.number}.${kind}`);
  // Call 1 of this step belongs to `tellFigures`, which has run before, hence number 2.
  const { status, error_message } = await useDevice(run, stage, {
    step,
    number: 2,
    tool: 'Write',
    purpose: say('写入文件', 'Write the file'),
    input: { path, content: table ? csvOf(table) : text },
  });
  // A refusal or failure becomes a sentence in the answer and not an exception, so the run still
  // ends in the usual way.
  return status === 'success'
    ? say(`已写入文件“${path}”。`, `“${path}” is written.`)
    : `${say('没有写入文件：', 'No file was written: ')}${error_message}`;
}

/** Ends an answer whose text has charts in it. */
export async function finishWithCharts(run: AgentRun, step: string, parts: readonly FigureAnswer[]): Promise<void> {
  // A chart comes right before the text that belongs to it. Two parts of which only the first has
  // a chart give three segments: chart, text, text.
  const segments = parts.flatMap(({ text, chart }) => [
    ...(chart ? [{ type: 'chart', config: chart }] : []),
    { type: 'text', content: text },
  ]);
  const content = parts.map(({ text }) => text).join('\n\n');
  await run.emit({ type: 'agent_end', step_id: step, content, content_type: 'mixed', segments });
  const metadata = { token_usage: usage(2800, 640) };
  await run.end('completed', { message_id: `m-${run.number}-1`, final_step_id: step, metadata });
}

/** Quotes the text that answers a question best; false where none does. */
async function tellPassage(run: AgentRun, step: string, { passages }: Stage, question: string, language: Language) {
  const { found, isChosen } = passages(question);
  const [best] = found;
  // Nothing has been emitted yet, so the caller can still give another answer. A best score of 0.4
  // is refused, unless the user chose what to search: then any passage found will do.
  if (!best || (!isChosen && best.score < LEAST_SCORE)) return false;
  const say = sayIn(language);
  const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
  // The tool result shows up to three passages, the answer quotes only the first. Its number here,
  // the “[1]” after the quote and the index of the citation must agree.
  const told = found.slice(0, 3).map(({ source_name, content, score }, place) => {
    return `[${place + 1}] (来源: ${nameIn(language, source_name)}, 相关度: ${score})\n${nameIn(language, content)}`;
  });
  const purpose = say('在知识库中查找', 'Search the knowledge bases');
  const tool_input = JSON.stringify({ query: question });
  await run.emit({ type: 'tool_start', ...call, tool_name: 'read_document', purpose, tool_input });
  const tool_output = told.join('\n\n---\n\n');
  await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.3, tool_output });
  const source_name = nameIn(language, best.source_name);
  const snippet = nameIn(language, best.content);
  // The bare “>” between two lines keeps them separate paragraphs of one quote: “a” and “b” become
  // “> a”, “>”, “> b”.
  const quote = snippet
    .split('\n')
    .map((line) => `> ${line}`)
    .join('\n>\n');
  const intro = say(`“${source_name}”第 ${best.page} 页写着：`, `“${source_name}” says on page ${best.page}:`);
  await run.type(step, `${intro}\n\n${quote}[1]`);
  const citation = { index: 1, source_name, page_number: best.page, snippet, document_id: best.document };
  await run.emit({ type: 'agent_end', step_id: step, content: '', citations: [citation] });
  const metadata = { token_usage: usage(1900, 140) };
  await run.end('completed', { message_id: `m-${run.number}-1`, final_step_id: step, metadata });
  // The run has ended here, so the caller must not finish it again.
  return true;
}

const REPORTS: [pattern: RegExp, time: Texts][] = [
  [said({ zh: '日报', en: 'daily report' }), { zh: '今天', en: 'today' }],
  [said({ zh: '周报', en: "(?:weekly|week[’']s) report" }), { zh: '本周', en: 'this week' }],
  [said({ zh: '月报', en: "(?:monthly|month[’']s) report" }), { zh: '本月', en: 'this month' }],
  [said({ zh: '季报', en: "(?:quarterly|quarter[’']s) report" }), { zh: '本季度', en: 'this quarter' }],
  [said({ zh: '年报', en: "(?:annual|yearly|year[’']s) report" }), { zh: '今年', en: 'this year' }],
];

/** The questions that a report on a week, or on another time, answers; none where nobody asks for one. */
function reportQuestions(message: string, language: Language): string[] {
  // The first pattern that fits decides. It may be of either language, while the time is told in
  // the language of the message.
  const time = REPORTS.find(([pattern]) => pattern.test(message.toLowerCase()))?.[1][language];
  const say = sayIn(language);
  if (!time) return [];
  // These are plain questions that `figures.ask` has to understand, so a new wording must be one
  // it can read. “Weekly report” leads to “sales by region this week”, among others.
  return [
    say(`${time}的销售额和订单数，环比`, `growth of sales and orders ${time}`),
    say(`${time}各大区的销售额`, `sales by region ${time}`),
    say(`${time}销售额前 3 名的产品`, `top 3 products by sales ${time}`),
  ];
}

/** Answers from the data sheets and documents that the user may read, or says what they could answer. */
export const conversation: Script = async (run, stage) => {
  const { message, figures, resources = [] } = stage;
  const language = languageOf(message);
  const say = sayIn(language);
  const step = await begin(run);
  const report = reportQuestions(message, language);
  // The answers are told one after the other, since they share a step and their texts would mix
  // otherwise. Numbers 1 to 3 keep their call ids apart.
  for (const [place, text] of report.entries()) {
    if (place > 0) await run.write(step, '\n\n');
    await tellFigures(run, { step, number: place + 1, answer: await figures.ask(text), say });
  }
  if (report.length) return finish(run, step);
  const sheets = resources.flatMap(({ type, id }) => (type === 'datasheet' && id !== undefined ? id : []));
  const read = (text: string) => figures.read(text, { before: run.conversation.asked, sheets });
  // A question can be answered only if it names at least one figure and leaves no word that was
  // not understood.
  const isKnown = (one: FigureQuestion | undefined) => Boolean(one?.measures.length && one.unknown.length === 0);
  const inFile = questionIn(message);
  const filed = inFile === undefined ? undefined : await read(inFile);
  // The message without its wish for a file is tried first. If that can't be answered, the whole
  // message is read, and no file is written.
  const question = isKnown(filed) ? filed : await read(message);
  if (question && isKnown(question)) {
    // Only an understood question is remembered. After a failed one, a follow-up still builds on
    // the last that worked.
    run.conversation.asked = question;
    const answer = await figures.answer(question, language);
    await tellFigures(run, { step, answer, say });
    // Being the same object as `filed` is what marks a question whose answer goes into a file.
    if (question === filed) {
      const saved = `\n\n${await saveFile(run, stage, step, answer, say)}`;
      await run.type(step, saved);
      answer.text += saved;
    }
    // `finishWithCharts` sends the text once more, so the sentence on the file had to be added to
    // `answer.text`, or it would be missing at the end.
    return answer.chart ? finishWithCharts(run, step, [answer]) : finish(run, step);
  }
  // No document has the figures that somebody asks for, or what the data sheets know by name.
  const isSearched = new Wording(message).topics.length > 0;
  const asksFigures = question && (question.measures.length || question.period || !question.unknown.length);
  // A mere greeting has no topics and is not searched for. `tellPassage` runs only when the other
  // conditions hold, and ends the run itself when it returns true.
  if (isSearched && !asksFigures && (await tellPassage(run, step, stage, message, language))) return undefined;
  // With no unknown words this is an empty string or undefined. Both count as false below, so the
  // next reason is tried.
  const unknown = question?.unknown.map((words) => `“${words}”`).join(say('、', ', '));
  const reason = unknown
    ? say(
        `我没有理解${unknown}。时间可以说“上个月”、“2026年5月”、“2026年5月和6月”，或“6月与5月对比”。`,
        `I did not understand ${unknown}. Of times I know “last month”, “in May 2026”, “in May and June 2026”, and “June compared with May”.`,
      )
    : question
      ? say('您想知道什么数据？', 'Which figure do you want to know?')
      : isSearched
        ? say('数据表和知识库里都没有这个问题的答案。', 'Neither the data sheets nor the documents answer this.')
        : say('您好！', 'Hello!');
  const more = say('制度和手册里的内容也可以问我。', 'You can also ask me what the policies and manuals say.');
  await run.type(step, `${reason}\n\n${figures.describe(language, question?.sheet)}${say('', ' ')}${more}`);
  return finish(run, step);
};
