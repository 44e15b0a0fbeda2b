import { isRecord } from '../../../kernel/records';
import type { ElementWrapper } from '../../../widgets/base/h';
import type { StyleRecord } from '../../../widgets/base/styles';
import type { Background, ComponentModule, ContainerSettings } from '../../contracts';
import { resolveColor, resolveContainerColor } from '../theme/resolveColor';
import { themeManager } from '../theme/ThemeManager';
import { getFixedBackgroundStyles, groundStyles } from './backgrounds';
import { cssLength, cssRadius, isRounded } from './cssValues';

export function getResolvedShadow({ shadow, hoverShadow }: ComponentModule): string {
  if (!shadow) return hoverShadow ? '0px 6px 18px 0px #0000001F' : 'none';
  if (shadow.enabled === false) return 'none';
  const { x = 0, y = 0, blur = 0, spread = 0, color = '#00000000' } = shadow;
  return [...[x, y, blur, spread].map(cssLength), color].join(' ');
}

const LINE = 'linear-gradient(var(--lm-primary-color) 0 0)';
const CORNERS = ['left top', 'right top', 'left bottom', 'right bottom'];

/** A ground with a bright angle in each corner. */
const technologyFrame = (colour = 'transparent'): StyleRecord => ({
  backgroundColor: colour,
  backgroundImage: [...CORNERS, ...CORNERS].map(() => LINE).join(', '),
  backgroundSize: [...CORNERS.map(() => '16px 2px'), ...CORNERS.map(() => '2px 16px')].join(', '),
  backgroundPosition: [...CORNERS, ...CORNERS].join(', '),
  backgroundRepeat: 'no-repeat',
});

/** A bright line along the upper edge. */
const topLine = (colour = 'transparent'): StyleRecord => ({
  backgroundColor: colour,
  backgroundImage: LINE,
  backgroundSize: '100% 3px',
  backgroundPosition: 'left top',
  backgroundRepeat: 'no-repeat',
});

/** A breath of colour that comes from above. */
const glow = (colour = 'transparent'): StyleRecord => ({
  backgroundColor: colour,
  backgroundImage: 'linear-gradient(color-mix(in srgb, var(--lm-primary-color) 14%, transparent), transparent 60%)',
  backgroundSize: '100% 100%',
  backgroundPosition: 'left top',
  backgroundRepeat: 'no-repeat',
});

/** The built-in decorations of frames. */
const FRAME_DECORATIONS: Readonly<Record<string, (colour?: string) => StyleRecord>> = {
  'component-technology-frame': technologyFrame,
  'component-top-line': topLine,
  'component-glow': glow,
};

export function getResolvedBackground(background: Background | undefined): StyleRecord {
  const { type, styleId = '', fallbackColor } = background ?? {};
  if (type === 'style' && Object.hasOwn(FRAME_DECORATIONS, styleId)) return FRAME_DECORATIONS[styleId]!(fallbackColor);
  return getFixedBackgroundStyles(background, { stretchImage: true });
}

/** The frame of a widget as a dashboard's theme has it. */
export function getResolvedAppearanceStyles(component: ComponentModule, { style }: ContainerSettings): StyleRecord {
  const { background, padding, contentPadding, border, radius } = component;
  const borderRadius = cssRadius(radius);
  return {
    boxSizing: 'border-box',
    ...getResolvedBackground(background),
    padding: cssLength(padding ?? (contentPadding ? '0px' : (style?.padding ?? '0px'))),
    borderWidth: cssLength(border?.width ?? 0),
    borderStyle: border?.style || 'solid',
    borderColor: border?.color || 'transparent',
    borderRadius,
    boxShadow: getResolvedShadow(component),
    overflow: isRounded(borderRadius) ? 'hidden' : '',
  };
}

/** What a frame takes from its settings as it stands there. */
const FRAME_STYLES = ['borderWidth', 'borderStyle', 'borderRadius', 'opacity'];

/** The record that the corner control writes wins over the plain size beside it. */
const radiusOf = ({ customRadius, borderRadius }: Record<string, unknown>): string =>
  cssRadius(isRecord(customRadius) && customRadius.useVal ? customRadius : borderRadius);

/** A shadow as CSS has it, or as the designer writes it: a switch with its measures beside it. Tabs have other names for them. */
function shadowOf({ boxShadow, boxShadowColor, ...style }: Record<string, unknown>): string {
  if (typeof boxShadow !== 'boolean') return String(boxShadow ?? '');
  if (!boxShadow) return 'none';
  const { boxShadowLevel = 0, boxShadowVertical = 0, boxShadowBlur = 5, boxShadowLength = 2 } = style;
  const { boxShadowOffsetX = boxShadowLevel, boxShadowOffsetY = boxShadowVertical } = style;
  const { boxShadowSpread = boxShadowLength } = style;
  const measures = [boxShadowOffsetX, boxShadowOffsetY, boxShadowBlur, boxShadowSpread].map(cssLength);
  return [...measures, resolveColor(boxShadowColor) || themeManager.tokens.surfaceShadowColor].join(' ');
}

/** The frame of a widget as its own settings have it. */
export function updateRootStyle(
  root: ElementWrapper,
  container: ContainerSettings,
  component: ComponentModule = {},
  content?: ElementWrapper,
): void {
  const style = container.style ?? {};
  root.css({ boxSizing: 'border-box', ...groundStyles(style) });
  const given = Object.fromEntries(FRAME_STYLES.map((name) => [name, style[name]]));
  const borderRadius = radiusOf(style);
  root.css({
    ...(given as StyleRecord),
    borderWidth: cssLength(given.borderWidth),
    borderStyle: String(given.borderStyle || (given.borderWidth ? 'solid' : '')),
    borderColor: resolveContainerColor(style.borderColor, 'border'),
    borderRadius,
    boxShadow: shadowOf(style),
    padding: cssLength(component.contentPadding ? (component.padding ?? '0px') : style.padding),
    overflow: isRounded(borderRadius) ? 'hidden' : '',
  });
  content?.css({ boxSizing: 'border-box', padding: cssLength(component.contentPadding) });
}
