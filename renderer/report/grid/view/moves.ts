import type { Direction } from '../contracts';

/** Where the selection goes with the key that ends an edit. */
export const MOVES: Record<string, Direction> = {
  Enter: 'down',
  'Shift+Enter': 'up',
  Tab: 'right',
  'Shift+Tab': 'left',
};
