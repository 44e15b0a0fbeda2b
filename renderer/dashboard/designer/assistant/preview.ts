import { APPEARANCE_VERSION_THEME, type DashboardConfig, type LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { isRecord, type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import { buildDashboardControlLayer, resolveMobilePreviewWidth } from '../../layers/layerTree';
import { readSetting } from '../../records/read';
import { normalizeIncomingChartTitleConfig } from '../type-change/titles';
import { expandCanvasHeightIfNeeded, resolvePreviewLayoutCollisions } from './layout';

/** The configuration in an answer of the assistant. */
export function configIn(answer: unknown): PlainRecord {
  const record = recordOf(answer);
  // What "New analysis" has made has a "config" of its own, which tells the kind of report.
  const own = Array.isArray(record.charts) ? record : undefined;
  return [record.designer_config, own, record.config, record.dashboard_config].find(isRecord) ?? record;
}

const filled = (value: unknown): boolean => Array.isArray(value) && value.length > 0;

/** Widgets that the assistant left without a name get one. Those that it gives back as they were stay so. */
const named = (charts: readonly PlainRecord[], known: readonly ChartOptionV2[]): ChartOptionV2[] => {
  const made = Date.now().toString(36);
  const untouched = new Map(known.map((chart) => [JSON.stringify(chart), chart]));
  return charts.map(
    (chart, index) =>
      untouched.get(JSON.stringify(chart)) ??
      ({
        ...normalizeIncomingChartTitleConfig(chart),
        id: String(chart.id || `ai_chart_${made}_${index}`),
      } as unknown as ChartOptionV2),
  );
};

/** A place for exactly the widgets that there are. */
function placesOf(charts: readonly ChartOptionV2[], given: unknown): Record<string, LayoutItem> {
  const items = recordOf(given);
  const usual = (index: number) => ({
    x: (index % 2) * 960,
    y: Math.floor(index / 2) * 360,
    width: 920,
    height: 320,
    zIndex: 99 + index,
  });
  return Object.fromEntries(
    charts.map(({ id }, index) => [id, isRecord(items[id]) ? (items[id] as LayoutItem) : usual(index)]),
  );
}

const SIDES = ['x', 'y', 'width', 'height', 'parentId'] as const;

/** The widgets that stand elsewhere than before. What the assistant left in its place lies there on purpose. */
function placedAnew(next: DashboardConfig, { charts, layout: { items: before } }: DashboardConfig) {
  const known = new Set(charts.map(({ id }) => id));
  const { items } = next.layout;
  const isMoved = (id: string) => !known.has(id) || SIDES.some((side) => items[id]?.[side] !== before[id]?.[side]);
  return { ids: new Set(next.charts.map(({ id }) => id).filter(isMoved)), before };
}

/** A whole dashboard that the assistant proposes, complete, and in the kind of look that the one at hand has. */
export function ensurePreviewDesignerConfig(answer: unknown, current: DashboardConfig): DashboardConfig {
  const given = configIn(answer);
  const isThemed = current.appearanceVersion === APPEARANCE_VERSION_THEME;
  const { visualTheme, appearanceVersion: _, ...rest } = given;
  const config = readSetting({
    type: 2,
    ...rest,
    version: given.version ?? 2,
    appearanceVersion: isThemed ? APPEARANCE_VERSION_THEME : 1,
    ...(isThemed && { visualTheme: visualTheme ?? current.visualTheme }),
  });
  const canvas = recordOf(given.canvas);
  let next: DashboardConfig = {
    ...config,
    canvas: {
      ...config.canvas,
      previewWidth: resolveMobilePreviewWidth(canvas.previewWidth, current.canvas.previewWidth),
    },
  };
  if (Array.isArray(given.charts)) {
    const charts = named(recordsIn(given.charts), current.charts);
    const layout = recordOf(given.layout);
    next = { ...next, charts, layout: { mode: 'free', items: placesOf(charts, layout.items) } };
  }
  next = expandCanvasHeightIfNeeded(resolvePreviewLayoutCollisions(next, placedAnew(next, current)));
  const data = recordOf(given.data);
  const { dataConfig, apiConfig = {} } = current.data;
  if (!filled(data.dataConfig)) next = { ...next, data: { ...next.data, dataConfig } };
  // The assistant was told no keys.
  if (Object.keys(recordOf(data.apiConfig)).length === 0) next = { ...next, data: { ...next.data, apiConfig } };
  if (!filled(given.controlLayer)) next = { ...next, controlLayer: buildDashboardControlLayer(next) };
  // An empty record says nothing, and takes nothing away.
  const says = (value: unknown) => Object.keys(recordOf(value)).length > 0;
  const around = [
    ['toolbar', given.toolbar, given.toolbarConfig],
    ['paramsConfig', given.paramsConfig],
    ['watermark', given.watermark],
  ] as const;
  const own = around.map(([key, ...values]) => [key, values.find(says) ?? current[key] ?? {}]);
  return { ...next, ...Object.fromEntries(own) };
}
