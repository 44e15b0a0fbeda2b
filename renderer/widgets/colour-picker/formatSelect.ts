/*
 * Puts a small select into the panel and passes its choice to the owner, which then rebuilds the
 * panel, this select included.
 */
import { h } from '../base/h';
import { LmSelect, type SelectOption } from '../select/LmSelect';
import { type ColourFormat, FORMAT_HEX, FORMAT_HSB, FORMAT_RGB, type PanelOwner } from './types';

const FORMATS: SelectOption<ColourFormat>[] = [
  { value: FORMAT_HEX, label: 'HEX' },
  { value: FORMAT_RGB, label: 'RGB' },
  { value: FORMAT_HSB, label: 'HSB' },
];

/** The choice of the text format, whose list hangs in the picker's popup. */
export function createFormatSelect(owner: PanelOwner): { el: HTMLElement; destroy(): void } {
  const holder = h('div', `${owner.prefix}-format-select`);
  const select = new LmSelect(holder.el, {
    options: FORMATS,
    value: owner.format,
    size: 'small',
    variant: 'borderless',
    // Inside the popup, a click in the list counts as one in the panel.
    getPopupContainer: () => owner.popup,
    classNames: { popup: `${holder.el.className}-dropdown` },
    style: { width: 'auto' },
    styles: { popup: { minWidth: '68px' } },
    // With no format chosen, hex is used.
    onChange: (format) => owner.setFormat(format ?? FORMAT_HEX),
  });
  return { el: holder.el, destroy: () => select.destroy() };
}
