/** How large the page is shown, in percent. */

const STEP = 10;
const LEAST = 20;
const MOST = 200;

export type ZoomStep = 'add' | 'reduce';

/** A whole step that shows the page as a whole. */
export function fittingZoom(view: { width: number; height: number }, page: { width: number; height: number }): number {
  const ratio = Math.min(view.width / page.width, view.height / page.height);
  return Math.max(LEAST, Math.round(ratio * 10) * STEP);
}

export function nextZoom(zoom: number, step?: ZoomStep): number {
  if (step === 'add' && zoom < MOST) return zoom + STEP;
  if (step === 'reduce' && zoom > LEAST) return zoom - STEP;
  return zoom;
}
