import { h } from '../base/h';
import { downOutlined } from '../base/icons';
import { LmDropdown } from '../dropdown/LmDropdown';
import { type ColourFormat, FORMAT_HEX, FORMAT_HSB, FORMAT_RGB, type PanelOwner } from './types';

const FORMATS: { key: ColourFormat; label: string }[] = [
  { key: FORMAT_HEX, label: 'HEX' },
  { key: FORMAT_RGB, label: 'RGB' },
  { key: FORMAT_HSB, label: 'HSB' },
];

/** The choice of the text format, whose list hangs in the picker's popup. */
export function createFormatSelect(owner: PanelOwner): { el: HTMLElement; destroy(): void } {
  const holder = h('div', `${owner.prefix}-format-select`);
  const shown = FORMATS.find(({ key }) => key === owner.format)?.label ?? '';
  const dropdown = new LmDropdown(holder.el, {
    trigger: 'click',
    items: FORMATS,
    children: h('span').children(shown, downOutlined()).el,
    overlayStyle: { minWidth: '68px' },
    getPopupContainer: () => owner.popup,
    onClick: ({ key }) => owner.setFormat(key as ColourFormat),
  });
  return { el: holder.el, destroy: () => dropdown.destroy() };
}
