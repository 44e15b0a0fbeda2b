/*
 * Turns one value into a two-part pie over a ground disc, with text in its middle. The theme's
 * defaults take in the saved settings except their series, so the author's look reaches the series
 * through styleRing instead. Then the value, the remainder and the centre text are written into
 * the second series, and colours and texts of the theme are applied to the result.
 */
import { listOf, type PlainRecord } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { applyVisualEncodings } from '../../core/options/encodings';
import { compileRing } from '../../core/options/encodings/compilers/ring';
import { HIDE_LABELS } from '../../core/options/encodings/labels';
import { mergeChartOption } from '../../core/options/merge';
import { toPlainForm } from '../../core/options/plainForm';
import { applyThemePalette, applyThemeTexts } from '../../core/options/themeDefaults';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { ValueChart, wholeOf } from '../shared/ValueChart';
import { _mergeRingStyle, centreText, forgetStoredColours, ringMaximum, ringOption, styleRing } from './option';
import { ringSchema } from './schema';

/** The first value of a measure as the filled part of a ring. */
export class Ring extends ValueChart {
  definition(): void {
    Object.assign(this.definitions, {
      width: '400px',
      height: '400px',
      columnName: chartshow.t('zhibiao'),
      defaultOption: ringOption(themeManager.tokens),
      jsonConfig: ringSchema,
      categoryAxis: 'none',
      encoding: { compile: compileRing, hideLabel: HIDE_LABELS.ring },
    });
  }

  override _upgrade({ extensions }: ChartConfig): void {
    forgetStoredColours(extensions?.customStyle);
  }

  /** Saved series hold only a part of the ring, and would take its texts. */
  _transOption(chartConfig: ChartConfig): void {
    mergeChartOption(['series'], chartConfig, this.chartOptions);
  }

  _transData(): void {
    const [shown] = this.shownValues();
    const { chartConfig, chartOptions, extensions } = this;
    const style = _mergeRingStyle(extensions);
    const series = styleRing(listOf(chartOptions.series) as [SeriesOption, SeriesOption], style, this.fitLetters());
    chartOptions.series = series;
    if (!shown) return;
    const whole = wholeOf(shown) ?? extentOf(shown.values)?.max;
    // The author's setting is looked up in the extensions first and then at the top level. 0 means
    // no known maximum, and the centre then shows the value instead of a share.
    const maximum = ringMaximum(extensions.customValue ?? chartConfig.customValue, whole);
    // A pie cannot draw negative parts, so -20 and unreadable values fill nothing. The text still
    // uses the raw value: -20 of 200 reads -10%.
    const value = Math.max(0, Number(shown.value) || 0);
    const [point, rest] = series[1]!.data as [PlainRecord, PlainRecord];
    const label = { ...(point.label as PlainRecord), formatter: centreText({ ...shown, maximum }, style) };
    // Of two parts without any size the library would draw halves.
    const left = value === 0 ? 1 : Math.max(0, maximum - value);
    // With 45 of 200 the parts are 45 and 155; with 250 of 200 they are 250 and 0, a full ring.
    series[1]!.data = [
      { ...point, name: shown.name, value, label },
      { ...rest, value: left },
    ];
    this.setValueTooltip(shown);
  }

  /** The ring looks after its series itself. */
  override _applyPostDataChartConfig(): void {
    for (const step of [applyThemePalette, applyThemeTexts, applyVisualEncodings, toPlainForm]) step(this);
  }
}
