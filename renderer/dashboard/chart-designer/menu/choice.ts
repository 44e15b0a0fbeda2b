import { h } from '../../../widgets/base/h';
import { CHECK_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import type { DropdownItem } from '../../../widgets/dropdown/MenuList';

export interface MenuEntry extends DropdownItem {
  children?: readonly MenuEntry[];
  run?(): void;
}

/** A choice among others: the one in force has a mark. */
export const choice = (key: string, text: string, isChosen: boolean, run: () => void): MenuEntry => ({
  key,
  label: h('span', 'lmchart-menu_choice').children(isChosen ? icon(CHECK_OUTLINED_SVG) : h('i'), text).el,
  run,
});
