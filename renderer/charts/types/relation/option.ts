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
const SMALLEST = 10;
/** So many nodes have room in their full size. */
const FEW = 30;

/** Of many nodes each is smaller, with its name beside it. */
export function fitNodes(series: SeriesOption, count: number, tokens: ThemeTokens): { symbolSize: number } {
  if (count <= FEW) return { symbolSize: SIZE };
  series.force = { ...(series.force as object), repulsion: 300 * (FEW / count), edgeLength: 30 };
  series.label = { ...series.label, position: 'right', distance: 4, fontSize: 10, color: tokens.chartTextColor };
  series.labelLayout = { hideOverlap: true };
  series.edgeLabel = { show: false };
  series.lineStyle = { ...series.lineStyle, width: 1 };
  return { symbolSize: Math.max(SMALLEST, SIZE * Math.sqrt(FEW / count)) };
}
