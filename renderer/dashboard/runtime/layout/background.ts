import { normalizeBackgroundImageValue, pictureSize } from '../../../charts/core/frame/backgrounds';
import { resolveColor } from '../../../charts/core/theme/resolveColor';
import { backgroundToCss } from '../../../charts/core/theme/visualTheme';
import type { CanvasRecord } from '../../../contracts/dashboard';
import type { Background } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import type { StyleRecord } from '../../../widgets/base/styles';
import { groundOf } from '../../records/page';

const SURFACE = 'var(--lm-surface-bg, #fff)';

/** The ground of a page from the forms in which it is saved. */
export function resolveCanvasBackground(setting: unknown, fallback = SURFACE): string {
  if (setting === undefined || setting === null || setting === '') return fallback;
  if (!isRecord(setting)) return String(setting);
  if ('show' in setting) return (setting.show === true && (setting.value as string)) || fallback;
  if (typeof setting.value === 'string') return setting.value || fallback;
  return resolveColor(setting, undefined, fallback);
}

/** The ground reaches under the padding of the page. */
const WHOLE_PAGE = { backgroundOrigin: 'border-box' };

/** The ground of a page that has a theme. */
export function themeBackground(background: Background | undefined): StyleRecord {
  const { color, image, size, repeat, position } = backgroundToCss(background);
  return {
    background: color,
    backgroundImage: image,
    backgroundSize: size,
    backgroundRepeat: repeat,
    backgroundPosition: position,
    ...WHOLE_PAGE,
  };
}

/** The ground of a page of old. Only desktops show its picture. */
export function pageBackground(style: CanvasRecord['style'], previewType: string | undefined): StyleRecord {
  const { backgroundImage, backgroundSize } = style ?? {};
  const picture = previewType === 'app' ? undefined : normalizeBackgroundImageValue(backgroundImage);
  return {
    background: resolveCanvasBackground(groundOf(style)),
    ...(picture && { backgroundImage: picture, ...pictureSize(backgroundSize || 'contain') }),
    ...WHOLE_PAGE,
  };
}
