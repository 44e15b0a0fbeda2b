/*
 * Fills a config up to a record that has its main parts: canvas, layout, lists and toolbar get
 * defaults or their normalised form, and colours are made plain last, over the whole result.
 * Either `visualTheme` or `theme` is written, depending on the appearance version.
 */
import { createDefaultVisualTheme } from '../../charts/core/theme/dashboardPresets';
import { APPEARANCE_VERSION_THEME, type DashboardConfig } from '../../contracts/dashboard';
import { recordOf } from '../../kernel/records';
import { normalizeDashboardToolbar, normalizeDashboardWatermark } from './panelForms';
import { readLayout } from './read';
import { normalizeColorConfigTree } from './schema/colours';

/**
 * The record to save, from the one that a designer holds. Members that no panel knows stay, and so do stored rows, which
 * the two records share.
 */
export function getSaveData(config: DashboardConfig): DashboardConfig {
  // What is taken out here cannot return through `...own`, which is spread after `version` and
  // would overwrite it. `toolbarConfig` lives on only as the toolbar, where that is empty.
  const { version: _version, appearanceVersion, visualTheme, theme, toolbar, toolbarConfig, ...own } = config;
  const isThemed = appearanceVersion === APPEARANCE_VERSION_THEME;
  return normalizeColorConfigTree({
    version: 2,
    appearanceVersion: isThemed ? APPEARANCE_VERSION_THEME : 1,
    ...(isThemed ? { visualTheme: visualTheme ?? createDefaultVisualTheme() } : { theme: theme ?? {} }),
    ...own,
    canvas: { width: 1920, height: 1080, scaling: 'adaptScreen', ...own.canvas },
    layout: readLayout(own.layout),
    charts: own.charts ?? [],
    relations: own.relations ?? [],
    watermark: normalizeDashboardWatermark(own.watermark),
    toolbar: normalizeDashboardToolbar(Object.keys(recordOf(toolbar)).length > 0 ? toolbar : toolbarConfig),
    controlLayer: own.controlLayer ?? [],
    paramsConfig: own.paramsConfig ?? {},
    data: own.data ?? { dataConfig: [] },
  });
}
