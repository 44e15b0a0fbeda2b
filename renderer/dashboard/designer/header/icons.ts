/*
 * Holds the pictures of the toolbar and its menus, drawn by `lines` from SVG paths once, when the
 * module loads. The paths stay between 1 and 15 on both axes, so a new picture should keep to that
 * range to match the others in size.
 */
import { lines } from '../../../widgets/base/icons';
import type { AlignCommand } from './align';

export const GROUP_SVG = lines('M2.2 2.2h7v7h-7Z', 'M6.8 6.8h7v7h-7Z');
export const UNGROUP_SVG = lines('M1.8 1.8h5v5h-5Z', 'M9.2 9.2h5v5h-5Z', 'M9.4 4.2h2.4v2.4', 'M4.2 9.4v2.4h2.4');
export const EQUAL_SIZE_SVG = lines('M1.8 4.6h5v6.8h-5Z', 'M9.2 4.6h5v6.8h-5Z', 'M7.2 2.2h1.6', 'M7.2 13.8h1.6');
export const LAYERS_SVG = lines('M8 2.2l6 3.2-6 3.2-6-3.2Z', 'M2 8.2l6 3.2 6-3.2', 'M2 11l6 3.2 6-3.2');
export const CLEAR_GUIDES_SVG = lines('M5 1.8v12.4', 'M1.8 5h12.4', 'M9.4 9.4l4 4', 'M13.4 9.4l-4 4');
export const PHONE_SVG = lines('M4.4 1.6h7.2v12.8H4.4Z', 'M7 12.4h2');
/**
 * Stands on the button that opens the menu; the entries inside take theirs from `ALIGN_ICONS`.
 */
export const ALIGN_SVG = lines('M2 1.8v12.4', 'M4.4 3.6h9v3h-9Z', 'M4.4 9.4h5.6v3H4.4Z');

/**
 * A bar at the end of the arrow marks the commands that go all the way; a bare arrow is a single
 * step.
 */
export const ORDER_ICONS = {
  zIndex_top: lines('M2.4 2.2h11.2', 'M8 13.8V5', 'M4.8 8.2L8 5l3.2 3.2'),
  zIndex_bottom: lines('M2.4 13.8h11.2', 'M8 2.2V11', 'M4.8 7.8L8 11l3.2-3.2'),
  zIndex_top_one: lines('M8 13.4V2.8', 'M4.8 6L8 2.8 11.2 6'),
  zIndex_bottom_one: lines('M8 2.6v10.6', 'M4.8 10L8 13.2l3.2-3.2'),
};

/**
 * The `Record` type demands a picture for every `AlignCommand`, so a new command without one does
 * not compile.
 */
export const ALIGN_ICONS: Readonly<Record<AlignCommand, ReturnType<typeof lines>>> = {
  left: lines('M2.2 1.8v12.4', 'M4.6 3.6h9v3h-9Z', 'M4.6 9.4h5.4v3H4.6Z'),
  center: lines('M8 1.8v1.8', 'M3.4 3.6h9.2v3H3.4Z', 'M8 6.6v2.8', 'M5.2 9.4h5.6v3H5.2Z', 'M8 12.4v1.8'),
  right: lines('M13.8 1.8v12.4', 'M2.4 3.6h9v3h-9Z', 'M6 9.4h5.4v3H6Z'),
  top: lines('M1.8 2.2h12.4', 'M3.6 4.6h3v9h-3Z', 'M9.4 4.6h3V10h-3Z'),
  middle: lines('M1.8 8h1.8', 'M3.6 3.4h3v9.2h-3Z', 'M6.6 8h2.8', 'M9.4 5.2h3v5.6h-3Z', 'M12.4 8h1.8'),
  bottom: lines('M1.8 13.8h12.4', 'M3.6 2.4h3v9h-3Z', 'M9.4 6h3v5.4h-3Z'),
  across: lines('M2 1.8v12.4', 'M14 1.8v12.4', 'M6.2 4.4h3.6v7.2H6.2Z'),
  down: lines('M1.8 2h12.4', 'M1.8 14h12.4', 'M4.4 6.2h7.2v3.6H4.4Z'),
};
