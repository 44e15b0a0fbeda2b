/*
 * Offers a list of options as a drop-down, for one value or for several. The shared base class
 * prepares stored records, chooses the default and collects the settings of the select; the
 * subclasses create it and pass choices on to chooseValues. A single choice is reported at once,
 * while several are gathered as long as the list is open.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { WidgetRecord } from '../../../../contracts/widget';
import { LmSelect, type SelectOptions } from '../../../../widgets/select/LmSelect';
import { BaseFilterControl } from '../base/BaseFilterControl';
import type { Choice } from '../base/options';
import { withCompactTitle } from '../base/title';
import { ChoiceControl, type ChoiceField, entriesOf, fieldOf } from './ChoiceControl';
import { withoutOldCard } from './oldCard';
import { dropDownSchema } from './schema';

abstract class DropDown extends ChoiceControl {
  protected override readonly boxClass = 'select-container';

  static override _normalizeV2(record: WidgetRecord): WidgetRecord {
    // The order matters: the card is removed from the normalized record, and the title step then
    // sees the container that this has left behind.
    return withCompactTitle(withoutOldCard(BaseFilterControl._normalizeV2(record)));
  }

  /** Drop-downs begin with the first option as it is shown. */
  protected override get firstOption(): Choice | undefined {
    // With the source C, A, B sorted upwards, the default is A; the inherited getter would give C,
    // which isn't at the top of the list.
    return this.options[0];
  }

  protected get selectOptions(): SelectOptions {
    return {
      options: entriesOf(this.options),
      placeholder: String(this.effect.textTips || chartshow.t('qingxuanze')),
      showSearch: true,
      allowClear: true,
      classNames: { popup: 'lm-theme-filter-popup' },
      styles: { popup: getFilterPopupThemeStyles(this) },
    };
  }
}

/** A drop-down for one value. */
export class TextDropDown extends DropDown {
  definition(): void {
    this.describe({ type: 'TextDropDown', jsonConfig: dropDownSchema, indexCount: [0, 1], columnCount: [0, 1] });
  }

  protected createField(place: HTMLElement): ChoiceField {
    const select = new LmSelect(place, {
      ...this.selectOptions,
      onChange: (value) => this.chooseValues([value]),
    });
    return fieldOf(select, ([value]) => value);
  }
}

/** A drop-down for several values. They count when its list closes, or when one is taken away. */
export class TextMultiple extends DropDown {
  protected override readonly isMultiple = true;

  definition(): void {
    this.describe({ type: 'textMultiple', jsonConfig: dropDownSchema, indexCount: [0, 1], columnCount: [0, 1] });
  }

  protected createField(place: HTMLElement): ChoiceField {
    // These two belong to one field and together decide when a choice is reported.
    let isOpen = false;
    let isChanged = false;
    // Reads the whole choice from the select, whichever event led here. It names a constant that
    // is declared further down, so it mustn't run before the constructor has returned.
    const report = () => {
      isChanged = false;
      this.chooseValues(select.getValue());
    };
    const select = new LmSelect<unknown, 'multiple'>(place, {
      ...(this.selectOptions as object),
      mode: 'multiple',
      maxTagCount: 'responsive',
      // Three options ticked in an open list cause one report of three values on closing. A tag
      // removed while the list is closed is reported right away.
      onChange: () => {
        isChanged = true;
        if (!isOpen) report();
      },
      onDropdownVisibleChange: (open) => {
        isOpen = open;
        // Opening and closing the list without a change reports nothing, which spares the
        // dashboard a needless update.
        if (!open && isChanged) report();
      },
    });
    return fieldOf(select, (values) => values);
  }
}
