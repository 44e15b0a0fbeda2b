/*
 * Draws measures as waves in one ball. _transOption sets the look and leaves a single series,
 * which _transData then fills with label, levels and tooltip; without that series or without a
 * value, _transData changes nothing. A level comes from the value's own format where that makes it
 * a share, and otherwise from the range.
 */
import { isAbsent, listOf, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { missingExtraKinds } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import { compileWaterFill } from '../../core/options/encodings/compilers/waterFill';
import { HIDE_LABELS } from '../../core/options/encodings/labels';
import { mergeChartOption } from '../../core/options/merge';
import { setCustomTooltip } from '../../core/options/tooltip';
import { themeManager } from '../../core/theme/ThemeManager';
import { migrateWaterExtensions } from '../shared/migrations';
import { type ShownValue, ValueChart, wholeOf } from '../shared/ValueChart';
import { normalizeSeriesData, resolveRange } from './levels';
import {
  applyBackground,
  applyChartStyle,
  applySetValue,
  applyWave,
  ballText,
  type Wave,
  waterOption,
  waveText,
} from './option';
import { waterSchema } from './schema';

/** How full a value is, as the level of water in a ball, with a wave for each measure. */
export class WaterFill extends ValueChart {
  definition(): void {
    Object.assign(this.definitions, {
      defaultOption: waterOption(themeManager.tokens),
      jsonConfig: waterSchema,
      categoryAxis: 'none',
      drawn: () => ({ extensions: { setValue: { titleShow: false } } }),
      encoding: { compile: compileWaterFill, hideLabel: HIDE_LABELS.first },
    });
  }

  override prepare(): Promise<void> | undefined {
    return missingExtraKinds();
  }

  override _upgrade({ extensions }: ChartConfig): void {
    migrateWaterExtensions(extensions);
  }

  _transOption(chartConfig: ChartConfig): void {
    const { chartOptions, extensions } = this;
    mergeChartOption([], chartConfig, chartOptions);
    const [ball] = listOf<SeriesOption>(chartOptions.series);
    if (!ball) return;
    applyChartStyle(extensions.chartStyle, ball, chartOptions);
    applyBackground(extensions.background, ball);
    applyWave(extensions.wave, ball);
    applySetValue(extensions.setValue, ball, this.fitLetters());
    // Further series are dropped here, as all measures share the one ball.
    chartOptions.series = [ball];
  }

  get #waves(): Wave[] {
    const shown = this.shownValues();
    const values = shown.map(({ value }) => value);
    // Both ways give one level for each shown value in the same order, which the lookup by
    // position below relies on.
    const levels = this.#sharesOf(shown) ?? normalizeSeriesData(values, this.extensions.range);
    return shown.map(({ name, text }, position) => ({ name, text, level: levels[position]! }));
  }

  /** Values that are shares by their format tell what they are, also beyond 100%, unless the author set another range. */
  #sharesOf(shown: readonly ShownValue[]): number[] | undefined {
    const { range } = this.extensions;
    const { isAutoMax, max } = recordOf(range);
    // A fixed minimum of 0 doesn't count as a range, since it equals the default. The empty list
    // is enough here, because the minimum doesn't depend on the values.
    const hasRange = (isAutoMax === 'fixed' && !isAbsent(max)) || resolveRange(range, []).min !== 0;
    // Measures have to agree on one whole. Where they differ, or where there is none, the result
    // is undefined and the range decides.
    const [whole, ...others] = shown.map(wholeOf);
    const areShares = whole && !hasRange && others.every((other) => other === whole);
    // Not held to 1: with a whole of 100, a value of 130 gives 1.3. What is not a number becomes
    // 0.
    return areShares ? shown.map(({ value }) => Number(value) / whole || 0) : undefined;
  }

  _transData(): void {
    const { chartOptions, extensions } = this;
    const [ball] = listOf<SeriesOption>(chartOptions.series);
    const waves = this.#waves;
    const [first] = waves;
    if (!ball || !first) return;
    // The ball has room for one text, that of the first measure; the others are told by the
    // tooltip.
    const label = { ...ball.label, formatter: ballText(first, first.name, extensions.setValue) };
    // Clamped for the drawing alone: a level of 1.3 is drawn as 1, while waves keeps 1.3 for the
    // texts.
    const data = waves.map(({ name, level }) => ({
      name,
      value: Math.min(Math.max(level, 0), 1),
      // A crest would stand over the bottom of an empty ball, and a trough under the top of a full one.
      ...((level <= 0 || level >= 1) && { amplitude: 0 }),
    }));
    chartOptions.series = [{ ...ball, label, data }];
    setCustomTooltip({ that: this });
    const formatter = ({ dataIndex = 0 }: PointEvent) => {
      const wave = waves[dataIndex] ?? first;
      return `${escapeHtml(wave.name)} : ${escapeHtml(waveText(wave, extensions.setValue))}`;
    };
    // Spread last, so a formatter or a show that the tooltip already has wins over these defaults.
    chartOptions.tooltip = { show: true, formatter, ...chartOptions.tooltip };
  }
}
