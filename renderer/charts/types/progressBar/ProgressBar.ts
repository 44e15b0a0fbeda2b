/*
 * Draws each row as a value bar lying over a track that ends at its target. buildSeries reads the
 * columns and keeps them in #columns, from which the later steps place the labels and write their
 * texts; before it has run, both lists are empty. Bar and track are told apart by position alone:
 * the first series is the value, the second the track.
 */
import { listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { setDataZoom, type ZoomConfig } from '../../core/draw/zoom';
import { compileProgressBar } from '../../core/options/encodings/compilers/progressBar';
import { HIDE_LABELS } from '../../core/options/encodings/labels';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { migrateProgressBarExtensions } from '../shared/migrations';
import { labelOfSetting } from '../shared/olderLabels';
import { ratioText } from '../shared/ratioText';
import { LABEL_PLACE, progressBarOption, styleBar } from './option';
import { progressBarSchema } from './schema';

/** Of the longest bar. */
const SHORT = 0.4;

/**
 * Both lists run by row, so one index finds a value and its target.
 */
interface Columns {
  values: readonly unknown[];
  targets: readonly unknown[];
}

/** How far each row has come: its value over a track that ends at its target. */
export class ProgressBar extends CartesianChart {
  /** Each label asks for them. */
  #columns: Columns = { values: [], targets: [] };

  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      defaultOption: progressBarOption(themeManager.tokens),
      jsonConfig: progressBarSchema,
      labelPlace: 'first',
      seriesShow: 0,
      categoryAxis: 'yAxis',
      encoding: { compile: compileProgressBar, hideLabel: HIDE_LABELS.first },
    });
  }

  override _upgrade({ extensions }: ChartConfig): void {
    // Changes the extensions in place; a second run finds nothing left to move.
    migrateProgressBarExtensions(extensions);
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    // An unset switch keeps the default of the options, which puts the first row on top; only a
    // stored value overrides it.
    const { inverse } = this.#style;
    if (inverse === undefined) return;
    for (const axis of listOf<AxisOption>(this.chartOptions.yAxis)) axis.inverse = Boolean(inverse);
  }

  get #style() {
    const { progressStyle } = this.extensions;
    return recordOf(progressStyle);
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    // The order of the measures decides their roles: the first is the value, the second, if there
    // is one, the target.
    const [value, target] = this.dataHandler.bindMeasures;
    const [bar = {}, track = {}] = listOf<SeriesOption>(this.chartOptions.series);
    // Keeps the full columns, while the series below get only what limit lets through.
    const { values, targets } = this.#readColumns();
    const label = { ...bar.label, ...labelOfSetting(recordOf(this.extensions.labelStyle)) };
    return [
      { ...styleBar(bar, this.#style), label, name: value ? getColumnName(value) : bar.name, data: limit(values) },
      { ...styleBar(track, this.#style), name: target && getColumnName(target), data: limit(targets) },
    ];
  }

  /** Without targets, the largest value is the one of all rows. */
  #readColumns(): Columns {
    // With one measure, targets stays undefined and is filled with the largest value: values 120
    // and 50 get targets 120 and 120. A target column that exists is used as it is, gaps included.
    const [values = [], targets] = this.dataHandler.bindMeasures.map(({ uuid }) =>
      this.dataHandler.getDataByColumn(uuid),
    );
    this.#columns = { values, targets: targets ?? new Array(values.length).fill(extentOf(values)?.max) };
    return this.#columns;
  }

  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    // Read after the base step, so that the label changes below have the last word.
    const [bar, track] = listOf<SeriesOption>(this.chartOptions.series);
    // The label settings are meant for the values.
    if (track) track.label = { show: false };
    // Only labels at the default place are moved; a position picked in the settings holds for
    // short bars too.
    if (bar?.label?.position === LABEL_PLACE) this.#placeLabels(bar);
  }

  /** A text that a short bar can't hold stands behind it, in a colour that can be read there. */
  #placeLabels(bar: SeriesOption): void {
    // The measure is the largest number among values and targets, not the target of the row. With
    // a largest of 120 the limit is 48, so a bar of 30 gets its label behind it and one of 60
    // keeps it inside.
    const { values, targets } = this.#columns;
    const least = (extentOf([...values, ...targets])?.max ?? 0) * SHORT;
    bar.data = bar.data?.map((point) => {
      // A point may be a bare value or a record with a value and settings of its own; both end up
      // as a record, and the other settings are kept.
      const { value = point, label, ...own }: PlainRecord = recordOf(point);
      // The negated comparison also counts values that are no number as short, since NaN fails
      // every comparison. A null becomes 0 and is short whenever the limit is above 0.
      const isShort = !(Number(value) >= least);
      // The point's own label comes last, so a position set there wins over 'right'.
      return isShort ? { ...own, value, label: { position: 'right', ...recordOf(label) } } : point;
    });
  }

  /** The track has a colour of its own. */
  override _applyMockSeriesColors(): void {}

  override pointText(point: PointEvent): string {
    const { dataHandler, extensions, chartConfig } = this;
    // A point without a row gets -1, an index that finds nothing in the columns, instead of the
    // figures of some other row.
    const row = this.rowOf(point) ?? -1;
    const [measure] = dataHandler.bindMeasures;
    const { values, targets } = this.#columns;
    const { valueType, decimalPlaces } = extensions.labelStyle ?? {};
    const { valueType: olderType, scaleDecimals } = recordOf(chartConfig.custom);
    const shown = measure && dataHandler.getFormatDataByColumn(measure.uuid)[row];
    // The current settings for decimals and kind of text go before the older ones under custom,
    // which serve only where the newer are unset.
    const ratio = { shown, value: values[row], reference: targets[row], decimals: decimalPlaces ?? scaleDecimals };
    return ratioText(ratio, valueType ?? olderType);
  }

  override OUT_EXCE_DATA_ZOOM(config: ZoomConfig): void {
    // The categories lie on the y axis, so the slider has to move that one.
    setDataZoom({ type: 'custom', that: this, config, fn: () => [{ type: 'slider', yAxisIndex: 0 }] });
  }
}
