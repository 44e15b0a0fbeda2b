/*
 * Draws the values of each category as a violin, with one custom series for each measure.
 * buildSeries collects the numbers by category, violins turns them into outlines, medians and
 * counts, and renderItem later just moves the finished outlines to pixels. The tooltip reads the
 * same data items, so the Violin record is what calculation, drawing and text share.
 */
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { BoundField } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { reNameAggColumns } from '../../core/data/columns';
import { themeManager } from '../../core/theme/ThemeManager';
import { axesOption, numbersByMember, quantile } from '../shared/statistics';
import { bandwidthOf, buildViolinShape, kernelDensityEstimation, pickEvenly } from './density';
import { violinSchema } from './schema';

const POINTS = 60;
/** Of a category's room, on each side. */
const WIDEST = 0.4;
/**
 * Bounds the work for a violin: 60 places times 10,000 values are at most 600,000 terms.
 */
const MOST_VALUES = 10_000;

interface Violin {
  name: string;
  /** The place of its category, and its ends. */
  value: [category: number, min: number, max: number];
  /**
   * Place is in units of categories and already holds the shift beside other measures: 2.1 lies a
   * tenth of a category to the right of category 2.
   */
  shape: [place: number, value: number][];
  median: number;
  count: number;
}

interface DrawingApi {
  coord(place: [number, number]): [number, number];
  size(extent: [number, number]): [number, number];
  visual(name: 'color'): string;
}

/** How the values of each category are spread, as a shape that is wide where many lie. */
export class ViolinPlot extends CartesianChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      aggregateMockData: true,
      labelPlace: 'none',
      defaultOption: { ...axesOption(themeManager.tokens), tooltip: { trigger: 'item' }, series: [] },
      jsonConfig: violinSchema,
    });
  }

  /** It only shows. */
  override onPointClick(): void {}

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { dataHandler } = this;
    const dimension = dataHandler.renderIndexs.at(-1)!;
    // Names and groups go through the same limit, because violins pairs them by position.
    const names = limit(dataHandler.getFormatDataByColumn(dimension.uuid));
    const measures = reNameAggColumns(dataHandler.bindMeasures);
    return measures.map((measure, position) => ({
      type: 'custom',
      name: measure.newName,
      ...violins(limit(numbersByMember(dataHandler, dimension, measure)) as number[][], names, {
        position,
        count: measures.length,
      }),
      tooltip: { formatter: (point: PointEvent) => this.#describe(point, measure) },
    }));
  }

  #describe({ marker = '', name, seriesName, data }: PointEvent, measure: BoundField): string {
    const { value, median, count } = data as Violin;
    const { t } = chartshow;
    const shown = (number: number) => escapeHtml(this.dataHandler.formatValue(measure, number));
    const lines = [
      `${t('jishu')}: ${count}`,
      `${t('zuixiaozhi')}: ${shown(value[1])}`,
      `${t('zhongweishu')}: ${shown(median)}`,
      `${t('zuidazhi')}: ${shown(value[2])}`,
    ];
    return [`${marker}${escapeHtml(name)} ${escapeHtml(seriesName)}`, ...lines].join('<br/>');
  }
}

/** One series: the violins of a measure, beside those of the others. */
function violins(
  groups: readonly (readonly number[])[],
  names: readonly unknown[],
  { position, count }: { position: number; count: number },
): SeriesOption {
  // Two measures get 0.4 / 2 = 0.2 on each side and centres at -0.2 and 0.2, so they fill -0.4 to
  // 0 and 0 to 0.4 without overlap. A single one stays centred with 0.4.
  const widest = WIDEST / count;
  const beside = (position - (count - 1) / 2) * 2 * widest;
  const data = groups.flatMap((group, category): Violin[] => {
    // An empty category has no violin, yet the others keep their places, since category counts the
    // groups and not the items.
    if (group.length === 0) return [];
    // A typed array sorts by number, where a plain one would compare text and put 10 before 9. The
    // ends, the quantiles and pickEvenly all need this order.
    const sorted = Float64Array.from(group).sort();
    // Just the density works on a selection; bandwidth, median and count use all values.
    const { x, density } = kernelDensityEstimation(pickEvenly(sorted, MOST_VALUES), bandwidthOf(sorted), POINTS);
    return [
      {
        name: String(names[category] ?? ''),
        value: [category, sorted[0]!, sorted.at(-1)!],
        shape: buildViolinShape(category + beside, x, density, widest),
        median: quantile(sorted, 0.5),
        count: sorted.length,
      },
    ];
  });
  const renderItem = ({ dataIndex }: { dataIndex: number }, api: DrawingApi) => {
    // Position in data can differ from the category once a group was skipped, so the category is
    // read from value.
    const { shape, value, median } = data[dataIndex]!;
    const [category] = value;
    const [room] = api.size([1, 0]);
    // The axis knows whole categories alone.
    const pixelOf = ([place, height]: [number, number]) => {
      // The remainder is added in pixels: with 50 pixels to a category, place 3.2 lies 10 to the
      // right of category 3.
      const [x, y] = api.coord([category, height]);
      return [x + (place - category) * room, y];
    };
    const color = api.visual('color');
    const [cx, cy] = pixelOf([category + beside, median]);
    return {
      type: 'group',
      children: [
        {
          type: 'polygon',
          shape: { points: shape.map(pixelOf) },
          style: { fill: color, fillOpacity: 0.35, stroke: color, lineWidth: 1.5 },
        },
        { type: 'circle', shape: { cx, cy, r: 3 }, style: { fill: color }, silent: true },
      ],
    };
  };
  // Both ends are mapped to y, so that the value axis reaches over the smallest and the largest
  // value.
  return { data, renderItem, encode: { x: 0, y: [1, 2] } };
}
