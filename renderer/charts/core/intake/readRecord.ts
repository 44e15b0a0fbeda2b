import { deepCopy, isAbsent, isRecord, mergeRecords, recordOf } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import type { ChartConfig, ContainerSettings, Extensions, WidgetRecord } from '../../contracts';
import { normalizeContainerVisualConfig } from '../frame/backgrounds';

/** Settings of the chart that older records have at their root. */
const CHART_KEYS = [
  'color',
  'legend',
  'tooltip',
  'grid',
  'xAxis',
  'yAxis',
  'polar',
  'radiusAxis',
  'angleAxis',
  'radar',
  'series',
  'visualMap',
  'chartBasic',
  'customSeries',
  'dataTruncation',
];

/**
 * Those that the engine reads among the extensions, with their names there. What a single type has renamed belongs in
 * `types/shared/migrations.ts`.
 */
export const SETTINGS_AS_EXTENSIONS: Readonly<Record<string, string>> = {
  chartBasic: 'chartStyle',
  customSeries: 'seriesLabels',
  dataTruncation: 'dataLimit',
};

/** The sections of a widget's record. */
const SECTIONS = [
  'dimensions',
  'measures',
  'chartConfig',
  'container',
  'appearance',
  'interactions',
  'autoRefresh',
  'extensions',
  'drilldown',
  'showRealData',
  'displayMode',
  'visualEncodings',
] as const;

/** Null switches these off. Any other section without a record has nothing to say. */
const SWITCHED_BY_NULL: readonly string[] = ['autoRefresh', 'drilldown', 'appearance'];

/** The record with its sections where those of today stand: older ones have them in `option`, some of them twice. */
export function liftSections<Widget extends object>(record: Widget): Widget {
  const { option, ...own } = record as Widget & { option?: unknown };
  if (!isRecord(option) || !SECTIONS.some((section) => section in option)) return record;
  const isSection = (key: string) => (SECTIONS as readonly string[]).includes(key);
  const entries = Object.entries(option);
  const given = Object.entries(own).filter(([key, value]) => !(isSection(key) && isAbsent(value) && key in option));
  return {
    ...Object.fromEntries(entries.filter(([key]) => isSection(key))),
    ...Object.fromEntries(given),
    option: Object.fromEntries(entries.filter(([key]) => !isSection(key))),
  } as Widget;
}

/**
 * A copy of a record with every setting in its one place. The saved record may also stand in `option`, below what the
 * caller adds to it. Only what the record has is there.
 */
export function readRecord(record: WidgetRecord): WidgetRecord {
  const read: WidgetRecord = { ...record };
  const saved = recordOf(record.option) as WidgetRecord;
  for (const section of SECTIONS) {
    const value = record[section] ?? saved[section] ?? record[section];
    if (value === undefined || (value === null && !SWITCHED_BY_NULL.includes(section))) delete read[section];
    else read[section] = deepCopy(value) as never;
  }
  syncV2Extensions(read);
  liftSwitches(read.chartConfig);
  if (read.container) {
    normalizeContainerVisualConfig(dropNulls(read.container));
    readTitle(read.container);
  }
  return read;
}

/** Brings a title to its one form: some keep its text below the switch, and its size with its place. */
export function readTitle(container: ContainerSettings): void {
  const { show, labelPosition, ...own } = recordOf(container.title);
  if (!isRecord(show) && !isRecord(labelPosition)) return;
  const { value, ...size } = isRecord(labelPosition) ? labelPosition : { value: labelPosition };
  const below = isRecord(show) ? { show: true, ...show } : { show };
  container.title = { ...below, ...size, ...own, ...(value !== undefined && { labelPosition: value }) } as never;
}

/** Gathers the settings and the extensions, which older records have in up to three places. */
export function syncV2Extensions(record: WidgetRecord): void {
  const lifted: ChartConfig = {};
  const aliased: Extensions = {};
  for (const key of CHART_KEYS) {
    if (record[key] === undefined) continue;
    lifted[key] = deepCopy(record[key]);
    const alias = SETTINGS_AS_EXTENSIONS[key];
    if (alias) aliased[alias] = lifted[key];
    delete record[key];
  }
  const own = record.chartConfig;
  for (const [key, alias] of Object.entries(SETTINGS_AS_EXTENSIONS)) {
    if (own && own[key] !== undefined) aliased[alias] = deepCopy(own[key]);
  }
  if (!own && !record.extensions && Object.keys(lifted).length === 0) return;
  const chartConfig: ChartConfig = { ...lifted, ...own };
  const extensions = [own?.extensions, record.extensions].filter(isRecord).reduce(mergeRecords, aliased);
  if (Object.keys(extensions).length > 0) chartConfig.extensions = extensions;
  else delete chartConfig.extensions;
  record.chartConfig = chartConfig;
  record.extensions = extensions;
  liftAliases(chartConfig, extensions);
}

const isNull = (value: unknown) => value === null;

/**
 * Takes out, in place, what is null, and lists of nothing else: servers write that for settings that were never made, and
 * updates to unmake one.
 */
export function dropNulls<Settings>(settings: Settings): Settings {
  if (Array.isArray(settings)) {
    // Axes and series find their settings by place.
    const areRecords = settings.some(isRecord);
    settings.forEach((entry, place) => {
      if (areRecords && isNull(entry)) settings[place] = {};
      else dropNulls(entry);
    });
  }
  if (!isRecord(settings)) return settings;
  for (const [key, value] of Object.entries(settings)) {
    if (isNull(value)) delete settings[key];
    else if (key === 'data') continue;
    else if (Array.isArray(value) && value.length > 0 && value.every(isNull)) delete settings[key];
    else dropNulls(value);
  }
  return settings;
}

/** The switches of charts that have settings below them. */
const SWITCHES = ['show', 'isUse', 'use', 'fixedWidth', 'showBackground', 'showSymbol', 'useShadow'];

/** An older switch that is on holds the settings below it. They belong beside it, where its own neighbours win. */
function liftSwitches(settings: unknown): void {
  if (Array.isArray(settings)) settings.forEach(liftSwitches);
  if (!isRecord(settings)) return;
  for (const name of SWITCHES) {
    const below = settings[name];
    if (isRecord(below)) Object.assign(settings, mergeRecords(below, { ...settings, [name]: true }));
  }
  // A saved series may have many thousands of points.
  for (const [key, value] of Object.entries(settings)) if (key !== 'data') liftSwitches(value);
}

/** Some extensions are settings of the chart itself, where it has none of its own. */
function liftAliases(chartConfig: ChartConfig, { yAxisConfig, tooltipFormatter }: Extensions): void {
  if (isRecord(yAxisConfig)) {
    const given = Object.fromEntries(
      ['useYAxisMinMax', 'yAxisMin', 'yAxisMax', 'FormatObj']
        .filter((key) => yAxisConfig[key] !== undefined)
        .map((key) => [key, yAxisConfig[key]]),
    );
    const fill = (axis: AxisOption | undefined): AxisOption => ({ ...given, ...axis });
    const { yAxis } = chartConfig;
    chartConfig.yAxis = Array.isArray(yAxis) ? yAxis.map(fill) : fill(yAxis);
  }
  if (tooltipFormatter !== undefined && chartConfig.tooltip?.formatterContent === undefined) {
    chartConfig.tooltip = { ...chartConfig.tooltip, formatterContent: tooltipFormatter };
  }
}

/** A bare widget is its drawing alone. */
export function applyBareDisplayMode(
  record: Pick<WidgetRecord, 'displayMode' | 'width' | 'container' | 'interactions'>,
): void {
  if (record.displayMode !== 'bare') return;
  const { container, interactions } = record;
  record.width = '100%';
  record.container = {
    ...container,
    style: null,
    title: { ...container?.title, show: false },
    selectorStyle: { ...container?.selectorStyle, show: false },
  };
  record.interactions = { ...interactions, toolbar: [] };
}
