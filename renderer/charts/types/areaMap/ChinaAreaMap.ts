/*
 * Colours the regions of a map by one measure and joins the rows of the data to the outlines by
 * name. `fill` asks `#rowsOfRegions` for the row of each region and writes its value and
 * `sourceIndex` into the first series; the tooltip and `press` then work from the row that `rowOf`
 * finds for a point. `fill` also clears `SET_WARN_obj`, so rules last only until the next fill and
 * `SET_WARN` has to come after it.
 */
import { isRecord } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig, ChartOptionV2 } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { warnColor } from '../../core/options/warnings/paint';
import { colouringRules, type WarningSummary } from '../../core/options/warnings/summary';
import { themeManager } from '../../core/theme/ThemeManager';
import { answerClick } from '../maps/clickDialog';
import { describeRow } from '../maps/describe';
import { MapChart } from '../maps/MapChart';
import { paintRegions, scaleRegions } from '../maps/paint';
import type { MapTraits } from '../maps/regions';
import { firstSeries, styleRegions } from '../maps/style';
import { fieldsOfRegions, LEVEL_KINDS, plainName } from './levels';
import { areaMapOption } from './option';
import { areaMapSchema } from './schema';

/** Regions in the colours of their values, from the country down. */
export class ChinaAreaMap extends MapChart {
  /** The rules that colour regions. */
  SET_WARN_obj: WarningSummary['RichtextWarn'] | null = null;

  get traits(): MapTraits {
    return { world: false, keepsPlace: true };
  }

  /** What an author can say that a dimension stands for. */
  get indexsTypes(): { name: string; value: string }[] {
    // The value is the key of a level, the name its translated text. `kindOf` recognises a field
    // by either of them.
    return Object.entries(LEVEL_KINDS).map(([value, key]) => ({ name: chartshow.t(key), value }));
  }

  definition(): void {
    // The default option is built here from the theme tokens of this moment, while the schema is
    // handed over as a function.
    Object.assign(this.definitions, {
      dataType: 1,
      supportWarn: true,
      ignoresSelector: true,
      categoryAxis: 'none',
      labelPlace: 'none',
      seriesShow: 'all',
      encoding: { labelPosition: LABEL_POSITIONS.inside },
      defaultOption: areaMapOption(themeManager.tokens),
      jsonConfig: areaMapSchema,
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    styleRegions(firstSeries(this.chartOptions), chartConfig, (value) => this.shown(value));
  }

  protected fill(): void {
    this.SET_WARN_obj = null;
    const series = firstSeries(this.chartOptions);
    // Has to come before the values are read: it may group the rows anew, and row numbers of one
    // grouping don't fit the columns of another.
    const rows = this.#rowsOfRegions();
    const [measure] = this.dataHandler.bindMeasures;
    const values = measure ? this.dataHandler.getDataByColumn(measure.uuid) : [];
    // A region without a row keeps its entry untouched. The others get a copy, so the old entries
    // aren't changed.
    series.data = series.data!.map((region) => {
      const sourceIndex = isRecord(region) ? rows.get(String(region.name)) : undefined;
      return sourceIndex === undefined ? region : { ...(region as object), value: values[sourceIndex], sourceIndex };
    });
    // Only rows that belong to a shown region count for the scale. A row of 9000 whose name fits
    // no outline doesn't stretch it.
    const drawn = [...rows.values()].map((row) => values[row]);
    scaleRegions(this, drawn, (value) => this.shown(value));
    series.tooltip = { formatter: (point: PointEvent) => this.#describe(point) };
  }

  /** The row of each shown region by its name, of several the first. Groups the rows as this level needs them. */
  #rowsOfRegions(): Map<string, number> {
    const { dataHandler, mapLevel, regions } = this;
    // The first region speaks for all of them. Without regions the level is undefined, no fields
    // are found, and the answer is an empty map.
    const level = regions[0]?.properties.level;
    const fields = fieldsOfRegions({ level, path: mapLevel, dimensions: dataHandler.bindDimensions });
    const ids = fields.map(({ field }) => field.uuid);
    const drawn = dataHandler.renderIndexs.map(({ uuid }) => uuid);
    // The order counts in this comparison: the surrounding levels come first and the shown one
    // last, which `columns[place]` and `slice(-1)` below rely on.
    if (ids.length > 0 && ids.join() !== drawn.join()) dataHandler.mapDrill(fields.map(({ field }) => field));
    const columns = dataHandler.renderIndexs.map(({ uuid }) => dataHandler.getDataByColumn(uuid));
    // Keeps the rows of the surrounding regions that the path names. The field of the shown level
    // has no `region` and lets every row pass.
    const rows = [...(columns[0] ?? []).keys()].filter((row) =>
      fields.every(({ region }, place) => !region || plainName(columns[place]![row]) === plainName(region)),
    );
    // Without a dimension for this level, another one may still name its regions, if it does so exactly.
    const own = ids.length > 0 ? columns.slice(-1) : columns;
    const found = new Map<string, number>();
    // Exact names go first, and `found.has` keeps what they found. For an outline 广东省 with the
    // rows 广东 (0) and 广东省 (1), the first pass takes row 1, and the second comes too late with row
    // 0.
    for (const read of ids.length > 0 ? [String, plainName] : [String]) {
      const names = new Map(regions.map(({ properties: { name } }) => [read(name), name]));
      for (const row of rows) {
        for (const column of own) {
          const name = names.get(read(column[row]));
          if (name !== undefined && !found.has(name)) found.set(name, row);
        }
      }
    }
    return found;
  }

  #describe(point: PointEvent): string {
    const row = this.rowOf(point);
    const text = row === undefined ? chartshow.t('wushuju') : describeRow(this, row);
    // The result is markup, so the name of the region is escaped before it goes in.
    return `${point.marker ?? ''}${escapeHtml(this.nameOf(point.name))}<br/>${text}`;
  }

  override SET_WARN(summary: WarningSummary): void {
    this.SET_WARN_obj = colouringRules(summary);
    warnColor(this, this.SET_WARN_obj);
  }

  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    paintRegions(this);
  }

  protected press(point: PointEvent): void {
    const { dataHandler, mapLevel } = this;
    const row = this.rowOf(point);
    // Reversed, so the innermost field is at place 0 and `at(-place)` climbs the path from its
    // end. If 广州 is pressed on the map of 广东 and has no row, the city becomes 广州 and the province,
    // at place 1, 广东.
    const dimensions = dataHandler.renderIndexs.toReversed().map((field, place) => {
      const value = row === undefined ? undefined : dataHandler.getDataByColumn(field.uuid)[row];
      return { field, value: value ?? (place === 0 ? point.name : mapLevel.at(-place)?.region) };
    });
    answerClick(this, point, { dimensions, row }, this.stepInto(point.name));
  }

  override getOption(): ChartOptionV2 {
    const regions = (this.chartOptions.series as SeriesOption[] | undefined)?.[0]?.data ?? [];
    // Hands out four fields of each region and leaves out `sourceIndex`, which means something
    // only inside the widget. Without a series the list is empty.
    const chartData = (regions as Record<string, unknown>[]).map(({ name, value, level, cityCode }) => {
      return { name, value, level, cityCode };
    });
    return { ...super.getOption(), mapLevel: this.mapLevel, chartData } as ChartOptionV2;
  }
}
