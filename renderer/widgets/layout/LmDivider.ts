/*
 * Puts a separator into a container as soon as it is constructed, horizontal by default.
 */
import './divider.css';
import type { ClassValue } from '../base/cls';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';

export interface DividerOptions {
  direction?: 'horizontal' | 'vertical';
  className?: ClassValue;
  style?: StyleRecord;
}

export class LmDivider extends KitWidget<DividerOptions> {
  constructor(container: Node, options?: DividerOptions) {
    super({ direction: 'horizontal' }, options);
    const { direction, className, style } = this.options;
    // The direction becomes part of a class name and is read only here, so changing the option
    // later turns nothing.
    this._root = this._element('div', ['-divider', `-divider-${direction}`], className);
    this._root.setAttribute('role', 'separator');
    applyElementStyles(this._root, style);
    container.appendChild(this._root);
  }
}
