/*
 * Puts the figures found for a question into an answer: a summary in Markdown, a table, notes on
 * the source and the reach of the data, and sometimes a chart. Rows and totals arrive already
 * worked out; only changes and shares are calculated here. The telling stops early when columns
 * are hidden from the reader, when nothing was found, or when there is nothing to list, so a table
 * and a chart exist only at the end of the path. The other way round, a sheet's columns are turned
 * into a description of what can be asked, with an example.
 */
import type { Json } from '../../../renderer/contracts/widget';
import { salesOrders } from '../../data/tables/orders';
import type { SampleServer } from '../../server';
import { sayIn } from '../stage';
import { chartOf, type TableCell } from './chart';
import { type Language, nameIn } from './names';
import { earlier, lengthOf, type Period, periodName } from './periods';
import { type FigureQuestion, isRate, type Reader } from './question';
import type { FigureRow, FigureRows } from './rows';
import { type Measure, spokenMeasures } from './spoken';

/**
 * The text and the query are there in every answer, also in a refusal. Whoever uses the table or
 * the chart must expect neither.
 */
export interface FigureAnswer {
  text: string;
  /** What the figures come from, as tools tell it. */
  query: Json;
  /** The table in the answer: without one it is a single figure. A file gets `all` rows, also those that are not shown. */
  table?: { columns: string[]; rows: TableCell[][]; all: TableCell[][] };
  chart?: Json;
}

/**
 * How many rows are listed when the question sets no limit: the first number for plain groups,
 * then for rankings and for times. They cut the text, the chart and the table's rows, but not its
 * full list.
 */
const MOST_ROWS = 20;
const MOST_RANKED = 10;
const MOST_DATES = 62;
const MOST_NAMES = 8;

const share = (value: number) => `${(value * 100).toFixed(1)}%`;

function shown(value: unknown, { name, aggregate }: Measure): string {
  if (value === null || value === undefined) return '–';
  if (typeof value !== 'number') return String(value);
  // A rate of 0.253 is told as 25.3%. Whole numbers such as 0 and 1, anything beyond 1, and counts
  // of distinct values stay plain numbers.
  const isShare = aggregate !== 'dcount' && Math.abs(value) <= 1 && !Number.isInteger(value) && isRate(name);
  return isShare ? share(value) : value.toLocaleString('en-US', { maximumFractionDigits: 2 });
}

function change(value: unknown, before: unknown): string {
  const [now, then] = [Number(value), Number(before)];
  // Null becomes 0 and undefined becomes NaN, so an earlier figure that is absent or zero gives a
  // dash instead of a division by zero.
  if (!then) return '–';
  // Divided by the size of the earlier figure, so the sign tells the direction even below zero:
  // from 150 to 120 is −20.0%, from -100 to -50 is +50.0%.
  const growth = (now - then) / Math.abs(then);
  return `${growth > 0 ? '+' : growth < 0 ? '−' : ''}${share(Math.abs(growth))}`;
}

/** What a figure is called in answers, and in what is made of them. */
export const measureName = ({ name }: Measure, language: Language): string => nameIn(language, name);

/**
 * A bare pipe inside a name would end the cell and shift the rest of the row.
 */
const line = (cells: readonly string[]) => `| ${cells.map((cell) => cell.replaceAll('|', '\\|')).join(' | ')} |`;

/** Puts figures into words. */
export function tellAnswer(question: FigureQuestion, found: FigureRows, language: Language): FigureAnswer {
  const { sheet, measures, dimensions, period, base, order, hasShares, isBelow } = question;
  const { rows, total, hasBase, reach, hidden } = found;
  const say = sayIn(language);
  const called = (name: unknown) => nameIn(language, String(name ?? '–'));
  const named = (time: Period) => periodName(time)[language];
  const source = say(`数据表“${called(sheet.name)}”`, `the data sheet “${called(sheet.name)}”`);
  const query = { table: called(sheet.name), ...found.query };

  // Comes before the rows are used, so that no figure is put into words when a column is hidden
  // from the reader.
  if (hidden.length > 0) {
    const names = hidden.map(called).join(say('、', ', '));
    return { text: say(`您没有查看“${names}”的权限。`, `You may not see “${names}”.`), query };
  }

  const values = question.filters.map((filter) => filter.values.map(called).join(say('、', ', ')));
  const scope = [...(period ? [named(period)] : []), ...values].join(say('，', ', '));
  const extent = reach
    ? say(
        `${source}有${named(reach.first)}至${named(reach.last)}的数据。`,
        `${source.replace('the', 'The')} has rows from ${named(reach.first)} to ${named(reach.last)}.`,
      )
    : '';
  // No rows is a proper answer to "which are below": it goes on and says that there are 0.
  if (rows.length === 0 && !isBelow) {
    const nothing = say(`没有找到${scope && `“${scope}”的`}数据。`, `I found no rows${scope && ` for “${scope}”`}. `);
    return { text: (nothing + extent).trim(), query };
  }

  const isByTime = dimensions.some(({ unit }) => unit) && !order;
  const most = question.limit ?? (isByTime ? MOST_DATES : order ? MOST_RANKED : MOST_ROWS);
  // Times are cut at the front, to keep the latest: of 90 days the last 62 are listed. Other rows
  // are cut at the end, to keep the top of the order they came in.
  const listed = isByTime ? rows.slice(-most) : rows.slice(0, most);
  const notes: string[] = [];
  if (rows.length > listed.length && !question.limit) {
    const [few, all] = [listed.length, rows.length];
    notes.push(say(`共 ${all} 行，这里有 ${few} 行。`, `${few} of ${all} rows are shown.`));
  }
  if (base && period && reach) {
    // The period of the same length right before this one. It is offered instead only if the data
    // reach back to its start.
    const last = earlier(period, period.unit, lengthOf(period));
    const isKnown = reach.first.start <= last.start;
    const other = isKnown ? say(`可以和${named(last)}比较。`, ` I can compare with ${named(last)}.`) : '';
    const nothing = say(`没有${named(base)}的数据可以比较。`, `There is nothing to compare with in ${named(base)}. `);
    // True if the data cover the two periods only in part. The comparison is still told, with a
    // note on how far the data reach.
    const isCut = reach.first.start > base.start || reach.last.end < period.end;
    if (!hasBase) notes.push(nothing + extent + other);
    else if (isCut) notes.push(extent);
  }
  notes.push(say(`来源：${source}`, `Source: ${source}`));

  const names = measures.map((measure) => measureName(measure, language));
  const [first, second] = names;
  const sums = measures.map((measure, place) => {
    const value = `${names[place]} **${shown(total[place], measure)}**`;
    if (!hasBase || dimensions.length) return value;
    // Without dimensions there is a single row, and it holds the earlier figures.
    const before = rows[0]!.before[place];
    return `${value} (${named(base!)}: ${shown(before, measure)}, ${change(total[place], before)})`;
  });
  // The cases depend on their order. A ranking without dimensions has nothing to rank and gives
  // the totals, and reading the first listed row relies on empty results having been dealt with
  // before.
  const lead = () => {
    if (isBelow) {
      return say(`有 ${rows.length} 项${first}低于${second}`, `${rows.length} have less ${first} than ${second}`);
    }
    if (!order || !dimensions.length) return sums.join(say('，', ', '));
    const [name, value] = [listed[0]!.keys.map(called).join(' '), shown(listed[0]!.values[0], measures[0]!)];
    return order === 'asc'
      ? say(`${first}最低的是**${name}**，**${value}**`, `**${name}** is last by ${first}, with **${value}**`)
      : say(`${first}最高的是**${name}**，**${value}**`, `**${name}** is first by ${first}, with **${value}**`);
  };
  const summary = `${scope && scope + say('：', ': ')}${lead()}${say('。', '.')}`;
  if (!dimensions.length || !listed.length) return { text: [summary, ...notes].join('\n\n'), query };

  const groups = dimensions.map(({ field }) => called(field));
  // Must follow the order of cellsOf: for each measure the figure, the earlier one, the change,
  // then the share. One measure with both a comparison and shares has four columns.
  const columns = names.flatMap((name) => [
    ...(hasBase ? [`${name} (${named(period!)})`, `${name} (${named(base!)})`, say('变化', 'Change')] : [name]),
    ...(hasShares ? [say('占比', 'Share')] : []),
  ]);
  // Both the text and the data are built here, so their columns agree. Only the figures go through
  // "tell": formatted for the text, raw for the data. Changes and shares are text in both.
  const cellsOf = (row: FigureRow, tell: (value: unknown, measure: Measure) => TableCell) => [
    ...row.keys.map(called),
    ...measures.flatMap((measure, place) => {
      const [value, before] = [row.values[place], row.before[place]];
      return [
        ...[tell(value, measure), ...(hasBase ? [tell(before, measure), change(value, before)] : [])],
        ...(hasShares ? [share(Number(value) / Number(total[place]))] : []),
      ];
    }),
  ];
  const dataOf = (some: readonly FigureRow[]) =>
    some.map((row) => cellsOf(row, (value) => (value ?? null) as TableCell));
  const rule = `|${'---|'.repeat(groups.length)}${'---:|'.repeat(columns.length)}`;
  const cells = listed.map((row) => line(cellsOf(row, shown).map(String)));
  // A single row is not drawn. Several are if the question asks for a chart or runs over time.
  const isDrawn = listed.length > 1 && (question.chart || isByTime);
  // Only the current figures, without earlier ones or shares: chartOf expects the keys and then
  // one figure for each measure.
  const drawn = listed.map((row) => [...row.keys.map(called), ...(row.values as TableCell[])]);
  return {
    text: [summary, [line([...groups, ...columns]), rule, ...cells].join('\n'), ...notes].join('\n\n'),
    query,
    table: {
      columns: [...groups, ...columns],
      rows: dataOf(listed),
      all: dataOf(question.limit ? listed : rows),
    },
    ...(isDrawn && { chart: chartOf(question, drawn, names, say) }),
  };
}

/** What can be asked about a sheet, and how. */
export function describeSheet(
  server: SampleServer,
  reader: Reader,
  language: Language,
  { id, name }: FigureQuestion['sheet'] = salesOrders,
): string {
  const say = sayIn(language);
  const columns = server.store.columns(id, reader.account);
  const called = (names: readonly string[]) => names.slice(0, MOST_NAMES).map((one) => nameIn(language, one));
  const spoken = spokenMeasures[Number(id)] ?? [];
  const namesOf = (type: number, axis = 1) =>
    columns
      .filter(({ data_type, axis_type = 1 }) => data_type === type && axis_type === axis)
      .map((column) => column.name);
  // Leaves out columns that a spoken measure already covers, so the same figure is not offered
  // twice.
  const others = namesOf(2, 2).filter((name) => !spoken.some(({ field }) => field === name));
  const figures = called([...new Set(spoken.map((measure) => measure.name)), ...others]);
  const groups = called(namesOf(3));
  const hasTime = namesOf(1).length > 0;
  const [figure = '', group] = [figures[0], groups[0]];
  const by = [...groups, ...(hasTime ? [say('时间', 'time')] : [])];
  // An empty list gives an empty text, which drops the ", by" from the English sentence.
  const all = new Intl.ListFormat('en-GB').format(by);
  const example = say(
    `${hasTime ? say('上个月', '') : ''}${group ? say(`各${group}的`, '') : ''}${figure}`,
    `${figure}${group ? ` by ${group}` : ''}${hasTime ? ' last month' : ''}`,
  );
  // The example has to stay the last quoted part: the tests take it from there and ask it as a
  // question.
  return say(
    `数据表“${nameIn(language, name)}”里有${figures.join('、')}${by.length ? `，可以按${by.join('、')}来看` : ''}。例如：“${example}”。`,
    `The data sheet “${nameIn(language, name)}” has ${figures.join(', ')}${all && `, by ${all}`}. For example: “${example}”.`,
  );
}
