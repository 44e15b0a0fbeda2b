/*
 * Draws a table of filter controls, one row per kind and one column per state, on a light and a
 * dark dashboard. Each cell is a chart record whose id holds its row and column. Settings such as
 * "required" go into the record before the dashboard is created, while values and disabling are
 * applied to the live controls once updateData has resolved. The loop that does this finds the
 * sample and the state again by splitting the id. Controls without states stand in a row of their
 * own at the top.
 */
import type { DataRequest } from '../../../renderer/contracts/dashboard';
import type { ChartOptionV2 } from '../../../renderer/contracts/widget';
import type { BaseFilterControl } from '../../../renderer/dashboard/runtime/controls/base/BaseFilterControl';
import { LMDashboard } from '../../../renderer/dashboard/runtime/LMDashboard';
import {
  boundTo,
  departments,
  emptyDashboard,
  orders,
  place,
  widget,
} from '../../../sample-server/data/reports/records';
import { tables } from '../../../sample-server/data/tables';
import { followGallery } from '../sampleCharts';
import type { Say, SectionFactory } from '../section';

type AnyControl = BaseFilterControl<unknown>;

/**
 * One row of the table. The values are unknown because each kind has its own shape: a string, a
 * list, a number or an object with min and max. A sample with fields is bound to its source, which
 * is orders unless given; one without fields gets no data binding at all.
 */
interface ControlSample {
  type: string;
  title: string;
  effect?: Record<string, unknown>;
  fields?: Pick<Partial<ChartOptionV2>, 'dimensions' | 'measures'>;
  source?: typeof orders;
  filled?: unknown;
  empty?: unknown;
  height?: number;
}

/**
 * Shared by the samples that offer a list of choices; the same column serves as dimension and as
 * measure.
 */
const options = {
  dimensions: ['产品类别'],
  measures: [{ field: '产品类别', name: '产品类别', type: 3 as const, aggregate: 'head' }],
};
/**
 * The QuickDate sample is filled with 7, which has to be one of these to show up as a chosen
 * preset.
 */
const presets = [23, 7, 14];

const samplesOf = (say: Say): ControlSample[] => [
  { type: 'InputFilter', title: say('搜索框', 'Search box'), filled: '客户12', empty: '' },
  {
    type: 'NumberRange',
    title: say('数值区间', 'Numbers'),
    filled: { min: 3, max: 5, minSelect: 6, maxSelect: 5 },
    empty: { min: null, max: null },
  },
  { type: 'numberSilder', title: say('滑块', 'Slider'), fields: { measures: ['数量'] }, filled: [3, 5] },
  { type: 'TextDropDown', title: say('下拉框', 'Drop-down'), fields: options, filled: ['办公家具'], empty: [] },
  {
    type: 'textMultiple',
    title: say('多选下拉框', 'Several values'),
    fields: options,
    filled: ['办公家具', '电子设备'],
    empty: [],
  },
  { type: 'Radio', title: say('单选列表', 'Radio list'), fields: options, filled: ['办公家具'], empty: [] },
  { type: 'CheckBox', title: say('多选列表', 'Check boxes'), fields: options, filled: ['办公家具'], empty: [] },
  {
    type: 'SinglePanel',
    title: say('单选面板', 'Panel'),
    fields: options,
    effect: { showAll: true },
    filled: ['办公家具'],
    empty: [],
    height: 96,
  },
  {
    type: 'MultiplePanel',
    title: say('多选面板', 'Panel, several'),
    fields: options,
    filled: ['办公家具', '电子设备'],
    empty: [],
    height: 96,
  },
  {
    type: 'YearMonthDayRange',
    title: say('日期区间', 'Date range'),
    filled: ['2026-03-01', '2026-03-31'],
    empty: ['', ''],
  },
  { type: 'YearMonthRange', title: say('年月区间', 'Month range'), filled: ['2026-01', '2026-03'], empty: ['', ''] },
  { type: 'YearList', title: say('年', 'Year'), filled: '2026-01-01', empty: '' },
  { type: 'YearMonthDayList', title: say('日期', 'Date'), filled: '2026-03-05', empty: '' },
  { type: 'YearMonthList', title: say('年月', 'Month'), filled: '2026-03-01', empty: '' },
  { type: 'QuickDate', title: say('快捷日期', 'Quick dates'), effect: { presets }, filled: 7, empty: null },
  {
    type: 'TreeFilter',
    title: say('树', 'Tree'),
    source: departments,
    fields: { dimensions: ['部门', '上级'] },
    filled: ['销售部'],
    empty: [''],
  },
  {
    type: 'CascaderFilter',
    title: say('级联', 'Levels'),
    fields: { dimensions: ['大区', '城市'] },
    filled: ['华东', '上海'],
    empty: [''],
  },
  { type: 'TimeFilter', title: say('时间', 'Time'), filled: '08:30:00', empty: '' },
  { type: 'YearPanel', title: say('年面板', 'Years'), filled: '2026-01-01', empty: '', height: 320 },
  { type: 'YearMonthPanel', title: say('年月面板', 'Months'), filled: '2026-03-01', empty: '', height: 320 },
  { type: 'YearMonthDayPanel', title: say('日期面板', 'Calendar'), filled: '2026-03-05', empty: '', height: 320 },
];

/**
 * Two dimensions, region and city, give these selectors two levels to choose from.
 */
const chained = { ...boundTo(orders), dimensions: ['大区', '城市'] };

/** Those without states. */
const othersOf = (say: Say): ChartOptionV2[] => [
  widget('dropdowns', 'DropdownSelector', chained),
  widget('panel', 'PanelSelector', chained, { chartConfig: { selectorControlStyle: { methodControl: 1 } } }),
  widget('radios', 'RadioSelector', chained),
  widget('search', 'SearchButton', { chartConfig: { fliterStyle: {} } }),
  widget('reset', 'ResetButton', { chartConfig: { fliterStyle: {} } }),
  widget('navigation', 'Navigation', {
    container: { title: { text: say('链接', 'Link') } },
    chartConfig: { imageStyle: { imageType: 2, imageIcon: 'fa-line-chart' } },
  }),
];

/** What stands in the columns: the control, and what is done to it. */
const states = (say: Say) => [
  { name: say('空', 'Empty'), effect: {}, set: () => {} },
  {
    name: say('已填', 'Filled'),
    effect: {},
    // Runs after the data has loaded, so list controls already have the choices that the value
    // refers to.
    set: (control: AnyControl, { filled }: ControlSample) => control.choose(filled),
  },
  { name: say('必填', 'Required'), effect: { required: true }, set: () => {} },
  {
    name: say('被拒', 'Rejected'),
    effect: { required: true },
    // Required as in the column before, but here an empty value is actually chosen. Only undefined
    // is skipped: QuickDate is given its null, while the slider sample names no empty value and
    // stays untouched.
    set: (control: AnyControl, { empty }: ControlSample) => empty !== undefined && control.choose(empty),
  },
  {
    name: say('禁用', 'Disabled'),
    effect: {},
    // The value goes in first, so the column shows a disabled control that is filled rather than
    // an empty one.
    set(control: AnyControl, { filled }: ControlSample) {
      control.choose(filled);
      control.setDisabled(true);
    },
  },
];

/**
 * Replies with the whole table whatever the controls have chosen, since the parameters are not
 * read. Ids are compared as strings, so 12 and '12' find the same table.
 */
const answer: DataRequest = async ({ id }) => {
  const table = tables.find((one) => String(one.id) === String(id))!;
  // Formula columns are left out of the names, which have to line up with the cells of a row by
  // position. The day is fixed at 15 June 2026, as months count from 0, so the rows do not move
  // with today's date. At most 500 are sent.
  return {
    columns: table.columns.filter(({ formula }) => !formula).map(({ name }) => name),
    data: [...table.rows(new Date(2026, 5, 15))].slice(0, 500),
  };
};

const WIDTH = 250;
/** That of the themes, which would move the controls else. */
const GAP = 12;

/** All controls in all states, on a light and on a dark page. */
export const controls: SectionFactory = (say) => {
  followGallery(say);
  const samples = samplesOf(say);
  const columns = states(say);

  function build(presetId: string, holder: HTMLElement) {
    const box = document.createElement('div');
    holder.append(box);
    const charts = othersOf(say);
    // Left edge of a column: 0 gives 12, 1 gives 274. For the number of columns, 5, it gives 1322,
    // which is the full width including the gap at the right.
    const across = (column: number) => GAP + column * (WIDTH + GAP);
    const height = 96;
    // The search and reset buttons share one column: 119 + 12 + 119 = 250.
    const half = (WIDTH - GAP) / 2;
    const items: Record<string, ReturnType<typeof place>> = {
      ...Object.fromEntries(
        ['dropdowns', 'panel', 'radios'].map((id, at) => [id, place(across(at), GAP, WIDTH, height)]),
      ),
      search: place(across(3), GAP, half, 56),
      reset: place(across(3) + half + GAP, GAP, half, 56),
      navigation: place(across(4), GAP, 100, height),
    };
    // The first row of samples starts below the top row, at 96 + 24 = 120.
    let y = height + 2 * GAP;
    // The height here is that of the sample and hides the outer one of the top row; 56 applies
    // unless the sample sets its own.
    samples.forEach(({ type, title, effect, fields, source = orders, height = 56 }, row) => {
      columns.forEach((state, column) => {
        const id = `${row}-${column}`;
        // Later spreads win, so the state has the last word over the sample, and both over the
        // common filterEmpty. QuickDate in the required column gets filterEmpty, presets and
        // required together.
        charts.push(
          widget(id, type, {
            container: { title: { show: true, text: `${title} · ${state.name}` } },
            chartConfig: { filterEffect: { filterEmpty: 'stop', ...effect, ...state.effect } },
            ...(fields && { ...fields, option: { dataConfig: { data_id: source.id, data_name: source.name } } }),
          }),
        );
        items[id] = place(across(column), y, WIDTH, height);
      });
      // A row of 56 moves the next one from 120 to 188. After the last row, y includes a gap and
      // serves as the height of the canvas.
      y += height + GAP;
    });
    const size = { width: across(columns.length), height: y };
    Object.assign(box.style, { width: `${size.width}px`, height: `${y}px` });
    const config = {
      ...emptyDashboard,
      visualTheme: { ...emptyDashboard.visualTheme!, presetId },
      canvas: { ...size, singleHeight: y, scaling: 'keepRatio' as const },
      charts,
      layout: { mode: 'free' as const, items },
    };
    const dashboard = LMDashboard.create(box, config, { options: { biDataConfigWithData: answer } });
    // The controls can be set only once loading has finished, so this waits for the promise, while
    // build itself returns straight away.
    void dashboard.updateData([orders, departments]).then(() => {
      for (const [id, control] of Object.entries(dashboard.charts)) {
        // '3-1' gives row 3 and column 1. An id without a dash, such as 'search', gives no column,
        // so the optional call below skips it. Ids of the controls at the top must therefore not
        // end in a dash and a number.
        const [row, column] = id.split('-').map(Number);
        columns[column!]?.set(control as unknown as AnyControl, samples[row!]!);
      }
    });
    return { destroy: () => [dashboard.destroy(), box.remove()] };
  }

  return {
    id: 'control',
    title: say('筛选控件', 'Filter controls'),
    samples: [
      { label: say('浅色', 'Light'), wide: true, build: (holder) => build('classic-light', holder) },
      { label: say('深色', 'Dark'), wide: true, build: (holder) => build('deep-sea', holder) },
    ],
  };
};
