/*
 * Rewrites `slotId` in the places of the widgets concerned and lets `settled` bring the layer tree
 * in line. The ids that moved are returned beside the page.
 */
import type { DashboardConfig } from '../../../contracts/dashboard';
import { settled } from './layers';

/** Moves what stands on one tab of a container to another. */
export function reassignSlot(config: DashboardConfig, parent: string, from: string, to: string) {
  const { items } = config.layout;
  const moved = Object.keys(items).filter(
    (id) => String(items[id]!.parentId ?? '') === parent && String(items[id]!.slotId ?? '') === from,
  );
  // The same config and an empty list tell the caller that nothing was moved.
  if (!parent || !from || !to || from === to || moved.length === 0) return { next: config, moved: [] };
  const places = Object.fromEntries(moved.map((id) => [id, { ...items[id], slotId: to }]));
  return { next: settled({ ...config, layout: { ...config.layout, items: { ...items, ...places } } }), moved };
}
