/** What the assistant of the dashboard designer does with the dashboard that it is shown. */
import type { DashboardConfig, DataSource, LayoutItem } from '../../renderer/contracts/dashboard';
import type { ChartOptionV2, Id } from '../../renderer/contracts/widget';
import { boundTo, control, dimension, measure, titled, widget, withAxis } from '../data/reports/records';
import { type FigureQuestion, languageOf, measureName, nameIn, said, Wording } from './figures';
import { asks, COLOUR, colourIn, DIRECTION, isAsked, ordinalIn, placeChange, textIn } from './requests';
import { begin, finish, type Say, type Script, type Stage, sayIn, type Texts } from './stage';

export interface Resource {
  type: string;
  id?: Id;
  meta?: { current_setting?: unknown };
}

/** The dashboard among the resources of a question. */
export function dashboardIn(resources: readonly Resource[] = []): DashboardConfig | undefined {
  // Only the first resource of type “report” counts. Its setting arrives as unknown data, and
  // without a list of charts and a canvas it is no dashboard.
  const setting = resources.find(({ type }) => type === 'report')?.meta?.current_setting as DashboardConfig | undefined;
  return Array.isArray(setting?.charts) && setting.canvas ? setting : undefined;
}

/** What the designer is told: a single change of some widgets, or all of the dashboard with something more or less. */
interface Change {
  /**
   * The sentence typed after the tool calls have been shown.
   */
  done: string;
  /**
   * The complete new configuration. It is built as a copy, and the dashboard that was passed in
   * stays untouched.
   */
  next?: DashboardConfig;
  /**
   * One value for one property, the same for all the widgets listed.
   */
  patch?: { chart_ids: string[]; property_path: string; value: unknown };
  /**
   * New positions or sizes by widget id, sent as one tool call for each widget.
   */
  places?: Record<string, Partial<LayoutItem>>;
}

interface Kind {
  /**
   * The type that a widget gets when it is added as this kind or turned into it.
   */
  type: string;
  /** All widgets that people call so. */
  family: RegExp;
  /**
   * Tested against the request in lower case, whereas `family` is tested against the types of the
   * widgets that exist.
   */
  words: RegExp;
  name: Texts;
}

const kind = (type: string, family: RegExp, words: Texts, name: Texts): Kind => ({
  type,
  family,
  words: said(words),
  name,
});
/**
 * The order matters: `kindsIn` blanks out the words it has matched, so the longer “horizontal bar
 * chart” must be tried before “bar chart”. The families do overlap: `/Bar$/` fits YBar as well, so
 * “the bars” include the horizontal ones.
 */
const KINDS: Kind[] = [
  kind(
    'YBar',
    /YBar$/,
    { zh: '条形图|横向柱', en: 'horizontal bars?(?: ?charts?)?' },
    { zh: '条形图', en: 'horizontal bar chart' },
  ),
  kind(
    'Bar',
    /Bar$/,
    { zh: '柱[状形]?图?|柱子', en: 'bars?(?: ?charts?| graphs?)?|columns?(?: ?charts?)' },
    { zh: '柱状图', en: 'bar chart' },
  ),
  kind('Area', /Area$/, { zh: '面积图', en: 'areas?(?: ?charts?)' }, { zh: '面积图', en: 'area chart' }),
  kind(
    'Line',
    /Line$/,
    { zh: '折线图?|曲线图?|线图', en: 'lines?(?: ?charts?| graphs?)?|trends?' },
    { zh: '折线图', en: 'line chart' },
  ),
  kind(
    'Pie',
    /Pie$|^Ring$/,
    { zh: '饼图?|环形图', en: 'pies?(?: ?charts?)?|do(?:ugh)?nuts?' },
    { zh: '饼图', en: 'pie chart' },
  ),
  kind('BaseTable', /Table$/, { zh: '表格|明细表?', en: 'tables?|lists?' }, { zh: '表格', en: 'table' }),
  kind(
    'IndicatorCard',
    /Card$/,
    { zh: '指标卡?|数字卡|卡片', en: 'kpis?(?: cards?)?|cards?' },
    { zh: '指标卡', en: 'card' },
  ),
];
/**
 * Says only that a chart is meant, not which kind. `addChart` then falls back on Bar.
 */
const CHART = said({ zh: '图表?', en: 'charts?|graphs?' });
/**
 * The kinds that a widget can be turned into. All but Pie also get axes when they are added.
 */
const DRAWN = ['YBar', 'Bar', 'Area', 'Line', 'Pie'];

const kindsIn = (message: string): Kind[] => {
  // Found words are overwritten with as many null characters, so that no later kind matches them
  // again and the places of the rest stay those of the full message.
  let rest = message.toLowerCase();
  const found = KINDS.flatMap((one) => {
    const match = one.words.exec(rest);
    if (!match) return [];
    rest = rest.replace(match[0], '\0'.repeat(match[0].length));
    return [{ one, place: match.index }];
  });
  // The kinds come out in the order of the message, not of the table. “Turn the lines into bars”
  // gives Line, then Bar, and `changeWidgets` relies on the last being the goal.
  return found.sort((one, other) => one.place - other.place).map(({ one }) => one);
};

/**
 * Filters are left out although they have dimensions and measures of their own. Headings have
 * neither, so they don't count as data.
 */
const isData = ({ dimensions = [], measures = [], interactions, extensions }: ChartOptionV2) =>
  !interactions?.filterControl && (dimensions.length + measures.length > 0 || 'adHocSource' in (extensions ?? {}));
/**
 * Empty titles are passed over. A widget with no title and no text goes by its type, so this
 * returns something to show in any case.
 */
const titleOf = ({ container, chartConfig, type }: ChartOptionV2) =>
  container?.title?.text || (chartConfig?.content as { text?: string } | undefined)?.text || type;

/** Those widgets that a request names by their title: of "Sales" and "Sales by month" the longer one. */
function titledIn(message: string, charts: readonly ChartOptionV2[]): ChartOptionV2[] {
  // Titles of a single character are ignored, as they would turn up in almost any message. Upper
  // and lower case must agree here, unlike in the other tests of a request.
  const named = charts.filter((chart) => titleOf(chart).length > 1 && message.includes(titleOf(chart)));
  return named.filter((one) => !named.some((other) => other !== one && titleOf(other).includes(titleOf(one))));
}

/** Words of a request for a change that name no widget. */
const CHANGES = said({
  zh: '颜色|配色|改[成为]?|换[成为]?|变[成为]?|设置?[成为]?|调整?|更|一[点些]|它们?|这个|组件|标题|名称|成',
  en: 'colou?rs?|change|set|turn|paint|bit|little|widgets?|title|text|into|rename|call|colou?red',
});

/** The widgets of which a request speaks: by title, kind or place. Nothing where it speaks of what isn't there. */
function widgetsIn(message: string, charts: readonly ChartOptionV2[], [named]: readonly Kind[]): ChartOptionV2[] {
  // A title beats kind and place. Only the first kind is looked at, and a place counts within that
  // kind: “the second bar chart” is the second among the bars.
  const titles = titledIn(message, charts);
  if (titles.length) return titles;
  const meant = charts.filter((chart) => isData(chart) && (!named || named.family.test(chart.type)));
  const place = ordinalIn(message);
  // Places count from 0, and -1 stands for the last. For 1 the slice is (1, 2). For -1 it must
  // have no end, because (-1, 0) would be empty. A place beyond the last widget gives nothing.
  if (place !== undefined) return meant.slice(place, place === -1 ? undefined : place + 1);
  if (named) return meant;
  const known = [CHANGES, CHART, asks.all, asks.move, asks.larger, asks.smaller, asks.remove, COLOUR, DIRECTION];
  // The patterns are rebuilt with the flag `g` so that every occurrence goes. A space takes its
  // place, or the words on both sides would grow together into a new one.
  const rest = known.reduce((text, words) => text.replace(new RegExp(words, 'gu'), ' '), message.toLowerCase());
  // A word left over probably names something that the dashboard lacks. Returning nothing keeps
  // the request from changing all charts instead.
  if (new Wording(rest).unknown.length) return [];
  // With neither title, kind nor place, as in “make it blue”, all charts are meant, but no tables
  // or cards.
  return meant.filter(({ type }) => !/Table$|Card$/.test(type));
}

const GAP = 16;
/**
 * The height of whatever `placeOnTop` places, so filters have it as well as titles.
 */
const TITLE_HEIGHT = 56;
const FILTER_WIDTH = 240;

/** A place in the first row of the page. Where something lies there, all widgets of the page give way to a new row. */
function placeOnTop({ layout, ...page }: DashboardConfig, x: number, width: number): [DashboardConfig, LayoutItem] {
  const place = { x, y: GAP, width, height: TITLE_HEIGHT };
  // Widgets with a parent are left out: they take their place from it and not from the page.
  const onPage = Object.values(layout.items).filter(({ parentId }) => !parentId);
  const top = Math.min(...onPage.map(({ y }) => Number(y) || 0));
  // Two areas overlap only if they do so in both directions. Edges that touch are no overlap: the
  // new row reaches from 16 to 72, so a widget that starts at 72 leaves it free. An empty page is
  // free too.
  const isTaken = onPage.some(
    (item) =>
      Number(item.x) < x + width &&
      x < Number(item.x) + Number(item.width) &&
      Number(item.y) < GAP + TITLE_HEIGHT &&
      GAP < Number(item.y) + Number(item.height),
  );
  if (!isTaken) return [{ ...page, layout }, place];
  // The highest widget has to start at 56 + 2 × 16 = 88. If it starts at 16, everything moves down
  // by 72, which leaves a gap of 16 below the new row.
  const missing = Math.max(0, TITLE_HEIGHT + 2 * GAP - top);
  // All widgets of the page move by the same amount, so their arrangement stays. Children keep
  // their own `y`, as they move with their parent and would otherwise be shifted twice.
  const lower = ([id, item]: [string, LayoutItem]) => [
    id,
    item.parentId ? item : { ...item, y: (Number(item.y) || 0) + missing },
  ];
  return [
    { ...page, layout: { ...layout, items: Object.fromEntries(Object.entries(layout.items).map(lower)) } },
    place,
  ];
}

/**
 * A width that is missing, zero or no number counts as 1920, so the sums for places below don't
 * end in NaN.
 */
const widthOf = ({ canvas }: DashboardConfig) => Number(canvas.width) || 1920;

/** Below all that there is, beside the last widget where that has room. */
function freePlace(present: DashboardConfig, width: number, height: number): LayoutItem {
  const items = Object.values(present.layout.items).filter(({ parentId }) => !parentId);
  // The 0 keeps an empty page from giving -Infinity. Its first widget then lies at 16, 16.
  const bottom = Math.max(0, ...items.map(({ y, height: own }) => (Number(y) || 0) + (Number(own) || 0)));
  const last = items.find(({ y, height: own }) => (Number(y) || 0) + (Number(own) || 0) === bottom);
  const right = (Number(last?.x) || 0) + (Number(last?.width) || 0) + GAP;
  // On a page 1920 wide, a card at x 16 with width 296 puts the next widget at x 328. A chart of
  // 936 ends at 1264 and fits beside it. A last widget that is more than 16 higher than the new
  // one is not joined, and a new row begins.
  const isBeside = last && right + width <= widthOf(present) && Number(last.height) <= height + GAP;
  return isBeside ? { x: right, y: Number(last.y) || 0, width, height } : { x: GAP, y: bottom + GAP, width, height };
}

const freeId = ({ charts }: DashboardConfig, name: string): string => {
  const taken = new Set(charts.map(({ id }) => id));
  let number = 1;
  // Counts up to the first number not in use, so the number of a removed widget can come back.
  while (taken.has(`${name}-${number}`)) number++;
  return `${name}-${number}`;
};

const withWidget = (
  present: DashboardConfig,
  chart: ChartOptionV2,
  place: LayoutItem,
  data?: DataSource,
): DashboardConfig => {
  const known = present.data?.dataConfig ?? [];
  // Ids may be numbers or strings, so they are compared as strings. Otherwise the same source
  // could be listed twice. Without `data` there is nothing to add, which counts as known.
  const isKnown = !data || known.some(({ id }) => String(id) === String(data.id));
  // The widget, its place and its data source belong together, so they are added in one go.
  // `zIndex` grows with the number of charts, which puts a newcomer above those added before it.
  return {
    ...present,
    charts: [...present.charts, chart],
    layout: {
      ...present.layout,
      items: { ...present.layout.items, [chart.id]: { ...place, zIndex: 99 + present.charts.length } },
    },
    data: { ...present.data, dataConfig: isKnown ? known : [...known, data] },
  };
};

/** A chart of what a question asks for. */
function chartFor({ type }: Kind, question: FigureQuestion, id: string, title: string): ChartOptionV2 {
  const { sheet, dimensions, measures } = question;
  const isCard = type === 'IndicatorCard';
  // A dimension with a unit is a date: it is shown by month and sorted upwards, so that time runs
  // from left to right.
  const fields = dimensions.map(({ field, unit }) =>
    unit ? dimension(field, 1, { sort: 'asc', format: { dateFormat: 'yyyy-MM' } }) : dimension(field),
  );
  // A card shows one total, hence no dimensions. Axes go only to Bar, YBar, Line and Area.
  return widget(id, type, titled(title), boundTo(sheet), DRAWN.includes(type) && type !== 'Pie' ? withAxis : {}, {
    dimensions: isCard ? [] : fields,
    measures: measures.map(({ field, aggregate, name }) => measure(field, aggregate, { name })),
  });
}

async function addChart(
  present: DashboardConfig,
  { message, figures }: Stage,
  kinds: readonly Kind[],
  say: Say,
): Promise<Change | string> {
  const language = languageOf(message);
  const chosen = kinds[0] ?? KINDS.find(({ type }) => type === 'Bar')!;
  const sheets = (present.data?.dataConfig ?? []).flatMap(({ id }) => id ?? []);
  // What remains is read as a question: “add a line chart of sales by month” must lose the words
  // for adding and for the chart, or they would be reported as unknown.
  const without = [asks.add, chosen.words, CHART].reduce(
    (text, words) => text.replace(words, ' '),
    message.toLowerCase(),
  );
  const asked = await figures.read(without, { sheets });
  // One unknown word stops the whole request. The reply names it and describes what the data do
  // have.
  if (asked?.unknown.length) {
    const unknown = asked.unknown.map((word) => `“${word}”`).join(say('、', ', '));
    return `${say(`数据里没有${unknown}，所以没有添加。`, `The data have no ${unknown}, so I added nothing.`)}${say('', ' ')}${figures.describe(language, asked.sheet)}`;
  }
  // The usual question fills in what the request leaves open. Its sheet is the one that was
  // recognised, or else the first of the dashboard.
  const usual = figures.usual(asked?.sheet.id ?? sheets[0], chosen.type === 'Line' || chosen.type === 'Area');
  if (!usual)
    return say('这个看板的数据表里没有可以画图的数字。', 'The data of this dashboard have no figures to draw.');
  // Spreading `undefined` or 0 adds nothing, so an empty list never replaces the usual figures or
  // groups. A request for “a chart of orders” keeps the usual grouping, and one that names only
  // the region keeps the usual figure.
  const question = {
    ...usual,
    ...(asked?.measures.length && { measures: asked.measures }),
    ...(asked?.dimensions.length && { dimensions: asked.dimensions }),
  };
  const called = (name: string) => nameIn(language, name);
  // The title names the first figure only, even where the chart shows several.
  const [figure] = question.measures.map((one) => measureName(one, language));
  const groups =
    chosen.type === 'IndicatorCard'
      ? []
      : question.dimensions.map(({ field, unit }) => (unit ? say('每月', 'month') : called(field)));
  const title = say(
    groups.length ? `${groups.join('、')}${figure}` : figure!,
    groups.length ? `${figure} by ${groups.join(' and ')}` : figure!,
  );
  // Two charts and three gaps fill a row: on 1920 that makes (1920 − 48) / 2 = 936 for each.
  const [width, height] =
    chosen.type === 'IndicatorCard' ? [296, 104] : [Math.floor((widthOf(present) - 3 * GAP) / 2), 320];
  const chart = chartFor(chosen, question, freeId(present, 'assistant'), title);
  const data: DataSource = { ...question.sheet, type: 2, source: 'datasheet' };
  // Period, filters and limit are not carried over into `question`. The reply therefore says that
  // the chart shows all data, as its numbers would mislead someone who asked for a single month.
  const isNarrowed = asked?.period || asked?.filters.length || asked?.limit;
  const rest = isNarrowed
    ? say('图里是全部数据，要缩小范围请加一个筛选。', ' It shows all data: add a filter to narrow them.')
    : '';
  return {
    done: say(`已添加${chosen.name.zh}“${title}”。`, `I added the ${chosen.name.en} “${title}”.`) + rest,
    next: withWidget(present, chart, freePlace(present, width!, height!), data),
  };
}

/** A control for one column, which all widgets of its data follow. */
async function addFilter(present: DashboardConfig, { message, figures }: Stage, say: Say): Promise<Change | string> {
  const language = languageOf(message);
  const sheets = (present.data?.dataConfig ?? []).flatMap(({ id }) => id ?? []);
  const without = [asks.add, asks.filter].reduce((text, words) => text.replace(words, ' '), message.toLowerCase());
  const asked = await figures.read(without, { sheets });
  // If the request names several columns, the first is taken. If it names none, the usual grouping
  // of the sheet is.
  const column = asked?.dimensions[0] ?? figures.usual(asked?.sheet.id ?? sheets[0])?.dimensions[0];
  const sheet = asked?.sheet ?? figures.usual(sheets[0])?.sheet;
  // An unknown word asks for the column again, even where the usual one could have been used. A
  // filter on another column than the one named would go unnoticed.
  if (!column || !sheet || asked?.unknown.length) {
    return say(
      '请说明按哪一列筛选，例如“加一个大区筛选”。',
      'Please name the column, as in “add a filter for the region”.',
    );
  }
  const { field, unit } = column;
  // The list is fixed when the filter is made, so a widget added later is not in it. `isData`
  // keeps out headings and other filters.
  const targets = present.charts.filter(isData).map(({ id }) => id);
  const title = nameIn(language, field);
  const settings = { title, field, targets, ...(unit && { data_type: 1 as const }) };
  const options = {
    ...boundTo(sheet),
    dimensions: [dimension(field)],
    measures: [measure(field, 'head', { type: 3 })],
  };
  // A date column gets a choice of months and needs no options. Any other gets a list, whose
  // entries come from the column itself.
  const added = control(
    freeId(present, 'filter'),
    unit ? 'YearMonthDayRange' : 'TextDropDown',
    settings,
    {},
    unit ? {} : options,
  );
  // The right end of the top row: on 1920 it starts at 1920 − 240 − 16 = 1664. `page` may have all
  // its widgets moved down, so the filter must be added to it and not to `present`.
  const [page, place] = placeOnTop(present, widthOf(present) - FILTER_WIDTH - GAP, FILTER_WIDTH);
  return {
    done: say(
      `已添加“${title}”筛选，${targets.length} 个组件会随它变化。`,
      `I added a filter for “${title}”, which ${targets.length} widgets follow.`,
    ),
    next: withWidget(page, added, place),
  };
}

function addTitle(present: DashboardConfig, message: string, say: Say): Change {
  const text = textIn(message) ?? say('看板标题', 'Dashboard title');
  // The title takes the left half of the top row. On 1920 it ends at 976, well before a filter at
  // 1664, so both can share the row.
  const [page, place] = placeOnTop(present, GAP, Math.floor(widthOf(present) / 2));
  const title = widget(freeId(present, 'title'), 'Label', {
    chartConfig: {
      content: { text, link: '' },
      textStyle: { fontSize: '28px', fontWeight: 'bold' },
      layout: { justifyContent: 'flex-start' },
    },
    appearance: { component: { background: { type: 'color', color: '#00000000' }, border: { width: 0 } } },
  });
  return {
    done: say(`已在顶部加上标题“${text}”。`, `The title “${text}” stands at the top now.`),
    next: withWidget(page, title, place),
  };
}

/** Several are meant. Chinese says so with a word for all. */
const MANY = said({ zh: '它们|这些', en: 'bars|lines|pies|charts|tables|cards|them' });
/**
 * Tells a kind that is the goal from one that is merely mentioned: “turn the bars into lines” has
 * such a word, “make the bars red” has not.
 */
const TURNED = said({ zh: '[改换变转]成|[改换变]为|改用', en: '(?:in)?to an?|into|as an?|(?:it|them) (?:an? )?' });

/** What a request changes in the present dashboard, or why nothing can be changed. */
function changeFor(present: DashboardConfig, stage: Stage, say: Say): Promise<Change | string> | Change | string {
  const { message } = stage;
  const kinds = kindsIn(message);
  // Removing wins over adding. A request that has words for both must not end in a new widget.
  const isRemoved = isAsked('remove', message);
  if (isAsked('add', message) && !isRemoved) {
    const isChart = kinds.length > 0 || CHART.test(message.toLowerCase());
    // The filter is tested before the chart, since a request for a filter may well mention the
    // charts that it is for. If nothing here fits, the request goes on to the changes below.
    if (isAsked('filter', message)) return addFilter(present, stage, say);
    if (isAsked('title', message) && !isChart) return addTitle(present, message, say);
    if (isChart) return addChart(present, stage, kinds, say);
  }
  const theme = isAsked('dark', message) ? 'classic-dark' : isAsked('light', message) ? 'classic-light' : undefined;
  // A colour in the message means that widgets are to be painted, so the theme is left alone. A
  // dashboard without a theme has none to exchange and goes on to the next test.
  if (theme && present.visualTheme && !colourIn(message)) {
    const next = { ...present, visualTheme: { ...present.visualTheme, presetId: theme } };
    return { done: say('已换好看板的主题。', 'The dashboard has its new theme.'), next };
  }
  if (isAsked('whole', message) && !isRemoved && !colourIn(message)) return wholeDashboard(present, stage, say);
  // `undefined` means that no change was recognised, and only then the list of abilities is told.
  // A string from `changeWidgets` is already a reply and passes through.
  return changeWidgets(present, message, kinds, say) ?? abilities(say);
}

/** Removes, moves, paints, turns or renames widgets; nothing where none of these is asked for. */
function changeWidgets(
  present: DashboardConfig,
  message: string,
  kinds: readonly Kind[],
  say: Say,
): Change | string | undefined {
  const colour = colourIn(message);
  const text = textIn(message);
  const isPlaced = isAsked('move', message) || isAsked('larger', message) || isAsked('smaller', message);
  const isRemoved = isAsked('remove', message);
  // With a colour in it, “title” says what to paint and not that it gets a new text.
  const isNamed = isAsked('title', message) && !colour;
  const last = kinds.at(-1);
  // The last kind is the goal and must be one that can be drawn, so nothing is turned into a table
  // or a card this way.
  const isTurned = last && DRAWN.includes(last.type) && !colour && !isNamed && TURNED.test(message.toLowerCase());
  if (!(isRemoved || isPlaced || colour || isTurned || isNamed)) return undefined;
  // Removing a title needs no new text, so it isn't asked for then.
  if (isNamed && !isRemoved && !text) {
    return say(
      '请写出新的标题，例如：把标题改成“销售”。',
      'Please write the new title, as in: change the title to “Sales”.',
    );
  }

  // The new title is none that the dashboard has.
  const asked = isNamed && text ? message.slice(0, message.lastIndexOf(text)) : message;
  // The goal must not take part in the search: of “turn the lines into bars” only Line remains, or
  // the request would also look for bars that may not exist yet.
  const target = isTurned ? kinds.slice(0, -1) : kinds;
  const heading = present.charts.find(({ type }) => type === 'Label');
  // “The title” means the heading of the dashboard only if the request names no kind and no widget
  // by its title. Otherwise it is the title of that widget.
  const isHeading = heading && isAsked('title', message) && !target.length && !titledIn(asked, present.charts).length;
  const found = isHeading && ordinalIn(message) === undefined ? [heading] : widgetsIn(asked, present.charts, target);
  const [first] = found;
  if (!first) {
    // The reply lists the titles that there are, since the next request can then name one of them
    // word for word.
    const all = present.charts.filter(isData).map((chart) => `“${titleOf(chart)}”`);
    return say(
      `没有找到要改的组件，看板没有改动。${all.length ? `数据组件有${all.join('、')}。` : ''}`,
      `I found no such widget, and changed nothing.${all.length ? ` There are ${all.join(', ')}.` : ''}`,
    );
  }
  const isMeant = found.length === 1 || isAsked('all', message) || MANY.test(message.toLowerCase());
  // Removing or moving several widgets needs a word for many in the request. Colour and kind are
  // easier to undo, so they apply to all that were found without asking back.
  if ((isRemoved || isPlaced) && !isMeant) {
    const all = found.map((chart) => `“${titleOf(chart)}”`).join(say('、', ', '));
    return say(`是哪一个？有${all}。请写出标题。`, `Which one? There are ${all}. Please name its title.`);
  }
  const chart_ids = found.map(({ id }) => id);
  const names = found.map((chart) => `“${titleOf(chart)}”`).join(say('、', ', '));
  if (isRemoved) {
    // The place and the relations go with the widget. Either would otherwise point to an id that
    // no longer exists.
    const charts = present.charts.filter(({ id }) => !chart_ids.includes(id));
    const items = Object.fromEntries(Object.entries(present.layout.items).filter(([id]) => !chart_ids.includes(id)));
    const relations = present.relations?.filter(({ source }) => !chart_ids.includes(String(source)));
    const next = { ...present, charts, relations, layout: { ...present.layout, items } };
    return { done: say(`已删除${names}。`, `Removed: ${names}.`), next };
  }
  if (isPlaced) {
    // A move or a new size is worked out from the present place. A widget without one starts from
    // an empty place.
    const placed = found.map(({ id }) => [id, placeChange(message, present.layout.items[id] ?? {})] as const);
    return {
      done: say(`已调整位置或大小：${names}。`, `Moved or resized: ${names}.`),
      places: Object.fromEntries(placed),
    };
  }
  if (colour) {
    // A heading has one text colour, whereas a chart takes a list of colours, here with a single
    // entry.
    const patch = isHeading
      ? { property_path: 'chartConfig.textStyle.color', value: colour }
      : { property_path: 'appearance.chart.palette', value: [colour] };
    return { done: say(`已换颜色：${names}。`, `In the new colour: ${names}.`), patch: { chart_ids, ...patch } };
  }
  if (isTurned) {
    // Only the type changes, so the widget keeps its fields, place and title.
    const patch = { chart_ids, property_path: 'type', value: last.type };
    return { done: say(`${names}改成了${last.name.zh}。`, `Now a ${last.name.en}: ${names}.`), patch };
  }
  // A heading keeps its text in its content, all others in the title of their container. Only the
  // first widget found is renamed, so that one title isn't given to several.
  const patch =
    first.type === 'Label'
      ? { property_path: 'chartConfig.content.text', value: text }
      : { property_path: 'container.title', value: { show: true, text } };
  return {
    done: say(`标题改成了“${text}”。`, `The title is “${text}” now.`),
    patch: { chart_ids: [first.id], ...patch },
  };
}

/** A card, the development and the parts, below what there is. */
async function wholeDashboard(present: DashboardConfig, stage: Stage, say: Say): Promise<Change | string> {
  let next = present;
  // Each widget is added to the result of the one before, so that ids and places take account of
  // it. On an empty page 1920 wide, the card lies at x 16 with the line chart beside it at 328.
  // The bars start a new row at 16, and the pie stands beside them at 968.
  for (const type of ['IndicatorCard', 'Line', 'Bar', 'Pie']) {
    const change = await addChart(
      next,
      { ...stage, message: say('图', 'chart') },
      [KINDS.find((one) => one.type === type)!],
      say,
    );
    // The first failure gives up the whole attempt. What was added before exists only in `next`
    // and is dropped with it.
    if (typeof change === 'string') return change;
    next = change.next!;
  }
  return {
    done: say(
      '已添加一个指标卡和三张图，原有内容没有改动。',
      'I added a card and three charts. All else stays as it was.',
    ),
    next,
  };
}

/**
 * The reply to a request in which no change was recognised. Whoever teaches the designer something
 * new should name it here too.
 */
const abilities = (say: Say) =>
  say(
    '这个我还做不到，看板没有改动。我可以添加图表、标题和筛选，改颜色、标题和图表类型，移动、放大或删除组件。例如：“把柱子改成红色”、“加一个每月销售额的折线图”。',
    'I can’t do that yet, and changed nothing. I can add charts, titles and filters, change colours, titles and kinds of charts, and move, enlarge or remove widgets. For example: “make the bars red”, “add a line chart of sales by month”.',
  );

/** Changes the dashboard that is shown, never more than was asked for. */
export const dashboardDesigner =
  (present: DashboardConfig): Script =>
  async (run, stage) => {
    const say = sayIn(languageOf(stage.message));
    const step = await begin(run);
    // Counts the tool calls of this step, which gives each its own ids. Moving three widgets makes
    // three calls, numbered 1 to 3.
    let calls = 0;
    // Shows a call as a pair of start and result with the same ids. Nothing is calculated in
    // between: the change is ready before the first call is shown.
    const use = async (tool_name: string, purpose: string, tool_input: object, result: object) => {
      calls += 1;
      const call = { step_id: step, call_id: run.idOf('t', calls), activity_id: run.idOf('a', calls) };
      await run.emit({ type: 'tool_start', ...call, tool_name, purpose, tool_input });
      await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.6, ...result });
    };
    const change = await changeFor(present, stage, say);
    // A refusal or a question back is only typed. No tool call appears, so the reader sees that
    // the dashboard stays as it is.
    if (typeof change === 'string') {
      await run.type(step, change);
      return finish(run, step);
    }
    const { next, patch, places = {}, done } = change;
    const purpose = say('修改看板', 'Change the dashboard');
    if (next) {
      // The whole configuration is sent, not just what is new, so it must hold all the widgets
      // that are to stay.
      const artifacts = [{ type: 'report_config_preview', designer_config: next }];
      await use('generate_dashboard_pro', purpose, {}, { artifacts });
    }
    if (patch) await use('update_chart_property', purpose, patch, { tool_output: { success: true } });
    // The layout tool takes one widget at a time, hence a call for each. Without `places` the loop
    // has nothing to do.
    for (const [chart_id, changes] of Object.entries(places)) {
      await use(
        'update_chart_layout',
        purpose,
        { chart_id, ...changes },
        { tool_output: { success: true, chart_id, changes } },
      );
    }
    // The sentence that reports the change comes after its tool calls, so it isn't claimed before
    // it has been sent.
    await run.type(step, done);
    return finish(run, step);
  };
