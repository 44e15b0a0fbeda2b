import type { LayoutItem } from '../../../contracts/dashboard';
import { isRecord } from '../../../kernel/records';

type ScaleMode = 'none' | 'keepRatio' | 'adaptScreen';

const SCALE_MODES: Readonly<Record<string, ScaleMode>> = {
  none: 'none',
  keepRatio: 'keepRatio',
  fill: 'keepRatio',
  adaptScreen: 'adaptScreen',
};

export interface PreviewRequest {
  mode?: string;
  /** Only a page that nobody edits is stretched to its viewport. */
  readOnly?: boolean;
  canvasWidth?: unknown;
  canvasHeight?: unknown;
  canvasPadding?: unknown;
  /** One screen of a long page; 0 fits the width alone. */
  singleHeight?: unknown;
  viewportWidth?: unknown;
  viewportHeight?: unknown;
}

/** How a canvas is fitted into its viewport. */
export interface PreviewGeometry {
  mode: ScaleMode;
  /** 1 is the designed size. */
  scale: number;
  canvasWidth: number;
  /** The height at which the canvas is laid out. */
  canvasHeight: number;
  canvasPadding: number;
  /** The size on the screen. */
  scaledWidth: number;
  scaledHeight: number;
  /** By how much the layout is stretched so that each screen of the page fills one of the viewport. */
  verticalRatio: number;
  adapted: boolean;
  hasVerticalOverflow: boolean;
  overflowX?: 'auto' | 'hidden';
  overflowY?: 'auto' | 'hidden';
}

const isNumeric = (value: unknown): boolean =>
  value !== null && value !== undefined && value !== '' && Number.isFinite(Number(value));

const numberOf = (value: unknown, fallback: number, least: number): number =>
  Math.max(least, isNumeric(value) ? Number(value) : fallback);

/** Nothing for a mode that does not exist. */
export function resolvePreviewGeometry(request: PreviewRequest): PreviewGeometry | undefined {
  const { readOnly = false } = request;
  const mode = Object.hasOwn(SCALE_MODES, String(request.mode)) ? SCALE_MODES[String(request.mode)] : undefined;
  if (!mode) return undefined;
  const width = numberOf(request.canvasWidth, 1920, 1);
  const height = numberOf(request.canvasHeight, 1080, 1);
  const padding = numberOf(request.canvasPadding, 0, 0);
  const singleHeight = numberOf(request.singleHeight, height, 0);
  const viewportWidth = numberOf(request.viewportWidth, 0, 0);
  const viewportHeight = numberOf(request.viewportHeight, 0, 0);

  const outerWidth = width + 2 * padding;
  const outerHeight = height + 2 * padding;
  const widthScale = viewportWidth ? viewportWidth / outerWidth : 1;
  const heightScale = viewportHeight ? viewportHeight / outerHeight : widthScale;
  const scale = { none: 1, keepRatio: Math.min(widthScale, heightScale), adaptScreen: widthScale }[mode];

  const adapted = readOnly && mode === 'adaptScreen' && singleHeight > 0 && viewportHeight > 0;
  const scaledHeight = adapted ? (viewportHeight * height) / singleHeight : outerHeight * scale;
  const canvasHeight = adapted ? Math.max(0, scaledHeight / scale - 2 * padding) : height;
  const hasVerticalOverflow = viewportHeight > 0 && scaledHeight > viewportHeight + 1;
  return {
    mode,
    scale,
    canvasWidth: width,
    canvasHeight,
    canvasPadding: padding,
    scaledWidth: mode === 'adaptScreen' && viewportWidth ? viewportWidth : outerWidth * scale,
    scaledHeight,
    verticalRatio: canvasHeight / height,
    adapted,
    hasVerticalOverflow,
    ...(readOnly && {
      overflowX: mode === 'none' ? 'auto' : 'hidden',
      overflowY: mode === 'none' || hasVerticalOverflow ? 'auto' : 'hidden',
    }),
  };
}

/** Of a page that keeps its ratio one screen fits the viewport, however many it has. */
export function fitPage(request: PreviewRequest): PreviewGeometry | undefined {
  const geometry = resolvePreviewGeometry(request);
  const singleHeight = numberOf(request.singleHeight, 0, 0);
  if (geometry?.mode !== 'keepRatio' || !request.readOnly || !singleHeight || singleHeight >= geometry.canvasHeight) {
    return geometry;
  }
  const screen = resolvePreviewGeometry({ ...request, canvasHeight: singleHeight })!;
  const scaledHeight = (geometry.canvasHeight + 2 * screen.canvasPadding) * screen.scale;
  return { ...screen, canvasHeight: geometry.canvasHeight, scaledHeight, hasVerticalOverflow: true, overflowY: 'auto' };
}

/** The layout of a page that was stretched. The given one stays as designed. */
export function adaptPreviewLayoutItems<Items extends Record<string, LayoutItem>>(items: Items, ratio: unknown): Items {
  const factor = isNumeric(ratio) ? Number(ratio) : 1;
  const adapt = (item: LayoutItem): LayoutItem => ({
    ...item,
    ...(isNumeric(item.y) && { y: Math.floor(Number(item.y) * factor) }),
    ...(isNumeric(item.height) && { height: Number(item.height) * factor }),
  });
  return Object.fromEntries(
    Object.entries(items).map(([id, item]) => [id, isRecord(item) ? adapt(item) : item]),
  ) as Items;
}
