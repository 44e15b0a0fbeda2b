import type { DashboardConfig, DataSource, FilterScopeEntry, LayoutItem } from '../../../renderer/contracts/dashboard';
import type { BoundField, ChartOptionV2, FieldType, SavedField } from '../../../renderer/contracts/widget';

/** A report of any kind as the server keeps it. */
export interface SampleReport {
  id: number;
  name: string;
  /** 1 large screen, 3 dashboard or ad-hoc analysis, others as the pages know them. */
  type: number;
  folder: string;
  setting: unknown;
  analysis_mode?: string;
  /** The id of the watermark that lies over it, of those in `routes/watermarks.ts`. */
  watermark?: number;
  /** 0 when nobody asked for its publication. */
  publish_status?: number;
}

/** Short ways to write the widgets of a sample dashboard. */

type Binding = Pick<DataSource, 'id' | 'name'>;

export const dimension = (field: string, type: FieldType = 3, more: Partial<BoundField> = {}): SavedField => ({
  field,
  name: field,
  type,
  ...more,
});
/** Numbers in groups of three digits, as authors set them for all that is shown to others. */
export const measure = (field: string, aggregate = 'sum', more: Partial<BoundField> = {}): SavedField => ({
  field,
  name: field,
  type: 2,
  aggregate,
  aggregateConfigured: true,
  ...more,
  format: { quantile: 1, ...more.format },
});
export const boundTo = ({ id, name }: Binding): Pick<ChartOptionV2, 'option'> => ({
  option: { dataConfig: { data_id: id, data_name: name } },
});

/** A value axis with its numbers in units of ten thousand. */
export const withAxis: Pick<ChartOptionV2, 'chartConfig'> = {
  chartConfig: { yAxis: { axisLabel: { show: true, formatter: { Magnification: 2 } } } },
};

export const titled = (text: string): Pick<ChartOptionV2, 'container'> => ({
  container: { title: { show: true, text } },
});

export const widget = (id: string, type: string, ...parts: Partial<ChartOptionV2>[]): ChartOptionV2 => ({
  version: 2,
  id,
  type,
  dimensions: [],
  measures: [],
  chartConfig: {},
  container: {},
  interactions: {},
  extensions: {},
  ...Object.assign({}, ...parts),
});

/** A filter control that narrows one field of these widgets. */
export function control(
  id: string,
  type: string,
  { title, field, data_type = 3, targets }: { title: string; field: string; data_type?: FieldType; targets: string[] },
  filterEffect: Record<string, unknown> = {},
  more: Partial<ChartOptionV2> = {},
): ChartOptionV2 {
  const filterScope: FilterScopeEntry[] = targets.map((target) => ({
    id: target,
    filed: field,
    type: 1,
    data_type,
    isuse: true,
  }));
  return widget(
    id,
    type,
    titled(title),
    {
      chartConfig: { chartTitle: { titleContent: title }, filterEffect: { filterEmpty: 'stop', ...filterEffect } },
      interactions: { filterControl: { show: true, filterScope } },
    },
    more,
  );
}

export const place = (x: number, y: number, width: number, height: number, more: LayoutItem = {}): LayoutItem => ({
  x,
  y,
  width,
  height,
  ...more,
});

export const noOverrides = { dashboard: {}, component: {}, chart: {}, table: {}, filter: {} };

export const emptyDashboard: DashboardConfig = {
  version: 2,
  appearanceVersion: 2,
  visualTheme: { version: 1, presetId: 'classic-light', presetVersion: 1, overrides: noOverrides },
  canvas: { width: 1920, height: 1080, singleHeight: 1080, scaling: 'adaptScreen' },
  layout: { mode: 'free', items: {} },
  charts: [],
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: [] },
};

/** A page whose texts can be read in an ordinary window, where it is shown smaller than it was designed. */
export const windowCanvas = (screens: number): NonNullable<DashboardConfig['canvas']> => ({
  ...{ width: 1280, height: 720 * screens, singleHeight: 720, scaling: 'adaptScreen' },
});

export const orders: DataSource = { id: 101, name: '销售订单', type: 2, source: 'datasheet' };
export const tasks: DataSource = { id: 102, name: '项目任务', type: 2, source: 'datasheet' };
export const departments: DataSource = { id: 103, name: '部门', type: 2, source: 'datasheet' };
export const readings: DataSource = { id: 104, name: '产线读数', type: 2, source: 'datasheet' };
