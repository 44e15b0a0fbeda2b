interface Size {
  width: number;
  height: number;
}

/** What stays free at the window's right edge and at its bottom, and between the field and a panel above it. */
const RIGHT_MARGIN = 5;
const BOTTOM_MARGIN = 15;
const TOP_GAP = 20;
/** How far the panel's pointer stands from its left edge, unless the panel had to move. */
const POINTER_LEFT = 35;

/** Where the panel stands beside its field, in viewport pixels. */
export function placePanel(field: DOMRect, panel: Size, view: Size) {
  const shift = Math.min(view.width - field.left - panel.width - RIGHT_MARGIN, 0);
  const place = { left: field.left + shift, pointer: POINTER_LEFT - shift };
  if (view.height - field.bottom < panel.height && field.top > panel.height + TOP_GAP) {
    return { ...place, side: 'top-start', top: field.top - TOP_GAP - panel.height };
  }
  const lift = Math.max(panel.height - (view.height - field.bottom - BOTTOM_MARGIN), 0);
  return { ...place, side: 'bottom-start', top: field.bottom - lift };
}
