/*
 * Turns bar series into custom series whose bars vary in width with a size field. compileMarks
 * first has the existing series decorated, then, if a size field is bound, compileVariableBars
 * works out slots and stack bounds for the bars, writes both into each point's value list, and
 * installs renderItem, which draws from that list. The position of a series among the bars ties
 * its slot, its bounds and its points together.
 */
import { listOf } from '../../../../kernel/records';
import type { AxisOption, LabelOption, PointEvent, SeriesOption } from '../../../../platform/drawing';
import { themeManager } from '../../theme/ThemeManager';
import { change } from './changes';
import { colourValue } from './colourScale';
import { sizeOfRow, sizeRange } from './context';
import { decorateExistingSeries, type EncodedPoint, type EncodingJob, seriesOf } from './points';

/** Of a category's room, what its bars take. */
const FILLED = 0.8;

/** What stands in the value list of a point. */
const LAYOUT = ['category', 'value', 'size', 'color', 'start', 'end'];
/**
 * Yields 0, 1, 2, 4 and 5. The order is shared with visualMaps.ts, where the size scale reads
 * dimension 2 and the colour scale by default dimension 3.
 */
const [CATEGORY, VALUE, SIZE, START, END] = ['category', 'value', 'size', 'start', 'end'].map((name) =>
  LAYOUT.indexOf(name),
) as [number, number, number, number, number];

/**
 * In units of the value axis; for a negative bar the end lies below the start.
 */
interface Bounds {
  start: number;
  end: number;
}

/** Where each bar starts and ends: those of a stack stand on each other, upward and downward on their own. */
export function applyVariableBarStackBounds(all: readonly SeriesOption[]): Bounds[][] {
  // Running sums by stack, point index and sign. Values 5, -2 and 3 of one stack at one index give
  // 0 to 5, 0 to -2 and 5 to 8. A value that is no finite number leaves the sums alone, so later
  // bars still stand right.
  const totals = new Map<string, number>();
  return all.map(({ stack, data = [] }) =>
    (data as EncodedPoint[]).map((point, index) => {
      const value = Number(listOf(point.value).at(-1));
      if (!stack || !Number.isFinite(value)) return { start: 0, end: value };
      const key = `${stack} ${index} ${value >= 0}`;
      const start = totals.get(key) ?? 0;
      totals.set(key, start + value);
      return { start, end: start + value };
    }),
  );
}

/** The place of each series beside the others; those of one stack share theirs. */
export function getVariableBarSlots(all: readonly SeriesOption[]): { slotIndexes: number[]; slotCount: number } {
  // The prefixes keep a stack named like a number apart from a series index. Stack a, no stack,
  // stack a gives the slots 0, 1, 0 and a count of 2.
  const keys = all.map(({ stack }, index) => (stack ? `stack:${stack}` : `series:${index}`));
  const slots = [...new Set(keys)];
  return { slotIndexes: keys.map((key) => slots.indexOf(key)), slotCount: Math.max(1, slots.length) };
}

/** What the drawing library offers to those who draw the marks themselves. */
interface DrawingApi {
  value(position: number): number;
  coord(place: [number, number]): [number, number];
  size(extent: [number, number]): [number, number];
  visual(name: 'color'): string;
}

/** Points, bars, lines and slices. */
export function compileMarks(job: EncodingJob): void {
  decorateExistingSeries(job);
  if (job.context.sizeField) compileVariableBars(job);
}

/** Draws bars whose width follows the size field. */
function compileVariableBars(job: EncodingJob): void {
  const { chartOptions, context } = job;
  const bars = seriesOf(job).filter(({ type }) => type === 'bar');
  const isTurned = listOf<AxisOption>(chartOptions.yAxis)[0]?.type === 'category';
  const { slotIndexes, slotCount } = getVariableBarSlots(bars);
  // Must be worked out before the loop below, which replaces the value lists: their last entry is
  // then the end of the bar, not its value.
  const bounds = applyVariableBarStackBounds(bars);
  const [, widest] = sizeRange(context.sizeSettings);
  const { barBorderRadius, barHorizontalRadius } = themeManager.tokens;
  const r = isTurned ? barHorizontalRadius : barBorderRadius;
  const [along, across] = isTurned ? ([1, 0] as const) : ([0, 1] as const);
  const place = (category: number, value: number): [number, number] =>
    isTurned ? [value, category] : [category, value];

  bars.forEach((series, position) => {
    const points = (series.data ?? []) as EncodedPoint[];
    const data = points.map((point, index) => {
      const row = point.__visualEncodingRow ?? {};
      const { start, end } = bounds[position]![index]!;
      const value = listOf(point.value).at(-1);
      // A row without a size gets the full width of its slot.
      const size = sizeOfRow(row, context) ?? widest;
      return { ...point, value: [index, value, size, colourValue(row, context), start, end] };
    });

    const renderItem = ({ dataIndex }: { dataIndex: number }, api: DrawingApi) => {
      const category = api.value(CATEGORY);
      // With 100 pixels per category and two slots, each has 40, centred 20 to either side of the
      // middle. A size of half the widest then gives a bar 20 wide.
      const room = (api.size([1, 1])[along] * FILLED) / slotCount;
      const width = Math.max(1, (room * api.value(SIZE)) / widest);
      const middle = (slotIndexes[position]! - (slotCount - 1) / 2) * room;
      const from = api.coord(place(category, api.value(START)));
      const to = api.coord(place(category, api.value(END)));
      const length = Math.abs(to[across] - from[across]);
      const side = to[along] + middle - width / 2;
      const end = Math.min(from[across], to[across]);
      // Taken from the original points: in the new data the last entry is the end, so a stacked
      // bar from 5 to 8 would be labelled 8 instead of 3.
      const text = labelOf(series, points[dataIndex]!, dataIndex);
      return {
        type: 'rect',
        shape: isTurned
          ? { x: end, y: side, width: length, height: width, r }
          : { x: side, y: end, width, height: length, r },
        style: { fill: api.visual('color') },
        ...(text && {
          textContent: { style: { text, fill: themeManager.tokens.chartTextColor } },
          textConfig: { position: series.label?.position ?? (isTurned ? 'right' : 'top') },
        }),
      };
    };

    // Both ends are encoded on the value axis, so that its range covers whole stacks and not just
    // single values.
    change(chartOptions, series, {
      type: 'custom',
      dimensions: LAYOUT,
      encode: { [isTurned ? 'y' : 'x']: CATEGORY, [isTurned ? 'x' : 'y']: [START, END], tooltip: [VALUE] },
      renderItem,
      data,
    });
  });
}

/** Marks that are drawn here have their labels drawn here too. */
function labelOf({ label }: SeriesOption, data: EncodedPoint, dataIndex: number): string {
  const settings: LabelOption = { ...label, ...label?.normal };
  if (!settings.show) return '';
  const { formatter } = settings;
  const point: PointEvent = { name: String(data.name ?? ''), dataIndex, data, value: data.value };
  return typeof formatter === 'function' ? String(formatter(point)) : String(listOf(data.value).at(-1) ?? '');
}
