import type { ColourSettings, EncodedField, SizeSettings } from '../../../../contracts/widget';
import { isRecord, listOf, type PlainRecord } from '../../../../kernel/records';
import type { ChartOption, LegendOption, SeriesOption } from '../../../../platform/drawing';
import { chartshow } from '../../base/chartshow';
import { change } from './changes';
import { type Extent, scaleColours, sizeRange } from './context';
import { displayNameOf } from './fields';
import { shownValue } from './templates';

const COLOUR_SCALE = 'visual-encoding-color';
const SIZE_SCALE = 'visual-encoding-size';

/** How far the scales, the legends above them and the plot stand from the bottom, in pixels. */
const LOW = 4;
const HIGH = 48;
const LEGEND = { one: 54, both: 92 };
const ROOM = { one: 62, both: 92 };
const ROOM_WITH_LEGEND = { one: 92, both: 130 };

const BOXED = ['pie', 'funnel', 'treemap', 'sunburst', 'tree', 'sankey', 'wordCloud', 'map'];
const RAISED = { center: ['50%', '38%'], radius: '58%' };

/** Which series a scale colours: none when it only explains what the points already show. */
interface ScaleTargets {
  seriesCount: number;
  seriesIndexes?: number[];
}

interface ScaleRequest extends ScaleTargets {
  field: EncodedField;
  extent: Extent;
  bottom?: number;
}

const targetsOf = ({ seriesCount, seriesIndexes }: ScaleTargets) =>
  seriesIndexes ?? Array.from({ length: seriesCount }, (_, index) => index);

const scalePart = ({ field, extent: [min, max], bottom = LOW, ...targets }: ScaleRequest): PlainRecord => ({
  type: 'continuous',
  min,
  // The library draws nothing for a range without extent.
  max: min === max ? min + 1 : max,
  seriesIndex: targetsOf(targets),
  text: ['', displayNameOf(field)],
  orient: 'horizontal',
  left: 'center',
  bottom,
  itemWidth: 12,
  itemHeight: 120,
  calculable: targetsOf(targets).length > 0,
});

export interface ColourScaleRequest extends ScaleRequest {
  settings: ColourSettings;
  /** Where the colour value stands in the value list of a point. */
  dimension?: number;
  /** In 3D, what is out of range fades by the alpha of its colour. */
  is3D?: boolean;
}

export function createColorVisualMap({ settings, dimension = 3, is3D, ...request }: ColourScaleRequest): PlainRecord {
  const color = scaleColours(settings);
  const { field, extent } = request;
  const [min, max] = extent;
  return {
    ...scalePart(request),
    id: COLOUR_SCALE,
    text: [String(shownValue(field, max)), `${displayNameOf(field)}  ${shownValue(field, min)}`],
    dimension,
    inRange: { color },
    outOfRange: { color, [is3D ? 'colorAlpha' : 'opacity']: 0.18 },
    controller: { inRange: { color }, outOfRange: { color: ['rgba(0, 0, 0, 0)'], opacity: [0, 0] } },
    handleStyle: { color: '#ffffff', borderColor: color.at(-1), borderWidth: 1 },
  };
}

export interface SizeScaleRequest extends ScaleRequest {
  settings: SizeSettings;
  /** The colour of the marks that the scale explains. */
  colour?: unknown;
}

export function createSizeVisualMap({ settings, colour, ...request }: SizeScaleRequest): PlainRecord {
  const [, most] = sizeRange(settings);
  const least = Math.max(2, settings.min || 8);
  const own = typeof colour === 'string' && colour ? colour : '#1677ff';
  return {
    ...scalePart(request),
    id: SIZE_SCALE,
    dimension: 2,
    text: ['', displayNameOf(request.field) || chartshow.t('daxiao')],
    inRange: { symbolSize: [least, most] },
    outOfRange: { symbolSize: [least, least], opacity: 0.18 },
    controller: {
      inRange: { color: [own, own], symbolSize: [4, 14] },
      outOfRange: { color: ['rgba(0, 0, 0, 0)'], opacity: [0, 0], symbolSize: [4, 14] },
    },
  };
}

export interface CategoryScaleRequest extends ScaleTargets {
  categories: string[];
  colors: string[];
}

/** Explains which value has which colour. */
const createCategoryVisualMap = ({
  categories,
  colors,
  bottom,
  ...targets
}: CategoryScaleRequest & { bottom: number }) => ({
  id: COLOUR_SCALE,
  type: 'piecewise',
  categories,
  inRange: { color: Object.fromEntries(categories.map((category, index) => [category, colors[index]])) },
  seriesIndex: targetsOf(targets),
  orient: 'horizontal',
  left: 'center',
  bottom,
  itemWidth: 10,
  itemHeight: 10,
  itemGap: 12,
  itemSymbol: 'roundRect',
});

interface ScaleRequests {
  chartOptions: ChartOption;
  color?: ColourScaleRequest | CategoryScaleRequest;
  size?: SizeScaleRequest;
  /** The scale of the chart itself says nothing any more. */
  replaceNativeVisualMap?: boolean;
}

const isEncodingScale = (scale: unknown) => isRecord(scale) && [COLOUR_SCALE, SIZE_SCALE].includes(String(scale.id));

/** Puts the scales of colour and size below the plot, and makes room for them. */
export function applyEncodingVisualMaps({ chartOptions, color, size, replaceNativeVisualMap }: ScaleRequests): void {
  if (!color && !size) return;
  const kept = replaceNativeVisualMap ? [] : listOf(chartOptions.visualMap).filter((scale) => !isEncodingScale(scale));
  const scales: unknown[] = [...kept];
  if (color) {
    const bottom = size ? HIGH : LOW;
    scales.push(
      'categories' in color
        ? createCategoryVisualMap({ ...color, bottom })
        : createColorVisualMap({ ...color, bottom }),
    );
  }
  if (size) {
    const [first] = listOf<SeriesOption>(chartOptions.series);
    scales.push(createSizeVisualMap({ colour: first?.itemStyle?.color, ...size, bottom: LOW }));
  }
  change(chartOptions, chartOptions, { visualMap: scales });
  reserveRoom(chartOptions, Boolean(color && size));
}

const isAtBottom = ({ show, top, bottom, OffsetStartY }: LegendOption) =>
  show !== false && ((bottom !== undefined && bottom !== null) || top === 'bottom' || OffsetStartY === 'bottom');

function reserveRoom(chartOptions: ChartOption, hasBoth: boolean): void {
  const count = hasBoth ? 'both' : 'one';
  const legends = listOf<LegendOption>(chartOptions.legend).filter(isAtBottom);
  for (const legend of legends) {
    change(chartOptions, legend, {
      ...(legend.top === 'bottom' && { top: undefined }),
      ...(legend.OffsetStartY === 'bottom' && { OffsetStartY: undefined }),
      bottom: LEGEND[count],
    });
  }
  const room = (legends.length > 0 ? ROOM_WITH_LEGEND : ROOM)[count];
  const grids = listOf<PlainRecord>(chartOptions.grid);
  if (grids.length === 0) change(chartOptions, chartOptions, { grid: { bottom: room, containLabel: true } });
  // What lies on no grid has margins of its own.
  const boxes = listOf<SeriesOption>(chartOptions.series).filter(({ type = '' }) => BOXED.includes(type));
  for (const box of [...grids, ...boxes, ...listOf<PlainRecord>(chartOptions.geo as PlainRecord)]) {
    const { bottom } = box;
    // Words have a height of their own, which would count before the margin.
    if (box.type === 'wordCloud') change(chartOptions, box, { top: LOW, height: null });
    // A funnel is as high as its type says, wherever it ends.
    if (box.type === 'funnel') change(chartOptions, box, { bottom: room, height: null });
    else if (typeof bottom === 'number') change(chartOptions, box, { bottom: Math.max(bottom, room) });
    else if (bottom === undefined || bottom === null) change(chartOptions, box, { bottom: room });
  }
  if (chartOptions.parallelAxis)
    change(chartOptions, chartOptions, { parallel: { ...(chartOptions.parallel as object), bottom: room } });
  if (chartOptions.polar)
    change(chartOptions, chartOptions, { polar: { ...RAISED, ...(chartOptions.polar as object) } });
}
