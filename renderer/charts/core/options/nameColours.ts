import { isRecord, listOf, recordOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { themeManager } from '../theme/ThemeManager';
import type { OptionTarget } from './target';

/**
 * The places of names in a palette. They stay while the widget is there, so that another filter gives no name the colour
 * that another one had.
 */
export class PalettePlaces {
  readonly #lists = new Map<string, { places: Map<string, number>; next: number }>();

  /** The places of names that are shown together; `of` says what they are names of. All differ as long as there are colours. */
  take(of: string, names: readonly string[], colours = Number.POSITIVE_INFINITY): ReadonlyMap<string, number> {
    const list = this.#lists.get(of) ?? { places: new Map<string, number>(), next: 0 };
    this.#lists.set(of, list);
    const { places } = list;
    const shown = [...new Set(names)];
    const canDiffer = shown.length <= colours;
    const taken = new Set<number>();
    const isFree = (place: number) => !canDiffer || !taken.has(place % colours);
    const known = shown.filter((name) => places.has(name)).sort((one, other) => places.get(one)! - places.get(other)!);
    const lost = known.filter((name) => {
      const place = places.get(name)!;
      const hasLost = !isFree(place);
      taken.add(place % colours);
      return hasLost;
    });
    for (const name of [...shown.filter((one) => !places.has(one)), ...lost]) {
      while (!isFree(list.next)) list.next++;
      taken.add(list.next % colours);
      places.set(name, list.next++);
    }
    return places;
  }
}

/** Of a tree, what stands at its top, from the largest. */
const largestFirst = (series: SeriesOption) => series.data?.toSorted((one, other) => sizeOf(other) - sizeOf(one));
const sizeOf = (item: unknown): number => {
  const { value, children } = recordOf(item);
  return listOf(children).reduce<number>((sum, child) => sum + sizeOf(child), Number(value) || 0);
};

/** For kinds whose marks the library colours by their names: these, in the order in which it does so. */
const MARKS: Readonly<Record<string, (series: SeriesOption, target: OptionTarget) => readonly unknown[] | undefined>> =
  {
    pie: ({ data }) => data,
    funnel: ({ data }) => data,
    treemap: largestFirst,
    sunburst: largestFirst,
    sankey: ({ data }) => data,
    graph: ({ categories }) => listOf(categories),
    themeRiver: ({ data }) => data?.map((point) => listOf(point)[2]),
    boxplot: (_, { chartOptions: { xAxis, yAxis } }) =>
      [xAxis, yAxis].flatMap((axis) => listOf<AxisOption>(axis)).find(({ type }) => type === 'category')?.data,
  };

/** The names that stand for members of a dimension, each in a colour of its own; none where colours tell measures apart. */
function namesOfMembers(target: OptionTarget): string[] {
  const { chartOptions, dataHandler, definitions } = target;
  if (dataHandler.renderIndexs.length === 0) return [];
  const all = listOf<SeriesOption>(chartOptions.series);
  const [first] = all;
  const marks = definitions.seriesShow === 'member' ? all : first && MARKS[first.type ?? '']?.(first, target);
  return (marks ?? []).map((mark) => String((isRecord(mark) ? mark.name : mark) ?? ''));
}

/** The colours of a chart, in their order. */
export const paletteOf = ({ chartOptions }: Pick<OptionTarget, 'chartOptions'>): readonly unknown[] =>
  listOf(chartOptions.color ?? themeManager.tokens.colorPalette);

const NO_PLACES: ReadonlyMap<string, number> = new Map();

/** By name, the places of members in the palette. */
export function placesOfMembers(target: OptionTarget, names = namesOfMembers(target)): ReadonlyMap<string, number> {
  if (names.length === 0) return NO_PLACES;
  const fields = target.dataHandler.renderIndexs.map(({ field, name }) => field ?? name).join();
  return target.palettePlaces.take(fields, names, paletteOf(target).length);
}

/** Hands the library its colours in the order of the names that it will ask for. */
export function keepNameColours(target: OptionTarget): void {
  const names = [...new Set(namesOfMembers(target))];
  const places = placesOfMembers(target, names);
  if (names.every((name, position) => places.get(name) === position)) return;
  const palette = paletteOf(target);
  const own = names.map((name) => palette[places.get(name)! % palette.length]);
  target.chartOptions.color = [...own, ...palette.filter((colour) => !own.includes(colour))] as string[];
}
