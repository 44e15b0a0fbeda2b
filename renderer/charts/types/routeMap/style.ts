/*
 * Writes the author's route settings into the three series above the ground map. In each merge the
 * existing defaults come first, then what is set, then the values an author may not change. Unset
 * entries are dropped beforehand, since an undefined value would overwrite a default.
 */
import { listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';

/** "30%" and 30 are both 0.3. */
const share = (value: unknown): number | undefined => {
  // Decimals are cut off, so 12.7 gives 0.12. Text without a leading number gives undefined, which
  // keeps the default.
  const whole = Number.parseInt(String(value), 10);
  return Number.isNaN(whole) ? undefined : whole / 100;
};

/** What is set; a colour that follows the theme is not. */
const given = (settings: PlainRecord): PlainRecord =>
  Object.fromEntries(
    Object.entries(settings)
      .map(([key, value]) => [key, key === 'color' ? resolveColor(value, themeManager.mode) : value])
      .filter(([, value]) => value !== undefined && value !== null && value !== ''),
  );

/** Lays the author's style over the trails, the routes and the places. */
export function setRouteStyle(chartOptions: ChartOption, { routeStyle }: ChartConfig): void {
  const [, trails, routes, places] = listOf<SeriesOption>(chartOptions.series);
  if (!routeStyle || !trails || !routes || !places) return;
  const settings = recordOf(routeStyle);
  const [flow, flowEnd, lines, effectScatter, textStyle] = [
    'flow',
    'flowEnd',
    'lines',
    'effectScatter',
    'textStyle',
  ].map((key) => recordOf(settings[key])) as [PlainRecord, PlainRecord, PlainRecord, PlainRecord, PlainRecord];
  // Trails and routes share this bend, so that the trail runs along its line. 0 counts as set and
  // makes both straight.
  const curveness = share(lines.size);
  const { type, color, width } = lines;
  trails.effect = {
    ...recordOf(trails.effect),
    show: true,
    ...given({
      period: flow.times,
      trailLength: share(flowEnd.long),
      color: flowEnd.color,
      symbolSize: flowEnd.width,
    }),
  };
  // The width of 0 comes last, so the line under a trail stays invisible.
  trails.lineStyle = { ...trails.lineStyle, ...given({ type, color, curveness }), width: 0 };
  routes.effect = {
    ...recordOf(routes.effect),
    show: true,
    trailLength: 0,
    ...given({ period: flow.times, color: flow.color, symbol: flow.shape, symbolSize: flow.size }),
  };
  // Here the author's width does apply, while the opacity stays at 0.6.
  routes.lineStyle = { ...routes.lineStyle, ...given({ type, color, width, curveness }), opacity: 0.6 };
  Object.assign(places, given({ symbol: effectScatter.shape, symbolSize: effectScatter.size }));
  places.itemStyle = { ...places.itemStyle, ...given({ color: effectScatter.color }) };
  const { fontSize, fontFamily, fontStyle, fontWeight } = textStyle;
  const font = { fontSize, color: textStyle.color, fontFamily, fontStyle, fontWeight };
  places.label = { ...places.label, ...given(font) };
}
