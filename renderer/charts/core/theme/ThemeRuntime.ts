import type { DrawingTheme } from '../../../platform/drawing';
import type { ResolvedAppearance, WidgetAppearance } from '../../contracts';
import type { ThemeTokens } from './tokens';

/** The theme of one dashboard, as its widgets use it. */
export interface ThemeRuntime {
  resolveWidgetAppearance(appearance?: WidgetAppearance): ResolvedAppearance;
  resolveWidgetTokens(appearance?: WidgetAppearance): ThemeTokens;
  /** The theme of the drawing library for a widget of that appearance. */
  toChartLibTheme(appearance?: WidgetAppearance): DrawingTheme;
  applyWidgetCSS(element: HTMLElement, appearance?: WidgetAppearance): void;
  /** Returns the function that ends the subscription. */
  onChange(listener: () => void): () => void;
}
