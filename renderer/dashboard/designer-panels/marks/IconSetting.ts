/*
 * Edits a button's icon setting through two child controls, a switch for `open` and a picker for
 * the drawing or picture. `setting` is the state behind both: setValue fills it and hands its
 * parts down, while an update from a child is merged into it by `report`, which stores it first
 * and then tells listeners through config_update. Both children must exist before the constructor
 * calls setValue.
 */
import type { DesignerOptions } from '../../../contracts/designer';
import { recordOf } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import type { SchemaItem } from '../contracts';
import { cSwitch } from '../cSwitch';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix } from '../toolkit';
import { customIcon } from './customIcon';

/** The icon of a button: whether it shows, and one of the author's own in place of the usual one. */
export interface ButtonIcon {
  open?: boolean;
  type?: number;
  color?: unknown;
  icon?: string;
}

export class IconSetting extends PropertyControl<ButtonIcon> {
  readonly el = h('div', `${cssPrefix}-iconSetting`).el;
  private setting: ButtonIcon;
  private readonly toggle: cSwitch;
  private readonly editor: customIcon;

  constructor(item: SchemaItem = {}, options?: Pick<DesignerOptions, 'uploadImage'>) {
    const { key = '', title: label, disabled } = item;
    const own: ButtonIcon = { open: true, ...recordOf(item.default) };
    super({ key, default: own });
    this.setting = own;
    this.toggle = new cSwitch({ key: 'open', default: own.open, label, disabled: Boolean(disabled) });
    this.editor = new customIcon({ key: 'icon', disabled }, options);
    this.toggle.on('config_update', ({ value: open }) => this.report({ ...this.setting, open }));
    // The picker calls its drawing or address `name`, the setting keeps it as `icon`; setValue
    // maps it back the other way.
    this.editor.on('config_update', ({ value: { type, name, color } }) =>
      this.report({ ...this.setting, type, color, icon: name }),
    );
    this.el.append(this.toggle.el, this.editor.el);
    this.setValue(own);
  }

  getValue(): ButtonIcon {
    return this.setting;
  }

  setValue(setting: ButtonIcon | undefined): void {
    // Replaces the whole setting instead of merging into the old one, so undefined gives { open:
    // true }.
    this.setting = { open: true, ...setting };
    const { open, type, color, icon: name } = this.setting;
    this.toggle.setValue(open);
    this.editor.setValue({ type, color, name });
    // Switching off only hides the picker: type, color and icon stay in the setting for when it is
    // switched on again.
    this.editor.el.hidden = !open;
  }

  destroy(): void {
    this.toggle.destroy();
    this.editor.destroy();
    this.el.remove();
  }

  private report(setting: ButtonIcon): void {
    this.setValue(setting);
    this.trigger('config_update', { key: this.option.key, value: setting });
  }
}
