/*
 * Adds a scatter series to the ground of a map, empty until the widget fills it. Its `geo`
 * coordinates place points by longitude and latitude, and `zlevel` 1 draws them on a canvas above
 * the ground.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';
import { groundOption } from '../maps/ground';

export const gisMapOption = (tokens: ThemeTokens): ChartOption =>
  groundOption(tokens, [
    {
      type: 'scatter',
      name: '',
      zlevel: 1,
      coordinateSystem: 'geo',
      data: [],
      label: {
        show: true,
        formatter: '{b}',
        position: 'right',
        color: tokens.textColorPrimary,
        textBorderColor: tokens.surfaceBg,
        textBorderWidth: 2,
      },
      emphasis: { label: { show: true } },
      itemStyle: { color: tokens.colorPalette[1] || tokens.mapHighlightColor },
    },
  ]);
