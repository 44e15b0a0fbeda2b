/** In all, about as much as a wall screen shows. */
const MOST_PIXELS = 12_000_000;

/** Canvases that no pane needs, the last one first. A clean-up of memory takes them. */
let spare: WeakRef<HTMLCanvasElement>[] = [];

/**
 * A canvas for a pane. The memory of a new one takes longer to get than all that is painted on it, so a sheet that comes
 * in place of another one takes over its canvases. Whoever sets their size, also to the same one, empties them.
 */
export function takeCanvas(width: number, height: number): HTMLCanvasElement {
  for (const [place, one] of spare.entries()) {
    const canvas = one.deref();
    if (canvas?.width !== width || canvas.height !== height) continue;
    spare.splice(place, 1);
    return canvas;
  }
  const canvas = document.createElement('canvas');
  // A picture without gaps is quicker to show.
  canvas.getContext('2d', { alpha: false });
  return canvas;
}

/** Keeps a canvas for the next pane. Where there are enough, the oldest ones go. */
export function leaveCanvas(left: HTMLCanvasElement): void {
  left.remove();
  let pixels = 0;
  spare = [new WeakRef(left), ...spare].filter((one) => {
    const canvas = one.deref();
    if (!canvas) return false;
    pixels += canvas.width * canvas.height;
    if (pixels > MOST_PIXELS) releaseCanvas(canvas);
    return pixels <= MOST_PIXELS;
  });
}

/** A canvas keeps its pixels until the next clean-up of memory, unless it has none. */
export function releaseCanvas(canvas: HTMLCanvasElement): void {
  canvas.width = 0;
  canvas.height = 0;
  canvas.remove();
}
