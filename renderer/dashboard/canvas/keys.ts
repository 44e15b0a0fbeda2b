/*
 * Turns key presses on the window into actions of one canvas. A press first passes checks on focus
 * and visibility, then is looked up as a function, and only a key that has one loses its default
 * effect. Copy and paste share the clipboard object handed in, so canvases given the same object
 * can exchange layers.
 */
import { areKeysAtRest } from '../../platform/keysAtRest';
import { listen, type Release } from '../../widgets/base/events';
import type { CanvasClipboard } from './contracts';
import type { DashboardCanvas } from './DashboardCanvas';
import { lockedWidgets } from './edits/flags';
import { chartsById, containerOf, isFlow } from './edits/layers';
import { boxOf, withBoxes } from './edits/place';

const ARROWS: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
const FAR = 10;

/** The keys of a canvas. They belong to it while the focus is in no other one. */
export function listenKeys(canvas: DashboardCanvas, clipboard: CanvasClipboard = {}): Release {
  const copy = () => {
    clipboard.copied = { page: canvas.getConfig(), layers: canvas.selectedLayers };
  };
  // Runs only once something has been copied; runOf offers it on no other terms.
  const paste = () => {
    const { layers, page } = clipboard.copied!;
    canvas.paste(layers, page);
    // The next copy lies beside this one, not on it.
    copy();
  };

  const isInside = ({ target }: KeyboardEvent) => target instanceof Element && canvas.el.contains(target);

  // Returns the action instead of running it, so that undefined can mean the key is left to the
  // browser.
  const runOf = (event: KeyboardEvent): (() => unknown) | undefined => {
    // Letters are matched without regard to Shift or Caps Lock, while names such as Enter keep
    // their case.
    const key = event.key.length === 1 ? event.key.toLowerCase() : event.key;
    const hasSelection = canvas.selectedLayers.length > 0;
    const arrow = ARROWS[key];
    if (arrow && !event.altKey) return hasSelection ? () => nudge(canvas, arrow, event.shiftKey ? FAR : 1) : undefined;
    if (event.altKey) return undefined;
    if (!event.ctrlKey && !event.metaKey) {
      if (!hasSelection) return undefined;
      // Enter pressed outside the canvas keeps its meaning there, for example on a focused button.
      if (key === 'Enter') return isInside(event) ? () => canvas.editSelection() : undefined;
      if (key === 'Escape') return () => canvas.clearSelection();
      return key === 'Delete' || key === 'Backspace' ? () => canvas.deleteSelection() : undefined;
    }
    if (key === '+' || key === '=') return () => canvas.scale_change('add');
    if (key === '-') return () => canvas.scale_change('reduce');
    // Zoom and paste come before the check of the selection because they work without one.
    if (key === 'v') return clipboard.copied && paste;
    if (!hasSelection) return undefined;
    if (key === 'c') return copy;
    if (key === 'h') return () => canvas.toggleSelectionShown();
    if (key === 'l') return () => canvas.toggleSelectionLock();
    if (key === 'g') return () => (event.shiftKey ? canvas.ungroupSelection() : canvas.groupSelection());
    return undefined;
  };

  return listen(window, 'keydown', (event) => {
    const other = event.target instanceof Element && event.target.closest('.lm-canvas');
    if ((other && other !== canvas.el) || !canvas.el.checkVisibility()) return;
    const run = areKeysAtRest(event, undefined, canvas.el) ? undefined : runOf(event);
    if (!run) return;
    event.preventDefault();
    run();
  });
}

/** Moves the selected widgets by single pixels. None leaves the page on the left or above. */
function nudge(canvas: DashboardCanvas, [right, down]: readonly [number, number], step: number): void {
  const config = canvas.getConfig();
  const { items } = config.layout;
  const charts = chartsById(config);
  const locked = lockedWidgets(config);
  // Locked widgets stay where they are, as do those whose container arranges its content itself.
  const isFree = (id: string) => !locked.has(id) && !isFlow(charts.get(containerOf(id, items, charts) ?? '')?.type);
  const places = canvas
    .getSelection()
    .ids.filter(isFree)
    .map((id) => [id, boxOf(items[id])] as const);
  // The widget nearest to the edge limits all, which keeps their distances: with the leftmost at x
  // 4, a step of 10 to the left moves everything by 4.
  const room = (axis: 'x' | 'y') => Math.max(0, Math.min(...places.map(([, box]) => box[axis])));
  const by = { x: Math.max(right * step, -room('x')), y: Math.max(down * step, -room('y')) };
  const boxes = places.map(([id, { x, y }]) => [id, { x: x + by.x, y: y + by.y }] as const);
  canvas.edit({ kind: 'move', chartIds: places.map(([id]) => id) }, withBoxes(config, new Map(boxes)));
}
