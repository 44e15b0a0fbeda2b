/** "rightTop" is the place of a submenu: beside its entry, from the same top edge. */
export type Placement =
  'top' | 'topLeft' | 'topRight' | 'bottom' | 'bottomLeft' | 'bottomRight' | 'left' | 'right' | 'rightTop';

export interface PlacementRules {
  placement?: Placement;
  /** Pixels between anchor and popup. */
  gap?: number;
  /** The popup is at least as wide as its anchor and as this many pixels. */
  minWidth?: number;
  /** When the popup would come closer than this to the viewport's edge, it goes to the side with more luck. */
  flip?: number;
  /** The popup is moved along its anchor to keep this distance from the viewport's edges. */
  clamp?: number;
  /** A popup that is too high for either side covers its anchor rather than leave the viewport. */
  shift?: boolean;
}

export interface Size {
  width: number;
  height: number;
}

type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom' | 'width' | 'height'>;

export type Side = 'top' | 'bottom' | 'left' | 'right';

/** What has to stay free beyond a popup that was turned to the other side. */
const TURNED_MARGIN = 4;

/** Where a popup stands beside its anchor, in viewport pixels, and on which side it ended up. */
export function placeBeside(
  anchor: Box,
  popup: Size,
  viewport: Size,
  { placement = 'bottomLeft', gap = 4, flip, clamp, shift }: PlacementRules,
): { left: number; top: number; side: Side } {
  if (placement === 'left' || placement === 'right' || placement === 'rightTop') {
    const [toLeft, toRight] = [anchor.left - popup.width - gap, anchor.right + gap];
    let side: Side = placement === 'left' ? 'left' : 'right';
    if (flip !== undefined) {
      const [fitsLeft, fitsRight] = [toLeft >= TURNED_MARGIN, toRight + popup.width <= viewport.width - flip];
      if (side === 'right' && !fitsRight && fitsLeft) side = 'left';
      else if (side === 'left' && !fitsLeft && fitsRight) side = 'right';
    }
    let top = placement === 'rightTop' ? anchor.top : anchor.top + (anchor.height - popup.height) / 2;
    if (clamp !== undefined) top = Math.max(clamp, Math.min(top, viewport.height - popup.height - clamp));
    return { left: side === 'left' ? toLeft : toRight, top, side };
  }

  const above = anchor.top - popup.height - gap;
  const below = anchor.bottom + gap;
  let side: Side = placement.startsWith('top') ? 'top' : 'bottom';
  if (flip !== undefined) {
    const fitsBelow = below + popup.height <= viewport.height - flip;
    if (side === 'bottom' && !fitsBelow && above >= TURNED_MARGIN) side = 'top';
    else if (side === 'top' && above < TURNED_MARGIN && fitsBelow) side = 'bottom';
  }

  let left = anchor.left + (anchor.width - popup.width) / 2;
  if (placement.endsWith('Left')) left = anchor.left;
  if (placement.endsWith('Right')) left = anchor.right - popup.width;
  if (clamp !== undefined) left = Math.max(clamp, Math.min(left, viewport.width - popup.width - clamp));

  let top = side === 'top' ? above : below;
  if (shift) top = Math.max(TURNED_MARGIN, Math.min(top, viewport.height - popup.height - TURNED_MARGIN));
  return { left, top, side };
}
