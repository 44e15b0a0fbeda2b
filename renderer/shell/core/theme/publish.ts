/*
 * Turns a theme into CSS variables and sets them on the document root, next to data attributes for
 * mode, skin and density. Tokens whose names start with qn are picked out of the config as the
 * application's own; the others come from what the component library derives. Both kinds go
 * through the same naming and unit steps.
 */
import { type ThemeConfig, theme } from 'antd';

export interface Appearance {
  skin: string;
  isDark: boolean;
  density: string;
}

type Tokens = object;

/** Writes the tokens as variables on the document root, for style sheets and for the engines outside the page framework. */
export function publishTheme(config: ThemeConfig, { skin, isDark, density }: Appearance): void {
  const custom = Object.entries(config.token ?? {}).filter(([name]) => name.startsWith('qn'));
  const variables = themeVariables(Object.fromEntries(custom), theme.getDesignToken(config));
  const root = document.documentElement;
  const mode = isDark ? 'dark' : 'light';
  root.dataset.theme = mode;
  root.dataset.prefersColorScheme = mode;
  root.dataset.skin = skin;
  root.dataset.density = density;
  for (const [name, value] of variables) root.style.setProperty(name, value);
}

export function themeVariables(custom: Tokens, derived: Tokens): Map<string, string> {
  const variables = new Map<string, string>();
  for (const [name, value] of Object.entries(derived)) {
    if (value === undefined || value === null || name.startsWith('_') || name in custom) continue;
    variables.set(`--ant-${kebab(name)}`, cssValue(name, value));
  }
  // Own tokens get two names: qnRadiusLg with 8 gives --ant-qn-radius-lg and --qn-radius-lg, both
  // 8px.
  for (const [name, value] of Object.entries(custom)) {
    variables.set(`--ant-${kebab(name)}`, cssValue(name, value));
    variables.set(`--${kebab(name)}`, cssValue(name, value));
  }
  return variables;
}

/**
 * lineHeight counts at the start of a name alone: the factor lineHeight 1.5 stays bare, while
 * qnBodyLineHeight 20 becomes 20px.
 */
const UNITLESS = /^(?:lineHeight|qnZ)|fontWeight|opacity|zIndex/i;

function cssValue(name: string, value: unknown): string {
  return typeof value === 'number' && !UNITLESS.test(name) ? `${value}px` : String(value);
}

/** qnColorNeutral1 → qn-color-neutral-1, lineHeightLG → line-height-lg */
export function kebab(name: string): string {
  return name
    .replace(/([a-z])(?=[A-Z0-9])/g, '$1-')
    .replace(/(\d)(?=[A-Z])/g, '$1-')
    .toLowerCase();
}
