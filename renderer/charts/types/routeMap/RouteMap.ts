import { isRecord, listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { warnColor } from '../../core/options/warnings/paint';
import type { WarningSummary } from '../../core/options/warnings/summary';
import { themeManager } from '../../core/theme/ThemeManager';
import { answerClick } from '../maps/clickDialog';
import { isGround } from '../maps/ground';
import { regionTest } from '../maps/inside';
import { MapChart } from '../maps/MapChart';
import { type MapTraits, placesOfKinds } from '../maps/regions';
import { styleRegions } from '../maps/style';
import { routeMapOption } from './option';
import { INDEXS_TYPES, type Route, routesOf } from './routes';
import { routeMapSchema } from './schema';
import { setRouteStyle } from './style';

/** What goes from place to place. */
export class RouteMap extends MapChart {
  get traits(): MapTraits {
    return { world: true, geo: true, keepsPlace: false, dimension: 0 };
  }

  get indexsTypes(): string[] {
    return INDEXS_TYPES.map((key) => chartshow.t(key));
  }

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      supportWarn: true,
      categoryAxis: 'none',
      labelPlace: 'none',
      seriesShow: 'all',
      defaultOption: routeMapOption(themeManager.tokens),
      jsonConfig: routeMapSchema,
    });
  }

  protected override get ownSettings(): readonly string[] {
    return ['routeStyle'];
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    if (isRecord(this.chartOptions.geo)) styleRegions(this.chartOptions.geo, chartConfig, () => '');
    setRouteStyle(this.chartOptions, chartConfig);
  }

  protected fill(): void {
    const { chartOptions, dataHandler } = this;
    const [, trails, routes, places] = listOf<SeriesOption>(chartOptions.series);
    if (!trails || !routes || !places) return;
    const [measure] = dataHandler.bindMeasures;
    const shown = routesOf({
      rows: dataHandler.df?.$data ?? [],
      indexMap: placesOfKinds(dataHandler.renderIndexs, INDEXS_TYPES),
      measure: measure ? getColumnName(measure) : '',
      isInside: regionTest(this.regions),
    });
    trails.data = shown.routes.map(({ coords }) => ({ coords, sourceIndex: null }));
    routes.data = shown.routes;
    places.data = shown.places;
    routes.tooltip = { formatter: ({ data }: PointEvent) => this.#describe(data as Route) };
    places.tooltip = { formatter: ({ name }: PointEvent) => escapeHtml(name) };
  }

  #describe({ detail: [from, to, [measure]] }: Route): string {
    const value = `${measure!.name}:${this.shown(measure!.value)}`;
    return `${escapeHtml(from)}>>>${escapeHtml(to)}<br/>${escapeHtml(value)}`;
  }

  /** Routes are lines, so their colour is that of a line. */
  override SET_WARN({ RichtextWarn }: WarningSummary): void {
    warnColor(this, RichtextWarn);
    const routes = listOf<SeriesOption>(this.chartOptions.series)[2];
    if (!routes) return;
    routes.data = routes.data?.map((route) =>
      isRecord(route) && isRecord(route.itemStyle) ? { ...route, lineStyle: { color: route.itemStyle.color } } : route,
    );
  }

  protected press(point: PointEvent): void {
    if (isGround(point)) {
      this.stepInto(point.name)?.();
      return;
    }
    const { dataHandler } = this;
    const row = this.rowOf(point);
    if (row === undefined) return;
    const ends = placesOfKinds(dataHandler.renderIndexs, INDEXS_TYPES).slice(0, 2);
    const dimensions = ends.flatMap((place) => {
      const field = dataHandler.renderIndexs[place];
      return field ? [{ field, value: dataHandler.getDataByColumn(field.uuid)[row] }] : [];
    });
    answerClick(this, point, { dimensions, row });
  }
}
