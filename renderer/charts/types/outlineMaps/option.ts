/*
 * Builds the option that both outline maps start from: a single map series without data, whose
 * outline and rows `_transData` adds later, with region names hidden at first.
 */
import type { ChartOption } from '../../../platform/drawing';
import { withinMark } from '../../core/options/labelRoom';
import type { ThemeTokens } from '../../core/theme/tokens';
import { MAP_BOX, regionStyle } from '../maps/style';

export const outlineMapOption = (tokens: ThemeTokens, name: string): ChartOption => ({
  tooltip: { trigger: 'item' },
  series: [
    {
      type: 'map',
      name,
      ...MAP_BOX,
      selectedMode: false,
      data: [],
      labelLayout: withinMark,
      ...regionStyle(tokens, { borderWidth: 2, showsNames: false }),
    },
  ],
});
