/*
 * Edits the colours that marks take from their values. The menu offers ready-made gradients, a
 * dialog for a custom scale and the way back to the theme. All three end in `report`, which stores
 * the value, redraws the strip and then tells the listeners. The strip depends on the stored value
 * and on the extent of the data in the preview.
 */
import type { Extent, RangeColours } from '../../../charts/core/options/valueColours';
import { recordOf } from '../../../kernel/records';
import type { PanelContext, SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { t } from '../toolkit';
import { ColourMenu, gradientBlock, stripContent } from './ColourMenu';
import { customColorDialog2 } from './customColorDialog2';
import { evenGradient, getDataMinandMax, RANGE_PRESETS, stripOf } from './rangeColours';

/** The colours of marks by their values: a ready-made gradient, or a scale of the author's own. */
export class ColorList extends PropertyControl<RangeColours> {
  readonly el: HTMLElement;
  override readonly isWide = true;
  private value: RangeColours;
  private readonly menu: ColourMenu;

  constructor(
    item: SchemaItem,
    private readonly context: PanelContext,
  ) {
    // Worked out before `super`, when `this` cannot be used yet, so that the option and the field
    // start with the same record.
    const value: RangeColours = recordOf(item.default);
    super({ key: item.key ?? '', default: value });
    this.value = value;
    this.menu = new ColourMenu({
      title: item.title ?? t('yanse'),
      isDisabled: Boolean(item.disabled),
      presets: RANGE_PRESETS.map((colours) => ({
        name: colours.join(', '),
        colours,
        look: gradientBlock(evenGradient(colours)),
      })),
      // Only the colours are replaced; the other settings of the stored scale stay. The copy keeps
      // the shared preset list out of the stored value.
      choose: (colours) => this.report({ ...this.value, colorGroup: [...colours] }),
      actions: [
        { name: t('zidingyiyanse'), run: () => void this.customise() },
        { name: t('gensuizhuti'), run: () => this.report({}) },
      ],
    });
    // The element is the menu's own, so destroying the menu also removes the control from the
    // page.
    this.el = this.menu.el;
    this.show();
  }

  getValue(): RangeColours {
    return this.value;
  }

  setValue(value: RangeColours | undefined): void {
    this.value = recordOf(value);
    this.show();
  }

  destroy(): void {
    this.menu.destroy();
  }

  /**
   * Read anew at each use, since the preview may have other data by then. A redraw of the chart
   * alone does not refresh the strip; `show` has to run.
   */
  private get extent(): Extent {
    return getDataMinandMax(this.context.preview());
  }

  private show(): void {
    this.menu.show(stripContent(stripOf(this.value, this.extent)));
  }

  private async customise(): Promise<void> {
    const edited = await customColorDialog2(this.value, this.extent, this.context);
    // A dialog that gives nothing back changes and reports nothing.
    if (edited) this.report(edited);
  }

  private report(value: RangeColours): void {
    // The strip and `getValue` are up to date before listeners hear of the change.
    this.setValue(value);
    this.trigger('config_update', { key: this.option.key, value });
  }
}
