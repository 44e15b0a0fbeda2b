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

/**
 * Labels that fit into their stage get a colour that can be read there; the others stand beside it. Those that should stand
 * outside go inside, too, when one of them has no room there.
 */
export function placeLabels(series: SeriesOption, palette: readonly unknown[], room: Room): SeriesOption {
  const { label, data = [] } = series;
  const isOutside = label?.position === 'outside';
  const size = Number(label?.fontSize ?? themeManager.tokens.fontSizeBase);
  const write = typeof label?.formatter === 'function' ? label.formatter : ({ name }: PointEvent) => name;
  const stages = data as (Slice & { itemStyle?: PlainRecord; label?: PlainRecord })[];
  const rooms = roomsOf(series, stages, room.width);
  const lengths = stages.map((stage, dataIndex) => {
    const { name, value } = stage;
    return lengthOf(String(write({ name, value, seriesIndex: 0, dataIndex, data: stage } as PointEvent))) * size;
  });
  const isHigh = (room.height * partOf(series.height, room.height)) / stages.length >= size;
  const goesInside = isHigh && lengths.some((length, position) => length > rooms[position]!.behind);
  return {
    ...series,
    data: stages.map((stage, dataIndex) => {
      const length = lengths[dataIndex]!;
      const { inside, beside, behind } = rooms[dataIndex]!;
      if (isOutside && !(goesInside && length <= inside)) {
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
      // An author's colour for labels outside can be read on the page, not on every stage.
      const chosen = isOutside ? { position: 'inside' } : label?.color ? { color: label.color } : {};
      return { ...stage, label: { ...look, ...chosen, ...stage.label } };
    }),
  };
}

interface Room {
  width: number;
  height: number;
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
