import { h } from '../../widgets/base/h';
import { icon } from '../../widgets/base/icons';
import { DRAG_SVG } from './icons';
import { cssPrefix, t } from './toolkit';

/** What a row is dragged by. `move` does the same for an arrow key, and tells whether that led anywhere. */
export function dragHandle(move: (key: string) => boolean, name = '', prefix: string = cssPrefix): HTMLElement {
  const handle = icon(DRAG_SVG, `${prefix}-drag_handle`);
  const how = t('yongfangxiangjianyidong');
  return h(handle)
    .attr({ role: 'button', tabindex: 0, title: how, 'aria-label': `${name} ${how}`.trim() })
    .on('keydown', (event) => {
      if (!event.key.startsWith('Arrow')) return;
      event.preventDefault();
      if (move(event.key) && handle.isConnected) handle.focus(); // its row has been put elsewhere
    }).el;
}

/** Moves a row before or behind its neighbour. */
export function moveRow(row: Element, key: string, isRow: (neighbour: Element) => boolean = () => true): boolean {
  const neighbour = { ArrowUp: row.previousElementSibling, ArrowDown: row.nextElementSibling }[key];
  if (!neighbour || !isRow(neighbour)) return false;
  if (key === 'ArrowUp') neighbour.before(row);
  else neighbour.after(row);
  return true;
}
