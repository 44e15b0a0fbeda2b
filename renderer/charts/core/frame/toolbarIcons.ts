/*
 * Holds the toolbar's icons as path data passed to `lines`. Coordinates run from about 1.8 to
 * 14.2, a range that keeps a new icon the same size as these.
 */
import { lines } from '../../../widgets/base/icons';

export const ENLARGE_SVG = lines('M9.6 2.4h4v4M13.4 2.6 9.2 6.8M6.4 13.6h-4v-4M2.6 13.4l4.2-4.2');
export const PICTURE_SVG = lines(
  'M2 3h12v10H2ZM2.2 11.2l3.4-3.4 2.8 2.8 2-2 3.4 3.2M10.2 5.4a.7.7 0 1 0 0 1.4.7.7 0 0 0 0-1.4Z',
);
export const TABLE_SVG = lines('M2 2.8h12v10.4H2ZM2 6.2h12M2 9.7h12M6.2 6.2v7');
export const TRUNCATE_SVG = lines('M2.2 3.4h11.6M2.2 7h7.6M2.2 10.6h4M10.4 10.4l2.8 2.8M13.2 10.4l-2.8 2.8');
export const ZOOM_SVG = lines('M1.8 8h12.4M5 5.2h2v5.6H5ZM10 5.2h2v5.6h-2Z');
