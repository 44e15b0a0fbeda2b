import { listOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { extentOf } from '../../core/options/valueColours';

/** Of four corners, those on the left change with those on the right. */
export const flipHorizontalRadius = (radius: unknown): unknown => {
  if (!Array.isArray(radius) || radius.length !== 4) return radius;
  const [topLeft, topRight, bottomRight, bottomLeft] = radius;
  return [topRight, topLeft, bottomLeft, bottomRight];
};

const OTHER_SIDE: Readonly<Record<string, string>> = {
  left: 'right',
  right: 'left',
  insideLeft: 'insideRight',
  insideRight: 'insideLeft',
};

/** The position of a label on the other side of a mirror. */
export const flipRightLabelPosition = (position: unknown): unknown => OTHER_SIDE[String(position)] ?? position;

/** Of the scale, what the values beyond the longest bar take. */
const ROOM_FOR_LABELS = '30%';

const isFree = ({ min, max }: AxisOption) => min === undefined && max === undefined;

/** The same scale on both sides, so that equal values are equally long, unless an author has set one of them. */
export function evenScales(axes: readonly AxisOption[], series: readonly SeriesOption[]): void {
  const extent = extentOf(series.flatMap(({ data = [] }) => data));
  if (!extent || !axes.every(isFree)) return;
  for (const axis of axes) Object.assign(axis, { dataMin: Math.min(0, extent.min), dataMax: Math.max(0, extent.max) });
}

/** Two measures over one dimension, back to back. Both sides have the same categories and, mirrored, the same look. */
export abstract class MirroredChart extends CartesianChart {
  protected override nameCategories(limit: Limit): void {
    const { chartOptions, dataHandler } = this;
    const dimension = dataHandler.renderIndexs.at(-1);
    if (!dimension) return;
    const names = limit(dataHandler.getFormatDataByColumn(dimension.uuid)).map((name) => name ?? '');
    for (const axis of listOf<AxisOption>(chartOptions.yAxis)) axis.data = [...names];
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataHandler } = this;
    const sides = listOf<SeriesOption>(chartOptions.series);
    return dataHandler.bindMeasures.slice(0, 2).map((measure, side) => ({
      ...sides[side],
      name: getColumnName(measure),
      data: limit(dataHandler.getDataByColumn(measure.uuid)),
    }));
  }

  /** Whether values stand beyond the ends of the bars. */
  protected abstract get hasLabelsOutside(): boolean;

  /** Each side has its colour. */
  override _applyMockSeriesColors(): void {}

  override _transData(): void {
    super._transData();
    const axes = listOf<AxisOption>(this.chartOptions.xAxis);
    const sides = [axes[0]!, axes.at(-1)!];
    evenScales(sides, listOf<SeriesOption>(this.chartOptions.series));
    if (this.hasLabelsOutside) for (const axis of sides) axis.boundaryGap = [0, ROOM_FOR_LABELS];
  }

  /** Corners are set for bars that grow to the right, positions of labels for those that grow to the left. */
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    const [left, right] = listOf<SeriesOption>(this.chartOptions.series);
    if (left?.itemStyle) {
      const borderRadius = flipHorizontalRadius(left.itemStyle.borderRadius) as number[];
      left.itemStyle = { ...left.itemStyle, borderRadius };
    }
    if (right?.label) right.label = { ...right.label, position: flipRightLabelPosition(right.label.position) };
  }
}
