/*
 * Builds the element that shows a picture as its background, with a border from the settings.
 */
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { normalizeBackgroundImageValue } from '../../core/frame/backgrounds';
import { cssLength, getImageStyle } from '../../core/frame/cssValues';
import { resolveThemeAssetUri } from '../../core/theme/assets';
import { resolveColorForDom } from '../../core/theme/domStyles';
import type { PictureSettings } from './settings';

/** The picture in its border. */
export function pictureOf({ imgStyle, imageBorder }: PictureSettings['image'], address: unknown): ElementWrapper {
  // Only a text is resolved as an address; another form goes on as it is.
  const uri = typeof address === 'string' ? resolveThemeAssetUri(address) : address;
  // The border lies inside the full size thanks to border-box. The shorthand precedes colour and
  // width, as it would reset them if it came later.
  return h('div', 'imageData').css({
    boxSizing: 'border-box',
    width: '100%',
    height: '100%',
    border: '0 solid',
    borderColor: resolveColorForDom(imgStyle.borderColor),
    borderWidth: cssLength(imageBorder),
    backgroundImage: normalizeBackgroundImageValue(uri),
    ...getImageStyle(imgStyle.backgroundStyle),
  });
}
