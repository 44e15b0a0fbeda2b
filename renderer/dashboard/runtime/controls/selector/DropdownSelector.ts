/*
 * Shows each field of a selector as a searchable select and lays the selects out in a row.
 * Selector drives it: it calls createGroup once per field, arrange on each render, and update
 * whenever a choice may have changed what the groups offer. A pick goes back through choose, after
 * which Selector links all groups anew.
 */
import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { Json } from '../../../../contracts/widget';
import type { ElementWrapper } from '../../../../widgets/base/h';
import { LmSelect } from '../../../../widgets/select/LmSelect';
import { validLength } from '../base/styles';
import type { Chosen } from './chain';
import { type GroupOption, type GroupWidget, Selector } from './Selector';
import { dropdownSelectorSchema } from './schema';
import { groupWidths } from './widths';

/** A drop-down for each field, side by side. */
export class DropdownSelector extends Selector {
  protected override readonly form = 'dropdown';

  definition(): void {
    this.describe({
      type: 'DropdownSelector',
      jsonConfig: dropdownSelectorSchema,
      width: '360px',
      indexCount: [0, -1],
      columnCount: [0, -1],
    });
  }

  protected arrange(groups: readonly ElementWrapper[], style: Json): void {
    const widths = groupWidths(groups.length, style);
    const marginRight = validLength(style.selectorSpacing ?? 8);
    groups.forEach((group, place) => {
      const width = widths[place]!;
      // Percentages add up to about 100 before the margins, so they must shrink: two groups of
      // 50.00% with 8px between them would overflow. Pixel widths keep their size.
      const flex = `0 ${width.endsWith('%') ? 1 : 0} ${width}`;
      group.css({ flex, marginRight: place === groups.length - 1 ? '' : marginRight });
    });
  }

  protected createGroup(place: HTMLElement, label: string, choose: (value: Chosen) => void): GroupWidget {
    const select = new LmSelect<Chosen>(place, {
      label,
      showSearch: true,
      classNames: { popup: 'lm-theme-filter-popup' },
      styles: { popup: getFilterPopupThemeStyles(this) },
      onChange: choose,
    });
    return {
      update(options: readonly GroupOption[], chosen: Chosen) {
        // Options go in before the value, which is one of them.
        select.setOptions(options.map(({ name, value }) => ({ label: name, value })));
        select.setValue(chosen);
      },
      destroy: () => select.destroy(),
    };
  }
}
