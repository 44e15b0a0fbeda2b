import { chartshow } from '../../../charts/core/base/chartshow';
import { isTextOfKey } from '../../../charts/core/base/texts';
import type { LMChart } from '../../../charts/core/LMChart';
import { generateGradientColors } from '../../../charts/core/options/gradients';
import {
  type ColourScale,
  type Extent,
  extentOf,
  type RangeColours,
  setCustomScalePanel,
} from '../../../charts/core/options/valueColours';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import { isMissing, isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { toHexColor } from './convert';
import { getGradientString, getMinAndMaxValue } from './gradients';

/** How marks get their colours by their values, as the panel edits it: pure functions. */

/** Gradients of two or three colours, from low to high values. */
export const RANGE_PRESETS: readonly (readonly string[])[] = [
  ['#dbe9fb', '#1d5b8f'],
  ['#e3f4ec', '#1f9a7a'],
  ['#fdeadb', '#d9622b'],
  ['#f1e6fb', '#7a4fc0'],
  ['#5b86a8', '#f4f1e8', '#c8553d'],
  ['#1f9a7a', '#f7efc9', '#d2497e'],
  ['#3b6fb6', '#7cc6d6', '#f3a712'],
  ['#84c69b', '#ffd166', '#e4572e'],
];

export const isQuantitative = ({ type }: RangeColours): boolean => isTextOfKey(type, 'dingliang');

/** The range of the values that a chart colours. @public */
export function getDataMinandMax(widget: LMChart | undefined): Extent {
  const whole = { min: 0, max: 100 };
  if (!widget) return whole;
  const rangeOf = (part: unknown): Extent | undefined => {
    if (!isRecord(part) || isMissing(part.min) || isMissing(part.max)) return undefined;
    const [min, max] = [Number(part.min), Number(part.max)];
    return Number.isFinite(min) && Number.isFinite(max) ? { min, max } : undefined;
  };
  const { chartOptions, dataHandler, definitions } = widget;
  const [visualMap] = listOf<PlainRecord>(chartOptions.visualMap as PlainRecord);
  const [series] = listOf<SeriesOption>(chartOptions.series);
  const [measure] = dataHandler.bindMeasures;
  return (
    rangeOf(visualMap) ??
    (definitions.type.includes('Gauge') || series?.type === 'gauge' ? rangeOf(series) : undefined) ??
    (measure && extentOf(dataHandler.getDataByColumn(measure.uuid))) ??
    whole
  );
}

/** Starts that divide a range equally, in numbers as short as its steps allow. */
function evenStarts({ min, max }: Extent, count: number): number[] {
  const step = (max - min) / count;
  const places = step > 0 ? Math.min(Math.max(2 - Math.floor(Math.log10(step)), 0), 20) : 0;
  return Array.from({ length: count }, (_, place) => Number((min + step * place).toFixed(places)));
}

const stop = (color: string, value: number, isUse: boolean) => ({ color, value, isUse, label: '' });

/** From pale to the colour of the theme, in five swatches where it is cut; or in three steps. */
export function defaultRangeColours(extent: Extent): Required<Omit<RangeColours, 'type'>> {
  const { primaryColor } = themeManager.tokens;
  const [pale, strong] = ['#dbe9fb', toHexColor(primaryColor) ?? '#1677ff'];
  const colours = generateGradientColors(pale, strong, 3);
  const middle = (extent.min + extent.max) / 2;
  return {
    customColor: {
      scaleNum: 5,
      list: [stop(pale, extent.min, false), stop(colours[1]!, middle, false), stop(strong, extent.max, false)],
    },
    rationColor: { list: stepsOf(colours, extent) },
    colorScale: false,
    colorGroup: [],
  };
}

export const stepsOf = (colours: readonly string[], extent: Extent) => {
  const starts = evenStarts(extent, colours.length);
  return colours.map((color, place) => ({ ...stop(color, starts[place]!, true), label: chartshow.t('kaishi') }));
};

/** The stops that take part. */
const usedStops = ([low, middle, high]: ColourScale['list']): ColourScale['list'] =>
  [low, middle?.isUse ? middle : undefined, high].filter((one) => one !== undefined);

/** The colours that stand for a setting. */
export function updateColorList(value: RangeColours): string[] {
  const list = isQuantitative(value) ? value.rationColor?.list : usedStops(value.customColor?.list ?? []);
  return (list ?? []).map(({ color }) => color);
}

export const evenGradient = (colours: readonly string[]): string => `linear-gradient(to right, ${colours.join(', ')})`;

/** What the strip shows: blocks of steps and swatches, or one gradient in CSS. */
export function stripOf(value: RangeColours, extent: Extent): readonly string[] | string {
  const { colorGroup, customColor, colorScale } = value;
  if (colorGroup?.length) return evenGradient(colorGroup);
  const isCut = !isQuantitative(value) && colorScale && customColor;
  if (isCut) {
    return setCustomScalePanel(customColor, getMinAndMaxValue(customColor.list, extent));
  }
  const stops = usedStops(customColor?.list ?? []);
  return isQuantitative(value) || stops.length === 0 ? updateColorList(value) : getGradientString(stops, extent);
}

/** A setting as its dialog begins with it: whole, and in the colours that are in force. */
export function initDataFormat(value: RangeColours, extent: Extent): RangeColours & { customColor: ColourScale } {
  const own = defaultRangeColours(extent);
  const preset = value.colorGroup ?? [];
  const customColor = value.customColor?.list?.length === 3 ? value.customColor : own.customColor;
  const [low, middle, high] = customColor.list.map((one, place) => {
    if (preset.length === 0) return one;
    const color = [preset[0], preset[1], preset.at(-1)][place]!;
    return place === 1 ? { ...one, color, isUse: preset.length > 2 } : { ...one, color };
  });
  const values = [extent.min, (extent.min + extent.max) / 2, extent.max];
  const list = [low!, middle!, high!].map((one, place) =>
    one.isUse && one.value !== '' ? one : { ...one, value: values[place] },
  );
  const hasSteps = preset.length === 0 && isQuantitative(value) && value.rationColor?.list?.length;
  const shown =
    preset.length > 0 ? preset : list.filter(({ isUse }, place) => place !== 1 || isUse).map(({ color }) => color);
  return {
    type: chartshow.t('zidingyi'),
    colorScale: false,
    ...value,
    customColor: { ...customColor, list },
    rationColor: hasSteps ? value.rationColor : { list: stepsOf(shown, extent) },
  };
}

/** What is saved: of the kind that was not chosen only its defaults, and no ready-made gradient. */
export function chosenColours(value: RangeColours, extent: Extent): RangeColours {
  const { customColor, rationColor } = defaultRangeColours(extent);
  return { ...value, colorGroup: [], ...(isQuantitative(value) ? { customColor } : { rationColor }) };
}
