import type { Block, Choice } from '../../core/definition/Block';
import { choice, drawnFont, shown } from '../../core/definition/blocks/settings';

/** How the names of nodes and other marks look that are labelled from the start. */
export const nameStyleBlock = (positions: readonly Choice[] = []): Block => ({
  title: 'biaoqianyangshi',
  key: 'labelStyle',
  children: [
    shown(true, [...(positions.length > 0 ? [choice('weizhi', 'position', [...positions])] : []), drawnFont()]),
  ],
});
