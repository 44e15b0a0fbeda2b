import type { ColourScale, Extent } from '../../../charts/core/options/valueColours';
import { parseGradient } from '../../../kernel/colour/gradient';
import { isRecord } from '../../../kernel/records';

/** The ends of a scale: those of the data, unless the author has set their values. */
export function getMinAndMaxValue(list: ColourScale['list'], { min, max }: Extent): Extent {
  const [low, high] = [list[0], list.at(-1)];
  return { min: low?.isUse ? Number(low.value) : min, max: high?.isUse ? Number(high.value) : max };
}

/** What a scale looks like, as CSS. A middle stands where its value lies between the ends. */
export function getGradientString(stops: ColourScale['list'], extent: Extent): string {
  const [low, middle, high] = stops;
  if (!high) return `linear-gradient(to right, ${stops.map(({ color }) => color).join(', ')})`;
  const { min, max } = getMinAndMaxValue(stops, extent);
  const share = Math.min(Math.max((Number(middle!.value) - min) / (max - min || 1), 0), 1);
  const places = [0, Number((share * 100).toFixed(2)), 100];
  const parts = [low!, middle!, high].map(({ color }, place) => `${color} ${places[place]}%`);
  return `linear-gradient(to right, ${parts.join(',')})`;
}

/** The stops of a gradient in CSS; null for what is none, or has a single one. */
export function parseGradientString(text: unknown) {
  const stops = typeof text === 'string' ? parseGradient(text) : null;
  return stops && stops.length > 1 ? stops : null;
}

export interface GradientSetting {
  show: boolean;
  value: string;
}

export function normalizeGradientDefault(value: unknown): GradientSetting {
  if (typeof value === 'string') return { show: value !== '', value };
  if (!isRecord(value)) return { show: false, value: '' };
  return { ...value, show: value.show === true, value: String(value.value ?? '') };
}

/** The same places with the colours in the other order. */
export const reverseColorsOnly = <Stop extends { color: string }>(stops: readonly Stop[]): Stop[] =>
  stops.map((stop, place) => ({ ...stop, color: stops.at(-1 - place)!.color }));
