import type { SeriesOption } from '../../../platform/drawing';
import { type Groups, rowsOfMembers } from '../shared/groups';
import { percentOf } from '../shared/toPct';

/** The bars of one series: those of a member. */
export interface Layer {
  member: unknown;
  /** Its row in each group. */
  rows: (number | undefined)[];
  /** Bars that stand beside each other: the axis of their groups, and their place among the bars of a group. */
  beside?: { axis: number; place: number };
}

/** One series for each member that is left. */
export const stackedLayers = (groups: Groups): Layer[] =>
  rowsOfMembers(groups)
    .map((rows, place) => ({ member: groups.members[place], rows }))
    .filter(({ rows }) => rows.some((row) => row !== undefined));

/**
 * Bars beside each other, without room for members that a group lacks. The drawing library gives all categories of an
 * axis as many places, so that groups of different sizes need axes of their own, which lie on each other. Bars at the
 * same place of different groups may belong to different members, and so to different series.
 */
export function besideLayers(groups: Groups): Layer[] {
  const sizes = [...new Set(groups.rowsOf.map(({ length }) => length))];
  const layers = new Map<string, Layer>();
  groups.rowsOf.forEach((own, group) => {
    own.forEach((row, place) => {
      const member = groups.memberOf[row]!;
      const key = [own.length, place, member].join();
      const axis = sizes.indexOf(own.length);
      const layer = layers.get(key) ?? {
        member: groups.members[member],
        rows: new Array<number | undefined>(groups.categories.length).fill(undefined),
        beside: { axis, place },
      };
      layer.rows[group] = row;
      layers.set(key, layer);
    });
  });
  return [...layers.values()];
}

/** The series of bars that stand beside each other: all of them as wide as those of the largest group. */
export function placeBeside(
  { axis, place }: NonNullable<Layer['beside']>,
  { rowsOf }: Groups,
  { barCategoryGap, barGap }: Record<string, unknown>,
): SeriesOption {
  const largest = Math.max(...rowsOf.map(({ length }) => length));
  const widths = largest + ((largest - 1) * percentOf(barGap, 0)) / 100;
  const barWidth = `${(100 - percentOf(barCategoryGap, 20)) / widths}%`;
  return { xAxisIndex: axis, stack: `place-${place}`, barWidth, barGap: 0 };
}
