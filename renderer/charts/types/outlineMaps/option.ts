import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';
import { regionStyle } from '../maps/style';

export const outlineMapOption = (tokens: ThemeTokens, name: string): ChartOption => ({
  tooltip: { trigger: 'item' },
  series: [
    {
      type: 'map',
      name,
      top: 'center',
      selectedMode: false,
      roam: true,
      zoom: 1.1,
      data: [],
      labelLayout: { hideOverlap: true },
      ...regionStyle(tokens, { borderWidth: 2, showsNames: false }),
    },
  ],
});
