/*
 * Draws small charts in a real page element and checks which points the warning rules mark. draw()
 * builds an AnyChart from a build function and a list of measures, initialises it and feeds it the
 * four rows of `reply`. The tests then read the result, mostly through coloursOf, which asks the
 * drawing itself for its fills, or else from the chart options. `widget` and `element` are shared
 * by all tests: each test has to draw before it reads, and the widget is destroyed after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LmColor } from '../../../../kernel/colour/LmColor';
import type { ChartOption, SeriesOption } from '../../../../platform/drawing';
import type { BoundField, WarningRule, WidgetRecord } from '../../../contracts';
import { chartshow } from '../../base/chartshow';
import type { TypeTraits } from '../../definition/ChartDefinition';
import { LibraryChart } from '../../LibraryChart';

/**
 * The limits 15, 25 and 35 used below fall between these values, so no result hangs on whether a
 * comparison includes its limit.
 */
const reply = {
  columns: ['city', 'sales'],
  data: [
    ['A', 10],
    ['B', 20],
    ['C', 30],
    ['D', 40],
  ],
};

const RED = '#ff0000';
const BLUE = '#0000ff';
const BASE = '#111111';

/** 3 more than, 5 less than. */
const rule = (type: number, value: number, styleEffect: WarningRule['styleEffect']): WarningRule => ({
  conditions: [{ params: [{ type, value, data_type: 2 }] }],
  styleEffect,
});
/**
 * In these rules a style effect of type 2 colours a point; type 1, further down, gives it a label.
 */
const colour = (type: number, value: number, color: string) => rule(type, value, { type: 2, color });
/** B and C meet the first, C and D the second. */
const overlapping = [
  {
    ...colour(3, 15, RED),
    _filter: [
      {
        params: [
          { type: 3, value: 15, data_type: 2 as const, logic: 1 },
          { type: 5, value: 35, data_type: 2 as const },
        ],
      },
    ],
  },
  colour(3, 25, BLUE),
];

/** A chart of any kind, drawn as its type would draw it. */
class AnyChart extends LibraryChart {
  /**
   * With `declare` no field is emitted. A plain field could be reset to undefined after the base
   * constructor has run, and lose what came from the widget record.
   */
  declare kind: string;
  declare traits?: Partial<TypeTraits>;
  declare build: (values: unknown[], names: unknown[]) => ChartOption;

  definition(): void {
    // The traits come last, so a test can override any of the definitions before them.
    Object.assign(this.definitions, { type: this.kind, indexCount: 1, columnCount: [1, -1], ...this.traits });
  }

  /**
   * Empty because _transData builds the whole option at once, when the values are at hand.
   */
  _transOption(): void {}

  _transData(): void {
    // Only the first dimension and the first measure are read. A chart with two measures therefore
    // gets the values of the first one for all its series.
    const { bindMeasures, renderIndexs } = this.dataHandler;
    const names = this.dataHandler.getDataByColumn(renderIndexs[0]!.uuid);
    const values = this.dataHandler.getDataByColumn(bindMeasures[0]!.uuid);
    Object.assign(this.chartOptions, { animation: false, ...this.build([...values], [...names]) });
  }
}

let widget: AnyChart;
let element: HTMLElement;
beforeEach(() => {
  chartshow.setLang('zh');
  element = document.createElement('div');
  // An empty div has no height of its own, and the drawing needs an area.
  element.style.cssText = 'width: 400px; height: 300px';
  document.body.append(element);
});
afterEach(() => widget.destroy());

async function draw(kind: string, build: AnyChart['build'], measures: Partial<BoundField>[], over: WidgetRecord = {}) {
  // `over` is spread last, so it can replace even the dimensions, as the drill test does.
  widget = new AnyChart(element, { kind, build, dimensions: ['city'], measures, ...over });
  widget.ensureRuntimeInit();
  await widget.update(null, reply);
}

/**
 * Just as much of the drawing's inner model as coloursOf reads.
 */
interface Drawn {
  getModel(): {
    getSeriesByIndex(index: number): { getData(): { getItemVisual(row: number, name: 'style'): { fill: string } } };
  };
}
/**
 * Reads the fills that the drawing has settled on, so a colour from a visual map counts as much as
 * one from an item style. LmColor brings every notation to hex, which makes them comparable.
 */
const coloursOf = (series: number) => {
  const data = (widget.drawing as unknown as Drawn).getModel().getSeriesByIndex(series).getData();
  return [0, 1, 2, 3].map((row) => new LmColor(data.getItemVisual(row, 'style').fill).toHexString());
};

const axes = (names: unknown[]) => ({ xAxis: { type: 'category', data: names }, yAxis: {} });
const base = { itemStyle: { color: BASE } };
const slices = (values: unknown[], names: unknown[]) =>
  values.map((value, row) => ({ value, name: names[row], ...base }));
/**
 * Tests that need other rules spread this record and replace `warn`.
 */
const sales = { name: 'sales', type: 2, warn: overlapping } as const;

// The optional third entry is the index of the series that the rules have to paint. The
// standardBar case gives its series as a single object instead of a list, and its visual map
// paints every bar BASE, so a rule's colour has to win over that map too.
test.each<[string, AnyChart['build'], number?]>([
  ['Bar', (data, names) => ({ ...axes(names), series: [{ type: 'bar', data, ...base }] })],
  [
    'standardBar',
    (data, names) => ({
      ...axes(names),
      series: { type: 'bar', data },
      visualMap: { min: 99, max: 100, inRange: { color: [BASE, BASE] } },
    }),
  ],
  ['Line', (data, names) => ({ ...axes(names), series: [{ type: 'line', data, showSymbol: false, ...base }] })],
  ['Pie', (data, names) => ({ series: [{ type: 'pie', data: slices(data, names) }] })],
  ['Funnel', (data, names) => ({ series: [{ type: 'funnel', data: slices(data, names) }] })],
  [
    'FallBar',
    (data, names) => ({
      ...axes(names),
      series: [
        { type: 'bar', data },
        { type: 'bar', data, ...base },
      ],
    }),
    1,
  ],
  [
    'ScatterPoint',
    (data) => ({ xAxis: {}, yAxis: {}, series: [{ type: 'scatter', data: data.map((x) => [x, x]), ...base }] }),
  ],
])('%s: of two rules for a point the later one paints it', async (kind, build, series = 0) => {
  await draw(kind, build, [sales], { traits: series > 0 ? { seriesShow: series } : {} });
  // A with 10 meets no rule. B with 20 meets only the first and turns RED. C with 30 meets both,
  // and the later one makes it BLUE. D with 40 is above 25, so it is BLUE as well.
  expect(coloursOf(series)).toEqual([BASE, RED, BLUE, BLUE]);
  // The series in front of the marked one keeps a single colour, so no rule has leaked into it.
  if (series > 0) expect(new Set(coloursOf(0)).size).toBe(1);
});

test('a field bound twice has rules of its own each time; drawing again adds nothing', async () => {
  const measures = [
    { ...sales, aggregate: 'sum', format: { newName: '额' }, warn: [colour(3, 35, RED)] },
    { ...sales, aggregate: 'max', format: { newName: '额' }, warn: [colour(5, 15, BLUE)] },
  ];
  // Both measures are renamed alike, so only the aggregate in brackets tells their series apart.
  const names = ['额(求和)', '额(最大值)'];
  const build: AnyChart['build'] = (data, categories) => ({
    ...axes(categories),
    series: [
      ...names.map((name) => ({ type: 'bar', name, data, ...base })),
      { type: 'custom', renderItem: () => null },
    ],
  });
  await draw('Bar', build, measures);
  // Taken before the second update, to show that drawing writes nothing into the measures.
  const saved = JSON.stringify(widget.measures);
  await widget.update(null, reply);
  // Both series hold 10 to 40. The first rule wants more than 35 and marks only D, the second less
  // than 15 and marks only A.
  expect([coloursOf(0), coloursOf(1)]).toEqual([
    [BASE, BASE, BASE, RED],
    [BLUE, BASE, BASE, BASE],
  ]);
  // Marks that were added as extra series would show up here, at the latest after the second
  // drawing.
  expect((widget.chartOptions.series as SeriesOption[]).map(({ type }) => type)).toEqual(['bar', 'bar', 'custom']);
  expect(JSON.stringify(widget.measures)).toBe(saved);
});

test.each(['city', 'cost(sum)', 'gone'])('a rule may test another field than its own: %s', async (column) => {
  // 1 equal, for texts and numbers alike.
  const params = column === 'city' ? { value: 'B', data_type: 3 as const } : { value: 20, data_type: 2 as const };
  const warn = [{ conditions: [{ params: [{ column, type: 1, ...params }] }], styleEffect: { type: 2, color: RED } }];
  const build: AnyChart['build'] = (data, names) => ({ ...axes(names), series: [{ type: 'bar', data, ...base }] });
  // The value 20 stands in row 1 for sales but in row 3 for cost, so the marked row tells which
  // field was tested.
  const rows = reply.data.map(([city, own], row) => [city, own, row === 3 ? 20 : 0]);
  await draw(
    'Bar',
    build,
    [
      { ...sales, warn },
      { name: 'cost', type: 2 },
    ],
    { traits: { seriesShow: 0 } },
  );
  await widget.update(null, { columns: ['city', 'sales', 'cost'], data: rows });
  // 'B' is found in row 1 of city, and 20 in row 3 of cost. A column that doesn't exist falls back
  // to the rule's own field, where 20 is in row 1 again.
  expect(coloursOf(0).indexOf(RED)).toBe(column === 'cost(sum)' ? 3 : 1);
});

test('marks write their text at the points of each rule, and nowhere else', async () => {
  // The escaped dollar sign keeps the placeholder as literal text, to be filled in by the chart
  // and not by this template.
  const place = (name: string) => `\${${name}}`;
  const measure = {
    ...sales,
    warn: [
      rule(5, 15, { type: 1, label: `<p>low&nbsp;${place('sales(求和)')}</p>` }),
      rule(3, 35, { type: 1, label: `${place('gone')}high` }),
    ],
  };
  await draw('Funnel', (data, names) => ({ series: [{ type: 'funnel', data: slices(data, names) }] }), [measure]);
  const [series] = widget.chartOptions.series as SeriesOption[];
  const texts = (series!.data as { label?: { formatter: string } }[]).map(({ label }) => label?.formatter);
  // A with 10 is below 15: tags and the hard space are dropped and the placeholder becomes its
  // value. D with 40 is above 35, and its unknown placeholder leaves no trace. B and C get no
  // label at all.
  expect(texts).toEqual(['{A|low10}', undefined, undefined, '{A|high}']);
});

test('a widget that draws its values itself gets what the rules found', async () => {
  const SET_WARN = vi.fn();
  const tableWarn = { indent: { isOpen: true, value: 1 } };
  const measure = { ...sales, warn: [rule(3, 15, { type: 2, color: RED, tableWarn }), colour(3, 99, RED)] };
  const build: AnyChart['build'] = (data, names) => ({ ...axes(names), series: [{ type: 'bar', data, ...base }] });
  await draw('Bar', build, [measure], { SET_WARN });
  const [[summary]] = SET_WARN.mock.calls as [[Record<string, Record<string, { seriesDataIndex: number[] }>>]];
  // The key ends with the rows above 15, which are 1, 2 and 3. The rule above 99 is met by no row
  // and leaves no entry.
  expect(Object.keys(summary.RichtextWarn!)).toEqual(['1:::1,2,3']);
  expect(Object.keys(summary.color!)).toEqual(['1:::1,2,3']);
  expect(summary.color!['1:::1,2,3']!.seriesDataIndex).toEqual([1, 2, 3]);
  // Since the widget takes SET_WARN, the bars are not painted as well.
  expect(coloursOf(0)).toEqual([BASE, BASE, BASE, BASE]);
});

test('a rule on the level above marks nothing while the one below is drawn', async () => {
  const onCity: WarningRule = {
    conditions: [{ params: [{ column: 'city', type: 6, value: 'A', data_type: 3 }] }],
    styleEffect: { type: 2, color: RED },
  };
  const drill = ['city', 'shop'].map((name) => ({ name, uuid: name, type: 3 as const }));
  const build: AnyChart['build'] = (data, names) => ({ ...axes(names), series: [{ type: 'bar', data, ...base }] });
  await draw('Bar', build, [{ ...sales, warn: [onCity] }], { dimensions: [{ name: 'city', drill }] });
  // With 'A' as its value this rule marks the other three cities.
  expect(coloursOf(0)).toEqual([BASE, RED, RED, RED]);
  // Every row now belongs to city A, which the rule doesn't mark, while the shops are named 0 to
  // 3. If the rule were tested against the shop names instead, all four bars would turn RED.
  const shops = { columns: ['city', 'shop', 'sales'], data: reply.data.map(([, value], row) => ['A', row, value]) };
  await widget.update(null, shops);
  widget.updateBread({ name: 'city', value: 'A' });
  // The redrawing isn't awaited by updateBread, hence the polling. The level is checked first,
  // because unmarked bars alone would not prove that the shops are drawn.
  await vi.waitFor(() => expect(widget.dataHandler.renderIndexs[0]!.name).toBe('shop'));
  await vi.waitFor(() => expect(coloursOf(0)).toEqual([BASE, BASE, BASE, BASE]));
});
