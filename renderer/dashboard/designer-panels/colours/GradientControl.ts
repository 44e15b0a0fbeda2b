/*
 * Edits a gradient with a switch, a picker and a button that turns its colours round. Each of the
 * three builds a new setting from the current one and passes it to `report`, which brings the
 * widgets in line through `setValue` and then triggers `config_update`. Calling `setValue`
 * directly updates the widgets without that event.
 */
import { LmColor } from '../../../kernel/colour/LmColor';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmSwitch } from '../../../widgets/choice/LmSwitch';
import { LmColorPicker } from '../../../widgets/colour-picker/LmColorPicker';
import type { SchemaItem } from '../contracts';
import { SWAP_SVG } from '../icons';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { type GradientSetting, normalizeGradientDefault, parseGradientString, reverseColorsOnly } from './gradients';

/**
 * The picker shows this while the setting has no value; it enters the setting itself only once the
 * switch is used.
 */
const FIRST = 'linear-gradient(90deg, #4478e0 0%, #7cc6d6 100%)';

/** A gradient that can be switched off without being lost. */
export class GradientControl extends PropertyControl<GradientSetting> {
  readonly el = h('div', `${cssPrefix}-gradient`).el;
  private setting: GradientSetting;
  private readonly toggle: LmSwitch;
  private readonly picker: LmColorPicker;
  private readonly reverse: ElementWrapper;

  constructor(item: SchemaItem) {
    const { key = '', title: label, disabled: isDisabled } = item;
    const setting = normalizeGradientDefault(item.default);
    super({ key, default: setting });
    this.setting = setting;
    const disabled = Boolean(isDisabled);
    this.toggle = new LmSwitch(this.el, {
      size: 'small',
      label,
      disabled,
      // Switching off changes `show` but keeps `value`, so switching on again brings the same
      // gradient back.
      onChange: (show) => this.report({ ...this.setting, show, value: this.setting.value || FIRST }),
    });
    this.picker = new LmColorPicker(this.el, {
      size: 'small',
      label,
      disabled,
      mode: 'gradient',
      onChange: (_, value) => this.report({ ...this.setting, show: true, value }),
    });
    this.reverse = iconButton(SWAP_SVG, t('fanzhuanyanse'), () => {
      const colour = new LmColor(this.setting.value);
      this.report({ ...this.setting, value: colour.withStops(reverse(colour)).toCssString() });
    }).attr({ disabled: disabled ? '' : null });
    this.el.append(this.reverse.el);
    this.setValue(setting);
  }

  getValue(): GradientSetting {
    return this.setting;
  }

  /**
   * Takes CSS text, a record or nothing: text that is not empty counts as switched on, null as
   * switched off with an empty value.
   */
  setValue(value: unknown): void {
    this.setting = normalizeGradientDefault(value);
    const { show } = this.setting;
    this.toggle.setChecked(show);
    this.picker.setValue(this.setting.value || FIRST);
    this.picker.rootElement.hidden = !show;
    // Turning round needs at least two stops in the setting itself. The gradient that the picker
    // shows in place of an empty value does not count.
    this.reverse.el.hidden = !show || !parseGradientString(this.setting.value);
  }

  destroy(): void {
    this.toggle.destroy();
    this.picker.destroy();
    this.el.remove();
  }

  private report(setting: GradientSetting): void {
    this.setValue(setting);
    this.trigger('config_update', { key: this.option.key, value: setting });
  }
}

/**
 * Colours pass through CSS text because `reverseColorsOnly` swaps strings. Places stay: red 0,
 * blue 30, green 100 becomes green 0, blue 30, red 100.
 */
function reverse(colour: LmColor) {
  const stops = colour.getColors().map(({ percent, color }) => ({ percent, color: color.toCssString() }));
  return reverseColorsOnly(stops).map(({ percent, color }) => ({ percent, color: new LmColor(color) }));
}
