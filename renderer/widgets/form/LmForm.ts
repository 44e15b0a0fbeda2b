import './form.css';
import type { ClassValue } from '../base/cls';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import type { LmFormItem } from './LmFormItem';

export interface FormOptions {
  layout?: 'horizontal' | 'vertical';
  /** Pixels, or a CSS width, for the labels of all rows. */
  labelWidth?: number | string;
  labelAlign?: 'left' | 'right';
  colon?: boolean;
  className?: ClassValue;
  style?: StyleRecord | null;
}

/** The frame of a form. Its rows are put into `nativeElement` and take its label settings. */
export class LmForm extends KitWidget<FormOptions> {
  readonly items = new Set<LmFormItem>();

  constructor(container: Node, options?: FormOptions) {
    super({ layout: 'horizontal', labelAlign: 'right', colon: true }, options);
    const { layout, className, style } = this.options;
    this._root = this._element('div', ['-form', `-form-${layout}`], className);
    applyElementStyles(this._root, style);
    container.appendChild(this._root);
  }

  registerItem(item: LmFormItem): void {
    this.items.add(item);
  }

  unregisterItem(item: LmFormItem): void {
    this.items.delete(item);
  }

  override destroy(): void {
    for (const item of [...this.items]) item.destroy();
    super.destroy();
  }
}
