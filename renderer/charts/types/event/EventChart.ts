/*
 * Turns each named row into one point of the event line, while subclasses decide how its label
 * looks and where it stands. `fill` formats the values, wraps them as styled lines, has
 * `createPoint` build each point and `arrange` adjust them all together, then writes the data, the
 * category axis and the dots. `describe` reads the same rows again and builds escaped HTML for one
 * point.
 */
import { isRecord, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { MarkChart } from '../shared/MarkChart';
import { type EventPoint, lineOf } from './labels';
import { SYMBOL_MAP } from './option';

/** Events along a line, each a dot with its name and values beside it. */
export abstract class EventChart extends MarkChart {
  /** The styles in which names and values are written. */
  protected abstract readonly styles: readonly [name: string, value: string];
  protected abstract createPoint(name: string, lines: string[]): EventPoint;
  protected abstract arrange(points: EventPoint[]): void;

  /** One section of the settings, which older records keep beside the extensions. */
  protected sectionOf(name: string): unknown {
    return this.extensions[name] ?? this.chartConfig[name];
  }

  protected fill(series: SeriesOption): void {
    const { chartOptions, definitions } = this;
    const { bindMeasures } = this.dataHandler;
    const [nameStyle, valueStyle] = this.styles;
    const points = this.namedRows.map(([name, ...values]) => {
      const texts = values.map((value, place) => {
        const measure = bindMeasures[place];
        // Null stays unformatted so that the next step can drop it, and a value without a measure
        // in its place is kept as it is.
        return measure && value !== null ? this.dataHandler.formatValue(measure, value) : value;
      });
      // Null and empty texts get no line, so a row of a name, 5 and null gives two lines, and
      // labels can differ in height.
      const lines = texts.filter((text) => text !== null && text !== '').map((text) => lineOf(valueStyle, text));
      return this.createPoint(String(name ?? ''), [lineOf(nameStyle, name), ...lines]);
    });
    // Labels are changed in place, and subclasses size them by the number of points, so all points
    // must exist first.
    this.arrange(points);
    series.data = points;
    const axis = definitions.categoryAxis;
    // A name is left from another type, and would take room from the texts.
    chartOptions[axis] = { ...recordOf(chartOptions[axis]), name: '', data: points.map(({ name }) => name) };
    this.#styleDots(series);
  }

  #styleDots(series: SeriesOption): void {
    const settings = this.sectionOf('symbolStyle');
    if (!isRecord(settings)) return;
    const { symbol, symbolSize } = settings;
    // A symbol that the map doesn't know leaves the one the series has.
    const name = SYMBOL_MAP[String(symbol)];
    if (name) series.symbol = name;
    // `HorizontalEvent` reads this size after `super.fill` and shifts its labels by half of it: 20
    // moves them by 10.
    if (symbolSize) series.symbolSize = Number(symbolSize);
  }

  protected describe({ dataIndex, marker = '' }: PointEvent): string {
    const [name, ...values] = this.namedRows[dataIndex] ?? [];
    const lines = this.dataHandler.bindMeasures.map((measure, place) => {
      const value = values[place];
      // A null shows as a dash here, whereas `fill` leaves its line out.
      const shown = value === null ? '-' : this.dataHandler.formatValue(measure, value);
      return escapeHtml(`${getColumnName(measure)}: ${shown}`);
    });
    return [marker + escapeHtml(name ?? ''), ...lines].join('<br/>');
  }
}
