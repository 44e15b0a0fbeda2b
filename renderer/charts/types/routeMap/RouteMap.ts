/*
 * Draws routes on a map as three series: moving trails, the lines themselves and the places at
 * their ends. Style is laid over the series first; fill then turns the rows into routes and puts
 * them into the same series. Warning colours come on top of the filled routes. All these steps
 * find a series by its position, so the order set in routeMapOption must hold.
 */
import { isRecord, listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import type { TextKey } from '../../core/definition/Block';
import { warnColor } from '../../core/options/warnings/paint';
import { colouringRules, type WarningSummary } from '../../core/options/warnings/summary';
import { themeManager } from '../../core/theme/ThemeManager';
import { describeRow } from '../maps/describe';
import { GroundMap } from '../maps/GroundMap';
import { regionTest } from '../maps/inside';
import { routeMapOption } from './option';
import { INDEXS_TYPES, type Route, routesOf } from './routes';
import { routeMapSchema } from './schema';
import { setRouteStyle } from './style';

/** What goes from place to place. */
export class RouteMap extends GroundMap {
  protected get kinds(): readonly TextKey[] {
    return INDEXS_TYPES;
  }

  protected get pressed(): readonly TextKey[] {
    return ['qidian', 'zhongdian'];
  }

  definition(): void {
    this.describeType(routeMapOption(themeManager.tokens), routeMapSchema);
    this.definitions.encoding = { labelPosition: () => 'middle' };
  }

  protected override get ownSettings(): readonly string[] {
    return ['routeStyle'];
  }

  /**
   * The style comes after the inherited step, so it is laid over what that step leaves in the
   * options.
   */
  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    setRouteStyle(this.chartOptions, chartConfig);
  }

  protected fill(): void {
    const { chartOptions, dataHandler } = this;
    const [, trails, routes, places] = listOf<SeriesOption>(chartOptions.series);
    if (!trails || !routes || !places) return;
    const shown = routesOf({
      rows: dataHandler.df?.$data ?? [],
      indexMap: this.places,
      isInside: regionTest(this.regions),
    });
    // Trails get the coordinates alone and no row, because each route already stands for its row
    // in the next series.
    trails.data = shown.routes.map(({ coords }) => ({ coords, sourceIndex: null }));
    routes.data = shown.routes;
    places.data = shown.places;
    routes.tooltip = { formatter: ({ data }: PointEvent) => this.#describe(data as Route) };
    // Tooltip texts are inserted as HTML, so names from the data are escaped.
    places.tooltip = { formatter: ({ name }: PointEvent) => escapeHtml(name) };
  }

  #describe({ ends: [from, to], sourceIndex }: Route): string {
    return `${escapeHtml(from)}>>>${escapeHtml(to)}<br/>${describeRow(this, sourceIndex)}`;
  }

  /** Routes are lines, so their colour is that of a line. */
  override SET_WARN(summary: WarningSummary): void {
    // This has to run before the copying below, which takes the line colour from the itemStyle of
    // each route. Routes without an itemStyle keep the line style of the series.
    warnColor(this, colouringRules(summary));
    const routes = listOf<SeriesOption>(this.chartOptions.series)[2];
    if (!routes) return;
    routes.data = routes.data?.map((route) =>
      isRecord(route) && isRecord(route.itemStyle) ? { ...route, lineStyle: { color: route.itemStyle.color } } : route,
    );
  }
}
