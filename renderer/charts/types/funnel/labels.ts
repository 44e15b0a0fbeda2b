import type { PlainRecord } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { lengthOf } from '../../core/options/categoryLabels';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { labelSlices } from '../pie/option';
import type { Slice } from '../pie/slices';
import { inkOn } from '../shared/inkOn';

/** What the labels say, where an author chose it. The share of a stage is that of those who came to the first one. */
export function labelStages(series: SeriesOption, stages: readonly Slice[], chartConfig: ChartConfig): void {
  labelSlices(series, stages, chartConfig);
  const write = series.label?.formatter;
  if (typeof write !== 'function') return;
  const first = Number(stages[0]?.value);
  series.label!.formatter = (point: PointEvent) => {
    const percent = first > 0 ? (Number(point.value) / first) * 100 || 0 : 0;
    return write({ ...point, percent });
  };
}

/** Labels that fit into their stage get a colour that can be read there; the others stand beside it. */
export function placeLabels(series: SeriesOption, palette: readonly unknown[], width: number): SeriesOption {
  const { label, data = [] } = series;
  const isOutside = label?.position === 'outside';
  const size = Number(label?.fontSize ?? themeManager.tokens.fontSizeBase);
  const write = typeof label?.formatter === 'function' ? label.formatter : ({ name }: PointEvent) => name;
  const stages = data as (Slice & { itemStyle?: PlainRecord; label?: PlainRecord })[];
  const rooms = roomsOf(series, stages, width);
  return {
    ...series,
    data: stages.map((stage, dataIndex) => {
      const { name, value } = stage;
      const text = String(write({ name, value, seriesIndex: 0, dataIndex, data: stage } as PointEvent));
      const length = lengthOf(text) * size;
      const { inside, beside, behind } = rooms[dataIndex]!;
      if (isOutside) {
        const look = length > behind ? { width: behind, overflow: 'truncate' } : {};
        return { ...stage, label: { ...look, ...stage.label } };
      }
      const fill = stage.itemStyle?.color ?? palette[dataIndex % palette.length];
      const look =
        length <= inside
          ? { color: inkOn(fill) }
          : {
              position: 'left',
              color: themeManager.tokens.chartTextColor,
              ...(length > beside && { width: beside, overflow: 'truncate' }),
            };
      return { ...stage, label: { ...look, ...(label?.color ? { color: label.color } : {}), ...stage.label } };
    }),
  };
}

/** The part that a size of the option is of the whole. */
const partOf = (size: unknown, whole: number) =>
  String(size).endsWith('%') ? Number.parseFloat(String(size)) / 100 : Number(size) / whole || 0;

const LINE = 16;

/** How much room a label has in the middle of its stage, on its left, and on its right. */
function roomsOf(series: SeriesOption, stages: readonly Slice[], whole: number) {
  const [room, left] = [whole * partOf(series.width, whole), whole * partOf(series.left, whole)];
  const [least, most] = [partOf(series.minSize, room), partOf(series.maxSize, room)];
  const values = stages.map(({ value }) => Number(value) || 0);
  const { min, max } = extentOf([0, ...values])!;
  const edges = values.map((value) => room * (least + ((most - least) * (value - min)) / (max - min || 1)));
  return edges.map((edge, position) => {
    const inside = (edge + (edges[position + 1] ?? room * least)) / 2;
    const beside = Math.max(0, left + (room - inside) / 2 - LINE);
    return { inside, beside, behind: Math.max(0, whole - left - (room + inside) / 2 - LINE) };
  });
}
