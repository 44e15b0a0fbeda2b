/*
 * Follows one drag from its start to its drop and turns it into a new component configuration. The
 * start of a chip keeps its place in a ref, `over` works out from that ref and the pointer where a
 * drop would land and holds this in state for drawing, and `drop` hands over to `moveChip`,
 * `dropFields` or `onDrillDrop`. While something hovers, a filled ref means that a chip is moved,
 * an empty one that fields are copied. `end` has to run as well when a chip is let go elsewhere,
 * or the next fields would count as that chip.
 */
import { type DragEvent, useRef, useState } from 'react';
import type { ComponentPageConfig, ShelfField } from '../../../../../contracts/workspace';
import { nameOf } from '../../../query/fields';
import { placeIn, readDraggedChip, readDraggedFields, writeDraggedChip } from '../drag';
import { canMoveShelfField, dropFields, moveChip, type Placement, type ShelfPlace } from './rules';

/** Where what is dragged would land: beside a chip, or as a level below it. */
export interface DropTarget extends ShelfPlace {
  placement: Placement | 'below';
}

interface ChipDragOptions {
  config: ComponentPageConfig;
  onChange(config: ComponentPageConfig): void;
  onDrillDrop(event: DragEvent, root: ShelfField): void;
}

/** Dragging of chips between the shelves, and of fields from the data panel. */
export function useChipDrag({ config, onChange, onDrillDrop }: ChipDragOptions) {
  /** Events follow each other faster than the page is drawn. */
  const source = useRef<ShelfPlace>(undefined);
  const [target, setTarget] = useState<DropTarget>();
  // Dragover fires again and again on one spot. Giving back the last object for an equal target
  // lets React skip the drawing.
  const aim = (next: DropTarget | undefined) =>
    setTarget((last) =>
      last?.queryKey === next?.queryKey && last?.index === next?.index && last?.placement === next?.placement
        ? last
        : next,
    );
  const end = () => {
    source.current = undefined;
    setTarget(undefined);
  };

  /** Nothing where the chip can't go. */
  const targetOf = (event: DragEvent, place: ShelfPlace, isChip: boolean): DropTarget | undefined => {
    const dragged = source.current;
    if (dragged && !canMoveShelfField(dragged.queryKey, place.queryKey)) return undefined;
    // The place is a shelf, not a chip, so its index is already where the fields go in.
    if (!isChip) return { ...place, placement: 'before' };
    const { placement, isInside } = placeIn(event);
    return { ...place, placement: !dragged && isInside && place.queryKey === 'rows' ? 'below' : placement };
  };
  const over = (event: DragEvent, place: ShelfPlace, isChip: boolean) => {
    // Without this the browser refuses the drop. Stopping the event keeps a handler further out
    // from aiming at its own place instead.
    event.preventDefault();
    event.stopPropagation();
    const next = targetOf(event, place, isChip);
    event.dataTransfer.dropEffect = next ? (source.current ? 'move' : 'copy') : 'none';
    aim(next);
  };
  const drop = (event: DragEvent, place: ShelfPlace, root?: ShelfField) => {
    event.preventDefault();
    event.stopPropagation();
    const next = targetOf(event, place, root !== undefined);
    // Read before `end()`, which empties the ref.
    const dragged = source.current ?? readDraggedChip(event);
    end();
    if (!next) return;
    if (next.placement === 'below') return onDrillDrop(event, root!);
    // `dropFields` knows no placement, so behind chip 2 means index 3. `moveChip` adds the
    // placement itself and therefore gets the unshifted `place`.
    const index = next.index + (next.placement === 'after' ? 1 : 0);
    onChange(
      dragged
        ? moveChip(config, dragged, place, next.placement)
        : dropFields(config, { ...place, index }, readDraggedFields(event)),
    );
  };

  return {
    target,
    start(event: DragEvent, place: ShelfPlace, field: ShelfField) {
      event.stopPropagation();
      source.current = place;
      writeDraggedChip(event, place, nameOf(field));
    },
    over,
    drop,
    end,
    leave(event: DragEvent) {
      // Going from the element to one of its own children also fires dragleave; the target stays
      // then.
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) aim(undefined);
    },
  };
}

export type ChipDrag = ReturnType<typeof useChipDrag>;
