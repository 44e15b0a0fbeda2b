import { createDefaultVisualTheme } from '../../charts/core/theme/dashboardPresets';
import { APPEARANCE_VERSION_THEME, type DashboardConfig, type DataSource } from '../../contracts/dashboard';

/** What a new dashboard begins with: an empty page in the usual theme, and the data that its author has picked. */
export const createEmptyThemeDashboardConfig = (dataConfig: readonly DataSource[] = []): DashboardConfig => ({
  version: 2,
  appearanceVersion: APPEARANCE_VERSION_THEME,
  visualTheme: createDefaultVisualTheme(),
  canvas: {
    width: 1920,
    height: 1080,
    scaling: 'adaptScreen',
    singleHeight: 1080,
    previewWidth: 375,
    controlLoadingAnimation: false,
    style: { padding: '0px' },
    layoutMode: 'free',
    gridCellSize: [400, 200],
  },
  layout: { mode: 'free', items: {} },
  charts: [],
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: Array.isArray(dataConfig) ? [...dataConfig] : [], apiConfig: {} },
});
