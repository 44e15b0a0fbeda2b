/*
 * Draws rows as points by longitude and latitude, inside the regions of a map. `fill` reads the
 * bound columns into the second series of the option, and the tooltip goes back from a point to
 * its row. `SET_WARN` keeps the colouring rules on the widget and paints by them, until the next
 * `fill` clears them.
 */
import { listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import type { TextKey } from '../../core/definition/Block';
import { warnColor } from '../../core/options/warnings/paint';
import { colouringRules, type WarningSummary } from '../../core/options/warnings/summary';
import { themeManager } from '../../core/theme/ThemeManager';
import { describeRow } from '../maps/describe';
import { GroundMap } from '../maps/GroundMap';
import { regionTest } from '../maps/inside';
import { numberOf } from '../shared/numberOf';
import { gisMapOption } from './option';
import { gisMapSchema } from './schema';

/** In pixels. Of so many points, each is smaller, so that they don't become one. */
const LARGEST = 10;
const SMALLEST = 3;
const MANY = 200;

/**
 * The size falls with the square root of the count, so that the points together cover about the
 * same area: 800 points get 10 * sqrt(200 / 800) = 5 pixels. A count of 0 gives Infinity, which is
 * cut to 10.
 */
const sizeOfPoints = (count: number): number =>
  Math.max(SMALLEST, Math.min(LARGEST, Math.round(LARGEST * Math.sqrt(MANY / count))));

/** Rows as points where they are. */
export class ChinaMapGIS extends GroundMap {
  /** The rules that colour points. */
  SET_WARN_obj: WarningSummary['RichtextWarn'] | null = null;

  /**
   * In the order in which `fill` takes the columns: longitude, latitude, name.
   */
  protected get kinds(): readonly TextKey[] {
    return ['jingdu', 'weidu2', 'jingweiduming'];
  }

  protected get pressed(): readonly TextKey[] {
    return ['jingweiduming'];
  }

  definition(): void {
    this.describeType(gisMapOption(themeManager.tokens), gisMapSchema);
  }

  protected fill(): void {
    this.SET_WARN_obj = null;
    const { chartOptions, dataHandler, places } = this;
    const [, points] = listOf<SeriesOption>(chartOptions.series);
    if (!points) return;
    const fields = places.map((place) => dataHandler.renderIndexs[place]?.uuid ?? '');
    const [longitudes, latitudes] = fields.map((id) => dataHandler.getDataByColumn(id));
    const names = dataHandler.getFormatDataByColumn(fields[2]!);
    const [measure] = dataHandler.bindMeasures;
    const values = measure ? dataHandler.getDataByColumn(measure.uuid) : [];
    const isInside = regionTest(this.regions);
    points.data = [];
    // Rows without two numbers, or outside the regions, make no point. Positions in `points.data`
    // therefore differ from row numbers, and `sourceIndex` keeps the row.
    for (const [sourceIndex, longitude] of longitudes!.entries()) {
      const [x, y] = [numberOf(longitude), numberOf(latitudes![sourceIndex])];
      if (x === undefined || y === undefined || !isInside(x, y)) continue;
      points.data.push({ name: String(names[sourceIndex] ?? ''), value: [x, y, values[sourceIndex]], sourceIndex });
    }
    // Counted after the loop, so that skipped rows don't make the others smaller.
    points.symbolSize = sizeOfPoints(points.data.length);
    points.tooltip = { formatter: (point: PointEvent) => this.#describe(point) };
  }

  /**
   * The tooltip is HTML, so the name from the data is escaped, while the marker is markup of the
   * drawing library and goes in as it is.
   */
  #describe(point: PointEvent): string {
    const row = this.rowOf(point);
    return `${point.marker ?? ''}${escapeHtml(point.name)}<br/>${row === undefined ? '' : describeRow(this, row)}`;
  }

  override SET_WARN(summary: WarningSummary): void {
    this.SET_WARN_obj = colouringRules(summary);
    warnColor(this, this.SET_WARN_obj);
  }
}
