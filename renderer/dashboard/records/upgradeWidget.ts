import { migrateLabelConfig } from '../../charts/types/label/migrateLabelConfig';
import { migrateBidirectionalExtensions, migrateProgressBarExtensions } from '../../charts/types/shared/migrations';
import type { ChartConfig, ChartOptionV2, ContainerSettings, DataBinding, Extensions } from '../../contracts/widget';
import { deepCopy, isRecord, type PlainRecord, recordOf } from '../../kernel/records';
import { postProcessLegend } from './migrations/legend';
import { upgradeDimensions, upgradeDrilldown, upgradeMeasures } from './upgradeFields';
import { otherInteractions, upgradeAutoRefresh, upgradeInteractions } from './upgradeInteractions';

/** A widget as it was saved years ago: its settings stand in `option`, in sections of their own. */
export interface OldWidget {
  id: string | number;
  type: string;
  option?: unknown;
}

/** What stands elsewhere today. Everything else is kept under its own name. */
const CONVERTED = new Set([
  ...['dataConfig', 'chartConfig', 'extensions', 'container', 'containerConfig', 'eventConfig', 'dynamicConfig'],
  ...['data', 'config', 'appearance'],
]);

/** An older widget in the form of today. One that has it already stays as it is. */
export function upgrade({ id, type, option }: OldWidget): ChartOptionV2 {
  const old = deepCopy(recordOf(option));
  if (old.version === 2) return { ...old, id: String(id), type } as ChartOptionV2;
  const binding = recordOf(old.dataConfig) as DataBinding;
  const chartConfig = migrateCSSControlConfig(type, recordOf(old.chartConfig));
  if (isRecord(chartConfig.legend)) postProcessLegend(chartConfig.legend);
  const extensions = { ...recordOf(chartConfig.extensions), ...recordOf(old.extensions) };
  delete chartConfig.extensions;
  if (type === 'ProgressBar' || type === 'textProgressBar') migrateProgressBarExtensions(extensions);
  if (type === 'Bidirectional') migrateBidirectionalExtensions(extensions, chartConfig);
  const drilldown = upgradeDrilldown(binding.indexs);
  const autoRefresh = upgradeAutoRefresh(old.dynamicConfig);
  const data = upgradeData(old.data);
  return {
    ...Object.fromEntries(Object.entries(old).filter(([key]) => !CONVERTED.has(key))),
    version: 2,
    id: String(id),
    type,
    dimensions: upgradeDimensions(binding),
    measures: upgradeMeasures(binding, type),
    chartConfig: chartConfig as ChartConfig,
    container: recordOf(old.container ?? old.containerConfig) as ContainerSettings,
    interactions: {
      ...otherInteractions(old.eventConfig, old.dynamicConfig),
      ...upgradeInteractions(old.eventConfig),
    },
    extensions: extensions as Extensions,
    ...(isRecord(old.appearance) && { appearance: old.appearance }),
    ...(autoRefresh && { autoRefresh }),
    ...(drilldown !== undefined && { drilldown }),
    option: {
      dataConfig: sourceOnly(binding),
      ...(old.config !== undefined && { config: upgradeConfig(old.config) }),
    },
    ...(data !== undefined && { data }),
  } as ChartOptionV2;
}

/** Which dataset it was, and how many of its rows. The fields stand beside it now. */
const sourceOnly = ({ indexs, columns, selectors, filters, tooltips, ...source }: DataBinding): DataBinding => source;

/** The widgets inside an older container are of the same form as those around it. */
function upgradeConfig(config: unknown): unknown {
  if (!isRecord(config)) return config;
  const { childs, child } = config;
  return {
    ...config,
    ...(Array.isArray(childs) && { childs: childs.filter(isRecord).map(upgradeChild) }),
    // The one that a grid repeats.
    ...(isRecord(child) && { child: upgradeChild(child) }),
  };
}

function upgradeChild(child: PlainRecord): PlainRecord {
  const { id, type, option, ...own } = child as PlainRecord & OldWidget;
  const isNew = Array.isArray(own.dimensions) || Array.isArray(own.measures);
  return isNew ? child : { ...own, ...upgrade({ id, type, option }) };
}

export function migrateCSSControlConfig(type: string, chartConfig: PlainRecord): PlainRecord {
  return type === 'Label' ? migrateLabelConfig(chartConfig) : chartConfig;
}

/** Rows that were saved with the widget itself. */
export function upgradeData(data: unknown): unknown {
  if (data === undefined || data === null) return undefined;
  if (Array.isArray(data)) return { rows: data };
  if (!isRecord(data) || ['values', 'source', 'url', 'rows'].some((key) => data[key])) return data;
  return data.columns && data.data ? { columns: data.columns, rows: data.data } : data;
}
