import './iconButton.css';
import type { CleanHtml } from '../../kernel/html/markup';
import { type ElementWrapper, h } from '../base/h';
import { icon } from '../base/icons';

/** A small button without a text: its name is heard, and shown to whoever points at it. */
export const iconButton = (drawing: CleanHtml, name: string, onClick?: (event: MouseEvent) => void): ElementWrapper => {
  const button = h('button', 'lm-icon-button').attr({ type: 'button', title: name, 'aria-label': name });
  if (onClick) button.on('click', onClick);
  return button.child(icon(drawing));
};
