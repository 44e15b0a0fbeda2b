/*
 * Edits a yes-or-no setting with a small switch, which holds the current value itself: reading and
 * setting go straight to it, and its changes are passed on as `config_update` under the setting's
 * key.
 */
import { cssPrefix } from '../../charts/core/base/cssPrefix';
import { h } from '../../widgets/base/h';
import { LmSwitch } from '../../widgets/choice/LmSwitch';
import { type ControlOptions, PropertyControl } from './PropertyControl';

export class cSwitch extends PropertyControl<boolean> {
  readonly el: HTMLElement;
  private readonly toggle: LmSwitch;

  constructor(option: ControlOptions<boolean> & { label?: string; disabled?: boolean }) {
    super(option);
    const { key, label, disabled } = option;
    this.el = h('div', `${cssPrefix}-switch`).attr('key_name', key).el;
    // A label or disabled state that is missing or falsy is left out of the options altogether.
    this.toggle = new LmSwitch(this.el, {
      checked: Boolean(option.default),
      size: 'small',
      ...(label && { label }),
      ...(disabled && { disabled }),
      onChange: (value) => this.trigger('config_update', { key, value }),
    });
  }

  getValue(): boolean {
    return this.toggle.getChecked();
  }

  setValue(value: unknown): void {
    // Takes any stored form: 1 counts as on, while 0 and a missing value count as off.
    this.toggle.setChecked(Boolean(value));
  }

  destroy(): void {
    this.toggle.destroy();
    this.el.remove();
  }
}
