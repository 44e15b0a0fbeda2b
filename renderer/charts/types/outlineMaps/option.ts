import type { ChartOption } from '../../../platform/drawing';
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
      labelLayout: { hideOverlap: true },
      ...regionStyle(tokens, { borderWidth: 2, showsNames: false }),
    },
  ],
});
