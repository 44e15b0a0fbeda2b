import { listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { lengthOf } from '../../core/options/categoryLabels';
import { compileHeatmap } from '../../core/options/encodings/compilers/heatmap';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { setCustomLabel } from '../../core/options/labels';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { distinctPlaces } from '../shared/groups';
import { MarkChart } from '../shared/MarkChart';
import { numberOf } from '../shared/numberOf';
import { keepOwnColours } from '../shared/ownColours';
import { themedGrid } from '../shared/statistics';
import { applyThermalExtensions, thermalOption } from './option';
import { thermalSchema } from './schema';

/** In pixels: the bar of the colour scale with the gaps around it, a letter, a line of them, and the longest bar. */
const BAR = 64;
const LETTER = 12;
const LINE = 15;
const TALLEST = 140;
/** What margins take, and the names of the columns. */
const AROUND = 40;
/** Of the width, what the scale and the names of the rows take at most. */
const WIDEST = 0.4;
const NAMES = 0.3;

/** The length of the longest text, in letters. */
const longest = (texts: readonly unknown[]): number =>
  texts.reduce<number>((most, text) => Math.max(most, lengthOf(String(text ?? ''))), 0);

/** A measure over two dimensions, as the colours of a grid. */
export class Thermal extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      supportWarn: true,
      seriesShow: 'all',
      labelPlace: 'first',
      encoding: { compile: (job: never) => compileHeatmap(job, 3), labelPosition: LABEL_POSITIONS.inside },
      defaultOption: thermalOption(themeManager.tokens, chartshow.t('jichurelitu')),
      jsonConfig: thermalSchema,
      // Beside the scale the margin follows its numbers.
      drawn: ({ extensions }: ChartConfig) =>
        recordOf(extensions?.chartStyle).colorCard ? { grid: { left: null } } : {},
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    applyThermalExtensions(chartConfig, this.chartOptions);
  }

  protected fill(series: SeriesOption): void {
    const { chartOptions, dataHandler, namedRows } = this;
    const [across, up] = [0, 1].map((column) => distinctPlaces(namedRows.map((row) => row[column])));
    for (const [key, { distinct }] of [
      ['xAxis', across!],
      ['yAxis', up!],
    ] as const) {
      const [axis] = listOf<AxisOption>(chartOptions[key]);
      if (axis) axis.data = distinct.map((name) => String(name ?? ''));
    }
    series.data = this.rows.map((row, place) => [across!.placeOf[place], up!.placeOf[place], row[2] ?? null]);
    const [measure] = dataHandler.bindMeasures;
    if (measure) series.name = getColumnName(measure);
    const left = this.#placeScale();
    if (!this.#fitsValues(across!.distinct.length, up!.distinct, left)) series.label = { ...series.label, show: false };
    setCustomLabel({ that: this });
  }

  #longestValue(values: readonly unknown[]): number {
    return longest(values.map((value) => this.shownValue(value)));
  }

  /** Puts the scale beside the grid, where a small widget has the room, and answers how much it takes. */
  #placeScale(): number {
    const { chartConfig, chartOptions, room } = this;
    const scale = this.#scale(recordOf(chartConfig.visualMap));
    const wanted = BAR + LETTER * this.#longestValue([scale.min, scale.max]);
    const show = Boolean(scale.show) && wanted < room.width * WIDEST;
    chartOptions.visualMap = { itemHeight: Math.min(TALLEST, room.height - 2 * LINE), ...scale, show };
    const grid: PlainRecord = { ...themedGrid(themeManager.tokens), top: 20, ...(show ? { left: wanted } : {}) };
    chartOptions.grid = { ...grid, ...recordOf(listOf(chartOptions.grid)[0]) };
    return show ? wanted : 0;
  }

  /** Whether the values fit into their cells. Otherwise they would cover each other, and the colours. */
  #fitsValues(columns: number, names: readonly unknown[], left: number): boolean {
    const { width, height } = this.room;
    const beside = Math.min(LETTER * longest(names), width * NAMES);
    const cell = {
      width: (width - left - beside - AROUND) / columns,
      height: (height - AROUND) / names.length,
    };
    if (cell.width < LETTER || cell.height < LINE) return false;
    return LETTER * this.#longestValue(this.rows.map((row) => row[2])) <= cell.width;
  }

  /** From the smallest to the largest value, unless the author has set the ends. */
  #scale({ min, max }: PlainRecord): PlainRecord {
    const drawn = extentOf(this.rows.map((row) => row[2])) ?? { min: 0, max: 10 };
    const ends = { min: numberOf(min) ?? drawn.min, max: numberOf(max) ?? drawn.max };
    // One and the same value everywhere is no range.
    if (ends.min === ends.max) Object.assign(ends, { min: Math.min(0, ends.min), max: Math.max(1, ends.max) });
    const formatter = (value: unknown) => this.shownValue(value);
    return { formatter, ...recordOf(listOf(this.chartOptions.visualMap)[0]), ...ends };
  }

  /** The colour of a warning wins over the scale. */
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    keepOwnColours(this.chartOptions);
  }

  override pointText({ value }: PointEvent): unknown {
    const amount = amountIn(value);
    return amount === undefined ? '' : this.shownValue(amount);
  }

  protected describe(hovered: PointEvent): string {
    const [point] = listOf(hovered);
    if (!point) return '';
    const { data, marker = '', name, seriesName } = point;
    const amount = amountIn(data) ?? (typeof data === 'number' ? point.value : undefined);
    const up = listOf<AxisOption>(this.chartOptions.yAxis)[0]?.data ?? [];
    const place = listOf(point.value)[1];
    const names = [name, up[Number(place)]].filter((own) => own !== undefined && own !== '').join(' ');
    const head = `${marker} ${escapeHtml(names)}`;
    return amount === undefined || amount === null
      ? head
      : `${head}<br/> ${escapeHtml(seriesName)}:${escapeHtml(this.shownValue(amount))}`;
  }
}

/** A cell is a list of its two places and its value, or a record with that list. */
function amountIn(cell: unknown): unknown {
  if (Array.isArray(cell)) return cell[2];
  const { value } = recordOf(cell);
  return Array.isArray(value) ? value[2] : value;
}
