import { lineWidth } from '../draw/lines';

/** The view is cut into bands in both directions: the header, the frozen cells, and those that are scrolled. */
export type BandKind = 'header' | 'frozen' | 'scrolled';
export const BAND_KINDS: readonly BandKind[] = ['scrolled', 'frozen', 'header'];

/** In canvas pixels, from the corner of the view. */
export interface Band {
  start: number;
  length: number;
}

/** Cuts one direction of the view, all given in sheet pixels. */
export function bandsOf(header: number, frozen: number, view: number, ratio: number): Record<BandKind, Band> {
  const end = Math.round(view * ratio);
  const headerEnd = Math.min(Math.round(header * ratio), end);
  const frozenEnd = Math.min(headerEnd + Math.round(frozen * ratio), end);
  // The line behind the last frozen cell belongs to it, wherever the others are scrolled to.
  const line = frozen > 0 ? lineWidth('thin', ratio) : 0;
  return {
    header: { start: 0, length: headerEnd },
    frozen: { start: headerEnd, length: frozen > 0 ? Math.min(frozenEnd + line, end) - headerEnd : 0 },
    scrolled: { start: frozenEnd, length: end - frozenEnd },
  };
}
