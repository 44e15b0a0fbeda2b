import { isBright, LmColor } from '../../../kernel/colour/LmColor';
import { isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import { lengthOf } from '../../core/options/categoryLabels';
import { interpolateColor } from '../../core/options/gradients';
import type { OptionTarget } from '../../core/options/target';
import { extentOf, setvisualMap } from '../../core/options/valueColours';
import { resolveColor } from '../../core/theme/resolveColor';
import { numberOf } from '../shared/numberOf';
import { firstSeries } from './style';

type Show = (value: unknown) => string;

/** What a step of a scale holds. The first and the last one are open. */
const stepText = (show: Show, from: number, to: number): string => {
  if (from === Number.NEGATIVE_INFINITY) return `< ${show(to)}`;
  return to === Number.POSITIVE_INFINITY ? `≥ ${show(from)}` : `${show(from)} - ${show(to)}`;
};

/** In pixels: a letter, and what lies beside the texts of a scale. */
const LETTER = 12;
const BESIDE_ENDS = 24;
const BESIDE_STEPS = 54;

/** What a scale says of its colours, and the room that it takes. */
function describeScale({ min, max, pieces }: PlainRecord, show: Show): { texts: PlainRecord; room: number } {
  const roomFor = (texts: readonly string[]) => LETTER * Math.max(...texts.map(lengthOf));
  if (!Array.isArray(pieces)) {
    const text = [show(max), show(min)];
    return { texts: { formatter: show, text }, room: BESIDE_ENDS + roomFor(text) };
  }
  const formatter = (from: number, to: number) => stepText(show, from, to);
  const steps = pieces.map(({ gte = Number.NEGATIVE_INFINITY, lt = Number.POSITIVE_INFINITY }) => formatter(gte, lt));
  return { texts: { formatter }, room: BESIDE_STEPS + roomFor(steps) };
}

/** Colours the regions by their values, from the smallest to the largest of those that are shown. */
export function scaleRegions(that: OptionTarget, values: readonly unknown[], show: Show): void {
  const extent = extentOf(values);
  const { chartOptions } = that;
  if (!extent) {
    delete chartOptions.visualMap;
    return;
  }
  setvisualMap({ that, extent });
  const scale = recordOf(chartOptions.visualMap);
  const { texts, room } = describeScale(scale, show);
  chartOptions.visualMap = { ...texts, ...scale };
  if (scale.show) firstSeries(chartOptions).left = room;
}

/** The colour of a value on a scale. */
function colourOn({ min, max, inRange, pieces }: PlainRecord, value: unknown): string | undefined {
  const number = numberOf(value);
  if (number === undefined) return undefined;
  if (Array.isArray(pieces)) {
    return pieces.find(
      ({ gte = Number.NEGATIVE_INFINITY, lt = Number.POSITIVE_INFINITY }) => number >= gte && number < lt,
    )?.color;
  }
  const colours = listOf<string>(recordOf(inRange).color as string[]);
  const share = (number - Number(min)) / (Number(max) - Number(min) || 1);
  const place = Math.min(Math.max(share, 0), 1) * (colours.length - 1);
  const [from, to = from] = colours.slice(Math.floor(place));
  return from && to && interpolateColor(from, to, place % 1);
}

/** From here on, dark letters are easier to read. */
const BRIGHT = 140;
const INK = '#1F2430';

/** A name on its region, with a rim in the colour of that: where it ends beside a small one, it can still be read. */
const nameOn = (colour: string) => ({
  color: isBright(new LmColor(colour), BRIGHT) ? INK : '#FFFFFF',
  textBorderColor: colour,
});

/**
 * Lets the colours of single regions count. The library takes them from the scale, and without one from `areaColor`.
 * Regions without a value keep the plain colour: the scale would show them as the lowest.
 */
export function paintRegions({ chartConfig, chartOptions }: Pick<OptionTarget, 'chartConfig' | 'chartOptions'>): void {
  const series = firstSeries(chartOptions);
  const plain = series.itemStyle?.areaColor;
  const scale = recordOf(listOf(chartOptions.visualMap)[0]);
  const hasOwnText = Boolean(resolveColor(recordOf(recordOf(chartConfig.custom).textStyle).color));
  series.data = series.data?.map((region) => {
    if (!isRecord(region)) return region;
    const own = recordOf(region.itemStyle).color ?? (region.sourceIndex === null ? plain : undefined);
    const shown = own ?? colourOn(scale, region.value);
    const label = typeof shown === 'string' && !hasOwnText && { label: nameOn(shown) };
    if (!own) return { ...region, ...label };
    const itemStyle = { ...recordOf(region.itemStyle), color: own, areaColor: own };
    return { ...region, ...label, visualMap: false, itemStyle };
  });
}
