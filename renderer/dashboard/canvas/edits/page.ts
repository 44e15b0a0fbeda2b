import type { CanvasRecord, DashboardConfig } from '../../../contracts/dashboard';
import { APPEARANCE_VERSION_THEME } from '../../../contracts/dashboard';
import type { VisualTheme } from '../../../contracts/widget';
import { recordOf } from '../../../kernel/records';

/** The page around the widgets. */

export interface PageSize {
  width: number;
  height: number;
  /** One screen of a long page. */
  singleHeight: number;
  padding: number;
}

/** No screen, and no browser, shows more. */
const LARGEST = 100_000;
/** A lower one would have more ends than anybody can tell apart. */
const LOWEST_SCREEN = 100;

const pixelsOf = (size: unknown): number => Math.min(LARGEST, Number.parseFloat(String(size)) || 0);

export function pageSizeOf({ canvas }: DashboardConfig): PageSize {
  const height = pixelsOf(canvas.height) || 1080;
  return {
    width: pixelsOf(canvas.width) || 1920,
    height,
    singleHeight: Math.max(LOWEST_SCREEN, pixelsOf(canvas.singleHeight) || height),
    padding: Math.max(0, pixelsOf(canvas.style?.padding)),
  };
}

type Guides = NonNullable<CanvasRecord['guides']>;

/** Guides that lie on the page. */
function guidesOn({ horizontal, vertical }: Guides, { width, height }: PageSize): Guides {
  return {
    horizontal: horizontal.filter((place) => place >= 0 && place <= height),
    vertical: vertical.filter((place) => place >= 0 && place <= width),
  };
}

const SIZES = ['width', 'height', 'singleHeight', 'previewWidth'];

/** Other settings of the page. Guides that it no longer reaches go, and a size that is no number changes nothing. */
export function patchPage(config: DashboardConfig, { style, ...given }: Partial<CanvasRecord>): DashboardConfig {
  const isUsable = ([key, value]: [string, unknown]) => !SIZES.includes(key) || Number(value) > 0;
  const patch = Object.fromEntries(Object.entries(given).filter(isUsable));
  const canvas: CanvasRecord = {
    ...config.canvas,
    ...patch,
    ...(style && { style: { ...config.canvas.style, ...style } }),
  };
  const next = { ...config, canvas };
  const guides = guidesOf(next);
  if (canvas.guides || guides.horizontal.length + guides.vertical.length > 0) {
    canvas.guides = guidesOn(guides, pageSizeOf(next));
  }
  return JSON.stringify(next.canvas) === JSON.stringify(config.canvas) ? config : next;
}

/** The guides of a page. Older records keep them beside the page, and under other names. */
export function guidesOf(config: DashboardConfig): Guides {
  const places = [config.canvas.guides, (config as DashboardConfig & { guides?: unknown }).guides].map(recordOf);
  const numbers = (names: readonly string[]) => {
    const list = places.flatMap((guides) => names.map((name) => guides[name])).find(Array.isArray) ?? [];
    return list.map(Number).filter(Number.isFinite);
  };
  return { horizontal: numbers(['horizontal', 'hor_guides', 'y']), vertical: numbers(['vertical', 'ver_guides', 'x']) };
}

/** A page in a theme has no looks of old. */
export function withTheme(config: DashboardConfig, visualTheme: VisualTheme): DashboardConfig {
  const { theme: _, ...rest } = config;
  return { ...rest, appearanceVersion: APPEARANCE_VERSION_THEME, visualTheme };
}
