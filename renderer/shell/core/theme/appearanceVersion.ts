/** Tells a dashboard configuration with a visual theme from one of the kind before it. */
export const APPEARANCE_VERSION_LEGACY = 1;
export const APPEARANCE_VERSION_THEME = 2;

type Configuration = { appearanceVersion?: unknown } | null | undefined;

export function resolveAppearanceVersion(configuration: Configuration): 1 | 2 {
  return configuration?.appearanceVersion === APPEARANCE_VERSION_THEME
    ? APPEARANCE_VERSION_THEME
    : APPEARANCE_VERSION_LEGACY;
}

export function isThemeAppearance(configuration: Configuration): boolean {
  return resolveAppearanceVersion(configuration) === APPEARANCE_VERSION_THEME;
}
