import { isRecord } from '../../../kernel/records';
import type { StyleRecord } from '../../../widgets/base/styles';
import type { Background, ContainerSettings } from '../../contracts';
import { cssUrl, resolveThemeAssetUri } from '../theme/assets';
import { resolveContainerColor } from '../theme/resolveColor';
import { backgroundToCss } from '../theme/visualTheme';
import { backgroundText, getImageStyle } from './cssValues';

interface BackgroundOptions {
  stretchImage?: boolean;
  transparentImageBackground?: boolean;
}

/** The CSS of a part of a frame, such as a title. */
export function getFixedBackgroundStyles(
  background: Background | null | undefined,
  { stretchImage = false, transparentImageBackground = false }: BackgroundOptions = {},
): StyleRecord {
  if (!background || background.type === 'color') {
    return {
      backgroundColor: background?.color ?? 'transparent',
      backgroundImage: 'none',
      backgroundSize: '',
      backgroundPosition: '',
      backgroundRepeat: '',
    };
  }
  if (background.type === 'gradient') {
    const { image, size, repeat } = backgroundToCss(background);
    return {
      backgroundColor: 'transparent',
      backgroundImage: image,
      backgroundSize: size,
      backgroundPosition: '',
      backgroundRepeat: repeat,
    };
  }
  const { uri, fallbackColor, fit, position, repeat } = background;
  return {
    backgroundColor: (!transparentImageBackground && fallbackColor) || 'transparent',
    backgroundImage: uri ? cssUrl(resolveThemeAssetUri(uri)) : 'none',
    backgroundSize: stretchImage ? '100% 100%' : fit || 'cover',
    backgroundPosition: position || 'center center',
    backgroundRepeat: repeat || 'no-repeat',
  };
}

const IMAGE = /^(url|image-set|cross-fade|(repeating-)?(linear|radial|conic)-gradient)\(|^none$/i;

/** A saved picture as a CSS value: an address, or what CSS takes as it is. Nothing when there is none. */
export function normalizeBackgroundImageValue(value: unknown): string | undefined {
  const picture = isRecord(value) ? (value.url ?? value.uri ?? value.value) : value;
  if (typeof picture !== 'string' || picture.trim() === '') return undefined;
  const text = picture.trim();
  return IMAGE.test(text) ? text : cssUrl(text);
}

/** Brings the backgrounds in the settings of a frame to CSS values, in place. */
export function normalizeContainerVisualConfig(container: ContainerSettings): void {
  for (const part of [container.style, container.titleStyle, container.selectorStyle]) {
    if (!isRecord(part)) continue;
    if (typeof part.background === 'string') part.background = part.background.trim();
    if (part.backgroundImage) part.backgroundImage = normalizeBackgroundImageValue(part.backgroundImage) ?? '';
  }
}

/** How a picture fills its box, by a number or as CSS has it; stretched where nothing is said. */
export const pictureSize = (size: unknown): StyleRecord => {
  if (typeof size !== 'string' || size === '' || !Number.isNaN(Number(size))) return getImageStyle(size || 1);
  return {
    backgroundSize: size,
    backgroundRepeat: size === 'auto' ? 'repeat' : 'no-repeat',
    backgroundPosition: 'center',
  };
};

/** What lies behind a part of a frame by its own settings: CSS, or a picture over a colour. */
export function groundStyles(settings: Record<string, unknown>): StyleRecord {
  const { background, backgroundColor, backgroundImage, backgroundSize, ...over } = settings;
  const text = backgroundText(background);
  if (text) return { background: text };
  const picture = normalizeBackgroundImageValue(backgroundImage);
  const placing = ['backgroundRepeat', 'backgroundPosition'].filter((name) => over[name]);
  return {
    // The shorthand first: it clears what the others set.
    background: '',
    backgroundColor: resolveContainerColor(backgroundColor, 'rootBg'),
    ...(picture && {
      backgroundImage: picture,
      ...pictureSize(backgroundSize),
      ...Object.fromEntries(placing.map((name) => [name, String(over[name])])),
    }),
  };
}
