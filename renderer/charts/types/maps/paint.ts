import { isRecord } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';

/**
 * Lets the colours of single regions count. The library takes them from the scale, and without one from `areaColor`.
 * Regions without a value keep the plain colour: the scale would show them as the lowest.
 */
export function paintRegions(series: SeriesOption): void {
  const plain = series.itemStyle?.areaColor;
  series.data = series.data?.map((region) => {
    if (!isRecord(region)) return region;
    const own = isRecord(region.itemStyle) ? region.itemStyle.color : undefined;
    const color = own ?? (region.sourceIndex === null ? plain : undefined);
    if (!color) return region;
    return { ...region, visualMap: false, itemStyle: { ...(region.itemStyle as object), color, areaColor: color } };
  });
}
