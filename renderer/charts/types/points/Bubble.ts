import { listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { Limit } from '../../core/CartesianChart';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { bubbleOption } from './option';
import { Points } from './Points';
import { bubbleSchema } from './schema';
import { sizesOf } from './sizes';
import { applyBubbleItemStyle } from './style';

/** Of the shorter side. */
const MOST_ROOM = 0.2;
/** Between an axis and its numbers. */
const USUAL_MARGIN = 8;

/** The largest bubble follows the room, and a shadow has to be given its measures. */
const drawnBubbles = ({ extensions }: ChartConfig): ChartConfig => {
  const none = { series: { itemStyle: { shadowBlur: 0, shadowColor: 'transparent' } } };
  return {
    customBubble: { MaxsymbolSize: null },
    ...(Boolean(recordOf(extensions?.bubbleStyle).UseShadow) && {
      extensions: { bubbleStyle: { UseShadow_children: none } },
    }),
  };
};

/** Points whose areas follow a third measure. */
export class Bubble extends Points {
  override definition(): void {
    super.definition();
    Object.assign(this.definitions, {
      defaultOption: bubbleOption(themeManager.tokens),
      jsonConfig: bubbleSchema,
      drawn: drawnBubbles,
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    applyBubbleItemStyle(this.chartOptions, chartConfig);
  }

  protected override buildSeries(limit: Limit): SeriesOption[] {
    const range = this.#diameters();
    return super.buildSeries(limit).map((series) => {
      const points = series.data as { value: unknown[] }[];
      const sizes = sizesOf(
        points.map(({ value }) => value[2]),
        range,
      );
      const bubbles = points.map((point, row) => ({ ...point, symbolSize: sizes[row]!, sourceIndex: row }));
      this.#clearNumbers(bubbles);
      // The small ones in front, where they can be reached.
      return { ...series, data: bubbles.sort((one, other) => other.symbolSize - one.symbolSize) };
    });
  }

  /** Bubbles near an axis reach over it. Its numbers stand beyond them. */
  #clearNumbers(bubbles: readonly { value: readonly unknown[]; symbolSize: number }[]): void {
    const { xAxis, yAxis } = this.chartOptions;
    const { width, height } = this.room;
    const sides = [
      [yAxis, width],
      [xAxis, height],
    ] as const;
    for (const [place, [axes, length]] of sides.entries()) {
      const values = bubbles.map(({ value }) => Number(value[place]));
      const extent = extentOf([0, ...values])!;
      const perUnit = length / (extent.max - extent.min || 1);
      const beyond = bubbles.map(({ symbolSize }, row) => symbolSize / 2 - (values[row]! - extent.min) * perUnit);
      const reach = extentOf(beyond)?.max ?? 0;
      for (const axis of listOf<AxisOption>(axes)) {
        const margin = Math.max(Number(axis.axisLabel?.margin ?? USUAL_MARGIN), Math.ceil(reach) + 2);
        axis.axisLabel = { ...axis.axisLabel, margin };
      }
    }
  }

  /** Of the smallest and the largest bubble. Unless an author chose it, the largest one leaves room for others. */
  #diameters(): [number, number] {
    const { chartConfig, chartOptions } = this;
    const { width, height } = this.room;
    const [own, { MinsymbolSize, MaxsymbolSize }] = [chartConfig.customBubble, chartOptions.customBubble].map(
      recordOf,
    ) as [PlainRecord, PlainRecord];
    const [least, most] = [Number(MinsymbolSize) || 0, Number(MaxsymbolSize) || 0];
    const room = Math.min(width, height) * MOST_ROOM;
    return [least, own.MaxsymbolSize || !room ? most : Math.max(least, Math.min(most, room))];
  }
}
