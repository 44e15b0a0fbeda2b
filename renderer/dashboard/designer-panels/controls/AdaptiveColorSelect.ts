/*
 * Lets an author pick a colour, a gradient or the theme's own colour for one setting, and reports
 * the choice as `config_update`. The field `value` holds what counts, and the picker just displays
 * it. Edits in the picker pass through `report`, which stores the value and then tells it, while
 * `setValue` from outside stores and redraws without telling.
 */
import type { ColourSetting } from '../../../contracts/widget';
import { h } from '../../../widgets/base/h';
import { LmColorPicker } from '../../../widgets/colour-picker/LmColorPicker';
import { getFallbackColor, isAutoColour, normalizeLegacyColor } from '../../records/schema/colours';
import type { SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { fieldOptions } from './KitControl';

type Colour = string | ColourSetting;

/** A colour; where the setting allows it, it may also follow the theme. */
export class AdaptiveColorSelect extends PropertyControl<Colour> {
  readonly el: HTMLElement;
  private value: Colour | undefined;
  private readonly picker: LmColorPicker;

  constructor(private readonly item: SchemaItem) {
    const { key = '', allowAuto, hasGradients } = item;
    super({ key, default: item.default as Colour });
    this.el = h('div', `${cssPrefix}-colour`).el;
    const report = (value: Colour) => {
      this.value = value;
      // The text beside the colour says the new one too.
      this.picker.setAutoSelected(isAutoColour(value));
      this.trigger('config_update', { key, value });
    };
    this.picker = new LmColorPicker(this.el, {
      ...fieldOptions(item),
      allowAuto: Boolean(allowAuto),
      mode: hasGradients ? ['single', 'gradient'] : 'single',
      autoText: t('gensuizhuti'),
      // Asks `this.value` before the colour it is handed: while the setting follows the theme, the
      // picker holds a fallback colour whose hex code would pass for a choice of the author.
      showText: (colour) => {
        if (isAutoColour(this.value)) return t('gensuizhuti');
        if (!this.value) return t('wu');
        return colour.isGradient() ? t('jianbian') : colour.toHexString();
      },
      onChange: (_, css) => report(css),
      // Unlike a picked colour, this choice needs `show`, which swaps the last colour in the
      // picker for the fallback.
      onAuto: () => {
        report({ mode: 'auto' });
        this.show();
      },
    });
    this.setValue(item.default as Colour);
  }

  getValue(): Colour | undefined {
    return this.value;
  }

  setValue(value: Colour | undefined): void {
    this.value = value;
    this.show();
  }

  destroy(): void {
    this.picker.destroy();
    this.el.remove();
  }

  private show(): void {
    const isAuto = isAutoColour(this.value);
    const colour = isAuto ? getFallbackColor(this.item) : normalizeLegacyColor(this.value, this.item);
    if (colour) this.picker.setValue(String(colour));
    // An empty colour skips `picker.setValue` above, so the cleared state has to be set here; the
    // next real colour lifts it again.
    this.picker.setCleared(!colour);
    this.picker.setAutoSelected(isAuto);
  }
}
