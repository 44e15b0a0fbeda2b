/*
 * Turns short path strings into the pictures of the toolbar by handing them to `lines`. Most
 * pictures are written out in `ICONS`, where a button finds its own by name. The three for
 * horizontal alignment are computed instead, because they differ only in where their strokes
 * begin. Pictures for border modes are put together on request from `BORDER_LINES`, one call for
 * each mode.
 */
import { lines } from '../../../widgets/base/icons';

/**
 * Stroke widths from the top row to the bottom one. Left and right share their widths, so that the
 * two pictures mirror each other. The widths for the centre are even, which keeps the computed
 * starts on whole numbers.
 */
const ALIGNED = { left: [10, 12, 8], center: [8, 12, 8], right: [10, 12, 8] };

/**
 * Rows stand at 4, 8 and 12, so the strokes are centred vertically on a grid of 16. For `left`
 * this gives "M2 4h10", "M2 8h12" and "M2 12h8".
 */
const align = (side: keyof typeof ALIGNED) =>
  lines(
    ...ALIGNED[side].map((width, row) => {
      // Strokes keep a margin of 2 on both sides. On the right they must all end at 14, so widths
      // 10, 12 and 8 start at 4, 2 and 6; in the centre a width of 8 starts at 4 and ends at 12.
      const left = { left: 2, center: (16 - width) / 2, right: 14 - width }[side];
      return `M${left} ${4 + row * 4}h${width}`;
    }),
  );

/** Drawn on the grid of all icons. */
export const ICONS = {
  import: lines('M8 2.4v7.4', 'M4.9 6.9l3.1 3 3.1-3', 'M2.6 11v2.6h10.8V11'),
  paintformat: lines('M2.6 2.6h9.2v3.6H2.6Z', 'M11.8 4.4h1.8v3.4H8v2', 'M7.2 9.8h1.6v3.8H7.2Z'),
  clearformat: lines('M6 3.4l6.8 6.2-3.6 3.6H5.6L2.6 10.4Z', 'M4.6 8.6l4.2 4'),
  bold: lines('M4.6 2.8h4.2a2.5 2.5 0 0 1 0 5H4.6Z', 'M4.6 7.8h5a2.7 2.7 0 0 1 0 5.4h-5Z'),
  italic: lines('M6.4 2.8h5', 'M4.6 13.2h5', 'M9.2 2.8 6.8 13.2'),
  underline: lines('M4.4 2.6v4.6a3.6 3.6 0 0 0 7.2 0V2.6', 'M3.6 13.6h8.8'),
  strike: lines('M2.4 8h11.2', 'M11 5.2c0-1.6-1.2-2.4-3-2.4s-3 .9-3 2.2', 'M5 10.8c0 1.6 1.3 2.4 3.1 2.4s3-.9 3-2.4'),
  color: lines('M4.2 10.4 8 2.6l3.8 7.8', 'M5.6 7.8h4.8'),
  bgcolor: lines('M7 2.6l5.2 5.2-4.4 4.4-5-5Z', 'M13.2 10.2c.8 1.2.8 2.2 0 2.6-.8-.4-.8-1.4 0-2.6Z'),
  borders: lines('M2.6 2.6h10.8v10.8H2.6Z', 'M8 2.6v10.8', 'M2.6 8h10.8'),
  merge: lines(
    'M2.6 3.2h10.8v9.6H2.6Z',
    'M4.6 8h2.6',
    'M6 6.6l1.4 1.4L6 9.4',
    'M11.4 8H8.8',
    'M10 6.6l-1.4 1.4L10 9.4',
  ),
  left: align('left'),
  center: align('center'),
  right: align('right'),
  top: lines('M2.6 2.8h10.8', 'M8 13V5.6', 'M5.4 8 8 5.4 10.6 8'),
  middle: lines('M2.6 8h10.8', 'M8 2v3.4', 'M6.4 4 8 5.6 9.6 4', 'M8 14v-3.4', 'M6.4 12 8 10.4 9.6 12'),
  bottom: lines('M2.6 13.2h10.8', 'M8 3v7.4', 'M5.4 8 8 10.6 10.6 8'),
  textwrap: lines('M2.4 3.4h11.2', 'M2.4 8h9a2.2 2.2 0 0 1 0 4.4H8', 'M9.6 10.8 8 12.4 9.6 14', 'M2.4 12.4h2.8'),
  templates: lines('M2.6 2.8h4.6v4.6H2.6Z', 'M8.8 2.8h4.6v4.6H8.8Z', 'M2.6 9h4.6v4.2H2.6Z', 'M8.8 9h4.6v4.2H8.8Z'),
  table: lines('M2.4 2.8h11.2v10.4H2.4Z', 'M2.4 6.2h11.2', 'M6.2 6.2v7', 'M2.4 9.8h11.2'),
  warning: lines('M2.4 2.8h11.2v4H2.4Z', 'M2.4 10h5.2', 'M2.4 13.2h3.4', 'M9 13.4l2.4-4.6 2.4 4.6Z'),
  link: lines(
    'M6.6 9.4a2.6 2.6 0 0 0 3.7 0l2.4-2.4a2.6 2.6 0 0 0-3.7-3.7L8 4.3',
    'M9.4 6.6a2.6 2.6 0 0 0-3.7 0L3.3 9a2.6 2.6 0 0 0 3.7 3.7l1-1',
  ),
  picture: lines('M2.4 3h11.2v10H2.4Z', 'M2.4 11l3.4-3.4L9 10.8l1.8-1.8 2.8 2.6', 'M10.4 5.8h.1'),
  sheet: lines('M2.4 2.8h11.2v10.4H2.4Z', 'M6.2 2.8v10.4', 'M9.8 2.8v10.4'),
  paper: lines('M3.8 2.2h5.4l3 3v8.6H3.8Z', 'M9.2 2.2v3h3', 'M6 8.4h4', 'M6 11h4'),
  print: lines('M4.4 5.6V2.2h7.2v3.4', 'M4.4 11.4H2.2V5.6h11.6v5.8h-2.2', 'M4.4 9.2h7.2v4.6H4.4Z'),
  watermark: lines(
    'M8 2.2c2.4 2.8 3.8 4.9 3.8 6.9a3.8 3.8 0 0 1-7.6 0C4.2 7.1 5.6 5 8 2.2Z',
    'M6.2 9.6a2 2 0 0 0 1.6 1.6',
  ),
  groups: lines('M2.6 3.2h4v3h-4Z', 'M9.4 6.2h4v3h-4Z', 'M9.4 10.8h4v3h-4Z', 'M4.6 6.2v6.1h4.8', 'M4.6 7.7h4.8'),
  filter: lines('M2.4 3h11.2L9.4 8.2v4.6l-2.8-1.4V8.2Z'),
  more: lines('M3.2 8h.1', 'M8 8h.1', 'M12.8 8h.1'),
  format: lines('M2.6 4.6h7', 'M12.2 4.6h1.2', 'M2.6 11.4h1.2', 'M6.4 11.4h7', 'M10.8 3.2v2.8', 'M5 10v2.8'),
} as const;

/** Which lines of a square with four cells each mode draws: the outer ones first, then across and down. */
const BORDER_LINES: Record<string, readonly string[]> = {
  all: ['M2.6 2.6h10.8v10.8H2.6Z', 'M2.6 8h10.8', 'M8 2.6v10.8'],
  inside: ['M2.6 8h10.8', 'M8 2.6v10.8'],
  horizontal: ['M2.6 8h10.8'],
  vertical: ['M8 2.6v10.8'],
  outside: ['M2.6 2.6h10.8v10.8H2.6Z'],
  left: ['M2.6 2.6v10.8'],
  top: ['M2.6 2.6h10.8'],
  right: ['M13.4 2.6v10.8'],
  bottom: ['M2.6 13.4h10.8'],
  none: ['M4.4 4.4l7.2 7.2', 'M11.6 4.4l-7.2 7.2'],
};

/**
 * The mode must be a key of `BORDER_LINES`. Its type accepts any string, but spreading the missing
 * entry of an unknown mode throws. A new mode therefore needs its strokes there first.
 */
export const borderIcon = (mode: string) => lines(...BORDER_LINES[mode]!);
