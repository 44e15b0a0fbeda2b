/** What the assistant of a data sheet's editor writes: code that runs on the demo's own data, with its first rows. */
import type { DatasheetColumn, PreviewAnswer, SheetSource } from '../../renderer/contracts/data';
import { FieldType, type Id } from '../../renderer/contracts/widget';
import { RefusedRequest, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import { quoted } from '../store';
import { dayText } from '../store/tables';
import { type FigureQuestion, type Figures, figuresFor, languageOf, said } from './figures';
import { sayIn } from './stage';

/**
 * What the editor gets back. Code comes only together with its preview: if the preview fails, the
 * whole request does.
 */
export interface WrittenCode {
  target: string;
  language: string;
  code: string;
  preview: PreviewAnswer;
}

interface Resource {
  type: string;
  id: Id;
  name?: string;
}

/**
 * For each unit of time, the expression that shortens a day's text and the name of the resulting
 * column. The quarter relies on division of whole numbers: month 05 gives (5 + 2) / 3 = 2, so
 * "2026-Q2", and month 12 gives 14 / 3 = 4.
 */
const TIMES: Readonly<Record<string, [value: (day: string) => string, name: string]>> = {
  day: [(day) => `substr(${day}, 1, 10)`, '日期'],
  month: [(day) => `substr(${day}, 1, 7)`, '月份'],
  quarter: [(day) => `substr(${day}, 1, 4) || '-Q' || ((substr(${day}, 6, 2) + 2) / 3)`, '季度'],
  year: [(day) => `substr(${day}, 1, 4)`, '年份'],
};
/**
 * An aggregate that is not listed here is written as a sum, except dcount, which sqlOf handles
 * itself.
 */
const FUNCTIONS: Record<string, string> = { mean: 'avg', count: 'count', max: 'max', min: 'min' };
/**
 * Doubling the quotes keeps a value inside its literal: O'Neil becomes 'O''Neil'.
 */
const written = (value: string) => `'${value.replaceAll("'", "''")}'`;

type Columns = readonly Pick<DatasheetColumn, 'name' | 'formula'>[];

/** The names in a formula. */
const NAMES = /`([^`]+)`|[\p{L}_][\p{L}\p{N}_]*/gu;

/** A question about a sheet as the query that answers it. */
function sqlOf(question: FigureQuestion, columns: Columns): string {
  const { sheet, measures, dimensions, filters, date, period, order, limit, isBelow } = question;
  const groups = dimensions.map(({ field, unit }) => {
    if (!unit) return quoted(field);
    const [write, name] = TIMES[unit]!;
    return `${write(quoted(field))} as ${quoted(name)}`;
  });
  // Kept without their names, because the "having" below compares the bare expressions: two
  // measures give "first < second".
  const values = measures.map(({ field, aggregate }) => {
    // The database has no calculated columns, and would divide two sums of whole numbers without decimals.
    const formula = columns.find(({ name }) => name === field)?.formula;
    // Each name in the formula becomes a total of its column, with the backticks taken off where
    // it has them. So a / b is the total of a divided by the total of b, a ratio of sums and not a
    // sum of ratios.
    if (formula) return formula.replace(NAMES, (name, inside) => `total(${quoted(inside ?? name)})`);
    return aggregate === 'dcount'
      ? `count(distinct ${quoted(field)})`
      : `${FUNCTIONS[aggregate] ?? 'sum'}(${quoted(field)})`;
  });
  const figures = measures.map(({ name }, place) => `${values[place]} as ${quoted(name)}`);
  // The end of a period is not part of it: June runs from 1 June to before 1 July, so a row of 1
  // July is left out.
  const tests = [
    ...filters.map(({ field, values }) => `${quoted(field)} in (${values.map(written).join(', ')})`),
    ...(date && period
      ? [`${quoted(date)} >= ${written(dayText(period.start))}`, `${quoted(date)} < ${written(dayText(period.end))}`]
      : []),
  ];
  // Groups are named by their position, so two dimensions give "1, 2". Without dimensions this is
  // empty, which drops grouping and sorting, and the query gives a single row of figures.
  const places = dimensions.map((_one, place) => place + 1).join(', ');
  // Times run in their own order unless a ranking was asked for. Everything else is sorted by the
  // first figure, which stands right after the dimensions, the largest first unless the order is
  // "asc".
  const isByTime = dimensions.some(({ unit }) => unit) && !order;
  const way = order === 'asc' ? '' : ' desc';
  return [
    `select ${[...groups, ...figures].join(', ')}`,
    `from ${quoted(sheet.name)}`,
    ...(tests.length ? [`where ${tests.join(' and ')}`] : []),
    ...(places
      ? [
          `group by ${places}`,
          ...(isBelow ? [`having ${values.join(' < ')}`] : []),
          isByTime ? `order by ${places}` : `order by ${dimensions.length + 1}${way}`,
        ]
      : []),
    ...(limit ? [`limit ${limit}`] : []),
  ].join('\n');
}

/** Without a figure, such as "by month", the company's usual one is meant. */
async function writeSql(message: string, figures: Figures, columnsOf: (sheet: Id) => Columns): Promise<string> {
  const question = await figures.read(message);
  const usual = figures.usual(question?.sheet.id);
  // Only a question that is understood to the last word becomes a query. Comparisons and shares
  // are refused as well, since sqlOf writes a single period without shares.
  if (question && usual && question.unknown.length === 0 && !question.base && !question.hasShares) {
    const measures = question.measures.length ? question.measures : usual.measures;
    return sqlOf({ ...question, measures }, columnsOf(question.sheet.id));
  }
  const language = languageOf(message);
  const unknown = question?.unknown.map((word) => `“${word}”`).join(' ') ?? '';
  const say = sayIn(language);
  // Stays empty when no word is unknown; the refusal then only describes what can be asked.
  const reason = unknown && say(`数据表里没有${unknown}。`, `the data sheets have no ${unknown}. `);
  throw new RefusedRequest(400, `${reason}${figures.describe(language, question?.sheet)}`);
}

const DUPLICATES = said({ zh: '去重|重复', en: 'duplicates?|dedupe|unique|distinct' });
const SORTED = said({ zh: '排序|排列|从[高大小低]到', en: 'sort(?:ed)?|order(?:ed)?|rank(?:ed)?' });
/**
 * Falling is the default: "从高到低" is matched by SORTED alone, "从小到大" by both patterns.
 */
const RISING = said({ zh: '升序|从[小低]到', en: 'ascending|lowest first|smallest first|rising' });
const EMPTY = said({ zh: '空值|空白|空的|缺失', en: 'empty|blank|missing|null' });

/** One more step for the script that stands in the editor. */
function writeScript(message: string, present: string, columns: readonly string[]): string {
  const text = message.toLowerCase();
  // In the order of the sheet's columns, not of the message. With several names, the first column
  // therefore sorts first.
  const named = columns.filter((name) => name && text.includes(name.toLowerCase()));
  const keys = named.map((name) => `'${name}'`).join(', ');
  // The steps keep this order, whatever the message says first. Without a named column, duplicates
  // are compared by whole rows, while sorting needs a column and is left out. A message that asks
  // for nothing but such a sort ends in the refusal below.
  const steps = [
    ...(DUPLICATES.test(text) ? [`drop_duplicates(${keys && `[${keys}]`})`] : []),
    ...(SORTED.test(text) && keys ? [`sort_values([${keys}], ascending=${RISING.test(text) ? 'True' : 'False'})`] : []),
    ...(EMPTY.test(text) ? ['fillna(0)'] : []),
  ];
  if (!steps.length) {
    const say = sayIn(languageOf(message));
    throw new RefusedRequest(
      400,
      say(
        `我会去掉重复的行、按列排序、把空值换成 0。这张表的列有${columns.join('、')}。`,
        `I can remove duplicate rows, sort by a column, and fill empty cells with 0. The columns are ${columns.join(', ')}.`,
      ),
    );
  }
  // A script that already assigns result is kept and gets the new steps at its end, so requests
  // build on each other. Any other text is replaced by a fresh start from table.
  const before = /\bresult\s*=/.test(present) ? `${present.trimEnd()}\n` : `${SCRIPT_HEAD}result = table\n`;
  return `${before}${steps.map((step) => `result = result.${step}\n`).join('')}`;
}

/**
 * Tells the user the two names a script depends on: it reads table and leaves its outcome in
 * result.
 */
const SCRIPT_HEAD = '# table 是工作表的数据，结果赋给 result\n';

const isMeasure = ({ axis_type, data_type }: DatasheetColumn) => axis_type === 2 && data_type === FieldType.number;

const STACKED = said({ zh: '追加|拼接|上下|堆叠', en: 'append(?:ed)?|stack(?:ed)?|union|below' });
const JOINED = said({ zh: '关联|合并|连接|匹配', en: 'join(?:ed)?|merged?|combined?|match(?:ed)?' });

/** Puts two sheets below each other, or joins them by a text that both have, with a figure of each. */
function compositeScript(message: string, sheets: readonly { name: string; columns: DatasheetColumn[] }[]): string {
  const say = sayIn(languageOf(message));
  const text = message.toLowerCase();
  const [one, other] = sheets;
  if (!one || !other) throw new RefusedRequest(400, say('请先选择两张数据表', 'Choose two data sheets first'));
  // Tested before joining, so a message with words for both is stacked. This needs no column in
  // common.
  if (STACKED.test(text)) return `result = pd.concat([tables['${one.name}'], tables['${other.name}']])\n`;
  const shared = one.columns
    .filter(
      ({ name, data_type }) => data_type === FieldType.text && other.columns.some((column) => column.name === name),
    )
    .map(({ name }) => name);
  // A shared field that the message names wins; otherwise it is the first one in the order of the
  // first sheet.
  const key = shared.find((name) => text.includes(name.toLowerCase())) ?? shared[0];
  if (!JOINED.test(text) || !key) {
    const fields = shared.join(say('、', ', ')) || say('（没有）', '(none)');
    throw new RefusedRequest(
      400,
      say(
        `我会按相同的文本字段关联两张表，或把它们上下拼接。两张表都有的字段：${fields}。`,
        `I can join the two sheets by a text field that both have, or append one to the other. Fields of both: ${fields}.`,
      ),
    );
  }
  // Each sheet is summed by the key before the merge. The key is then unique on both sides, so the
  // merge cannot multiply rows and count figures twice. The left join keeps keys that only the
  // first sheet has.
  const grouped = ({ name, columns }: typeof one) => {
    // A sheet without a measure falls back to its first column, so it needs at least one column.
    const figure = columns.find(isMeasure)?.name ?? columns[0]!.name;
    return `tables['${name}'].groupby(['${key}'], as_index=False)['${figure}'].sum()`;
  };
  return `left = ${grouped(one)}
right = ${grouped(other)}
result = left.merge(right, on='${key}', how='left')
`;
}

export const WRITING_SCOPES = ['sql_editor', 'excel_editor', 'composite_editor'];

/**
 * Picks the source by scope, writes its code and runs it. The scopes for SQL and composites return
 * early; any other scope is treated as the Excel editor. A message that cannot be turned into code
 * throws a RefusedRequest before any preview is made.
 */
export async function writeCode(server: SampleServer, request: SampleRequest): Promise<WrittenCode> {
  const {
    scope,
    message = '',
    context_code: present = '',
    resources = [],
  } = request.body as {
    scope: string;
    message?: string;
    /** What stands in the editor. */
    context_code?: string;
    resources?: Resource[];
  };
  const { sources, find } = server.areas.datasheets;
  // "_new" is dropped before find is asked for it. The order of the resources is kept, as it
  // decides which sheet is the left one in a join.
  const sheets = resources
    .filter(({ type, id }) => type === 'datasheet' && id !== '_new')
    .map(({ id }) => find(request, id));
  // The code is read back from the source that the preview runs, so the editor shows the very text
  // behind the rows.
  const run = async (target: string, language: string, source: SheetSource): Promise<WrittenCode> => ({
    target,
    language,
    code: source.type === 'db' ? source.sql : 'parse_script' in source ? (source.parse_script ?? '') : '',
    preview: await sources.preview(request, source, { rows: 100 }),
  });
  if (scope === 'sql_editor') {
    const sql = await writeSql(message, figuresFor(server, request), (id) => server.store.columns(id, request.account));
    return run('sql', 'sql', { type: 'db', data_source: 1, sql, params: [] });
  }
  if (scope === 'composite_editor') {
    // The sheet that is being edited may stand behind those it is made of.
    const origins = sheets.slice(0, 2);
    const source_sheets = origins.map(({ id }) => id);
    return run('composite_script', 'python', {
      type: 'merge',
      source_sheets,
      parse_script: compositeScript(message, origins),
    });
  }
  // A file in the request goes before one that a sheet was made from. It is read from its first
  // worksheet with header 1, while a stored source keeps its own worksheet and header.
  const file = resources.find(({ type }) => type === 'excel_file')?.id;
  const stored = sheets.map(({ source_config: source }) => source).find((source) => source?.type === 'excel');
  // From here on there is either a file or a stored Excel source, which the cast below relies on.
  if (!file && stored?.type !== 'excel') throw new RefusedRequest(400, '请先上传 Excel 文件');
  const worksheet = file
    ? ({ type: 'excel', file, sheet_name: sources.worksheets(file)[0] ?? '', header: 1 } as const)
    : (stored as Extract<SheetSource, { type: 'excel' }>);
  // The columns come from the worksheet itself, since writeScript looks for their names in the
  // message.
  const { columns } = sources.worksheet(worksheet.file, worksheet.sheet_name, worksheet.header);
  const parse_script = writeScript(message, present, columns);
  return run('excel_script', 'python', { ...worksheet, parse_script });
}
