/*
 * Turns the settings and values of an indicator card into elements: an icon, a caption, the main
 * figure and a second figure. The exported builders return lists, empty for a part that is not
 * shown, so that `IndicatorCard` can spread them into its children. Three of them ask
 * `subValueParts`, each with its own position, which puts the second figure in one place at most.
 * `IndicatorCard` finds its rows by the class names set here, so both have to change together.
 */
import { loadIconFont } from '../../../platform/iconFont';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { resolveThemeAssetUri } from '../../core/theme/assets';
import { elementStyle } from '../shared/elementStyles';
import type { CardSettings, CardValue, Icon } from './settings';

/** Each builder makes one part of a card: no elements where the card doesn't show it. */

interface CardValues {
  mainVal: CardValue;
  /** Nothing where there is no second measure. */
  subVal: CardValue | null;
}

/**
 * Later styles win: the caption's `textStyle` overrides `style.text` where both set a property.
 */
const part = (tag: 'div' | 'span', name: string, ...styles: unknown[]) =>
  h(tag, name).css(Object.assign({}, ...styles.map(elementStyle)));

function iconOf({ use, data, address, color, fontSize }: Icon, glyphStyle?: unknown, pictureStyle?: unknown) {
  if (use === 'none') return null;
  // Spread last below, so the icon's own colour and size win over the style passed in.
  const own = elementStyle({ color, fontSize });
  if (use !== 'ICON') {
    return h('img')
      .attr({ src: resolveThemeAssetUri(address), alt: '' })
      .css({ ...elementStyle(pictureStyle), ...own });
  }
  // Not awaited: the element is returned at once, whether or not the font has arrived.
  void loadIconFont();
  return h('i', `fa ${data}`).css({ ...elementStyle(glyphStyle), ...own });
}

const affix = (name: 'prefix' | 'suffix', text: string, style: unknown) =>
  text === '' ? null : part('span', name, style).innerText(text);

export function buildMainIconDom({ mainIcon, mainIconStyle: style }: CardSettings): ElementWrapper[] {
  if (!mainIcon.use) return [];
  // `data` is split off so that it does not end up among the styles of the picture.
  const { data: _address, ...pictureStyle } = style.img;
  const icon = iconOf(mainIcon.icon, style.icon, pictureStyle);
  return [part('div', 'mainIcon_layer', style.layer).child(part('div', 'box', style.box).child(icon))];
}

export function buildMainTextBoxDom(settings: CardSettings, values: CardValues): ElementWrapper[] {
  const { mainText, mainTextStyle: style } = settings;
  const box = part('div', 'mainText_box box', style.box);
  if (mainText.use && mainText.val !== '') {
    const icon = iconOf(mainText.icon, style.icon, style.img);
    box.children(
      icon && part('span', 'icon_box', style.iconBox).child(icon),
      part('span', 'mainText', style.text, mainText.textStyle).innerText(mainText.val),
    );
  }
  // Even with the caption off, the box stays if the second figure sits in it.
  return filled(box.child(subValueAt('mainText', settings, values)));
}

export function buildMainValBoxDom(settings: CardSettings, values: CardValues): ElementWrapper[] {
  const { mainVal, mainValStyle: style } = settings;
  const box = part('div', 'val_box box', style.box);
  if (mainVal.use) {
    const { prefix, val, decimals, unit, suffix } = values.mainVal;
    const icon = iconOf(mainVal.icon);
    // The unit follows the last digits. With val '12', decimals '.5' and unit 'k', this span holds
    // '12' and the one below '.5k'; without decimals the unit goes in here.
    const number = h('span', 'val').child(
      part('span', '', mainVal.textStyle).children(val, decimals === '' ? unit : ''),
    );
    if (decimals !== '') {
      number.child(part('span', 'decimals', mainVal.textStyle, style.decimals).innerText(decimals + unit));
    }
    box.child(
      part('div', 'main_val', style.val).children(
        affix('prefix', prefix, style.prefix),
        number,
        affix('suffix', suffix, style.suffix),
        icon && h('span', 'icon').child(icon),
      ),
    );
  }
  return filled(box.child(subValueAt('mainVal', settings, values)));
}

export function buildSubValBoxDom(settings: CardSettings, values: CardValues): ElementWrapper[] {
  // At 'onlyOne' the second figure gets a box of its own instead of a place beside the caption or
  // the main figure.
  const parts = subValueParts('onlyOne', settings, values);
  return parts ? [part('div', 'subVal_box box', settings.subValStyle.box).children(...parts)] : [];
}

/** An empty box would still take its share of the gaps. */
const filled = (box: ElementWrapper) => (box.el.hasChildNodes() ? [box] : []);

function subValueAt(position: string, settings: CardSettings, values: CardValues): ElementWrapper | null {
  const parts = subValueParts(position, settings, values);
  return parts && h('div', 'sub_val').children(...parts);
}

/** The second value, if this is its place. */
function subValueParts(
  position: string,
  { subVal, subValStyle: style }: CardSettings,
  values: CardValues,
): (ElementWrapper | null)[] | null {
  // A position other than 'mainText', 'mainVal' or 'onlyOne' matches no caller, and the second
  // figure is then not drawn.
  if (!subVal.use || !values.subVal || subVal.val.showPosition !== position) return null;
  const { prefix, val, decimals, unit, suffix } = values.subVal;
  // An entry is null for an empty affix or for an icon set to 'none'.
  return [
    affix('prefix', prefix, style.prefix),
    part('span', 'val', subVal.textStyle).children(val, decimals + unit),
    affix('suffix', suffix, style.suffix),
    iconOf(subVal.icon),
  ];
}
