/*
 * Serves dashboard templates as if they were static files, and previews a dashboard in another
 * style. Templates come from the sample data and are found by folder. The preview takes the
 * dashboard from the request, sends back a changed copy and stores nothing. Which parts change
 * depends on the dashboard's `appearanceVersion`.
 */
import type { DashboardConfig } from '../../renderer/contracts/dashboard';
import { dashboardTemplates, pictureOf } from '../data/dashboardTemplates';
import { noOverrides } from '../data/reports/records';
import { reply } from '../http';
import type { SampleServer } from '../server';

/** The colours of the styles for dashboards without a visual theme. */
const STYLES: Record<string, [ground: string, ...marks: string[]]> = {
  light: ['#f7f9fc', '#2b69d6', '#12a594', '#f0a020', '#8e59ff'],
  dark: ['#101623', '#5b8ff9', '#5ad8a6', '#f6bd16', '#b37feb'],
};

function restyled(setting: DashboardConfig, mode: string, preset: string): DashboardConfig {
  // The first colour is the ground, the other four go to each chart. An unknown mode gets the
  // colours of `light`, though `theme` keeps the mode that was asked for.
  const [backgroundColor, ...color] = STYLES[mode] ?? STYLES.light!;
  // The old style is spread first, so that the new ground wins over it.
  const { style } = setting.canvas;
  return {
    ...setting,
    theme: { mode, preset },
    canvas: { ...setting.canvas, style: { ...style, backgroundColor, background: '', backgroundImage: '' } },
    charts: setting.charts.map((chart) => ({ ...chart, chartConfig: { ...chart.chartConfig, color } })),
  };
}

/** What the server does for designers of dashboards: templates, and whole styles. */
export function dashboardDesignRoutes(server: SampleServer): void {
  const template = (folder: string | undefined) => dashboardTemplates.find((one) => one.folder === folder);
  const open = { open: true };
  server.get(
    '/media/customTemplates/config.json',
    () => ({
      config: dashboardTemplates.map(({ text, folder, scenario, theme, type }) => ({
        text,
        folder,
        scenario,
        theme,
        type,
      })),
    }),
    open,
  );
  server.get(
    '/media/customTemplates/:folder/index.json',
    ({ params }) => template(params.folder)?.dashboard ?? reply(404, { detail: '模板文件不存在' }),
    open,
  );
  server.get(
    '/media/customTemplates/:folder/icon.png',
    ({ params }) => {
      const found = template(params.folder);
      // The picture is SVG despite the name icon.png; the content type tells the browser so.
      return found ? reply(200, Buffer.from(pictureOf(found)), { 'content-type': 'image/svg+xml' }) : reply(404);
    },
    open,
  );

  // A real server rearranges more.
  server.post('/api/yqt/bi/:id/style_preview/', ({ body }) => {
    const {
      current_setting: setting,
      mode = 'light',
      preset,
    } = body as Record<string, never> & {
      current_setting?: DashboardConfig;
      mode?: string;
      preset?: string;
    };
    // The failure is told in the body, with `success: false`, and not by an HTTP status.
    if (!setting || !preset) return { success: false, message: '没有可用的样式' };
    // Version 2 carries a visual theme: only that is replaced, by the preset without the overrides
    // it had, and `mode` plays no part. Other versions get their colours written into canvas and
    // charts.
    if (setting.appearanceVersion !== 2) return { success: true, config: restyled(setting, mode, preset) };
    const visualTheme = { version: 1, presetId: preset, presetVersion: 1, overrides: noOverrides };
    return { success: true, config: { ...setting, visualTheme } };
  });
}
