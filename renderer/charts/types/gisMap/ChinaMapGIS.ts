import { isRecord, listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { warnColor } from '../../core/options/warnings/paint';
import type { WarningSummary } from '../../core/options/warnings/summary';
import { themeManager } from '../../core/theme/ThemeManager';
import { answerClick } from '../maps/clickDialog';
import { describeRow } from '../maps/describe';
import { isGround } from '../maps/ground';
import { regionTest } from '../maps/inside';
import { MapChart } from '../maps/MapChart';
import { type MapTraits, placesOfKinds } from '../maps/regions';
import { styleRegions } from '../maps/style';
import { numberOf } from '../shared/numberOf';
import { gisMapOption } from './option';
import { gisMapSchema } from './schema';

/** As an author chooses them; the order is that of dimensions without a kind. */
const KINDS = ['jingdu', 'weidu2', 'jingweiduming'] as const;

/** Rows as points where they are. */
export class ChinaMapGIS extends MapChart {
  /** The rules that colour points. */
  SET_WARN_obj: WarningSummary['RichtextWarn'] | null = null;

  get traits(): MapTraits {
    return { world: true, geo: true, keepsPlace: false, dimension: 2 };
  }

  get indexsTypes(): string[] {
    return (['weidu2', 'jingdu', 'jingweiduming'] as const).map((key) => chartshow.t(key));
  }

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      supportWarn: true,
      categoryAxis: 'none',
      labelPlace: 'none',
      seriesShow: 'all',
      defaultOption: gisMapOption(themeManager.tokens),
      jsonConfig: gisMapSchema,
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    if (isRecord(this.chartOptions.geo)) styleRegions(this.chartOptions.geo, chartConfig, () => '');
  }

  protected fill(): void {
    this.SET_WARN_obj = null;
    const { chartOptions, dataHandler } = this;
    const [, points] = listOf<SeriesOption>(chartOptions.series);
    if (!points) return;
    const dimensions = dataHandler.renderIndexs;
    const fields = placesOfKinds(dimensions, KINDS).map((place) => dimensions[place]?.uuid ?? '');
    const [longitudes, latitudes] = fields.map((id) => dataHandler.getDataByColumn(id));
    const names = dataHandler.getFormatDataByColumn(fields[2]!);
    const [measure] = dataHandler.bindMeasures;
    const values = measure ? dataHandler.getDataByColumn(measure.uuid) : [];
    const isInside = regionTest(this.regions);
    points.data = [];
    for (const [sourceIndex, longitude] of longitudes!.entries()) {
      const [x, y] = [numberOf(longitude), numberOf(latitudes![sourceIndex])];
      if (x === undefined || y === undefined || !isInside(x, y)) continue;
      points.data.push({ name: String(names[sourceIndex] ?? ''), value: [x, y, values[sourceIndex]], sourceIndex });
    }
    points.tooltip = { formatter: (point: PointEvent) => this.#describe(point) };
  }

  #describe(point: PointEvent): string {
    const row = this.rowOf(point);
    return `${point.marker ?? ''}${escapeHtml(point.name)}<br/>${row === undefined ? '' : describeRow(this, row)}`;
  }

  override SET_WARN({ RichtextWarn }: WarningSummary): void {
    this.SET_WARN_obj = RichtextWarn ?? null;
    warnColor(this, RichtextWarn);
  }

  /** A press on a region leads into it, one on a point is answered by the events of the widget. */
  protected press(point: PointEvent): void {
    if (isGround(point)) {
      this.stepInto(point.name)?.();
      return;
    }
    const { renderIndexs } = this.dataHandler;
    const field = renderIndexs[placesOfKinds(renderIndexs, KINDS)[this.traits.dimension]!];
    const row = this.rowOf(point);
    if (!field || row === undefined) return;
    answerClick(this, point, {
      dimensions: [{ field, value: this.dataHandler.getDataByColumn(field.uuid)[row] }],
      row,
    });
  }
}
