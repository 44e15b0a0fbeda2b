/*
 * Draws the toolbar's icons as sets of SVG path strings, which `lines` turns into what `icon`
 * accepts.
 */
import { lines } from '../base/icons';

export const LEFT_SVG = lines('M2 3.5h12', 'M2 8h7.5', 'M2 12.5h10');
export const CENTRE_SVG = lines('M2 3.5h12', 'M4.2 8h7.6', 'M3 12.5h10');
/**
 * Every line ends at x = 14: the second runs 6.5 to 14, the third 4 to 14.
 */
export const RIGHT_SVG = lines('M2 3.5h12', 'M6.5 8H14', 'M4 12.5h10');
/**
 * The strokes of 0.4 are the bullets.
 */
export const BULLETS_SVG = lines('M6 3.5h8', 'M6 8h8', 'M6 12.5h8', 'M2.6 3.5h.4', 'M2.6 8h.4', 'M2.6 12.5h.4');
export const NUMBERS_SVG = lines(
  'M7 3.5h7',
  'M7 8h7',
  'M7 12.5h7',
  'M2.4 2.9l1.2-.7v3',
  'M2.2 11.2c.2-1.2 2.2-1 1.8.2L2.2 13.8h2',
);
export const LINK_SVG = lines(
  'M6.6 9.4 9.4 6.6',
  'M7.2 4.6l1.6-1.6a2.9 2.9 0 0 1 4.2 4.2l-1.6 1.6',
  'M8.8 11.4l-1.6 1.6A2.9 2.9 0 0 1 3 8.8l1.6-1.6',
);
export const PICTURE_SVG = lines('M1.8 2.8h12.4v10.4H1.8Z', 'M4.8 5.6h.4', 'M2 11l3.4-3 2.4 2 3-3.4 3.4 3.6');
