import { separateGroups } from '../../../kernel/numberFormat';
import { plainText } from '../../../kernel/numbers';
import { listOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { themeManager } from '../theme/ThemeManager';
import { lengthOf } from './categoryLabels';
import type { OptionTarget } from './target';
import { type Extent, extentOf } from './valueColours';

/** What the series on an axis reach, with their stacks and with zero. */
export function rangeOf(series: readonly SeriesOption[]): Extent {
  const sums = new Map<string, number>();
  const values = series.flatMap(({ data = [], stack }) =>
    data.map((value, place) => {
      const own = Number(value) || 0;
      if (!stack) return own;
      const key = [stack, place, own < 0].join();
      sums.set(key, (sums.get(key) ?? 0) + own);
      return sums.get(key)!;
    }),
  );
  const { min, max } = extentOf(values) ?? { min: 0, max: 0 };
  return { min: Math.min(0, min), max: Math.max(0, max) };
}

/** The steps in which the library counts, by where they are the nearest. */
const STEPS = [
  [1.5, 1],
  [2.5, 2],
  [4, 3],
  [7, 5],
] as const;

/** Into how many parts the library cuts a range when it is asked for about so many. */
function partsOf({ min, max }: Extent, wanted: number): number {
  const exact = (max - min) / wanted;
  const power = 10 ** Math.floor(Math.log10(exact));
  const step = (STEPS.find(([end]) => exact / power < end)?.[1] ?? 10) * power;
  return Math.ceil(max / step) - Math.floor(min / step);
}

const USUAL = 5;
/** Of the width, what the names beside level bars may take. */
const NAMES = 0.3;

/** As many numbers below level bars as fit beside each other: of more, the library would leave out single ones. */
export function fitTicks(target: OptionTarget): void {
  const { chartOptions, chartConfig } = target;
  const [names, ...panels] = listOf<AxisOption>(chartOptions.yAxis);
  if (names?.type !== 'category' || panels.length > 0 || listOf(chartOptions.grid).length > 1) return;
  listOf<AxisOption>(chartOptions.xAxis).forEach((axis, place) => {
    const own = listOf<AxisOption>(chartConfig.xAxis)[place];
    const { show, rotate, formatter, fontSize } = axis.axisLabel ?? {};
    if (axis.type !== 'value' || own?.splitNumber !== undefined || show === false || rotate || axis.interval) return;
    const series = listOf<SeriesOption>(chartOptions.series);
    const range = rangeOf(series.filter(({ xAxisIndex = 0 }) => xAxisIndex === place));
    if (range.min === range.max) return;
    const size = Number.parseFloat(String(fontSize)) || themeManager.tokens.chartTextSize;
    // Ticks are rounder than the values.
    const write = (end: number) => {
      const tick = Number(end.toPrecision(2));
      return String(typeof formatter === 'function' ? formatter(tick) : separateGroups(plainText(tick), 3));
    };
    const widest = size * (1 + Math.max(lengthOf(write(range.min)), lengthOf(write(range.max))));
    const { width } = target.room;
    const beside = Math.max(0, ...(names.data ?? []).map((name) => lengthOf(String(name)) * size));
    const plot = width - Math.min(beside, width * NAMES) - 2 * size;
    let splitNumber = USUAL;
    while (splitNumber > 1 && plot / partsOf(range, splitNumber) < widest) splitNumber--;
    if (splitNumber < USUAL) axis.splitNumber = splitNumber;
  });
}
