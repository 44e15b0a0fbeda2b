/*
 * Writes a running dashboard back as the older record. Widgets go under `child`, their places
 * become CSS boxes, and the page gets its own entry among these boxes as `report`. Page settings
 * without a value are left out, and a watermark is added if it has any settings. Relations aren't
 * part of the record.
 */
import type {
  CanvasRecord,
  DashboardConfig,
  PageEntry,
  PageSettings,
  ReportConfig,
  ToolbarFlat,
} from '../../contracts/dashboard';
import type { Json } from '../../contracts/widget';
import { isRecord, withoutNulls } from '../../kernel/records';
import { completeControlLayer, resolveMobilePreviewWidth } from '../layers/layerTree';
import { boxesOf } from './boxes';
import { groundOf } from './page';

/**
 * Reads the leading number, so "900px" and 900 both give "900px". Text without a number, a missing
 * size and 0 all give the fallback.
 */
const pixels = (size: unknown, fallback: number) => `${Number.parseFloat(String(size)) || fallback}px`;

/** The older entry of the page itself. */
function pageEntryOf(canvas: CanvasRecord): PageEntry {
  const { width, height, scaling, singleHeight, style, previewWidth, controlLoadingAnimation } = canvas;
  // The older form knows two types here: "fill" and "keepRatio" share "2", and any other scaling,
  // or none, is "1".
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
    controlLoadingAnimation,
  };
}

type State = Pick<DashboardConfig, 'canvas' | 'charts' | 'layout'> & Partial<Pick<DashboardConfig, 'watermark'>>;

/** The older record of a dashboard, for the scripts of pages that read it. */
export function buildReportConfig({ canvas, charts, layout, watermark }: State, page: PageSettings): ReportConfig {
  const { paramsConfig, theme, toolbar, controlLayer, useType, reportType, previewType, allQuery } = page;
  // `report` comes after the boxes, so a widget with that id can't displace the entry of the page.
  // Each child carries its whole option and version 2.
  return {
    ...withoutNulls({ paramsConfig, theme, useType, reportType, previewType, allQuery }),
    toolbarConfig: toolbar as ToolbarFlat | undefined,
    controlLayer: completeControlLayer(controlLayer, charts, layout),
    child: charts.map((option) => ({ id: option.id, type: option.type, option, version: 2 })),
    layout: { ...boxesOf(layout.items), report: pageEntryOf(canvas) },
    ...(isRecord(watermark) && Object.keys(watermark).length > 0 && { watermarkData: watermarkDataOf(watermark) }),
  };
}

/** A text has its looks beside it here; settings in any other form stay as they are. */
const watermarkDataOf = ({ style, ...settings }: Json): Json => ({ ...settings, ...(isRecord(style) && style) });
