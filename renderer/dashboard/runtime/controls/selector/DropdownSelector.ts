import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { Json } from '../../../../contracts/widget';
import type { ElementWrapper } from '../../../../widgets/base/h';
import { LmSelect } from '../../../../widgets/select/LmSelect';
import { validLength } from '../base/styles';
import type { Chosen } from './chain';
import { type GroupOption, type GroupWidget, Selector } from './Selector';

const PROPORTIONAL = 2;
const FIXED = 3;

const numbersIn = (text: unknown): number[] =>
  String(text ?? '')
    .split(',')
    .filter((part) => part.trim())
    .map(Number);

/** The widths of the groups: equal, by the author's proportions, or in pixels. */
export function groupWidths(count: number, { methodControl, proportion, absolute }: Json): string[] {
  const places = Array.from({ length: count }, (_, place) => place);
  if (Number(methodControl) === FIXED) {
    const widths = numbersIn(absolute);
    return places.map((place) => `${widths[place] || 100}px`);
  }
  const shares = Number(methodControl) === PROPORTIONAL ? numbersIn(proportion).slice(0, count) : [];
  const total = shares.reduce((sum, share) => sum + share, 0);
  const isComplete = shares.length === count && total > 0;
  return places.map((place) => `${(isComplete ? (shares[place]! / total) * 100 : 100 / count).toFixed(2)}%`);
}

/** A drop-down for each field, side by side. */
export class DropdownSelector extends Selector {
  protected override readonly form = 'dropdown';

  definition(): void {
    this.describe({ type: 'DropdownSelector', width: '360px', indexCount: [0, -1], columnCount: [0, -1] });
  }

  protected arrange(groups: readonly ElementWrapper[], style: Json): void {
    const widths = groupWidths(groups.length, style);
    const marginRight = validLength(style.selectorSpacing ?? 8);
    groups.forEach((group, place) => {
      const width = widths[place]!;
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
        select.setOptions(options.map(({ name, value }) => ({ label: name, value })));
        select.setValue(chosen);
      },
      destroy: () => select.destroy(),
    };
  }
}
