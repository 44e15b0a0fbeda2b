import type { ChartConfig } from '../../contracts';
import type { FilterModule } from '../theme/ThemeRuntime';

/** How a filter control looks. */
export type FilterStyle = Record<string, unknown>;

/** The theme's look of filter controls. */
export const toThemeFilterStyle = (_filter: FilterModule): FilterStyle => ({});

/** The settings of a filter control with the theme's style below its own. */
export const resolveThemeFilterChartConfig = (chartConfig: ChartConfig, _filter: FilterModule): ChartConfig =>
  chartConfig;

/** The custom properties that style a filter control and its popup. */
export const getFilterThemeCSSVariables = (_style: FilterStyle): Record<string, string> => ({});
