import { deepCopy, isRecord, mergeRecords } from '../../../kernel/records';
import type { ChartConfig, Extensions, WidgetRecord } from '../../contracts';

/** Members of the drawing library's option that older records have beside their settings. */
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
  'dataZoom',
] as const;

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

/** A record's settings in their one place. Only the sections that the record has are there. */
export function readRecord(record: WidgetRecord): WidgetRecord {
  const { data, ...rest } = record;
  const read: WidgetRecord = { ...rest };
  const nested = isRecord(record.option) ? (record.option as WidgetRecord) : {};
  for (const section of SECTIONS) {
    const value = record[section] ?? nested[section];
    if (value !== undefined) read[section] = deepCopy(value) as never;
  }
  if (data !== undefined) read.data = data;
  liftChartSettings(read);
  return read;
}

function liftChartSettings(record: WidgetRecord): void {
  const lifted: ChartConfig = {};
  for (const key of CHART_KEYS) {
    if (record[key] === undefined) continue;
    lifted[key] = record[key] as never;
    delete record[key];
  }
  const own = record.chartConfig;
  const extensions: Extensions | undefined =
    own?.extensions || record.extensions ? mergeRecords(own?.extensions ?? {}, record.extensions) : undefined;
  if (!own && !extensions && Object.keys(lifted).length === 0) return;
  record.chartConfig = { ...lifted, ...own };
  if (extensions) record.chartConfig.extensions = record.extensions = extensions;
}
