type Box = Pick<DOMRect, 'bottom' | 'width'>;

export interface SelectorPlace {
  width: number;
  panelHeight: number;
  treeHeight: number;
  /** From the lower edge of the button that opens it. */
  offset: number;
}

const VIEWPORT_GAP = 24;
const LEAST_HEIGHT = 280;
/** What stands above and below the tree: tabs, search, the line to tick all. */
const CHROME = 172;

/**
 * Where a selector opens: "normal" hangs below the composer, "large" stands in the middle of the window, for a composer that
 * has no room below it.
 */
export function placeDataSelector(
  size: 'normal' | 'large',
  card: Box | undefined,
  trigger: Pick<DOMRect, 'bottom'> | undefined,
  viewportHeight: number,
): SelectorPlace | undefined {
  if (!card) return undefined;
  const isLarge = size === 'large';
  const roomBelow = Math.max(Math.floor(viewportHeight - card.bottom - VIEWPORT_GAP), LEAST_HEIGHT);
  const panelHeight = isLarge
    ? Math.min(Math.max(viewportHeight - 2 * VIEWPORT_GAP, LEAST_HEIGHT), 600)
    : Math.min(roomBelow, 520);
  return {
    width: Math.max(Math.floor(card.width * 0.4), 320),
    panelHeight,
    treeHeight: Math.max(panelHeight - CHROME, 120),
    offset: isLarge && trigger ? Math.floor((viewportHeight - panelHeight) / 2 - trigger.bottom) : 6,
  };
}
