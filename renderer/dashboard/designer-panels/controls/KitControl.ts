import { h } from '../../../widgets/base/h';
import type { SchemaItem } from '../contracts';
import { type ControlOptions, PropertyControl } from '../PropertyControl';
import { cssPrefix } from '../toolkit';

interface KitValue<Value> {
  getValue(): Value;
  setValue(value: Value | null | undefined): void;
  destroy(): void;
}

/** What the widgets of the kit take over from a setting. */
export const fieldOptions = ({ title, disabled, placeholder }: SchemaItem) => ({
  label: title,
  size: 'small' as const,
  ...(disabled !== undefined && { disabled: Boolean(disabled) }),
  ...(placeholder !== undefined && { placeholder: String(placeholder) }),
});

/** One widget of the kit, as a control. */
export class KitControl<Value> extends PropertyControl<Value> {
  readonly el: HTMLElement;
  private readonly widget: KitValue<Value>;

  constructor(
    item: SchemaItem,
    build: (holder: HTMLElement, report: (value: unknown) => void) => KitValue<Value>,
    override readonly isWide = false,
  ) {
    const key = item.key ?? '';
    super({ ...item, key } as ControlOptions<Value>);
    this.el = h('div', `${cssPrefix}-field`).attr('key_name', key).el;
    // Dialogs may hear of the control under a name of their own.
    const event = (item.eventName ?? 'config_update') as 'config_update';
    this.widget = build(this.el, (value) => this.trigger(event, { key, value: value as Value }));
  }

  getValue(): Value {
    return this.widget.getValue();
  }

  setValue(value: Value | undefined): void {
    this.widget.setValue(value);
  }

  destroy(): void {
    this.widget.destroy();
    this.el.remove();
  }
}
