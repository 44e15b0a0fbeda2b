/** Layers of the page: dialogs, then popups, then notices. */
export const DIALOG_LAYER = 1000;
export const POPUP_LAYER = 1050;

/** Where dialogs and notices hang: nothing else is seen over an element on the full screen. */
export const overlayPlace = (): Element => document.fullscreenElement ?? document.body;

/** The highest layer that an element lies in, 0 when none of its ancestors names one. */
export function layerOf(element: Element | null): number {
  let layer = 0;
  for (let node = element; node; node = node.parentElement) {
    layer = Math.max(layer, Number.parseInt(getComputedStyle(node).zIndex, 10) || 0);
  }
  return layer;
}
