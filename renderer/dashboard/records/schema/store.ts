import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type {
  AutoRefresh,
  ChartConfig,
  ChartOptionV2,
  ContainerSettings,
  Interactions,
} from '../../../contracts/widget';
import { isRecord, mergeRecords, type PlainRecord, recordOf, safeEntries } from '../../../kernel/records';
import { dynamicToV2, eventToV2 } from '../interactions';
import { sortOutData } from './collect';

export type PanelTab = 'chart' | 'container' | 'dynamic' | 'event';

/** A record without the settings that a schema edits; what it doesn't know stays. */
function withoutSettings(record: PlainRecord, blocks: readonly SchemaBlock[]): PlainRecord {
  let left = record;
  for (const { key, widget, children = [] } of blocks) {
    if (widget === undefined && key !== undefined) {
      const own = left[key];
      if (isRecord(own)) left = { ...left, [key]: withoutSettings(own, children) };
      continue;
    }
    if (key !== undefined && key in left) {
      left = Object.fromEntries(safeEntries(left).filter(([name]) => name !== key));
    }
    left = withoutSettings(left, children);
  }
  return left;
}

/** Settings without a value follow the theme again: a merge alone would leave the old one in force. */
export const layOver = (record: unknown, schema: readonly SchemaBlock[]): PlainRecord =>
  mergeRecords(withoutSettings(recordOf(record), schema), sortOutData(schema));

/** The settings of a chart, of which saved records have the extensions twice. The second copy counts. */
export const chartSettings = ({ chartConfig, extensions }: ChartOptionV2): ChartConfig => ({
  ...chartConfig,
  extensions: mergeRecords(recordOf(chartConfig?.extensions), extensions),
});

/** The record with what an author has set in one tab. All panels save by this. */
export function storeSettings(chart: ChartOptionV2, tab: PanelTab, schema: readonly SchemaBlock[]): ChartOptionV2 {
  const { interactions = {}, autoRefresh } = chart;
  const has = (...keys: string[]) => schema.some(({ key = '' }) => keys.includes(key));
  switch (tab) {
    case 'chart': {
      const { extensions = {}, ...settings } = layOver(chartSettings(chart), schema) as ChartConfig;
      const isTwice = chart.chartConfig?.extensions !== undefined;
      return { ...chart, chartConfig: isTwice ? { ...settings, extensions } : settings, extensions };
    }
    case 'container':
      return { ...chart, container: layOver(chart.container, schema) as ContainerSettings };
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
  if (!hasClicks && before.click) next.click = before.click;
  return next;
}
