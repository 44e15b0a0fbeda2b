import type { DrawingTheme } from '../../../platform/drawing';
import type { WidgetAppearance } from '../../contracts';
import type { ThemeTokens } from './tokens';

export interface Background {
  type?: 'color' | 'image' | 'style';
  color?: string;
  uri?: string;
  fallbackColor?: string;
  fit?: string;
  position?: string;
  repeat?: string;
  assetId?: string;
  assetStatus?: 'available' | 'unavailable';
  styleId?: string;
}

export interface ThemeFont {
  family?: string;
  /** In pixels. */
  size?: number;
  weight?: number;
  italic?: boolean;
  underline?: boolean;
  color?: string;
  align?: string;
}

export interface ThemeBorder {
  width?: number | string;
  style?: string;
  color?: string;
}

export interface ThemeShadow {
  enabled?: boolean;
  x?: number;
  y?: number;
  blur?: number;
  spread?: number;
  color?: string;
}

/** The frame of a widget. */
export interface ComponentModule {
  background?: Background;
  padding?: string;
  contentPadding?: string;
  border?: ThemeBorder;
  radius?: number | string;
  shadow?: ThemeShadow;
  hoverShadow?: boolean;
  titleFont?: ThemeFont;
  titleBackground?: Background;
}

export interface ChartModule {
  palette?: string[];
  font?: ThemeFont;
}

/** The frame of a filter control, and the control itself. */
export interface FilterModule extends ComponentModule {
  themeColor?: string;
  inputBackground?: string;
  inputTextColor?: string;
  selectedBackground?: string;
  selectedTextColor?: string;
}

export interface ResolvedAppearance {
  component: ComponentModule;
  chart: ChartModule;
  table: Record<string, unknown>;
  filter: FilterModule;
}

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
