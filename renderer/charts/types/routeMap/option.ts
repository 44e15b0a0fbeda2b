/*
 * Gives the ground map three further series in the theme's colours, all without data until the
 * chart is filled.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';
import { groundOption } from '../maps/ground';

/** Trails smear all that lies on their layer, so they have one of their own. */
export function routeMapOption(tokens: ThemeTokens): ChartOption {
  // Places take the second palette colour. A palette of one colour serves both, and an empty one
  // falls back to the primary colour.
  const [route = tokens.primaryColor, place = route] = tokens.colorPalette;
  const lines = { type: 'lines', coordinateSystem: 'geo', data: [] };
  // The order is fixed: styling and filling pick trails, routes and places by position. The
  // trail's line has width 0, so just its moving effect is seen.
  return groundOption(tokens, [
    {
      ...lines,
      zlevel: 1,
      silent: true,
      tooltip: { show: false },
      effect: { show: true, period: 6, trailLength: 0.3, color: route, symbolSize: 3 },
      lineStyle: { width: 0, curveness: 0.2 },
    },
    {
      ...lines,
      zlevel: 2,
      effect: { show: true, period: 6, trailLength: 0, color: route, symbol: 'arrow', symbolSize: 8 },
      lineStyle: { color: route, width: 1, opacity: 0.6, curveness: 0.2 },
    },
    {
      type: 'effectScatter',
      coordinateSystem: 'geo',
      zlevel: 2,
      data: [],
      symbolSize: 8,
      rippleEffect: { brushType: 'stroke' },
      itemStyle: { color: place },
      label: {
        show: true,
        position: 'right',
        formatter: '{b}',
        color: tokens.textColorPrimary,
        textBorderColor: tokens.surfaceBg,
        textBorderWidth: 2,
      },
    },
  ]);
}
