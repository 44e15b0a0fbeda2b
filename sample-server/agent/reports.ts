/** What the assistant of the report designer does with the report that it is shown. */
import type {
  ReportV2Config,
  TemplateCell,
  TemplateRow,
  TemplateSheet,
  TemplateStyle,
} from '../../renderer/contracts/reportTemplate';
import type { Id, Json } from '../../renderer/contracts/widget';
import { cellAggType } from '../../renderer/kernel/aggregation';
import { columnName, rangeName } from '../../renderer/kernel/cells/addresses';
import { followCells, isSameName, relocateName, shifted } from '../../renderer/kernel/cells/references';
import { isRecord, recordOf, recordsIn } from '../../renderer/kernel/records';
import { type FigureQuestion, type Language, languageOf, measureName, nameIn, said } from './figures';
import { asks, colourIn, isAsked, textIn } from './requests';
import { begin, finish, type Say, type Script, type Stage, sayIn } from './stage';

interface Resource {
  type: string;
  id?: Id;
  meta?: { current_setting?: unknown };
}

interface Dataset extends Json {
  id: Id;
  name: string;
}

interface Report {
  config: ReportV2Config;
  datasets: Dataset[];
}

/** The report among the resources of a question. */
export function reportIn(resources: readonly Resource[] = []): Report | undefined {
  const { config, data } = recordOf(resources.find(({ type }) => type === 'report')?.meta?.current_setting);
  // The sheets have to be an array, but it may be empty, which is why changeFor tests the first
  // sheet before it uses it.
  if (!isRecord(config) || !Array.isArray(config.sheets)) return undefined;
  const datasets = recordsIn(recordOf(data).dataConfig) as unknown as Dataset[];
  return { config: config as unknown as ReportV2Config, datasets };
}

/**
 * What a change gives back: the text to type and the whole new config. Where a function returns a
 * plain string instead, nothing has changed, and reportDesigner types the string without a tool
 * call.
 */
interface Change {
  done: string;
  config: ReportV2Config;
  /** Of the report, where it gets a new one. */
  datasets?: Dataset[];
}

/** Of means, extremes and counts of names a sum says nothing. */
const addsUp = ({ binding }: TemplateCell) =>
  ['sum', 'sumEmpty', 'count', undefined].includes(cellAggType.resolveAggName(binding?.aggregate));

/**
 * A cell that has nothing but a style is blank, so rows that are only formatted count as free.
 */
const isFilled = ({ text, binding, formula }: TemplateCell) => Boolean(binding || formula || (text ?? '') !== '');
/**
 * Keeps the order of the array and does not sort by index. boundRow takes the first match and
 * headRow the last one, so rows have to be listed from top to bottom.
 */
const filledRows = ({ rows = [] }: TemplateSheet) => rows.filter(({ cells }) => cells.some(isFilled));
const boundRow = (sheet: TemplateSheet) => filledRows(sheet).find(({ cells }) => cells.some(({ binding }) => binding));

/** The row with the names of the columns: the last one above the data. */
function headRow(sheet: TemplateSheet): TemplateRow | undefined {
  const bound = boundRow(sheet);
  // With a title in row 0, names in row 1 and bindings in row 2 this gives row 1. Without a bound
  // row there is no header, and changeFor says so.
  return bound && filledRows(sheet).findLast(({ index }) => index < bound.index);
}

/**
 * Copies the config and the list of sheets, so the report that was passed in stays as it is.
 */
const withSheet = (config: ReportV2Config, sheet: TemplateSheet, place = 0): ReportV2Config => ({
  ...config,
  sheets: config.sheets.map((one, index) => (index === place ? sheet : one)),
});

/** The sheet with other looks for some cells, which keep all else of theirs. */
function restyled(
  sheet: TemplateSheet,
  isMeant: (row: TemplateRow, cell: TemplateCell) => boolean,
  look: TemplateStyle,
): TemplateSheet {
  // New looks are appended and known styles are never altered, because cells that are not meant
  // may share them. The map leads from an old style to its new variant, so cells that looked alike
  // share one new entry: with three styles, two cells of style 1 both get style 3.
  const styles = [...(sheet.styles ?? [])];
  const made = new Map<number | undefined, number>();
  const styleOf = (known: number | undefined) => {
    const own = known === undefined ? {} : styles[known];
    // The push returns the new length, so one less is the place of the new style. Fonts are merged
    // member by member, so bold keeps a size that was set; a fill or an alignment is replaced as a
    // whole.
    if (!made.has(known)) made.set(known, styles.push({ ...own, ...look, font: { ...own?.font, ...look.font } }) - 1);
    return made.get(known)!;
  };
  const rows = sheet.rows?.map((row) => ({
    ...row,
    cells: row.cells.map((cell) => (isMeant(row, cell) ? { ...cell, styleRef: styleOf(cell.styleRef) } : cell)),
  }));
  return { ...sheet, styles, rows };
}

/**
 * Members whose text is handed to relocateName when the sheet they stand in gets the new row.
 */
const NAMING = ['range', 'label', 'column', 'cell'];

/** The report after a row came in at the top of a sheet: whatever names cells below still means the same ones. */
function withRowOnTop(config: ReportV2Config, place: number): ReportV2Config {
  const { name } = config.sheets[place]!;
  const relocate = shifted({ type: 'ir', index: 0, n: 1 });
  // Walks through a sheet and returns a copy with its references moved. The last argument tells
  // whether the value belongs to the sheet that got the row: plain addresses move only there,
  // while formulas can point to it from other sheets too.
  const follow = (value: unknown, key: string, isOwn: boolean): unknown => {
    if (typeof value === 'string') {
      // A reference without a sheet name means the sheet of its formula, so it moves only if that
      // is the changed one. A reference with a name moves if it names the changed sheet, wherever
      // the formula stands.
      if (value.startsWith('='))
        return followCells(value, relocate, (sheet) => (sheet === undefined ? isOwn : isSameName(sheet, name)));
      return isOwn && NAMING.includes(key) ? relocateName(value, relocate) : value;
    }
    // Members of an array are followed under the key of the array. Merges are bare ranges in a
    // list, so they go on as "range" to be moved like one.
    if (Array.isArray(value)) return value.map((one) => follow(one, key === 'merges' ? 'range' : key, isOwn));
    if (!isRecord(value)) return value;
    const entries = Object.entries(value).map(([own, member]) => [own, follow(member, own, isOwn)]);
    const { start, end } = value;
    // These settings hold line numbers, not addresses, so they are raised here: 1 to 2 becomes 2
    // to 3. A start of 0 or none at all stays as it is.
    const isLines = /^repeatRow/.test(key) && isOwn && Number(start) > 0;
    return { ...Object.fromEntries(entries), ...(isLines && { start: Number(start) + 1, end: Number(end) + 1 }) };
  };
  const sheets = config.sheets.map((sheet, index) => {
    const followed = follow(sheet, '', index === place) as TemplateSheet;
    // Other sheets are done once their formulas are followed. The changed sheet also needs its row
    // indices and its freeze cell moved, which the walk leaves alone.
    if (index !== place) return followed;
    // A freeze cell in row 1, such as B1, has no rows above it and stays; one further down moves
    // with its row.
    const { freeze } = sheet;
    return {
      ...followed,
      rows: followed.rows?.map((row) => ({ ...row, index: row.index + 1 })),
      ...(freeze && !/^[A-Z]+1$/.test(freeze) && { freeze: relocateName(freeze, relocate) }),
    };
  });
  return { ...config, sheets };
}

const TITLE: TemplateStyle = {
  font: { bold: true, size: 16 },
  alignment: { horizontal: 'center', vertical: 'middle' },
};
const TITLE_HEIGHT = 40;

function addTitle(present: ReportV2Config, message: string, say: Say): Change {
  // A blank first row takes the title in its place. Only if row 0 has content does the sheet move
  // down by one, so the filter on the rows below can drop no more than a blank row.
  const isUsed = filledRows(present.sheets[0]!).some(({ index }) => index === 0);
  const config = isUsed ? withRowOnTop(present, 0) : present;
  const sheet = config.sheets[0]!;
  const text = textIn(message) ?? say('报表标题', 'Report title');
  // The title spans up to the last filled column: with columns 0 to 3 in use, last is 3 and the
  // merge covers four cells. The 0 in front keeps the maximum finite for a sheet without filled
  // cells, and a single column needs no merge.
  const last = Math.max(0, ...filledRows(sheet).flatMap(({ cells }) => cells.filter(isFilled).map(({ col }) => col)));
  const styles = [...(sheet.styles ?? []), TITLE];
  const row = { index: 0, height: TITLE_HEIGHT, cells: [{ col: 0, text, styleRef: styles.length - 1 }] };
  const merge = last > 0 ? [rangeName({ sr: 0, sc: 0, er: 0, ec: last })] : [];
  // Merges that begin in row 1 could overlap that of the title, so they go.
  const merges = [...(sheet.merges ?? []).filter((one) => !/^[A-Z]+1:/.test(one)), ...merge];
  const rows = [row, ...(sheet.rows ?? []).filter(({ index }) => index !== 0)];
  return {
    done: say(`已在第一行加上标题“${text}”。`, `The first row has the title “${text}” now.`),
    config: withSheet(config, { ...sheet, styles, merges, rows }),
  };
}

/**
 * Adds one row of sums below the last filled row. It returns a message instead if no column adds
 * up or each has its sum already.
 */
function addTotal(present: ReportV2Config, say: Say): Change | string {
  const sheet = present.sheets[0]!;
  const bound = boundRow(sheet);
  const sums = bound?.cells.filter((cell) => cell.binding?.role === 'measure' && addsUp(cell)) ?? [];
  if (!bound || !sums.length)
    return say('第一张表里没有可以合计的数字列。', 'The first sheet has no column of numbers to add up.');
  // Row indices count from 0 and addresses from 1, so a measure in column 2 of row index 2 gives
  // =SUM(C3).
  const sumOf = (col: number) => `=SUM(${columnName(col)}${bound.index + 1})`;
  // A total is known by exactly the formula that would be written here, in whichever row it
  // stands.
  const isSummed = ({ col }: TemplateCell) =>
    filledRows(sheet).some(({ cells }) => cells.some(({ formula }) => formula === sumOf(col)));
  // If even one column lacks its sum, the new row gets the sums of all of them.
  if (sums.every(isSummed)) return say('数据下方已有合计行。', 'The data have a row with the totals already.');
  // The bound row is itself filled, so the maximum always has a value.
  const index = Math.max(...filledRows(sheet).map((row) => row.index)) + 1;
  // The label goes to the first cell of the bound row that is not summed. If all are summed, the
  // row has no label.
  const [first] = bound.cells.filter(({ col }) => !sums.some((sum) => sum.col === col));
  // Restyles a copy that holds just the bound row, to get bold variants of its styles. The new
  // references are valid only with the longer list of styles, so both go into the result together.
  const bold = restyled({ ...sheet, rows: [{ ...bound, cells: bound.cells }] }, () => true, { font: { bold: true } });
  const styleOf = new Map(bold.rows![0]!.cells.map(({ col, styleRef }) => [col, styleRef]));
  const cells: TemplateCell[] = [
    ...(first ? [{ col: first.col, text: say('合计', 'Total'), styleRef: styleOf.get(first.col) }] : []),
    ...sums.map(({ col }) => ({ col, formula: sumOf(col), styleRef: styleOf.get(col) })),
  ];
  // A blank row that has this index already is replaced, so that no two rows share it.
  const rows = [...(sheet.rows ?? []).filter((row) => row.index !== index), { index, cells }];
  return {
    done: say('已在数据下方加上合计行。', 'A row with the totals stands below the data now.'),
    config: withSheet(present, { ...sheet, styles: bold.styles, rows }),
  };
}

const HEAD: TemplateStyle = { font: { bold: true }, fill: { color: '#dde8f5' }, alignment: { horizontal: 'center' } };
const NUMBER: TemplateStyle = { alignment: { horizontal: 'right' }, format: { quantile: 1 } };

/** A sheet with the figures that a question asks for: its names, a row for each group, and the totals of what adds up. */
function sheetFor(
  { sheet, dimensions, measures }: FigureQuestion,
  source: string,
  title: string,
  language: Language,
): TemplateSheet {
  const width = dimensions.length + measures.length;
  const names = [
    ...dimensions.map(({ field }) => nameIn(language, field)),
    ...measures.map((one) => measureName(one, language)),
  ];
  const binding = (field: string, role: 'dimension' | 'measure', more: Json = {}) => ({
    expandDown: true,
    binding: { source, field, role, ...more },
  });
  const groups = dimensions.map(({ field }, col): TemplateCell => ({ col, ...binding(field, 'dimension') }));
  // Styles are given by their place in the list below: 0 for the title, 1 for the names, 2 for
  // figures and 3 for totals. Changing the order of that list means changing these numbers too.
  const figures = measures.map(({ field, aggregate }, place): TemplateCell => {
    return {
      col: dimensions.length + place,
      styleRef: 2,
      ...binding(field, 'measure', { aggregate, fieldType: 'number' }),
    };
  });
  // Address row 3 is row index 2, where the bindings stand. With one dimension and two sums the
  // formulas are =SUM(B3) and =SUM(C3); a mean keeps its column but gets no total.
  const sums = figures.filter(addsUp).map(({ col }) => ({ col, styleRef: 3, formula: `=SUM(${columnName(col)}3)` }));
  // Listed below only if there is a dimension and something to sum. Without a dimension, column 0
  // holds a measure, and the label would share the cell with its sum.
  const total = { index: 3, cells: [{ col: 0, text: sayIn(language)('合计', 'Total'), styleRef: 3 }, ...sums] };
  return {
    name: title,
    styles: [TITLE, HEAD, NUMBER, { ...NUMBER, font: { bold: true } }],
    merges: width > 1 ? [rangeName({ sr: 0, sc: 0, er: 0, ec: width - 1 })] : [],
    groups: [{ range: rangeName({ sr: 2, sc: 0, er: 2, ec: width - 1 }), label: title }],
    dataSources: [{ name: source, sourceType: 'dataset', sourceRef: String(sheet.id) }],
    columns: names.map((_name, index) => ({ index, width: 140 })),
    rows: [
      { index: 0, height: TITLE_HEIGHT, cells: [{ col: 0, text: title, styleRef: 0 }] },
      { index: 1, cells: names.map((text, col) => ({ col, text, styleRef: 1 })) },
      { index: 2, cells: [...groups, ...figures] },
      ...(dimensions.length > 0 && sums.length > 0 ? [total] : []),
    ],
  };
}

/** A table of figures: in the empty first sheet, else in a new one beside the others. */
async function addTable({ config, datasets }: Report, { message, figures }: Stage, say: Say): Promise<Change | string> {
  const language = languageOf(message);
  const sheets = datasets.map(({ id }) => id);
  const without = [asks.add, asks.whole, TABLE].reduce(
    (text, words) => text.replace(words, ' '),
    message.toLowerCase(),
  );
  const asked = await figures.read(without, { sheets });
  // One unknown word is enough to leave the report alone, even if the rest was understood.
  if (asked?.unknown.length) {
    const unknown = asked.unknown.map((word) => `“${word}”`).join(say('、', ', '));
    return `${say(`数据里没有${unknown}，所以报表没有改动。`, `The data have no ${unknown}, so the report stays as it was. `)}${figures.describe(language, asked.sheet)}`;
  }
  const usual = figures.usual(asked?.sheet.id ?? sheets[0]);
  if (!usual) return abilities(say);
  if (asked?.dimensions.some(({ unit }) => unit)) {
    return say('按时间汇总的表我还不会做，报表没有改动。', 'I can’t make tables by time yet, and changed nothing.');
  }
  // Measures and dimensions that the question names replace the usual ones. Where it names none,
  // the spread adds nothing and the usual ones stay.
  const question = {
    ...usual,
    ...(asked?.measures.length && { measures: asked.measures }),
    ...(asked?.dimensions.length && { dimensions: asked.dimensions.map(({ field }) => ({ field })) }),
  };
  const figure = measureName(question.measures[0]!, language);
  const groups = question.dimensions.map(({ field }) => nameIn(language, field));
  const wanted = say(`${groups.join('')}${figure}`, `${figure} by ${groups.join(' and ')}`);
  const isTaken = (name: string) => config.sheets.some((sheet) => isSameName(sheet.name, name));
  let title = wanted;
  // Looks for a free name from 2 on: if the wanted title and the one with 2 are both taken, the
  // sheet gets 3.
  for (let number = 2; isTaken(title); number++) title = `${wanted} ${number}`;
  // Reports give their datasets names of their own.
  const known = datasets.find(({ id }) => String(id) === String(question.sheet.id));
  // The binding has to use the name by which the report knows the dataset. A dataset new to the
  // report keeps its own name and is appended to the list that is returned.
  const made = sheetFor(question, known?.name ?? question.sheet.name, title, language);
  // A single blank sheet is replaced, so no empty one is left beside the table.
  const isEmpty = config.sheets.length === 1 && filledRows(config.sheets[0]!).length === 0;
  // Period, filters and limit do not go into the sheet that is made, so the answer has to say that
  // it shows all data.
  const isNarrowed = asked?.period || asked?.filters.length || asked?.limit;
  const rest = isNarrowed
    ? say('表里是全部数据，要缩小范围请加筛选条件。', ' It has all data: add a filter to narrow them.')
    : '';
  return {
    done:
      say(
        `已${isEmpty ? '' : '在新的工作表里'}做好“${title}”。`,
        `“${title}” is ready${isEmpty ? '' : ' in a sheet of its own'}.`,
      ) + rest,
    config: { ...config, sheets: isEmpty ? [made] : [...config.sheets, made] },
    ...(!known && { datasets: [...datasets, { ...question.sheet, type: 2, source: 'datasheet' }] }),
  };
}

const HEADER = said({ zh: '表头|列名|标题行', en: 'headers?|header row|column names|heads?' });
const TOTAL = said({ zh: '合计|总计|汇总行', en: 'totals?|sums?(?: row)?' });
const BOLD = said({ zh: '加粗|粗体', en: 'bold' });
const TABLE = said({ zh: '工作表|表格|表', en: 'sheets?|tables?|worksheets?' });
/** All tables that are made have their totals, so who asks for one with a total means no more than that. */
const NEW_TABLE = said({ zh: '[做建]一?[张个].*表', en: 'a (?:new )?(?:table|sheet) (?:of|with|by)' });

/**
 * The order of the checks decides what a message means: looks come before content, then totals,
 * then titles, and a new table is the last thing tried.
 */
async function changeFor(report: Report, stage: Stage, say: Say): Promise<Change | string> {
  const { config } = report;
  const { message } = stage;
  const text = message.toLowerCase();
  const sheet = config.sheets[0];
  const colour = colourIn(message);
  const isBold = BOLD.test(text);
  if (sheet && (colour || isBold)) {
    // Words for the header win, because 标题行 contains 标题 and would otherwise pass for the title.
    const isTitle = isAsked('title', message) && !HEADER.test(text);
    const row = isTitle ? filledRows(sheet)[0] : headRow(sheet);
    if (!row) return say('第一张表里还没有表头。', 'The first sheet has no header yet.');
    // A colour goes to the font of a title but to the fill of a header.
    const look: TemplateStyle = {
      ...(colour && (isTitle ? { font: { color: colour } } : { fill: { color: colour } })),
      ...(isBold && { font: { bold: true } }),
    };
    const name = isTitle ? say('标题', 'The title') : say('表头', 'The header');
    const styled = restyled(sheet, ({ index }) => index === row.index, look);
    return { done: say(`${name}的样式已更改。`, `${name} has its new look.`), config: withSheet(config, styled) };
  }
  const isTable = NEW_TABLE.test(text);
  const isAdded = isTable || isAsked('add', message);
  // A request for a new table with a total also matches here, and has to go on to addTable.
  if (sheet && isAdded && !isTable && TOTAL.test(text)) return addTotal(config, say);
  // No word for adding is needed. A request to remove the title gets past this line and, with
  // nothing else in it, ends at the list of abilities.
  if (sheet && isAsked('title', message) && !isAsked('remove', message)) return addTitle(config, message, say);
  if (isAdded || isAsked('whole', message) || said({ zh: '生成|统计|汇总|做', en: 'make|build|generate' }).test(text)) {
    return addTable(report, stage, say);
  }
  return abilities(say);
}

const abilities = (say: Say) =>
  say(
    '这个我还做不到，报表没有改动。我可以添加标题、合计行和新的统计表，改表头和标题的颜色或加粗。例如：“加一个标题“销售月报””、“加合计行”、“做一张各大区销售额的表”。',
    'I can’t do that yet, and changed nothing. I can add a title, a row of totals and new tables, and change the colour of the header or make it bold. For example: “add the title “Monthly sales””, “add a total row”, “make a table of sales by region”.',
  );

/** Changes the report that is shown, and leaves all else in it as it is. */
export const reportDesigner =
  (present: Report): Script =>
  async (run, stage) => {
    const say = sayIn(languageOf(stage.message));
    const step = await begin(run);
    const change = await changeFor(present, stage, say);
    if (typeof change === 'string') {
      await run.type(step, change);
      return finish(run, step);
    }
    const { config, datasets, done } = change;
    // Datasets go along only if addTable had to add one.
    const designer_config = { config, ...(datasets && { data: { dataConfig: datasets } }) };
    // Start and result of the tool call carry the same ids, which ties the two events together.
    const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
    const purpose = say('修改报表', 'Change the report');
    await run.emit({ type: 'tool_start', ...call, tool_name: 'generate_spreadsheet_pro', purpose });
    const artifacts = [{ type: 'report_config_preview', designer_config }];
    await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.6, artifacts });
    await run.type(step, done);
    return finish(run, step);
  };
