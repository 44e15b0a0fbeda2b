import { recordOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { extentOf, setvisualMap } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { type TreeItem, valuesIn } from '../shared/memberTree';
import { TreeChart } from '../shared/TreeChart';
import { drawnLevels, getLevels, rectTreeOption, shownLevels } from './option';
import { rectTreeSchema } from './schema';

/** The scale stands beside the way back, below the areas. */
const BESIDE_WAY = { orient: 'horizontal', left: 0, bottom: 4, itemWidth: 12, itemHeight: 90 };

/** Areas within areas, into which the reader can go. */
export class RectTree extends TreeChart {
  definition(): void {
    this.describeType();
    Object.assign(this.definitions, {
      defaultOption: rectTreeOption(themeManager.tokens),
      jsonConfig: rectTreeSchema,
      drawn: drawnLevels,
    });
  }

  protected override get ownSettings(): readonly string[] {
    return ['rootConfig', 'parentConfig'];
  }

  /** Without its name nobody could tell an area from the others. */
  protected labelOf(name: string, value: string): string {
    return value ? `${name}\n${value}` : name;
  }

  protected override fill(series: SeriesOption): void {
    super.fill(series);
    const { chartConfig, chartOptions } = this;
    if (chartConfig.rootConfig || chartConfig.parentConfig) {
      series.levels = getLevels(chartOptions, chartConfig);
      series.leafDepth = shownLevels(chartConfig);
    }
    this.#colour(series.data as TreeItem[]);
  }

  /** Colours from the palette, or by value. */
  #colour(items: readonly TreeItem[]): void {
    const { chartOptions } = this;
    const { colorType = 1, visualMap, visualMapShow } = recordOf(this.extensions.colorConfig);
    if (Number(colorType) === 1) {
      delete chartOptions.visualMap;
    } else {
      // Areas that hold others are drawn too: beyond the largest single value they would all look alike.
      const extent = extentOf(items.flatMap(valuesIn));
      setvisualMap({ that: this, visualMap, extent });
      chartOptions.visualMap = { ...BESIDE_WAY, ...recordOf(chartOptions.visualMap), show: Boolean(visualMapShow) };
    }
  }
}
