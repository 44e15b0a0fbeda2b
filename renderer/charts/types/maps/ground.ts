import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';
import { MAP_BOX, regionStyle } from './style';

/** The regions below the marks of a map. The library takes their style from `geo` alone, and clicks from there too. */
export function groundOption(tokens: ThemeTokens, marks: SeriesOption[]): ChartOption {
  const style = regionStyle(tokens, { borderWidth: 1, showsNames: true });
  // The names of the marks come first.
  Object.assign(style.label, { color: tokens.textColorTertiary, fontSize: tokens.fontSizeBase - 2 });
  return {
    tooltip: { trigger: 'item' },
    geo: { ...MAP_BOX, selectedMode: false, tooltip: { show: true, formatter: () => '' }, ...style },
    series: [{ type: 'map', name: '', geoIndex: 0, data: [], tooltip: { show: false } }, ...marks],
  };
}
