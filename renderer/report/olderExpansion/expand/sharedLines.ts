import { isRowDimension } from '../../engine/data/regionRows';
import { compareTexts } from '../../engine/data/sort';
import { tieredShape } from '../../engine/layouts/tiered';
import { type Group, linesOf } from './group';

/** How many lines each value of a dimension has. */
export type SharedLines = ReadonlyMap<string, number>;

/**
 * Tables side by side that go by the same dimension have each of its values on one row, so that every number stands
 * beside those that belong to it. Each value gets as many lines as the longest table needs.
 */
export function sharedLines(groups: readonly Group[]): SharedLines | undefined {
  const [first] = groups;
  if (groups.length < 2) return undefined;
  const firstOf = ({ plan }: Group) => plan.dimensions.find(isRowDimension);
  const canShare = groups.every((group) => {
    const { plan, frame, sheet } = group;
    const dimension = firstOf(group);
    return (
      plan.layout === 'expand' &&
      !plan.children?.length &&
      !plan.tree &&
      !plan.isImplicitList &&
      dimension?.field === firstOf(first!)?.field &&
      dimension !== undefined &&
      frame.column(dimension.field, dimension.source) !== undefined &&
      !tieredShape(sheet.model, plan)
    );
  });
  if (!canShare) return undefined;
  const lengths = new Map<string, number>();
  for (const group of groups) {
    const dimensions = group.plan.dimensions.filter(isRowDimension);
    const isList = group.plan.noAggregate && dimensions.length === group.plan.dimensions.length;
    for (const member of linesOf(group, dimensions, { isList, isSorted: false }).children) {
      lengths.set(member.value, Math.max(lengths.get(member.value) ?? 0, member.leaves().length));
    }
  }
  // A sort of its own leaves the first table its order, and what only a later one has comes at the end.
  if (first!.plan.sort) return lengths;
  const sign = firstOf(first!)!.sort === 'desc' ? -1 : 1;
  return new Map([...lengths].sort(([one], [other]) => compareTexts(one, other) * sign));
}
