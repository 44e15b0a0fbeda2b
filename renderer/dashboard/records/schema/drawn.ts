import mapValues from 'lodash/mapValues';
import pick from 'lodash/pick';
import type { LMChart } from '../../../charts/core/LMChart';
import { mergeLegend } from '../../../charts/core/options/legend';
import { drawingTheme } from '../../../charts/core/theme/drawingTheme';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import type { ChartConfig } from '../../../contracts/widget';
import { isAbsent, isGiven, isRecord, listOf, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import { firstOf } from './layOver';

/** What a legend says of its place, as the panel edits it: a side and the distance from there. */
export function _normalizeLegendEcho(legend: unknown): unknown {
  if (!isRecord(legend)) return legend;
  const placed: PlainRecord = { ...legend };
  const sides = [
    ['OffsetStartX', 'leftDistance', 'left', 'right'],
    ['OffsetStartY', 'topDistance', 'top', 'bottom'],
  ] as const;
  for (const [side, distance, near, far] of sides) {
    const [start, end] = [legend[near], legend[far]];
    const isFar = isGiven(end) && !isGiven(start);
    const isSide = typeof start === 'string' && !/^\d/.test(start);
    // Where a side is named, the plain position counts no more.
    const given = isGiven(legend[side]) ? undefined : isFar ? end : start;
    if (isAbsent(legend[side]) && (isFar || isGiven(start))) placed[side] = isFar ? far : isSide ? start : near;
    if (isAbsent(legend[distance])) {
      placed[distance] = /^\d+(px)?$/.test(String(given)) ? Number.parseInt(String(given), 10) : 0;
    }
  }
  return placed;
}

const AXES = ['xAxis', 'yAxis', 'radiusAxis', 'angleAxis'] as const;

/**
 * The settings of a chart with all that is drawn where they say nothing: what the type begins with, and behind that the
 * theme of its drawing.
 */
export function drawnSettings(settings: ChartConfig, widget: LMChart): PlainRecord {
  const { defaultOption, categoryAxis, drawn } = widget.definitions;
  const theme: PlainRecord = widget._withThemeTokenContext(() => drawingTheme(themeManager.tokens));
  const axisOf = (axis: unknown, kind = 'value') =>
    mergeRecords(recordOf(theme[`${recordOf(axis).type ?? kind}Axis`]), axis);
  const axes = AXES.filter((key) => defaultOption[key]).map((key) => [
    key,
    axisOf(firstOf(defaultOption[key]), key === categoryAxis ? 'category' : 'value'),
  ]);
  const values = listOf(defaultOption[categoryAxis === 'yAxis' ? 'xAxis' : 'yAxis']);
  const right = {
    ...axisOf(values[1] ?? values[0]),
    // Its lines lie on those of the left one as soon as it has settings.
    alignTicks: settings.extensions?.rightYAxis !== undefined,
  };
  // Margins that follow the size of the widget are automatic: panels have them in pixels.
  const grid = Object.entries(recordOf(firstOf(defaultOption.grid))).map(([side, margin]) => [
    side,
    String(margin).endsWith('%') ? null : margin,
  ]);
  const { legend, ...own } = settings;
  const begins = firstOf(defaultOption.legend);
  return {
    ...[
      {
        ...defaultOption,
        ...Object.fromEntries(axes),
        grid: Object.fromEntries(grid),
        extensions: { rightYAxis: right },
      },
      drawn?.(settings),
      own,
    ]
      .map((part) => ({ ...part, ...mapValues(pick(part, ...AXES, 'grid'), firstOf) }))
      .reduce<PlainRecord>(mergeRecords, {}),
    // A legend is there as soon as it has settings.
    legend: _normalizeLegendEcho(begins ? mergeLegend(begins, firstOf(legend)) : (firstOf(legend) ?? { show: false })),
  };
}
