import type {
  DashboardConfig,
  DashboardLayout,
  DashboardRelation,
  DataSource,
  PageSettings,
  ReportConfig,
  RuntimeOptions,
} from '../../contracts/dashboard';
import type { ChartOptionV2, Json, VisualTheme } from '../../contracts/widget';
import { isRecord, recordOf, recordsIn } from '../../kernel/records';
import { pageOf } from './page';
import { readReportData, withStoredSources } from './sources';
import { upgradeDashboard } from './upgradeDashboard';

/** A dashboard as the runtime keeps it, whatever form it came in. */
export interface DashboardState
  extends Pick<DashboardConfig, 'canvas' | 'charts' | 'layout' | 'relations' | 'appearanceVersion' | 'visualTheme'> {
  watermark?: DashboardConfig['watermark'];
  sources: DataSource[];
  /** Rows that were saved with the dashboard, by the name of their dataset. */
  dataSources: unknown;
  /** First rows, by the id of the widget. */
  rows: Json;
  options: RuntimeOptions;
  page: PageSettings;
}

const isNewForm = (record: Json): boolean => 'canvas' in record || 'charts' in record;

/** Reads what a dashboard is constructed from: the parts of a saved one, or a record of either form in `reportConfig`. */
export function readInput(given: unknown): DashboardState {
  const outer = recordOf(given);
  const inner = recordOf(outer.reportConfig);
  const input = isNewForm(inner) ? { ...outer, ...inner } : outer;
  const older = isNewForm(input) ? undefined : recordOf(input.reportConfig);
  const parts = older ? upgradeDashboard({ reportConfig: older, reportData: input.reportData }) : input;
  const { sources, rows } = readReportData(input.reportData);
  return {
    canvas: recordOf(parts.canvas),
    charts: readCharts(parts.charts),
    layout: readLayout(parts.layout),
    relations: relationsOf(older, parts),
    watermark: isRecord(parts.watermark) ? parts.watermark : undefined,
    appearanceVersion: input.appearanceVersion as number | undefined,
    visualTheme: isRecord(input.visualTheme) ? (input.visualTheme as unknown as VisualTheme) : undefined,
    sources,
    dataSources: parts.dataSources,
    rows,
    options: recordOf(input.options),
    page: pageOf(
      older ? { ...older, ...(isRecord(input.paramsConfig) && { paramsConfig: input.paramsConfig }) } : input,
    ),
  };
}

/** Designers bring the relations of today along in the older form. Those of old follow from its click events. */
function relationsOf(older: Json | undefined, parts: Json): DashboardRelation[] {
  const own = [older?.relations, parts.relations].find((relations) => Array.isArray(relations) && relations.length > 0);
  return (own as DashboardRelation[] | undefined) ?? [];
}

/** Each with an id of its own, as text: by it the others name them. */
export function readCharts(charts: unknown): ChartOptionV2[] {
  const records = recordsIn(charts) as unknown as ChartOptionV2[];
  return records.map((chart) =>
    typeof chart.id === 'string' && chart.id ? chart : { ...chart, id: String(chart.id ?? '') || crypto.randomUUID() },
  );
}

/** A layout of its own: the dashboard changes places while it runs. */
export function readLayout(layout: unknown): DashboardLayout {
  const items = Object.entries(isRecord(layout) && isRecord(layout.items) ? layout.items : {});
  return {
    ...recordOf(layout),
    mode: 'free',
    items: Object.fromEntries(items.flatMap(([id, item]) => (isRecord(item) ? [[id, { ...item }]] : []))),
  };
}

/** An older record names its widgets one by one, and keeps their places beside the page. */
const isOlder = (config: object): config is Partial<ReportConfig> =>
  'child' in config || ('layout' in config && !('charts' in config) && !('items' in recordOf(config.layout)));

/** What a running dashboard is to follow: a saved one, or single parts of one, in either form. */
export function readParts(config: Partial<DashboardConfig> | ReportConfig): Partial<DashboardConfig> {
  if (!isOlder(config)) return config;
  const { canvas, layout, charts, relations, watermark }: Partial<DashboardConfig> = upgradeDashboard({
    reportConfig: config,
  });
  return {
    ...pageOf({ ...config }),
    watermark,
    ...(config.layout && { layout }),
    ...(config.layout?.report && { canvas }),
    ...(config.child && { charts, relations: relationsOf({ ...config }, { relations }) }),
  };
}

/** The setting of a saved report, in any form and perhaps as text, as a dashboard of today. */
export function readSetting(saved: unknown): DashboardConfig {
  const setting = typeof saved === 'string' ? parse(saved) : saved;
  const record = recordOf(setting);
  const data = recordOf(record.data);
  const sources = recordsIn(data.dataConfig) as unknown as DataSource[];
  const { config } = record;
  const isOlder =
    record.version !== 2 &&
    isRecord(config) &&
    (Array.isArray(config.child) || (isRecord(config.layout) && isRecord(config.layout.report)));
  if (!isOlder) return withParts({ ...emptyConfig(), ...record, data: { ...data, dataConfig: sources } });
  const { config: _older, ...outer } = record;
  const { dataSources, toolbar, ...parts } = upgradeDashboard({ reportConfig: config, reportData: sources }) as Json;
  const others = Object.entries(config).filter(([key]) => !OF_OLDER.has(key));
  return withParts({
    ...emptyConfig(),
    ...Object.fromEntries(others),
    // Its theme, where it has one, and what a page says of itself.
    ...outer,
    version: 2,
    ...parts,
    // The toolbar of old says more than the short form that stands for it.
    toolbar: config.toolbarConfig ?? toolbar ?? {},
    controlLayer: config.controlLayer ?? [],
    paramsConfig: config.paramsConfig ?? {},
    data: { ...data, dataConfig: withStoredSources(sources, dataSources) },
  });
}

/** What a server or a hand has left out of a record, or written as something else, is empty. */
function withParts(record: Json & Pick<DashboardConfig, 'data'>): DashboardConfig {
  const { layout, controlLayer, relations } = record;
  const isWhole = isRecord(layout) && isRecord(layout.items) && Object.values(layout.items).every(isRecord);
  return {
    ...record,
    canvas: recordOf(record.canvas),
    charts: readCharts(record.charts),
    layout: isWhole ? layout : readLayout(layout),
    controlLayer: Array.isArray(controlLayer) ? controlLayer : [],
    relations: Array.isArray(relations) && relations.every(isRecord) ? relations : recordsIn(relations),
    paramsConfig: recordOf(record.paramsConfig),
  } as unknown as DashboardConfig;
}

/** What an older record says in words that have others today. */
const OF_OLDER = new Set(['child', 'layout', 'relations', 'watermarkData', 'toolbarConfig', 'allQuery', 'useType']);

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

const emptyConfig = (): DashboardConfig => ({
  version: 2,
  canvas: {},
  layout: { mode: 'free', items: {} },
  charts: [],
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: [] },
});
