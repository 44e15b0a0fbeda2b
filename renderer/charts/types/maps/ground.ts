import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import { lengthOf } from '../../core/options/categoryLabels';
import type { ThemeTokens } from '../../core/theme/tokens';
import { boxOfRegion, sizeOfBox } from './inside';
import type { RegionFeature } from './outlines';
import { MAP_BOX, type RegionStyle, regionStyle } from './style';

/** The regions below the marks of a map. The library takes their style from `geo` alone, and clicks from there too. */
export function groundOption(tokens: ThemeTokens, marks: SeriesOption[]): ChartOption {
  const style = regionStyle(tokens, { borderWidth: 1, showsNames: true });
  // The names of the marks come first.
  Object.assign(style.label, { color: tokens.textColorTertiary, fontSize: tokens.fontSizeBase - 2 });
  return {
    tooltip: { trigger: 'item' },
    geo: { ...MAP_BOX, selectedMode: false, tooltip: { show: true, formatter: () => '' }, ...style },
    series: [{ type: 'map', name: '', geoIndex: 0, data: [], tooltip: { show: false } }, ...marks],
  };
}

const LETTER = 12;

/** Of some 240 countries, the names of islands would be all that is seen of the sea. */
const MOST_NAMES = 60;

/**
 * The names of regions, as a series of its own: the library leaves those out that would cover names of marks or larger
 * regions, while it draws all that `geo` has. A region under the pointer lies over them, with its own name.
 */
export function nameRegions(
  { label }: RegionStyle,
  regions: readonly RegionFeature[],
  nameOf: (region: string) => string,
): SeriesOption {
  const boxes = regions.map((region) => ({ name: region.properties.name, box: boxOfRegion(region) }));
  const largest = boxes.sort((one, other) => sizeOfBox(other.box) - sizeOfBox(one.box)).slice(0, MOST_NAMES);
  const names = largest.map(({ name }) => name);
  const { color, textBorderColor, textBorderWidth, fontSize, fontFamily, fontWeight, fontStyle } = label;
  const font = { fontSize, fontFamily, fontWeight, fontStyle };
  const style = { fill: color, stroke: textBorderColor, lineWidth: textBorderWidth, ...font };
  return {
    type: 'custom',
    coordinateSystem: 'geo',
    silent: true,
    z: 0,
    tooltip: { show: false },
    labelLayout: { hideOverlap: true },
    data: names.map((name) => ({ name, value: 0, sourceIndex: null })),
    renderItem({ dataIndex }: { dataIndex: number }, api: { coord(place: string | [number, number]): number[] }) {
      const { name, box } = largest[dataIndex]!;
      const [x, y] = api.coord(name);
      const text = nameOf(name);
      // A name over its neighbours would be taken for theirs. Who goes closer sees more.
      const [left = 0, right = 0] = [box.west, box.east].map((west) => api.coord([west, box.south])[0]!);
      if (lengthOf(text) * (Number(fontSize) || LETTER) > Math.abs(right - left)) return undefined;
      return {
        type: 'circle',
        z2: 5,
        shape: { cx: x, cy: y, r: 0 },
        textContent: { type: 'text', style: { ...style, text } },
        textConfig: { position: 'inside' },
      };
    },
  };
}
