import type { ThemeConfig } from 'antd';
import { hexToRgb, type Rgb } from '../../../kernel/colour/convert';
import { PAGE_FONTS } from '../../../kernel/fonts';
import { darkColors, darkStatusTexts, darkTagTexts, lightColors, lightStatusTexts, lightTagTexts } from './palette';

export const AVAILABLE_SKINS = ['default', 'orange', 'red', 'yellow', 'green', 'cyan', 'purple'] as const;
export type Skin = (typeof AVAILABLE_SKINS)[number];

type LibraryTokens = NonNullable<ThemeConfig['token']>;

interface Accent {
  primary: string;
  /** For links and for what is chosen: it can be read on a tinted ground too. */
  text: string;
  /** What those grounds are tinted with. */
  tint: string;
}

/** The main colours of the other skins. Each can be read on its own tint, and the text of a button on it. */
const accents: Record<Exclude<Skin, 'default'>, { light: string; dark: string }> = {
  orange: { light: '#A14B00', dark: '#F28322' },
  red: { light: '#BE2F00', dark: '#FB8163' },
  yellow: { light: '#7D5D00', dark: '#FFD43B' },
  green: { light: '#2A720B', dark: '#56B52A' },
  cyan: { light: '#086F6F', dark: '#22B5B5' },
  purple: { light: '#7A30E0', dark: '#BD99F8' },
};

function accentOf(skin: string, isDark: boolean): Accent {
  const own = Object.hasOwn(accents, skin) && accents[skin as keyof typeof accents];
  if (own) {
    const colour = isDark ? own.dark : own.light;
    return { primary: colour, text: colour, tint: own.dark };
  }
  const { qnColorPrimary, qnColorTextLink } = isDark ? darkColors : lightColors;
  return { primary: qnColorPrimary, text: qnColorTextLink, tint: qnColorPrimary };
}

const common: LibraryTokens = {
  fontFamily: PAGE_FONTS,
  // One size for texts in components, tables and sidebars; the others are the steps around it.
  fontSize: 13,
  fontSizeSM: 12,
  fontSizeLG: 15,
  fontSizeHeading5: 16,
  borderRadius: 6,
  controlHeight: 32,
};

/** The library names the shade of a tag's text in two ways, and reads both. */
const tagTokens = (texts: Record<string, string>): LibraryTokens =>
  Object.fromEntries(
    Object.entries(texts).flatMap(([name, text]) => [`${name}7`, `${name}-7`].map((key) => [key, text])),
  );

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
    ...(isDark ? darkStatusTexts : lightStatusTexts),
    ...tagTokens(isDark ? darkTagTexts : lightTagTexts),
    // The library would derive muddy grounds from status colours that are dark enough to be read.
    ...(!isDark && {
      colorSuccessBg: colors.qnColorSuccessBg,
      colorSuccessBorder: colors.qnColorSuccessHover,
      colorWarningBg: colors.qnColorWarningBg,
      colorWarningBorder: colors.qnColorWarningHover,
    }),
    colorTextTertiary: colors.qnColorTextTertiary,
    colorTextPlaceholder: colors.qnColorTextQuaternary,
    // On a dark page a shadow alone doesn't set off a menu.
    ...(isDark && {
      boxShadowSecondary: `0 0 0 1px ${colors.qnColorBorder}, 0 12px 32px rgba(0, 0, 0, 0.56)`,
      dropShadowPopover: `drop-shadow(0 0 1px ${colors.qnColorBorder}) drop-shadow(0 12px 16px rgba(0, 0, 0, 0.56))`,
    }),
  };
}

function mix(from: string, to: string, share: number): string {
  const [start, end] = [hexToRgb(from), hexToRgb(to)];
  const channel = (name: keyof Rgb) => Math.round(start[name] + (end[name] - start[name]) * share);
  return `rgb(${channel('r')}, ${channel('g')}, ${channel('b')})`;
}

/**
 * Grounds in the primary colour are as strong as the palette's own; the library's would turn grey in the green skins.
 * Under the pointer the colour moves away from the page, so that text stays readable.
 */
function primaryTones({ primary, text, tint }: Accent, isDark: boolean): LibraryTokens {
  const ground = (isDark ? darkColors : lightColors).qnColorBgContainer;
  const strong = isDark ? '#FFFFFF' : '#000000';
  return {
    colorPrimary: primary,
    colorPrimaryHover: mix(primary, strong, 0.12),
    colorPrimaryActive: mix(primary, strong, 0.24),
    colorPrimaryBg: mix(ground, tint, isDark ? 0.15 : 0.1),
    colorPrimaryBgHover: mix(ground, tint, isDark ? 0.24 : 0.16),
    colorLink: text,
    colorLinkHover: mix(text, strong, 0.12),
    colorLinkActive: mix(text, strong, 0.24),
  };
}

/** The component library's own tokens for a skin. */
export function getSkinToken(skin: string, isDark: boolean): LibraryTokens {
  return {
    ...common,
    ...primaryTones(accentOf(skin, isDark), isDark),
    colorTextBase: '#1A1A1A',
    ...(isDark && {
      colorTextBase: '#ffffff',
      colorText: '#ffffff',
      colorTextSecondary: 'rgba(255, 255, 255, 0.65)',
      colorTextQuaternary: 'rgba(255, 255, 255, 0.25)',
      // Main and status colours are bright on a dark page, and so are the grounds of tooltips.
      colorTextLightSolid: darkColors.qnColorBgLayout,
      colorBgSpotlight: '#E4E7EC',
    }),
    ...modeTokens(isDark),
  };
}
