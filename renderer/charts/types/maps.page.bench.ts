/*
 * Times the heavier charts: a step from the country map into a province, 10,000 places on a map, a
 * violin over a million rows and a heat map. Widgets and data are prepared before the timed part,
 * so a run covers just the step, redraw or test in question. Some benches have a baseline that
 * does the bare work without a widget, others a fixed limit in milliseconds.
 */
import { afterAll, beforeAll, describe } from 'vitest';
import { bench } from '../../../e2e/kit/bench';
import { staticPath } from '../../../e2e/kit/staticFiles';
import { createDrawing, type Drawing, registerOutline } from '../../platform/drawing';
import type { WidgetRecord } from '../contracts';
import type { ChinaAreaMap } from './areaMap/ChinaAreaMap';
import { draw, listOf, measure, paint, valueAt } from './benchWidgets';
import { ChartFactory } from './ChartFactory';
import { regionTest } from './maps/inside';
import type { MapChart } from './maps/MapChart';
import type { Outline } from './maps/outlines';

const SIZE = { width: '900px', height: '400px' };

/**
 * The record is spread last, so it can replace the path or the animation setting. The size is set
 * before the runtime starts.
 */
function createMap<Widget extends MapChart>(type: string, record: object): Widget {
  const box = document.body.appendChild(document.createElement('div'));
  const saved = { staticPath, chartConfig: { animation: false }, ...record } as unknown as WidgetRecord;
  const map = new ChartFactory().createChart(type, box, saved) as Widget;
  map.setStyle(SIZE);
  map.ensureRuntimeInit();
  return map;
}

const read = async (url: string) => (await (await fetch(url)).json()) as Outline;

describe('a step into a province', () => {
  let [map, alone]: [ChinaAreaMap?, Drawing?] = [];
  // Shared by both sides, which raise it before use, so no number is used twice.
  let round = 0;
  beforeAll(async () => {
    map = createMap('ChinaAreaMap', { dimensions: ['p'], measures: ['v'] });
    await map.update(null, { columns: ['p', 'v'], data: [['四川', 5]] });
    const box = document.body.appendChild(document.createElement('div'));
    Object.assign(box.style, SIZE);
    alone = createDrawing(box, 'light');
  });
  afterAll(() => {
    map!.destroy();
    alone!.dispose();
  });
  // Looks at the options again in a new task until the region is among the data. The promise has
  // no time limit, so a region that does not come leaves it pending.
  const arrived = (region: string) =>
    new Promise<void>((resolve) => {
      const look = () => {
        const [series] = map!.chartOptions.series as [{ data: { name: string }[] }];
        if (series.data.some(({ name }) => name === region)) resolve();
        else setTimeout(look);
      };
      look();
    });
  bench('a step into a province', {
    async run() {
      // Another address each time, so that the file is read.
      map!.staticPath = staticPath + '/.'.repeat(++round);
      map!.onPointClick({ name: '四川', dataIndex: 0, seriesType: 'map' });
      await arrived('成都市');
      paint(map!.drawing!);
    },
    async baseline() {
      // The changing query makes this a new address for the browser cache, so the reading of the
      // file is part of the time.
      const geoJson = await read(`${staticPath}/map/四川/四川.json?${++round}`);
      // The name stays the same, so each round registers its outline over the one before.
      registerOutline('alone', { geoJson });
      alone!.clear();
      const label = { show: true };
      alone!.setOption({ animation: false, series: [{ type: 'map', map: 'alone', label, data: [] }] }, true);
      paint(alone!);
    },
    // Takes the step back. The plain path is restored first, so that it already holds when the map
    // goes up.
    after() {
      map!.staticPath = staticPath;
      map!.goUp();
    },
    goal: 'at most 1.5 times as long',
  });
});

describe('10,000 places', () => {
  // Remainders spread the places without chance: x runs from 75 to 134.99 and y from 18 to 52.99.
  // Row 1 lies at 94.19 and 50.29.
  const rows = listOf(10_000, (row) => [
    75 + ((row * 7919) % 6000) / 100,
    18 + ((row * 104_729) % 3500) / 100,
    `${row}`,
    row,
  ]);
  let [map, outline]: [MapChart?, Outline?] = [];
  beforeAll(async () => {
    map = createMap('ChinaMapGIS', { dimensions: ['x', 'y', 'name'], measures: ['v'] });
    await map.update(null, { columns: ['x', 'y', 'name', 'v'], data: rows });
    outline = await read(`${staticPath}/map/全国.json`);
  });
  afterAll(() => map!.destroy());
  bench('10,000 places on the map of the country', {
    run() {
      map!.redraw();
      paint(map!.drawing!);
    },
    goal: 'at most 150 ms',
  });
  bench('which of them lie in it', {
    run: () => {
      // The test is built within the run, so its preparation counts along with the 10,000
      // questions put to it.
      const isInside = regionTest(outline!.features);
      for (const [x, y] of rows) isInside(Number(x), Number(y));
    },
    goal: 'at most 42 ms',
  });
});

describe('a violin over 1,000,000 rows', () => {
  const values = listOf(1_000_000, (row) => valueAt(row % 4001, row % 13) + (row % 97));
  let chart: Awaited<ReturnType<typeof draw>>;
  beforeAll(async () => {
    // The million rows are mapped and loaded here, which leaves the redraw alone to be timed.
    chart = await draw(
      'ViolinPlot',
      ['kind', 'v'],
      values.map((value) => ['A', value]),
    );
  });
  afterAll(() => chart.destroy());
  bench('a violin over 1,000,000 rows', {
    run: () => chart.redraw(),
    // `Float64Array.from` makes a copy, so `values` keeps its order and the next round sorts the
    // same input. A typed array sorts by number without a comparer.
    baseline: () => void Float64Array.from(values).sort(),
    goal: 'at most twice as long as sorting them',
  });
});

/**
 * The index is split into column and row: 205 gives "5" and "2". The names are the numbers 0 to
 * 99, so `Number` turns one back into its place on the axis.
 */
const cells = listOf(10_000, (at) => [`${at % 100}`, `${Math.floor(at / 100)}`, valueAt(at)]);
const names = listOf(100, String);
measure(
  'a heat map of 100 x 100',
  'Thermal',
  cells,
  {
    xAxis: { type: 'category', data: names },
    yAxis: { type: 'category', data: names },
    visualMap: { min: 0, max: 100, show: false },
    series: [{ type: 'heatmap', data: cells.map(([x, y, value]) => [Number(x), Number(y), value]) }],
  },
  { dimensions: 2, goal: 'at most 10 ms longer' },
);
