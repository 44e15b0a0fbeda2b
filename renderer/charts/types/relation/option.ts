import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import type { ThemeTokens } from '../../core/theme/tokens';

/** What a new graph has beside its option. */
export const graphSettings = (tokens: ThemeTokens) => ({
  force: { edgeLength: 50 },
  links: {
    /** Lines take the colour of their parent, unless they have one of their own. */
    lineStyle: { width: 4, colorType: true, type: 'solid', curveness: 0, color: undefined as unknown },
    label: {
      show: true,
      color: (tokens.chartTextColor || tokens.textColorPrimary) as unknown,
      fontSize: 10 as unknown,
      fontWeight: '400' as unknown,
      position: 'middle',
    },
    labels: { formatter: 'value' },
  },
});

export const graphOption = (tokens: ThemeTokens): ChartOption => ({
  color: [...tokens.colorPalette],
  tooltip: { trigger: 'item' },
  series: [
    {
      name: chartshow.t('jichuguanxitu'),
      type: 'graph',
      layout: 'force',
      // From a circle, so that the same data always come to rest in the same way.
      force: {
        initLayout: 'circular',
        repulsion: 300,
        gravity: 0.1,
        friction: 0.6,
        edgeLength: 80,
        layoutAnimation: true,
      },
      data: [],
      links: [],
      categories: [],
      roam: true,
      label: { show: true, position: 'inside', distance: 50, color: tokens.surfaceBg, rotate: 0, fontSize: 14 },
      lineStyle: { width: 4, type: 'solid', curveness: 0 },
    },
  ],
});

const SIZE = 50;
const SMALLEST = 8;
/** Names are written into nodes from this size on. */
const READABLE = 44;

/**
 * How large nodes are when all have to fit into the widget. Those of many are small, near to each other, and have their
 * names beside them.
 */
export function fitNodes(series: SeriesOption, count: number, room: { width: number; height: number }): number {
  const share = Math.sqrt((room.width * room.height) / (count || 1)) || SIZE;
  const size = Math.min(SIZE, Math.max(SMALLEST, share * 0.4));
  const scale = size / SIZE;
  if (scale === 1) return size;
  const force = series.force as { edgeLength: number; repulsion: number; gravity: number };
  series.force = {
    ...force,
    edgeLength: force.edgeLength * scale,
    repulsion: force.repulsion * scale ** 2,
    gravity: force.gravity / Math.sqrt(scale),
  };
  series.lineStyle = { ...series.lineStyle, width: Math.max(1, Number(series.lineStyle?.width) * scale) };
  series.labelLayout = { hideOverlap: true };
  if (size < READABLE) series.edgeLabel = { ...(series.edgeLabel as object), show: false };
  return size;
}

/** Whether the name of a node stands in it. */
export const isNameInside = (size: number): boolean => size >= READABLE;
