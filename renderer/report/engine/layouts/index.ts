/*
 * Chooses how a region is laid out: the layouts are tried in order, and the plain downward
 * expansion takes what they all decline. Two of them are given layOut itself, so that they can
 * pass parts of a region through the same choice.
 */
import { expandBlockRepeat } from './blockRepeat';
import { expandColumns } from './columns';
import { expandCrossTable } from './crossTable';
import { expandRegion } from './expand';
import { expandGroupRepeat } from './groupRepeat';
import type { Layout, LayoutContext, RegionExpansion } from './layout';
import { expandNested } from './nested';
import { expandTieredSubtotal } from './tiered';

/** The first that takes a region lays it out. */
const layouts: readonly Layout[] = [
  expandGroupRepeat(layOut),
  expandNested(layOut),
  expandColumns,
  expandCrossTable,
  expandBlockRepeat,
  expandTieredSubtotal,
];

export function layOut(context: LayoutContext): RegionExpansion {
  for (const layout of layouts) {
    const expansion = layout(context);
    if (expansion) return expansion;
  }
  return expandRegion(context);
}
