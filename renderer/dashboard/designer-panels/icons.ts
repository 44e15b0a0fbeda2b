import { lines } from '../../widgets/base/icons';

export const COG_SVG = lines(
  'M8 5.8a2.2 2.2 0 1 0 0 4.4 2.2 2.2 0 0 0 0-4.4Z',
  'M6.7 1.8l-.3 1.6-1.5.9-1.6-.6L2 5.9l1.3 1.1v2L2 10.1l1.3 2.2 1.6-.6 1.5.9.3 1.6h2.6l.3-1.6 1.5-.9 1.6.6 1.3-2.2L12.7 9V7L14 5.9l-1.3-2.2-1.6.6-1.5-.9-.3-1.6Z',
);
export const DRAG_SVG = lines('M2.5 4.5h11', 'M2.5 8h11', 'M2.5 11.5h11');
export const OPEN_FOLDER_SVG = lines('M2 13V3h4.3L8 4.9h5V7', 'M2 13l1.9-6h10.9l-1.9 6Z');
export const NUMBER_SVG = lines('m6.6 2.5-1.6 11', 'M11 2.5l-1.6 11', 'M2.9 5.9h10.6', 'M2.5 10.1h10.6');
export const TEXT_SVG = lines('M3 4.6V2.8h10v1.8', 'M8 2.8v10.4', 'M6 13.2h4');
