import type { ThemeConfig } from 'antd';
import { hexToRgb, type Rgb } from '../../../kernel/colour/convert';
import { darkColors, lightColors } from './palette';

export const AVAILABLE_SKINS = ['default', 'orange', 'red', 'yellow', 'green', 'cyan', 'purple'] as const;
export type Skin = (typeof AVAILABLE_SKINS)[number];

type LibraryTokens = NonNullable<ThemeConfig['token']>;

interface SkinBase {
  primary: string;
  dark: string;
  /** Text on the primary colour, where white would be too faint. */
  onPrimary?: string;
  /** Text in the primary colour on a light page, where it has to be deeper than a button. */
  link?: string;
}

// Somewhat deeper than the swatches in the settings, so that white text stands on them.
const skins: Record<Skin, SkinBase> = {
  default: { primary: lightColors.qnColorPrimary, dark: darkColors.qnColorPrimary },
  orange: { primary: '#E86F00', dark: '#F28322', link: '#B85600' },
  red: { primary: '#E83A00', dark: '#F8623A', link: '#D13400' },
  yellow: { primary: '#E5AC00', dark: '#FFD43B', onPrimary: '#1A1A1A', link: '#8A6700' },
  green: { primary: '#3BA00F', dark: '#56B52A', link: '#2F7F0C' },
  cyan: { primary: '#0C9C9C', dark: '#22B5B5', link: '#0A7D7D' },
  purple: { primary: '#8034EA', dark: '#AB7DF5' },
};

export function skinBase(skin: string): SkinBase {
  return skins[skin as Skin] ?? skins.default;
}

const common: LibraryTokens = {
  fontFamily:
    "'Source Sans 3', 'PingFang SC', 'Microsoft YaHei', 'Noto Sans CJK SC', 'Noto Sans SC', system-ui, sans-serif",
  // One size for texts in components, tables and sidebars; the others are the steps around it.
  fontSize: 13,
  fontSizeSM: 12,
  fontSizeLG: 15,
  fontSizeHeading5: 16,
  borderRadius: 6,
  controlHeight: 32,
};

/** Surfaces, lines and status colours depend on the mode alone. */
function modeTokens(isDark: boolean): LibraryTokens {
  const colors = isDark ? darkColors : lightColors;
  return {
    colorBgLayout: colors.qnColorBgLayout,
    colorBgContainer: colors.qnColorBgContainer,
    colorBgElevated: colors.qnColorBgElevated,
    colorBorder: colors.qnColorBorder,
    colorBorderSecondary: colors.qnColorBorderSecondary,
    colorSplit: colors.qnColorBorderSecondary,
    colorSuccess: colors.qnColorSuccess,
    colorWarning: colors.qnColorWarning,
    colorError: colors.qnColorError,
    colorInfo: colors.qnColorInfo,
    // On a dark page a shadow alone doesn't set off a menu.
    ...(isDark && {
      boxShadowSecondary: `0 0 0 1px ${colors.qnColorBorder}, 0 12px 32px rgba(0, 0, 0, 0.56)`,
      dropShadowPopover: `drop-shadow(0 0 1px ${colors.qnColorBorder}) drop-shadow(0 12px 16px rgba(0, 0, 0, 0.56))`,
    }),
  };
}

/** Grounds in the primary colour, as strong as the palette's own. The library's would turn grey in the green skins. */
function primaryGrounds(primary: string, isDark: boolean): LibraryTokens {
  const { qnColorBgContainer } = isDark ? darkColors : lightColors;
  const [ground, colour] = [hexToRgb(qnColorBgContainer), hexToRgb(primary)];
  const tint = (share: number) => {
    const channel = (name: keyof Rgb) => Math.round(ground[name] + (colour[name] - ground[name]) * share);
    return `rgb(${channel('r')}, ${channel('g')}, ${channel('b')})`;
  };
  return { colorPrimaryBg: tint(isDark ? 0.15 : 0.1), colorPrimaryBgHover: tint(isDark ? 0.24 : 0.16) };
}

/** The component library's own tokens for a skin. */
export function getSkinToken(skin: string, isDark: boolean): LibraryTokens {
  const base = skinBase(skin);
  const colorPrimary = isDark ? base.dark : base.primary;
  return {
    ...common,
    colorPrimary,
    colorLink: (!isDark && base.link) || colorPrimary,
    ...primaryGrounds(colorPrimary, isDark),
    colorTextBase: '#1A1A1A',
    ...(isDark && {
      colorTextBase: '#ffffff',
      colorText: '#ffffff',
      colorTextSecondary: 'rgba(255, 255, 255, 0.65)',
      colorTextTertiary: 'rgba(255, 255, 255, 0.45)',
      colorTextQuaternary: 'rgba(255, 255, 255, 0.25)',
    }),
    ...modeTokens(isDark),
  };
}
