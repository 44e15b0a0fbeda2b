import { type DrawingTheme, registerDrawingTheme } from '../../../platform/drawing';
import { applyCSS } from './css';
import { drawingTheme } from './drawingTheme';
import { THEME_PRESETS, type ThemePreset } from './presets';
import { darkTokens, lightTokens, type ThemeTokens } from './tokens';
import { withAlpha } from './withAlpha';

export type ThemeMode = 'light' | 'dark';

/** What takes a preset's primary colour unless the preset sets it. */
const PRIMARY_TOKENS = [
  'gaugeForeColor',
  'buttonBgColor',
  'tableThemeColor',
  'tableHeaderBg',
  'tableBorderColor',
  'clockBorderColor',
  'mapAreaColor',
  'nodeBaseColor',
  'ringValueColor',
  'progressBarColor',
  'gradientStartColor',
  'ganttProgressColor',
  'activeColor',
  'activeBgColor',
] as const;

/** The tokens of a mode under a preset, with the colours that follow from what the preset sets. */
export function mergeTokens(mode: ThemeMode, preset: ThemePreset = {}): ThemeTokens {
  const set = { ...preset.common, ...preset[mode] };
  const derived: Partial<ThemeTokens> = {};
  if (set.primaryColor) {
    for (const name of PRIMARY_TOKENS) derived[name] = set.primaryColor;
    derived.hoverBgColor = withAlpha(set.primaryColor, 0.1);
    derived.tableOddRowBg = withAlpha(set.primaryColor, 0.06);
  }
  if (set.textColorPrimary) {
    derived.textColorSecondary = withAlpha(set.textColorPrimary, 0.65);
    derived.textColorTertiary = withAlpha(set.textColorPrimary, 0.45);
  }
  const [first, second] = set.colorPalette ?? [];
  if (first && second) {
    derived.bidirectionalPositiveColor = first;
    derived.bidirectionalNegativeColor = second;
    derived.calendarHeatmapMinColor = withAlpha(first, 0.15);
    derived.calendarHeatmapMaxColor = first;
  }
  return { ...(mode === 'dark' ? darkTokens : lightTokens), ...derived, ...set } as ThemeTokens;
}

/** The theme of all widgets that no dashboard theme covers. */
export class ThemeManager {
  #mode: ThemeMode = 'light';
  #presetName = 'default';
  #merged = mergeTokens('light');
  readonly #presets = new Map<string, ThemePreset>(Object.entries(THEME_PRESETS));
  readonly #listeners = new Set<() => void>();
  /** The tokens of the widgets at work, the innermost last. */
  readonly #contexts: ThemeTokens[] = [];
  readonly #registeredThemes = new Set<string>();

  get mode(): ThemeMode {
    return this.#mode;
  }

  get presetName(): string {
    return this.#presetName;
  }

  get presetNames(): string[] {
    return [...this.#presets.keys()];
  }

  /** Inside `withTokens` those of that widget, otherwise the global ones. */
  get tokens(): ThemeTokens {
    return this.#contexts.at(-1) ?? this.#merged;
  }

  setMode(mode: ThemeMode): void {
    if (mode === this.#mode) return;
    this.#change(() => {
      this.#mode = mode;
    });
  }

  setPreset(name: string): void {
    this.#change(() => {
      this.#presetName = name;
    });
  }

  #change(apply: () => void): void {
    apply();
    this.#merged = mergeTokens(this.#mode, this.#presets.get(this.#presetName));
    // One that unsubscribes during the change, itself or another, is not called any more.
    for (const listener of [...this.#listeners]) if (this.#listeners.has(listener)) listener();
  }

  /** Returns the function that ends the subscription. */
  onChange(listener: () => void): () => void {
    const own = () => listener();
    this.#listeners.add(own);
    return () => this.#listeners.delete(own);
  }

  withTokens<Result>(tokens: ThemeTokens, run: () => Result): Result {
    this.#contexts.push(tokens);
    try {
      return run();
    } finally {
      this.#contexts.pop();
    }
  }

  applyCSS(element: HTMLElement | null | undefined): void {
    applyCSS(element, this.tokens);
  }

  /** The drawing library's theme for the tokens at work. */
  getChartTheme(): DrawingTheme {
    const tokens = this.#contexts.at(-1);
    return tokens ? drawingTheme(tokens) : this.getChartThemeName();
  }

  /** The name of the one for the global tokens. */
  getChartThemeName(): string {
    const name = `lm-${this.#presetName}-${this.#mode}`;
    if (!this.#registeredThemes.has(name)) {
      registerDrawingTheme(name, drawingTheme(this.#merged));
      this.#registeredThemes.add(name);
    }
    return name;
  }
}

export const themeManager = new ThemeManager();
