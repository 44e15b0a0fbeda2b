import './toolbar.css';
import type { SheetToolbarButton } from '../../../contracts/sheet';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { toolbarIconsArray } from '../../grid/designer/toolbarIcons';
import { loadIcons } from '../../grid/draw/icons';
import { USUAL } from './buttons';

const name = `${REPORT_PREFIX}-toolbar`;

/** What stands on a button. A text that its author has left as it was is in the language of the page. */
export function buttonLabel({ type, text }: Pick<SheetToolbarButton, 'type' | 'text'>): string {
  const usual = USUAL[type]?.text ?? '';
  return text && text !== usual ? text : displayText(usual);
}

/** Of buttons whose author has chosen none: theirs is that of the page, light or dark. */
const USUAL_COLOR = '#2c3e50';

export const buttonColor = ({ color }: Pick<SheetToolbarButton, 'color'>): string =>
  color && color.toLowerCase() !== USUAL_COLOR ? color : '';

export const buttonIcon = ({ type, icon }: Pick<SheetToolbarButton, 'type' | 'icon'>): ElementWrapper | undefined =>
  pictureOf(icon) ?? pictureOf(USUAL[type]?.icon);

/** An icon by its name, a drawing of the author's own, or the class of a letter in the icon font. */
export function pictureOf(icon: string | null | undefined): ElementWrapper | undefined {
  if (!icon) return undefined;
  const element = h('span', `${name}_icon`);
  const known = toolbarIconsArray.find((entry) => entry.name === icon);
  if (known) return element.html(known.svg);
  if (icon.startsWith('<?xml')) {
    // As a mask it takes the colour of the button, and can neither run nor load anything.
    const address = `url("data:image/svg+xml;charset=utf-8,${encodeURIComponent(icon)}")`;
    return element.child(h('i', `${name}_drawing`).css('mask-image', address));
  }
  if (!/^(fa|icon)/.test(icon)) return undefined;
  loadIcons().catch(console.error);
  return element.child(h('i', icon));
}
