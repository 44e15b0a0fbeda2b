/*
 * Turns SVG path strings into small line icons by handing each stroke to `lines` as an argument of
 * its own. All paths are drawn on one grid with its centre near 8,8 and coordinates between 0 and
 * 16, so a new icon has to keep to that range to match the others in size.
 */
import { lines } from '../../widgets/base/icons';

/**
 * The hole is two half circles of radius 2.2 around 8,8, since an SVG arc that ends where it
 * starts draws nothing.
 */
export const COG_SVG = lines(
  'M8 5.8a2.2 2.2 0 1 0 0 4.4 2.2 2.2 0 0 0 0-4.4Z',
  'M6.7 1.8l-.3 1.6-1.5.9-1.6-.6L2 5.9l1.3 1.1v2L2 10.1l1.3 2.2 1.6-.6 1.5.9.3 1.6h2.6l.3-1.6 1.5-.9 1.6.6 1.3-2.2L12.7 9V7L14 5.9l-1.3-2.2-1.6.6-1.5-.9-.3-1.6Z',
);
export const DRAG_SVG = lines('M2.5 4.5h11', 'M2.5 8h11', 'M2.5 11.5h11');
export const OPEN_FOLDER_SVG = lines('M2 13V3h4.3L8 4.9h5V7', 'M2 13l1.9-6h10.9l-1.9 6Z');
export const NUMBER_SVG = lines('m6.6 2.5-1.6 11', 'M11 2.5l-1.6 11', 'M2.9 5.9h10.6', 'M2.5 10.1h10.6');
export const TEXT_SVG = lines('M3 4.6V2.8h10v1.8', 'M8 2.8v10.4', 'M6 13.2h4');
export const UPLOAD_SVG = lines('M8 10.6V2.4', 'M4.6 5.6 8 2.2l3.4 3.4', 'M2.4 10.4v3.2h11.2v-3.2');
export const RESET_SVG = lines('M3 2.6v3.6h3.6', 'M3.3 6.2A5.3 5.3 0 1 1 2.7 9');
/** How a text stands: "left", "center", "right". */
export const ALIGN_ICONS = {
  left: lines('M2 3.5h12', 'M2 8h7.5', 'M2 12.5h10'),
  center: lines('M2 3.5h12', 'M4.2 8h7.6', 'M3 12.5h10'),
  right: lines('M2 3.5h12', 'M6.5 8H14', 'M4 12.5h10'),
};
/**
 * Three strokes, each 0.4 long, stand for dots.
 */
export const MORE_SVG = lines('M3 8h.4', 'M7.8 8h.4', 'M12.6 8h.4');
export const SWAP_SVG = lines('M2.4 5.4h10.4', 'M10 2.6l2.8 2.8L10 8.2', 'M13.6 10.6H3.2', 'M6 13.4l-2.8-2.8L6 7.8');
export const CORNERS_SVG = lines('M2.5 6V2.5H6', 'M10 2.5h3.5V6', 'M13.5 10v3.5H10', 'M6 13.5H2.5V10');
