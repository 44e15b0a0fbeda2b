/*
 * Builds an outlined icon of stacked layers from several strokes joined into one path.
 */
import { line, svgIcon } from '../../../../shell/ui/icons/frame';

const lined = (...paths: string[]) => svgIcon(16, <path d={paths.join('')} {...line} />);

export const LayersIcon = lined('M8 2.2l6 3.2-6 3.2-6-3.2Z', 'M2 8.2l6 3.2 6-3.2', 'M2 11l6 3.2 6-3.2');
