/*
 * Builds the pieces of the text progress bar as detached elements, from settings that are already
 * merged. The icon and the value texts are plain boxes, while the bar is a track with a filled
 * part and one or two copies of its label. Nothing here reads data: the share and the texts come
 * in as arguments, and the caller decides the order of the pieces.
 */
import { loadIconFont } from '../../../platform/iconFont';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { cssPrefix } from '../../core/base/cssPrefix';
import { backgroundText, cssLength, getImageStyle } from '../../core/frame/cssValues';
import { cssUrl, resolveThemeAssetUri } from '../../core/theme/assets';
import { resolveColor } from '../../core/theme/resolveColor';
import { followsTheme, PRIMARY, type TextProgressSettings, textLook } from './settings';

const part = (name: string) => h('div', `${cssPrefix}-progress_${name}`);

/** The icon or the picture at the beginning; nothing where the author has none. */
export function iconPart(settings: TextProgressSettings['imageStyle']): ElementWrapper | null {
  const { textIsShow, imageType, imageIcon, imageUpload, imageUrl, imageBoxWeight } = settings;
  if (!textIsShow) return null;
  const box = part('icon').css('width', cssLength(imageBoxWeight));
  // The type goes through Number, so a form that stores '2' works like 2. After that, 1 takes the
  // uploaded picture and every other value the address.
  if (Number(imageType) === 2) {
    // The font is not awaited; the element is returned at once.
    void loadIconFont();
    const look = { color: resolveColor(settings.imageIconColor), fontSize: cssLength(settings.imageIconSize) };
    return box.child(h('i', `fa ${imageIcon}`).css(look));
  }
  const address = resolveThemeAssetUri(Number(imageType) === 1 ? imageUpload : imageUrl);
  return box.css({ backgroundImage: address && cssUrl(address), ...getImageStyle(settings.backgroundStyle) });
}

/** A text beside the bar. */
export const valuePart = (content: Node | string, style: unknown, margin: unknown): ElementWrapper =>
  part('value')
    .css({ ...textLook(style), margin: `0 ${Number(margin) || 0}em` })
    .children(content);

/** The track with its filled part, and the text over both. */
export function barPart(settings: TextProgressSettings['progressBarStyle'], share: number, text: string) {
  const { progressBarHeight, progressBarRadius, progressBarColor, progressBarGradient } = settings;
  const { BarShadowX, BarShadowY, BarShadowBlur, BarShadowSpread, BarShadowColor } = settings;
  // CSS reads the lengths of a box shadow by position: across, down, blur, spread.
  const lengths = [BarShadowX, BarShadowY, BarShadowBlur, BarShadowSpread].map(cssLength).join(' ');
  const [height, borderRadius] = [progressBarHeight, progressBarRadius].map(cssLength);
  // A function, because an element can have only one parent and a themed bar needs two labels.
  const label = () =>
    part('label')
      .css({ ...textLook(settings.progressValueStyle), padding: `0 ${Number(settings.valueMargin) || 0}em` })
      .innerText(text);
  // The width is held between 0 and 100, so a share of 120 fills the track and one of -5 leaves it
  // empty. A gradient goes before the plain colour, and the primary colour comes last.
  const fill = part('fill').css({
    width: `${Math.min(Math.max(share, 0), 100)}%`,
    background: backgroundText(progressBarGradient) || resolveColor(progressBarColor) || PRIMARY,
    borderRadius,
  });
  // The colour of the theme's texts suits the ground, not the bar.
  const isThemed = followsTheme(settings.progressValueStyle);
  // This white copy repeats the label inside the filled part, so it is hidden from screen readers.
  if (isThemed) fill.child(label().css('color', '#fff').attr('aria-hidden', 'true'));
  // The order of children matters, as later ones paint over earlier ones at the same level. A
  // themed label goes below the fill, which brings its white copy; a label with its own colour
  // goes above it.
  return part('track')
    .attr({ role: 'progressbar', 'aria-valuenow': Math.round(share), 'aria-valuetext': text })
    .css({ height, borderRadius, boxShadow: `${lengths} ${resolveColor(BarShadowColor) ?? ''}` })
    .children(...(isThemed ? [label(), fill] : [fill, label()]));
}
