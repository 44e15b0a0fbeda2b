import type { CanvasRecord, DashboardConfig, ReportConfig, ToolbarFlat } from '../../contracts/dashboard';
import type { Json } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';
import { completeControlLayer, resolveMobilePreviewWidth } from '../layers/layerTree';
import { boxesOf } from './boxes';

/** What a record says of the page around the dashboard; it is taken over as it is. */
const PAGE_KEYS = [
  'paramsConfig',
  'allQuery',
  'useType',
  'reportType',
  'previewType',
  'controlLayer',
  'toolbarConfig',
  'theme',
] as const;

export type PageSettings = Pick<ReportConfig, (typeof PAGE_KEYS)[number]>;

export const pageSettingsOf = (record: object): PageSettings =>
  Object.fromEntries(PAGE_KEYS.map((key) => [key, (record as Json)[key]]).filter(([, value]) => value != null));

const pixels = (size: unknown, fallback: number) => `${Number.parseFloat(String(size)) || fallback}px`;

/** The colour or gradient of a page. Records keep a gradient that is switched off, and empty texts, before the colour. */
export function groundOf(style: CanvasRecord['style']): unknown {
  const isChosen = (ground: unknown) => Boolean(ground) && !(isRecord(ground) && ground.show === false);
  return [style?.background, style?.backgroundColor].find(isChosen);
}

/** The older entry of the page itself. */
function pageEntryOf(canvas: CanvasRecord, earlier: unknown): Json {
  const { width, height, scaling, singleHeight, style, previewWidth } = canvas;
  const controlLoadingAnimation = isRecord(earlier) ? earlier.controlLoadingAnimation : undefined;
  return {
    width: pixels(width, 1920),
    height: pixels(height, 1080),
    type: scaling === 'fill' || scaling === 'keepRatio' ? '2' : '1',
    single_height: pixels(singleHeight || height, 1080),
    padding: style?.padding || '0',
    backgroundColor: groundOf(style) ?? 'var(--lm-surface-bg, #fff)',
    backgroundImage: style?.backgroundImage,
    backgroundSize: style?.backgroundSize,
    previewWidth: `${resolveMobilePreviewWidth(previewWidth)}px`,
    controlLoadingAnimation: canvas.controlLoadingAnimation ?? controlLoadingAnimation,
  };
}

type State = Pick<DashboardConfig, 'canvas' | 'charts' | 'layout'> & Partial<Pick<DashboardConfig, 'watermark'>>;

/** The older record of a dashboard, for the parts that still read it. `input` is the record that it was made from. */
export function buildReportConfig({ canvas, charts, layout, watermark }: State, input: Json): ReportConfig {
  const page = pageSettingsOf(input);
  const report = isRecord(input.layout) ? input.layout.report : undefined;
  return {
    ...page,
    // Some records have an empty one under the older name.
    toolbarConfig: [page.toolbarConfig, input.toolbar as ToolbarFlat | undefined].find(
      (toolbar) => Object.keys(toolbar ?? {}).length > 0,
    ),
    controlLayer: completeControlLayer(page.controlLayer, charts, layout),
    child: charts.map((option) => ({ id: option.id, type: option.type, option, version: 2 })),
    layout: {
      ...boxesOf(layout.items),
      report: pageEntryOf(canvas, report),
    },
    ...(isRecord(watermark) && Object.keys(watermark).length > 0 && { watermarkData: watermarkDataOf(watermark) }),
  };
}

/** A text has its looks beside it here; settings in any other form stay as they are. */
const watermarkDataOf = ({ style, ...settings }: Json): Json => ({ ...settings, ...(isRecord(style) && style) });
