/*
 * Builds the options that a region map starts from: one map series without data, styled from the
 * theme tokens.
 */
import type { ChartOption } from '../../../platform/drawing';
import { withinMark } from '../../core/options/labelRoom';
import type { ThemeTokens } from '../../core/theme/tokens';
import { MAP_BOX, regionStyle } from '../maps/style';

/**
 * `regionStyle` is spread last, so its keys win over those above it.
 */
export const areaMapOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item' },
  series: [
    {
      type: 'map',
      name: '',
      ...MAP_BOX,
      selectedMode: false,
      data: [],
      labelLayout: withinMark,
      ...regionStyle(tokens, { borderWidth: 1, showsNames: true }),
    },
  ],
});
