/*
 * Shows one value on a dial, either with a hand or, with the progress preset, as an arc that
 * fills. _transData writes the value and its text into the first gauge series; once the saved
 * settings are in, the range, the colours and the sizes follow in that order. Changes to the
 * series go through #changeDial, which swaps in a changed copy and leaves the other series alone.
 * Between drawings the class remembers which moving parts were on screen, to tell whether the next
 * drawing can move them.
 */
import { precision } from '../../../kernel/numbers';
import { isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { compileGauge } from '../../core/options/encodings/compilers/gauge';
import { HIDE_LABELS } from '../../core/options/encodings/labels';
import { flattenTextStyle, mergeChartOption } from '../../core/options/merge';
import { bandsOf, type Extent } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { type ShownValue, ValueChart } from '../shared/ValueChart';
import { syncGaugeThemeColors } from './colours';
import { gaugeOption, progressGaugeOption } from './option';
import { rangeDataOf, rangeOf } from './range';
import { gaugeSchema, progressGaugeSchema } from './schema';

const partOf = (record: PlainRecord, key: string): PlainRecord => recordOf(record[key]);

/** The first value of a measure on a dial, or as an arc that fills. */
export class Gauge extends ValueChart {
  /**
   * With declare no field is created here, so a preset that was set earlier isn't overwritten with
   * undefined.
   */
  declare _preset?: 'progress';
  /** The moving parts of the dial that is drawn. */
  #drawnParts = '';

  definition(): void {
    const isProgress = this._preset === 'progress';
    const { tokens } = themeManager;
    Object.assign(this.definitions, {
      width: '400px',
      height: '400px',
      columnName: chartshow.t('zhibiao'),
      designerScale: 2,
      defaultOption: isProgress ? progressGaugeOption(tokens) : gaugeOption(tokens),
      jsonConfig: isProgress ? progressGaugeSchema : gaugeSchema,
      categoryAxis: 'none',
      encoding: { compile: compileGauge, hideLabel: HIDE_LABELS.detail },
    });
  }

  /** A hand or an arc that wasn't there has no place from which it could move: the library would fail. */
  protected override get startsEmpty(): boolean {
    // Before the first drawing the remembered text is empty, and #movingParts contains a comma in
    // every case, so the two differ then.
    return this.#drawnParts !== this.#movingParts;
  }

  override render(): void {
    super.render();
    // Stored after the drawing: until then startsEmpty has to compare with the parts of the
    // previous one.
    this.#drawnParts = this.#movingParts;
  }

  get #movingParts(): string {
    const dial = this.#dial ?? {};
    // The two tests differ because the library shows a hand unless told otherwise, but an arc only
    // when asked. A dial with just a hand gives 'hand,false'.
    return [partOf(dial, 'pointer').show !== false && 'hand', partOf(dial, 'progress').show === true && 'arc'].join();
  }

  _transOption(chartConfig: ChartConfig): void {
    mergeChartOption([], chartConfig, this.chartOptions);
  }

  _transData(): void {
    const [shown] = this.shownValues();
    // Without a value to show, the dial and its tooltip stay as they are.
    if (!shown) return;
    const { name, value, text } = shown;
    this.#changeDial((dial) => ({
      ...dial,
      data: [{ name, value }, ...(dial.data ?? []).slice(1)],
      detail: { ...partOf(dial, 'detail'), formatter: () => text },
    }));
    this.setValueTooltip(shown);
  }

  get #dial(): SeriesOption | undefined {
    return listOf<SeriesOption>(this.chartOptions.series).find(({ type }) => type === 'gauge');
  }

  #changeDial(change: (dial: SeriesOption) => SeriesOption): void {
    const dial = this.#dial;
    const all = listOf<SeriesOption>(this.chartOptions.series);
    // Without a gauge series nothing matches and the list keeps its content. A single series
    // becomes a list of one here.
    this.chartOptions.series = all.map((series) => (series === dial ? change(series) : series));
  }

  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    // Saved settings of the series have their own idea of all this.
    const [shown] = this.shownValues();
    // Comes before the colours: syncGaugeThemeColors keeps a colour that a part already has, and
    // so the one that a band gave the arc.
    if (shown) this.#changeDial((dial) => this.#scale(dial, shown));
    syncGaugeThemeColors(this.chartOptions, this.chartConfig, themeManager.tokens);
    this.#changeDial((dial) => this.#sizeLetters(dial));
  }

  /** The range of the dial, and no hand where there is no value: it would seem to be a small one. */
  #scale(dial: SeriesOption, { text, value, format, values }: ShownValue): SeriesOption {
    const { extensions, chartConfig } = this;
    // An end that rangeOf leaves undefined keeps the one the dial has by now.
    const { min = Number(dial.min), max = Number(dial.max) } = rangeOf(
      extensions.range ?? chartConfig.range,
      rangeDataOf(values),
    );
    // In too large a unit all numbers of the dial would read 0.
    const write = (tick: number) => format(tick, Math.max(Math.abs(min), Math.abs(max)));
    // If the format writes both ends alike, say 0 and 0.4 as '0', the ticks would tell nothing
    // apart, so they are written as plain numbers.
    const formatter = write(min) === write(max) ? (tick: number) => String(precision(tick)) : write;
    // These patches are spread last in the result, so their show: false also beats the progress
    // that #colourParts returns.
    const hidden = (key: string) => ({ [key]: { ...partOf(dial, key), show: false } });
    return {
      ...dial,
      min,
      max,
      axisLabel: { ...partOf(dial, 'axisLabel'), formatter },
      ...this.#colourParts(dial, { min, max }, Number(value)),
      ...(text === '-' && { ...hidden('pointer'), ...hidden('progress'), ...hidden('anchor') }),
    };
  }

  /** A scale in several colours. An arc that fills takes the colour of the part that it has reached. */
  #colourParts(dial: SeriesOption, extent: Extent, value: number): SeriesOption {
    const { seriesColors } = this.extensions;
    const bands = bandsOf(isRecord(seriesColors) ? seriesColors.newColor : undefined, extent);
    // Without bands the dial keeps its own line and arc.
    if (bands.length === 0) return {};
    const progress = partOf(dial, 'progress');
    if (this._preset === 'progress') {
      // Bands end at fractions of the scale. On a scale from 0 to 200 the value 50 has reached
      // 0.25; a band that ends at 0.25 is already passed, so the next one gives the colour. At the
      // maximum or beyond, no end is larger and the last band is taken.
      const reached = (value - extent.min) / (extent.max - extent.min);
      const [, color] = bands.find(([end]) => reached < end) ?? bands.at(-1)!;
      return { progress: { ...progress, itemStyle: { ...partOf(progress, 'itemStyle'), color } } };
    }
    const axisLine = partOf(dial, 'axisLine');
    const lineStyle = { ...partOf(axisLine, 'lineStyle'), color: bands };
    // The bands colour the line of the dial itself, and an arc over it would cover them, so the
    // arc is hidden.
    return { axisLine: { ...axisLine, roundCap: false, lineStyle }, progress: { ...progress, show: false } };
  }

  #sizeLetters(dial: SeriesOption): SeriesOption {
    const { scale, title, value, arcs, hasScale } = this.fitLetters();
    // Multiplies the width that is there, so each pass must start from the full one: with arcs at
    // 0.5 a width of 16 becomes 8, and a second pass over the same option would make it 4.
    const thin = (style: PlainRecord) => (arcs < 1 ? { ...style, width: Number(style.width) * arcs } : style);
    const axisLine = partOf(dial, 'axisLine');
    // The part's own style is spread after the fitted size, so a font size that is set there wins.
    const part = (key: string, fontSize: number) => ({ fontSize, ...flattenTextStyle(partOf(dial, key)) });
    const axisLabel: PlainRecord = part('axisLabel', scale);
    // Fitting can take the numbers of the scale away but doesn't bring back those that were
    // switched off.
    axisLabel.show = axisLabel.show !== false && hasScale;
    return {
      ...dial,
      axisLine: { ...axisLine, lineStyle: thin(partOf(axisLine, 'lineStyle')) },
      progress: thin(partOf(dial, 'progress')),
      axisLabel,
      title: part('title', title),
      detail: part('detail', value),
    };
  }
}
