import { isBright, LmColor } from '../../../kernel/colour/LmColor';
import { isRecord } from '../../../kernel/records';
import type { DrawingTheme } from '../../../platform/drawing';
import type { ResolvedAppearance, ThemeModules, VisualTheme, WidgetAppearance } from '../../contracts';
import { applyCSS } from './css';
import { getDashboardThemePreset } from './dashboardPresets';
import { drawingTheme } from './drawingTheme';
import { normalizeFixedColor } from './fixedColours';
import { mergeTokens } from './ThemeManager';
import type { ThemeRuntime } from './ThemeRuntime';
import type { ThemeTokens } from './tokens';
import { backgroundToCss, mergeThemeValues, resolveAppearance, resolveFilterAppearance } from './visualTheme';
import { withAlpha } from './withAlpha';

interface Resolved {
  appearance: ResolvedAppearance;
  tokens: ThemeTokens;
  drawing: Record<string, unknown>;
}

const NO_APPEARANCE: WidgetAppearance = {};

/** The look of one dashboard, for all its widgets. */
export class DashboardThemeRuntime implements ThemeRuntime {
  /** The whole theme: the preset with what the author changed. Callers only read it. */
  snapshot: ThemeModules;
  /** The theme as text. */
  #theme: string;
  /** What its author has set of controls. Widgets keep it, also where it would follow from their own frame. */
  #ownFilter: WidgetAppearance['filter'];
  readonly #listeners = new Set<() => void>();
  /** What follows from the snapshot, by the appearance that a widget sets over it. Every drawing asks several times. */
  #known = new WeakMap<WidgetAppearance, Resolved>();

  constructor(theme: VisualTheme) {
    this.snapshot = resolveTheme(theme);
    this.#theme = JSON.stringify(theme);
    this.#ownFilter = ownOf(theme, 'filter');
  }

  /** Whether this is the theme in force. */
  has(theme: VisualTheme): boolean {
    return JSON.stringify(theme) === this.#theme;
  }

  setVisualTheme(theme: VisualTheme, { notify = true } = {}): void {
    this.snapshot = resolveTheme(theme);
    this.#theme = JSON.stringify(theme);
    this.#ownFilter = ownOf(theme, 'filter');
    this.#known = new WeakMap();
    if (notify) for (const listener of [...this.#listeners]) if (this.#listeners.has(listener)) listener();
  }

  onChange(listener: () => void): () => void {
    const own = () => listener();
    this.#listeners.add(own);
    return () => this.#listeners.delete(own);
  }

  #resolve(appearance: WidgetAppearance = NO_APPEARANCE): Resolved {
    let resolved = this.#known.get(appearance);
    if (!resolved) {
      const filter = mergeThemeValues(this.#ownFilter, appearance.filter);
      const own = resolveAppearance(this.snapshot, { ...appearance, filter });
      const tokens = tokensOf(this.snapshot, own);
      resolved = { appearance: own, tokens, drawing: drawingTheme(tokens) };
      this.#known.set(appearance, resolved);
    }
    return resolved;
  }

  resolveWidgetAppearance(appearance?: WidgetAppearance): ResolvedAppearance {
    return this.#resolve(appearance).appearance;
  }

  resolveWidgetTokens(appearance?: WidgetAppearance): ThemeTokens {
    return this.#resolve(appearance).tokens;
  }

  /** What the default options of charts read: the same tokens. */
  resolveWidgetChartLibTokens(appearance?: WidgetAppearance): ThemeTokens {
    return this.resolveWidgetTokens(appearance);
  }

  toChartLibTheme(appearance?: WidgetAppearance): DrawingTheme {
    return this.#resolve(appearance).drawing;
  }

  applyWidgetCSS(element: HTMLElement, appearance?: WidgetAppearance): void {
    applyCSS(element, this.resolveWidgetTokens(appearance));
  }

  destroy(): void {
    this.#listeners.clear();
  }
}

const ownOf = <Name extends keyof ThemeModules>({ overrides }: VisualTheme, name: Name): Partial<ThemeModules[Name]> =>
  isRecord(overrides?.[name]) ? overrides[name] : {};

function resolveTheme(theme: VisualTheme): ThemeModules {
  const preset = getDashboardThemePreset(theme.presetId, theme.presetVersion ?? 1);
  return {
    dashboard: mergeThemeValues(preset.dashboard, ownOf(theme, 'dashboard')),
    component: mergeThemeValues(preset.component, ownOf(theme, 'component')),
    chart: mergeThemeValues(preset.chart, ownOf(theme, 'chart')),
    table: mergeThemeValues(preset.table, ownOf(theme, 'table')),
    filter: resolveFilterAppearance(preset.filter, ownOf(theme, 'filter')),
  };
}

const opaque = (colour: string): string => normalizeFixedColor(colour)?.slice(0, 7) ?? colour;

/** The tokens of a widget: those of the light or dark base under its surface, with the colours of its appearance. */
function tokensOf({ dashboard }: ThemeModules, { component, chart, filter }: ResolvedAppearance): ThemeTokens {
  const surfaceBg = backgroundToCss(component.background).color;
  const page = backgroundToCss(dashboard.background);
  // What lies behind a transparent widget decides.
  const behind = new LmColor(surfaceBg);
  const isOpaque = behind.toRgb().a > 0.5;
  const isLight = isBright(isOpaque ? behind : new LmColor(page.color));
  const { font = {}, palette = [] } = chart;
  // A title may have a colour of its own: figures have that of the chart's texts, if it can be read there. How bright a
  // picture is, or what lies under a transparent widget, only the author knows, who has chosen the title's colour for it.
  const isKnown = isOpaque && component.background?.type !== 'image';
  const isReadable = isKnown && font.color !== undefined && isBright(new LmColor(font.color)) !== isLight;
  const textColorPrimary = (isReadable && opaque(font.color!)) || component.titleFont?.color || font.color;
  const border = component.border?.color;
  const tokens = mergeTokens(isLight ? 'light' : 'dark', {
    common: {
      ...(palette.length > 0 && { colorPalette: palette, colorPalette10: palette }),
      ...(textColorPrimary && { textColorPrimary }),
      surfaceBg,
      ...(border && { surfaceBorderColor: border, borderColorBase: border }),
    },
  });
  const primaryColor = filter.themeColor ?? palette[0] ?? tokens.primaryColor;
  return {
    ...tokens,
    // Also the quieter texts can be read on the surface.
    textColorSecondary: withAlpha(tokens.textColorPrimary, 0.8),
    textColorTertiary: withAlpha(tokens.textColorPrimary, 0.68),
    primaryColor,
    activeColor: primaryColor,
    gaugeForeColor: primaryColor,
    ringValueColor: primaryColor,
    progressBarColor: primaryColor,
    nodeBaseColor: primaryColor,
    bubbleGradientStart: withAlpha(primaryColor, 0.5),
    bubbleGradientEnd: primaryColor,
    ganttProgressColor: primaryColor,
    hoverBgColor: withAlpha(primaryColor, 0.1),
    ...(font.color && { chartTextColor: font.color }),
    ...(font.family && { chartTextFamily: font.family }),
    ...(font.size && { chartTextSize: font.size, chartTextSizeCss: `${font.size}px` }),
    ...(font.weight && { chartTextWeight: font.weight }),
    chartTextStyle: font.italic ? 'italic' : 'normal',
    dashboardBg: page.color,
    dashboardBgImage: page.image,
    dashboardBgSize: page.size,
    dashboardBgPosition: page.position,
    dashboardBgRepeat: page.repeat,
  };
}
