import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { dropNulls, readRecord, SETTINGS_AS_EXTENSIONS } from '../../../charts/core/intake/readRecord';
import type { LMChart } from '../../../charts/core/LMChart';
import { forgetStoredColours } from '../../../charts/types/ring/option';
import {
  migrateBidirectionalExtensions,
  migrateProgressBarExtensions,
  migrateWaterExtensions,
} from '../../../charts/types/shared/migrations';
import { moveAxesOfSeries } from '../../../charts/types/stackLineBar/kinds';
import type {
  AutoRefresh,
  ChartConfig,
  ChartOptionV2,
  Extensions,
  Interactions,
  WidgetRecord,
} from '../../../contracts/widget';
import type { PlainRecord } from '../../../kernel/records';
import { echoThemedContainer, echoThemedSettings, type PanelTheme, storeThemedContainer } from '../appearance';
import { frameSettings, withFrame } from '../frame';
import { dynamicToV2, eventToV2, v2ToDynamicEcho, v2ToEventEcho } from '../interactions';
import { sortOutData } from './collect';
import { _normalizeLegendEcho, drawnSettings } from './drawn';
import { echoConfig } from './echo';
import { layOver } from './layOver';

export type PanelTab = 'chart' | 'container' | 'dynamic' | 'event';

/** What a panel knows beside the record: the theme of the dashboard, where it has one, and the widget as it is drawn. */
export interface PanelSurroundings {
  theme?: PanelTheme;
  widget?: LMChart;
}

/** Types whose settings have moved within their record. Their widgets read them in the same way. */
const UPGRADES: Readonly<Record<string, (settings: ChartConfig & { extensions: Extensions }) => void>> = {
  Bidirectional: (settings) => migrateBidirectionalExtensions(settings.extensions, settings),
  ProgressBar: ({ extensions }) => migrateProgressBarExtensions(extensions),
  textProgressBar: ({ extensions }) => migrateProgressBarExtensions(extensions),
  StackLineBar: ({ extensions }) => moveAxesOfSeries(extensions),
  YStackLineBar: ({ extensions }) => moveAxesOfSeries(extensions),
  Ring: ({ extensions }) => forgetStoredColours(extensions.customStyle),
  WaterFill: ({ extensions }) => migrateWaterExtensions(extensions),
};

/** The settings of a chart in one place, of saved records of any age. */
export function chartSettings(chart: ChartOptionV2): ChartConfig {
  const { dimensions: _fields, measures: _values, data: _rows, option, ...record } = chart as WidgetRecord;
  const { dataConfig: _binding, config: _children, ...older } = option ?? {};
  const { chartConfig = {} } = readRecord({ ...record, option: older });
  const settings = { ...dropNulls(chartConfig), extensions: chartConfig.extensions ?? {} };
  UPGRADES[chart.type]?.(settings);
  return settings;
}

/** The same as the panel shows them: with its widget, also what is drawn where they say nothing. */
export function buildV2StyleEchoConfig(chart: ChartOptionV2, widget?: LMChart): PlainRecord {
  const settings = chartSettings(chart);
  if (widget) return drawnSettings(settings, widget);
  const { legend, ...others } = settings;
  return { ...others, ...(legend !== undefined && { legend: _normalizeLegendEcho(legend) }) };
}

/** Fills the schema of a tab, in place, with what its widget has and shows, also by the theme of its dashboard. */
export function echoSettings(
  schema: SchemaBlock[],
  chart: ChartOptionV2,
  tab: PanelTab,
  { theme, widget }: PanelSurroundings = {},
): SchemaBlock[] {
  switch (tab) {
    case 'chart': {
      const settings = buildV2StyleEchoConfig(chart, widget);
      return theme ? echoThemedSettings(schema, settings, chart.type, theme) : echoConfig(schema, settings);
    }
    case 'container':
      return theme ? echoThemedContainer(schema, chart, theme) : echoConfig(schema, frameSettings(chart.container));
    case 'dynamic':
      return echoConfig(schema, v2ToDynamicEcho(chart.autoRefresh, chart.interactions));
    case 'event':
      return echoConfig(schema, v2ToEventEcho(chart.interactions));
  }
}

/**
 * Some settings of old are read at two places. Of those that a panel edits, the copy at the other place would count before
 * the new one, or come back when that is emptied.
 */
function forgetOtherCopies(
  settings: ChartConfig,
  extensions: Extensions,
  { chartConfig, extensions: own }: ChartOptionV2,
  schema: readonly SchemaBlock[],
): void {
  for (const [key, alias] of Object.entries(SETTINGS_AS_EXTENSIONS)) {
    const isOwn = own?.[alias] !== undefined || chartConfig?.extensions?.[alias] !== undefined;
    const isExtension = ({ key: section, children }: SchemaBlock) =>
      section === 'extensions' && children?.some((child) => child.key === alias);
    if (!isOwn && schema.some((section) => section.key === key)) delete extensions[alias];
    else if (schema.some(isExtension)) delete settings[key];
  }
}

/** The record with all settings that a schema holds. The `theme` is the one with which that was filled. */
export function storeSettings(
  chart: ChartOptionV2,
  tab: PanelTab,
  schema: readonly SchemaBlock[],
  theme?: PanelTheme,
): ChartOptionV2 {
  const { interactions = {}, autoRefresh } = chart;
  const has = (...keys: string[]) => schema.some(({ key = '' }) => keys.includes(key));
  switch (tab) {
    case 'chart': {
      const { extensions = {}, ...settings } = layOver(chartSettings(chart), schema) as ChartConfig;
      forgetOtherCopies(settings, extensions, chart, schema);
      const isTwice = chart.chartConfig?.extensions !== undefined;
      return { ...chart, chartConfig: isTwice ? { ...settings, extensions } : settings, extensions };
    }
    case 'container':
      if (theme) return storeThemedContainer(chart, schema, theme);
      return { ...chart, container: withFrame(chart.container, schema) };
    case 'dynamic': {
      const next = dynamicToV2(sortOutData(schema), interactions);
      // A type without one of the sections keeps what its record says of it.
      return {
        ...chart,
        ...(has('interactions', 'marquee') && { interactions: next.interactions }),
        ...(has('autoRefresh', 'refresh') && refreshOf(next.autoRefresh, autoRefresh)),
      };
    }
    case 'event':
      return { ...chart, interactions: eventsOf(schema, interactions, has('click', 'clickEvent')) };
  }
}

/** Null switches a refresh off; where there was none there is nothing to say. */
const refreshOf = (next: AutoRefresh | null | undefined, before: AutoRefresh | null | undefined) =>
  next || before ? { autoRefresh: next } : {};

function eventsOf(schema: readonly SchemaBlock[], before: Interactions, hasClicks: boolean): Interactions {
  const { interactions = before } = eventToV2(sortOutData(schema), before);
  const { responseEvent, filterControl } = interactions;
  const next: Interactions = {
    ...interactions,
    ...(responseEvent && { responseEvent: { ...before.responseEvent, ...responseEvent } }),
    ...(filterControl && { filterControl: { ...before.filterControl, ...filterControl } }),
  };
  // One action may stand alone or in a list.
  const isSame = JSON.stringify(v2ToEventEcho(next).click) === JSON.stringify(v2ToEventEcho(before).click);
  if ((!hasClicks || isSame) && before.click) next.click = before.click;
  return next;
}
