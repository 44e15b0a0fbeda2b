import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import type { WidgetRecord } from '../../../charts/contracts';
import { chartshow } from '../../../charts/core/base/chartshow';
import type { ControlKind } from '../../../charts/core/definition/Block';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import {
  defaultContainerConfig,
  defaultDynamicConfig,
  defaultEventConfig,
} from '../../../charts/core/definition/defaults';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import { typeRecords } from '../../../charts/types/chartMap';
import type { FilterControl } from '../../../contracts/dashboard';
import { deepCopy, isRecord, type PlainRecord } from '../../../kernel/records';
import { widgetTypes } from '../../runtime/types';
import { dynamicToV2, eventToV2, v2ToDynamicEcho, v2ToEventEcho } from '../interactions';
import { sortOutData } from './collect';
import { echoConfig } from './echo';
import { formOf, kindOf } from './kinds';
import { endMovement, finishDrawing, loadDrawing } from './testPicture';

/*
 * Takes every setting of every widget type from its control to the picture and back. A type that is added is tried too;
 * a block that several types share is tried with the first of them.
 */

type Tab = 'chart' | 'container' | 'dynamic' | 'event';

interface Tried {
  type: string;
  tab: Tab;
  section: SchemaBlock;
  /** The first measure of the sample. */
  measure: string;
}

const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAIAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==';

/** What authors enter as the ground of their maps. */
const OUTLINES: Record<string, string | undefined> = {
  saveSvgPath: '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path name="Aa" d="M0 0H9V9Z"/></svg>',
  saveJsonPath:
    '{"type":"FeatureCollection","features":[{"type":"Feature","properties":{"name":"Aa"},"geometry":{"type":"Polygon","coordinates":[[[0,0],[9,0],[9,9],[0,0]]]}}]}',
};

const otherChoice = ({ default: own, option }: SchemaBlock, { measure }: Tried) =>
  option?.length ? option.findLast(({ value }) => value !== own)?.value : measure;

type Value = (block: SchemaBlock, tried: Tried) => unknown;

/** A value that no widget starts with, by the kind of the control. */
const OTHER_VALUES: Partial<Record<ControlKind, Value>> = {
  input({ type, key = '', default: own }) {
    if (type === 'url') return 'https://movara.example/';
    if (key in OUTLINES) return OUTLINES[key];
    if (key === 'labelLength') return 2; // the labels of some samples have three letters
    if (key === 'integerDigits') return 12; // more than samples have
    if (key === 'fixedValue') return '3月'; // a number stands on the axis of the values, whichever is chosen
    return type !== 'number' ? '2,1' : own === 25 ? 40 : own === 3 ? 4 : 3;
  },
  select: otherChoice,
  radio: otherChoice,
  iconToggle: otherChoice,
  switch: ({ default: own }) => !own,
  colorPicker: () => '#ff0000',
  slider({ default: own, min, max }) {
    const [start, least, most] = [Number.parseFloat(String(own)) || 0, Number(min ?? 0), Number(max ?? 100)];
    return start + (most - start > start - least ? most - start : least - start) / 2;
  },
  gradient: () => ({ show: true, value: 'linear-gradient(90deg, #ff0000 0%, #0000ff 100%)' }),
  fontStyle: () => ({ fontSize: 25, color: '#ff0000' }),
  fieldText: () => '自定义**/*<p>Aa</p>',
  radius: () => ({ topLeft: 30, topRight: 20, bottomRight: 10, bottomLeft: 5 }),
  seriesColors: () => [{ seriesName: '', color: '#ff0000', colorStops: [], seriesIndex: 0 }],
  rangeColors: () => ({ colorGroup: ['#ff0000', '#00ff00'] }),
  picture: () => PICTURE,
  builtInPicture: () => PICTURE,
  pictures: () => [PICTURE],
  checkboxes: ({ option }) => [option!.at(-1)!.value],
  optionList: () => [{ name: 'Aa', value: 'Aa' }],
  icon: () => 'fa fa-home',
  richContent: () => '<b>Aa</b>',
  userText: () => 'Aa',
  date: () => '2026-03-04',
  region: ({ type }) => (type === 'country' ? ['中国', '四川'] : ['四川']).map((label) => ({ label, value: label })),
  eventEditor: () => [{ position: 1, eventType: 1, content: null }],
  toolbar: () => [{ type: 1, text: 'Aa' }],
  filterScope: () => [{ id: 'a', filed: 'a', isuse: true, type: 1 }],
  seriesLabel: entriesOf,
  markLine: entriesOf,
  tabPages: () => [{ type: 'a', title: 'Aa' }],
  tabItems: () => [{ id: 'a', title: 'Aa', order: 0 }],
  tableStyle: otherChoice,
  columnWidth: otherChoice,
  columnAlign: () => 'right',
  totals: entriesOf,
  stackGroups: (_, { measure }) => [
    { id: 'g', name: 'Aa', type: '1' },
    { id: measure, name: measure, pid: 'g', type: '2' },
  ],
  headerGroups: (_, { measure }) => [
    { id: 'g', name: 'Aa', type: 1, show: true },
    { id: measure, name: measure, pid: 'g', type: 2, show: true },
  ],
};

function otherValueOf(block: SchemaBlock, tried: Tried): unknown {
  const makeValue = OTHER_VALUES[kindOf(block)!];
  if (!makeValue) throw new Error(`Add a value for the control "${block.widget}" of "${block.key}" to this test.`);
  return makeValue(block, tried);
}

/** One entry with all its values, as the control writes it. */
const entryOf = (form: SchemaBlock[], { measure }: Tried): PlainRecord => ({
  name: measure,
  ...Object.fromEntries(settingsIn(form).map(({ block }) => [block.key!, block.default])),
});

function entriesOf(block: SchemaBlock, tried: Tried): unknown {
  const form = deepCopy(formOf(block));
  for (const { block: own } of settingsIn(form)) own.default = otherValueOf(own, tried);
  return [entryOf(form, tried)];
}

interface Setting {
  block: SchemaBlock;
  path: string;
  /** The controls that have to be on for it to show. */
  above: SchemaBlock[];
}

function settingsIn(blocks: readonly SchemaBlock[], path = '', above: SchemaBlock[] = []): Setting[] {
  return blocks.flatMap((block) => {
    const own = `${path}${block.key ?? ''}`;
    const isControl = block.widget !== undefined;
    const below = settingsIn(block.children ?? [], `${own}.`, isControl ? [...above, block] : above);
    return isControl ? [{ block, path: own, above }, ...below] : below;
  });
}

/** Sets what the controls above a setting must have for it to show. */
function openTo({ block, above }: Setting): void {
  [...above, block].reduce((parent, one) => {
    parent.default = [one.show].flat()[0];
    return one;
  }, {} as SchemaBlock);
}

/** What the panel of each tab hands to a widget. */
const RECORDS: Readonly<Record<Tab, (schema: SchemaBlock[]) => WidgetRecord>> = {
  chart: (schema) => ({ chartConfig: sortOutData(schema) }),
  container: (schema) => ({ container: sortOutData(schema) }),
  dynamic: (schema) => dynamicToV2(sortOutData(schema)),
  event: (schema) => eventToV2(sortOutData(schema)),
};

/** What the panel of each tab reads of a widget. */
const ECHOES: Readonly<Record<Tab, (record: WidgetRecord) => unknown>> = {
  chart: ({ chartConfig }) => chartConfig,
  container: ({ container }) => container,
  dynamic: ({ autoRefresh, interactions }) => v2ToDynamicEcho(autoRefresh, interactions),
  event: ({ interactions }) => v2ToEventEcho(interactions),
};

let element: HTMLElement;
let widget: LMChart | undefined;
beforeEach(() => {
  // Some drawings move for ever.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 15) });
  element = document.createElement('div');
  document.body.append(element);
});
afterEach(() => {
  widget?.destroy();
  element.remove();
  chartshow.setLang('zh');
  vi.useRealTimers();
});

/**
 * The widget as an author sees it when the sample is bound, with two fields in its selector bar. Without a dimension
 * that would be a single row: such types show the sample itself.
 */
async function draw(type: string, { chartConfig, container, ...record }: WidgetRecord): Promise<LMChart> {
  widget?.destroy();
  const holder = document.createElement('div');
  element.append(holder);
  widget = new ChartFactory(widgetTypes).createChart(type, holder, {
    id: 'a',
    staticPath,
    ...record,
    chartConfig: { animation: false, ...chartConfig },
    container: { title: { show: true, text: 'T' }, ...container },
  })!;
  widget.setStyle({ width: '400px', height: '300px' });
  const { indexs = [], columns = [], data } = widget.definitions.jsonConfig.dataConfig ?? {};
  const format = { selectorFormat: { allShow: 1 } };
  const selectors = ['s1', 's2'].map((uuid) => ({ ...indexs[0]!, uuid, format, usage: 'filter' as const }));
  if (indexs.length > 0) await widget.update({ dimensions: [...indexs, ...selectors], measures: columns }, data);
  // Last, so that it is drawn once.
  widget.ensureRuntimeInit();
  await finishDrawing(widget);
  return widget;
}

/** Elements are numbered as they are made. */
const withoutNames = ({ outerHTML }: HTMLElement) =>
  outerHTML.replace(/ (_echarts_instance_|data-zr-dom-id|id|for|name|aria-\w+)="[^"]*"/g, '');

/** What a filter control asks for and offers, with its list open. */
function choicesOf(control: LMChart & Partial<FilterControl>): string {
  control.rootEl.el.querySelector<HTMLElement>('[aria-haspopup], input')?.click();
  const fields = [...document.querySelectorAll('input')].map(({ value, checked }) => [value, checked]);
  const asked = [control.getCurrentValue!(), control.getFilterchart?.()];
  return JSON.stringify([asked, fields]) + withoutNames(document.body);
}

/** All that can be seen of a widget, with the pointer at its second mark. */
function pictureOf(drawn: LMChart & Partial<FilterControl>): string {
  const { chart, rootEl } = drawn;
  if (drawn.getCurrentValue) return choicesOf(drawn);
  const markup = () => withoutNames(rootEl.el);
  if (!chart || !('dispatchAction' in chart)) return markup();
  for (const type of ['highlight', 'showTip']) chart.dispatchAction({ type, seriesIndex: 0, dataIndex: 1 });
  endMovement(drawn);
  return markup() + chart.renderToCanvas({ pixelRatio: 1 }).toDataURL();
}

/** Many settings are compared with the same picture. */
const results = new Map<string, string>();

/** The picture, or for behaviour what the widget says of it. */
async function resultOf({ type, tab }: Tried, schema: SchemaBlock[]): Promise<string> {
  const record = RECORDS[tab](schema);
  const key = type + JSON.stringify(record);
  const known = results.get(key);
  if (known !== undefined) return known;
  const drawn = await draw(type, record);
  const { autoRefresh, interactions } = drawn.getOption();
  const isDrawn = tab === 'chart' || tab === 'container';
  const result = isDrawn ? pictureOf(drawn) : JSON.stringify([autoRefresh, interactions]);
  results.set(key, result);
  return result;
}

/** Which of the other settings are set too: some only show beside others, and a gradient hides what lies behind it. */
const SURROUNDINGS: readonly ((block: SchemaBlock) => boolean)[] = [
  () => false,
  ({ key, default: own }) => own === '' || key === 'fixedValue',
  () => true,
  (block) => kindOf(block) !== 'gradient',
];

/** Whether a setting changes the result, with the others as they are or set too. */
async function hasEffect(
  tried: Tried,
  blocks: readonly SchemaBlock[],
  path: string,
  schemaWith: (blocks: SchemaBlock[]) => SchemaBlock[],
): Promise<boolean> {
  for (const isSetToo of SURROUNDINGS) {
    const seen: string[] = [];
    for (const isSet of [false, true]) {
      const copy = deepCopy([...blocks]);
      const settings = settingsIn(copy);
      for (const { block } of settings) if (isSetToo(block)) block.default = otherValueOf(block, tried);
      const place = settings.findIndex((one) => one.path === path);
      const original = settingsIn(blocks)[place]!.block;
      openTo(settings[place]!);
      settings[place]!.block.default = isSet ? otherValueOf(original, tried) : original.default;
      seen.push(await resultOf(tried, schemaWith(copy)));
    }
    if (seen[0] !== seen[1]) return true;
  }
  return false;
}

/** The settings that do nothing, by their paths. */
async function idleSettings(
  tried: Tried,
  blocks: readonly SchemaBlock[],
  schemaWith: (blocks: SchemaBlock[]) => SchemaBlock[] = (schema) => schema,
): Promise<string[]> {
  const idle: string[] = [];
  for (const [place, { block, path }] of settingsIn(blocks).entries()) {
    const form = formOf(block);
    if (form.length === 0 && !(await hasEffect(tried, blocks, path, schemaWith))) idle.push(path);
    const within = await idleSettings(tried, form, (filled) => {
      const copy = deepCopy([...blocks]);
      const setting = settingsIn(copy)[place]!;
      openTo(setting);
      setting.block.default = [entryOf(filled, tried)];
      return schemaWith(copy);
    });
    idle.push(...within.map((inner) => `${path}[].${inner}`));
  }
  return idle;
}

/** Each block once, with the first type that has it. */
function sectionsToTry(): Tried[] {
  const seen = new Set<string>();
  const isNew = (section: SchemaBlock) => {
    // Types may start with values of their own.
    const key = JSON.stringify(section, (name, value) => (name === 'default' ? undefined : value));
    return !seen.has(key) && seen.add(key);
  };
  return [...typeRecords, { entries: widgetTypes }].flatMap(({ entries }) =>
    entries.flatMap(({ type }) => {
      const made = new ChartFactory(widgetTypes).createChart(type, document.createElement('div'))!;
      const tabs: Record<Tab, SchemaBlock[]> = {
        chart: made.getJsonConfig(),
        container: made.getJsonContainerConfig() ?? defaultContainerConfig(),
        dynamic: made.getJsonDynamicConfig() ?? defaultDynamicConfig(),
        event: made.getJsonEventConfig() ?? defaultEventConfig(),
      };
      const measure = made.definitions.jsonConfig.dataConfig?.columns?.[0]?.name ?? '';
      made.destroy();
      return Object.entries(tabs).flatMap(([tab, sections]) =>
        sections.filter(isNew).map((section) => ({ type, tab: tab as Tab, section, measure })),
      );
    }),
  );
}

chartshow.setLang('zh');
// Then all types draw at once.
await loadDrawing();
const all = sectionsToTry().map((tried) => [`${tried.type}, ${tried.tab}: ${tried.section.title}`, tried] as const);

test.each([...new Set(all.map(([, { type }]) => type))])('%s looks the same whenever it is drawn', async (type) => {
  const record = RECORDS.container(defaultContainerConfig());
  const [first, second] = [pictureOf(await draw(type, record)), pictureOf(await draw(type, record))];
  expect(first).toBe(second);
});

test('texts offer a line below them just where one can be drawn', async () => {
  for (const { type } of typeRecords.flatMap(({ entries }) => entries)) {
    const widget = await draw(type, RECORDS.chart([]));
    const isDrawing = Boolean(widget.chart && 'dispatchAction' in widget.chart);
    const fonts = settingsIn(widget.getJsonConfig()).filter(({ block }) => kindOf(block) === 'fontStyle');
    const wrong = fonts.filter(({ block }) => (block.allowUnderline === false) !== isDrawing);
    expect(wrong.map(({ path }) => `${type}: ${path}`)).toEqual([]);
  }
});

/** What readers may do, what only shows with time, in the page around it or among the widgets of a container. */
const UNSEEN = [
  ...['custom.roam', 'chartBasic.levelBottom', 'chartBasic.levelTop', 'extensions.chartStyle.transparent'],
  ...['chartBasic.delay', 'filterEffect.filterEmpty', 'layout.gap', 'layout.rowHeight'],
  'selectorControlStyle.methodControl.proportion',
];

// Totals are tried with the tables: what one does depends on the others.
const single = all.filter(([, { section }]) => section.key !== 'total');
test.each(single)('%s: every setting has an effect', async (_, tried) => {
  const idle = await idleSettings(tried, [tried.section]);
  expect(idle.filter((path) => !UNSEEN.includes(path))).toEqual([]);
});

test.each(all)('%s: what was set comes back to the panel, and is saved as before', (_, tried) => {
  const schema = deepCopy([tried.section]);
  for (const { block } of settingsIn(schema)) block.default = otherValueOf(block, tried);
  const record = RECORDS[tried.tab](schema);
  const again = echoConfig(deepCopy([tried.section]), ECHOES[tried.tab](record));
  expect(RECORDS[tried.tab](again)).toEqual(record);
});

const textsIn = (value: unknown): string[] => {
  if (Array.isArray(value)) return value.flatMap(textsIn);
  if (!isRecord(value)) return [];
  const { title, name, children, option, group, positions, eventTypes } = value;
  const own = [title, name].filter((text) => typeof text === 'string');
  return [...own, ...[children, option, group, positions, eventTypes].flatMap(textsIn)];
};

test('every text is there in both languages', () => {
  chartshow.setLang('en');
  const texts = sectionsToTry().flatMap(({ section }) => textsIn(section));
  // What has no text is shown as its key, the pinyin of the Chinese one. Forms of dates are named by what they show.
  expect(
    texts.filter(
      (text) => (/[\u4e00-\u9fff]/.test(text) && !/[年时周期]|午 \//.test(text)) || /^[a-z0-9]{5,}$/.test(text),
    ),
  ).toEqual([]);
});
