/*
 * Draws each listed chart type once with all four names and notes the colour of each, then updates
 * the same chart with fewer or all of the names and compares. The colours come from the library's
 * own model after it has drawn, not from the options, so what is compared is what the marks really
 * show.
 */
import { expect, test } from 'vitest';
import type { SeriesOption } from '../../platform/drawing';
import type { LibraryChart } from '../core/LibraryChart';
import { widgetsOfSize } from './testWidgets';

/** Whatever a filter leaves, a name is known by its colour. */

const make = widgetsOfSize(500, 400);
const kinds = ['椅', '桌', '灯', '柜'];
/**
 * A name's value hangs on its place in `kinds`, not in `names`: 灯 gives 30 in A and 31 in B,
 * whatever else is left.
 */
const table = (names: readonly string[]) => ({
  columns: ['city', 'kind', 'sales', 'day'],
  data: ['A', 'B'].flatMap((city, at) =>
    names.map((name) => [city, name, 10 * (kinds.indexOf(name) + 1) + at, `2024-01-0${at + 1}`]),
  ),
});

interface Drawn {
  getData(): {
    count(): number;
    getName(place: number): string;
    getItemVisual(place: number, name: 'style'): { fill?: string; stroke?: string };
  };
}

/** By name, the colour of each series or mark. */
function coloursOf({ chartOptions, drawing, definitions }: LibraryChart): Record<string, unknown> {
  const model = (drawing as unknown as { getModel(): { getSeriesByIndex(place: number): Drawn } }).getModel();
  const isOfMembers = definitions.seriesShow === 'member';
  const [first, ...others] = [chartOptions.series].flat() as SeriesOption[];
  // Where members are series, all series are read. Otherwise the first one holds the names, and a
  // Pareto's line is left out.
  const pairs = [first!, ...(isOfMembers ? others : [])].flatMap(({ name, data = [] }, position) => {
    const drawn = model.getSeriesByIndex(position).getData();
    const colourAt = (place: number) => {
      const { fill, stroke } = drawn.getItemVisual(place, 'style');
      return definitions.type === 'BoxPlot' ? stroke : fill;
    };
    // A member may start with nulls, so its first real value is asked.
    if (isOfMembers) return [[name, colourAt(data.findIndex((value) => value !== null))]];
    return Array.from({ length: drawn.count() }, (_, place) => [drawn.getName(place), colourAt(place)]);
  });
  // Cities and other nodes, as in a Sankey, drop out here.
  return Object.fromEntries(pairs.filter(([name]) => kinds.includes(String(name))));
}

test.each([
  ['Pie', ['kind']],
  ['Funnel', ['kind']],
  ['RectTree', ['kind']],
  ['Flora', ['kind']],
  ['Pareto', ['kind']],
  ['BoxPlot', ['kind']],
  ['Sankey', ['city', 'kind']],
  ['ThemeRiver', ['day', 'kind']],
  ['GroupBar', ['city', 'kind']],
  ['GroupStackBar', ['city', 'kind']],
  ['GroupLine', ['city', 'kind']],
])('names keep their colours in a %s', async (type, dimensions) => {
  const measures = [{ name: 'sales', type: 2, aggregate: 'sum' } as const];
  const chart = await make<LibraryChart>(
    type,
    { dimensions, measures, chartConfig: { animation: false } },
    table(kinds),
  );
  const colours = coloursOf(chart);
  // Without this, one colour for everything would pass the comparison below.
  expect(new Set(Object.values(colours)).size).toBe(kinds.length);
  // In the first step 灯 leads, so a colour given by position would be that of 椅.
  for (const left of [['灯', '椅'], ['柜', '桌', '灯'], kinds]) {
    await chart.update(null, table(left));
    expect(coloursOf(chart)).toEqual(Object.fromEntries(left.map((name) => [name, colours[name]])));
  }
});
