import { recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { shorten, wrapName } from '../../core/options/categoryLabels';
import { compileNone } from '../../core/options/encodings/compilers/none';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { radarOption, roundUp, transformArray, upgradeNames } from './option';
import { radarSchema } from './schema';

/** With more axes there is nothing to tell apart, and drawing thousands would stop the page for minutes. */
const MOST_AXES = 360;

const LETTER = 12;
const LEAST_LETTERS = 3;

/** Each member of the dimension is an axis, each measure a polygon over them. */
export class Radar extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      defaultOption: radarOption(themeManager.tokens),
      jsonConfig: radarSchema,
      categoryAxis: 'none',
      encoding: { compile: compileNone },
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    upgradeNames(this.chartOptions);
  }

  /** A polygon is no row. */
  override rowOf(): undefined {
    return undefined;
  }

  protected fill(series: SeriesOption): void {
    const { chartOptions, dataHandler, namedRows } = this;
    const [names = [], ...values] = transformArray(namedRows.slice(0, MOST_AXES));
    if (names.length > 0) {
      const { min, max } = extentOf(values.flat()) ?? { min: 0, max: 1 };
      const ends = { max: roundUp(max), min: min < 0 ? -roundUp(-min) : 0 };
      const indicator = names.map((name) => ({ name: String(name ?? ''), ...ends }));
      const radar = recordOf(chartOptions.radar);
      const { width, height } = this.room;
      // Below the last name nothing is left in a low widget.
      if (!recordOf(this.chartConfig.radar).radius && height > 0) {
        radar.radius = Math.max(LETTER, Math.min(Math.min(width, height) * 0.35, height * 0.45 - 3 * LETTER));
      }
      // What the ring leaves on its sides.
      const letters = (width / 2 - Math.min(width, height) * 0.35) / LETTER - 2;
      // Above and below the ring there is no room for two lines, but for long ones.
      const isUpright = (place: number) => place === 0 || place * 2 === names.length;
      const upright = new Set(indicator.filter((_, place) => isUpright(place)).map(({ name }) => name));
      const formatter = (name: string) =>
        upright.has(name) ? shorten(name, width / LETTER - 2) : wrapName(name, Math.max(LEAST_LETTERS, letters));
      chartOptions.radar = { ...radar, indicator, axisName: { formatter, ...recordOf(radar.axisName) } };
    }
    chartOptions.series = dataHandler.bindMeasures.map((measure, place) => {
      const name = getColumnName(measure);
      const value = (values[place] ?? []).map((one) => one ?? '-');
      return { ...series, name, data: [{ name, value }] };
    });
  }

  protected describe({ seriesIndex = 0, marker = '', name, value }: PointEvent): string {
    const measure = this.dataHandler.bindMeasures[seriesIndex];
    const lines = (value as unknown[]).map((one, place) => {
      const shown = measure && one !== '-' ? this.dataHandler.formatValue(measure, one) : one;
      return escapeHtml(`${this.namedRows[place]?.[0] ?? ''}: ${shown}`);
    });
    return [`${marker}${escapeHtml(name)}`, ...lines].join('<br/>');
  }
}
