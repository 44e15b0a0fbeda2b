import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { dropNulls, readRecord, SETTINGS_AS_EXTENSIONS } from '../../../charts/core/intake/readRecord';
import { forgetStoredColours } from '../../../charts/types/ring/option';
import {
  migrateBidirectionalExtensions,
  migrateProgressBarExtensions,
  migrateWaterExtensions,
} from '../../../charts/types/shared/migrations';
import type {
  AutoRefresh,
  ChartConfig,
  ChartOptionV2,
  ContainerSettings,
  Extensions,
  Interactions,
  WidgetRecord,
} from '../../../contracts/widget';
import { isAbsent, isGiven, isRecord, type PlainRecord } from '../../../kernel/records';
import { echoThemedContainer, echoThemedSettings, type PanelTheme, storeThemedContainer } from '../appearance';
import { dynamicToV2, eventToV2, v2ToDynamicEcho, v2ToEventEcho } from '../interactions';
import { sortOutData } from './collect';
import { echoConfig, itemsOf } from './echo';
import { layOver } from './layOver';

export type PanelTab = 'chart' | 'container' | 'dynamic' | 'event';

/** What a legend of older records says of its place, as the panel edits it: a side and the distance from there. */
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
    if (isAbsent(legend[side]) && (isFar || isGiven(start))) {
      const isSide = typeof start === 'string' && !/^\d/.test(start);
      placed[side] = isFar ? far : isSide ? start : near;
    }
    if (isAbsent(legend[distance])) {
      const given = String(isFar ? end : start);
      placed[distance] = /^\d+(px)?$/.test(given) ? Number.parseInt(given, 10) : 0;
    }
  }
  return placed;
}

/** Types whose settings have moved within their record. Their widgets read them in the same way. */
const UPGRADES: Readonly<Record<string, (settings: ChartConfig & { extensions: Extensions }) => void>> = {
  Bidirectional: (settings) => migrateBidirectionalExtensions(settings.extensions, settings),
  ProgressBar: ({ extensions }) => migrateProgressBarExtensions(extensions),
  textProgressBar: ({ extensions }) => migrateProgressBarExtensions(extensions),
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

/** The same as the panel shows them. */
export function buildV2StyleEchoConfig(chart: ChartOptionV2): PlainRecord {
  const { legend, ...settings } = chartSettings(chart);
  return { ...settings, ...(legend !== undefined && { legend: _normalizeLegendEcho(legend) }) };
}

/** Fills the schema of a tab, in place, with what the widget has, and with what the theme of its dashboard adds. */
export function echoSettings(
  schema: SchemaBlock[],
  chart: ChartOptionV2,
  tab: PanelTab,
  theme?: PanelTheme,
): SchemaBlock[] {
  switch (tab) {
    case 'chart':
      return theme
        ? echoThemedSettings(schema, buildV2StyleEchoConfig(chart), chart.type, theme)
        : echoConfig(schema, buildV2StyleEchoConfig(chart));
    case 'container':
      return theme ? echoThemedContainer(schema, chart, theme) : echoConfig(schema, chart.container);
    case 'dynamic':
      return echoConfig(schema, v2ToDynamicEcho(chart.autoRefresh, chart.interactions));
    case 'event':
      return echoConfig(schema, v2ToEventEcho(chart.interactions));
  }
}

/**
 * Notes in a filled schema what it opened with. From then on only sections are stored in which an author has changed
 * something. Widgets of few settings, such as those of an assistant, look as their type does, which is not always what a
 * panel begins with: what nobody has touched there must not move.
 */
export function noteOpened<Block extends SchemaBlock>(schema: Block[]): Block[] {
  for (const item of itemsOf(schema)) item._opened = item.default;
  return schema;
}

const isTouched = (item: SchemaBlock): boolean =>
  !('_opened' in item) || item.isOwn === true || item.default !== item._opened;

const touched = (schema: readonly SchemaBlock[]): SchemaBlock[] =>
  schema.filter((section) => itemsOf([section]).some(isTouched));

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

/** The record with what an author has set in one tab. All panels save by this, with the `theme` that they were filled with. */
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
      const changed = touched(schema);
      if (changed.length === 0) return chart;
      const { extensions = {}, ...settings } = layOver(chartSettings(chart), changed) as ChartConfig;
      forgetOtherCopies(settings, extensions, chart, changed);
      const isTwice = chart.chartConfig?.extensions !== undefined;
      return { ...chart, chartConfig: isTwice ? { ...settings, extensions } : settings, extensions };
    }
    case 'container':
      if (theme) return storeThemedContainer(chart, schema, theme);
      return { ...chart, container: layOver(chart.container, touched(schema)) as ContainerSettings };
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
