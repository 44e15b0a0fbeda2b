/*
 * Draws one value against its target as HTML rather than on a canvas. The merged settings are kept
 * in one private field, which the drawing step reads, so options have to be transformed before a
 * draw for the author's choices to show. Drawing takes the first value of the first two bound
 * measures, works out the share and its text, and puts icon, value, bar and target into one padded
 * box.
 */
import './textProgressBar.css';
import { mergeRecords } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { cssPrefix } from '../../core/base/cssPrefix';
import { getColumnName } from '../../core/base/texts';
import { cssLength } from '../../core/frame/cssValues';
import { DisplayWidget } from '../shared/DisplayWidget';
import { ratioText, shareOf } from '../shared/ratioText';
import { pickStyle, warnText } from '../shared/warnText';
import { barPart, iconPart, valuePart } from './parts';
import { textProgressSchema } from './schema';
import { type TextProgressSettings, textProgressSettings } from './settings';

/** One value against its target as a bar among texts. */
export class TextProgressBar extends DisplayWidget {
  /**
   * Starts as the plain defaults, so a draw finds a full record even before any configuration is
   * merged in.
   */
  #settings: TextProgressSettings = textProgressSettings();

  /**
   * The defaults are made afresh here, so they are a separate object from the settings of the
   * widget.
   */
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      synchronization: true,
      columnName: chartshow.t('duliang'),
      defaultOption: { chartConfig: textProgressSettings() },
      jsonConfig: textProgressSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
    });
  }

  /**
   * Merges onto new defaults each time, so a key that is gone from the configuration falls back to
   * its default instead of keeping the last value.
   */
  override _transOption(chartConfig: ChartConfig): void {
    this.#settings = mergeRecords(textProgressSettings(), chartConfig);
    this.chartOptions = { chartConfig: this.#settings };
  }

  protected draw(): void {
    const { dataHandler } = this;
    const { borderBoxStyle, imageStyle, mainValue, progressBarStyle, viceValue } = this.#settings;
    // The order of binding decides the roles: first the value, then the target; further measures
    // are not read. A column with no first value shows a dash, while a zero is formatted like
    // other numbers.
    const [main, vice] = dataHandler.bindMeasures.map((measure) => {
      const [value] = dataHandler.getDataByColumn(measure.uuid);
      const text = value === null || value === undefined ? '-' : String(dataHandler.formatValue(measure, value));
      return { name: getColumnName(measure), value, text };
    });
    const ratio = { shown: main?.text, value: main?.value, reference: vice?.value, decimals: progressBarStyle.decimal };
    const style = main ? pickStyle(this.SET_WARN_obj, main.name, 'last') : null;
    const { marginTop, marginRight, marginBottom, marginLeft } = borderBoxStyle;
    // This is the CSS order of padding. A length that comes out empty becomes 0 and keeps its
    // place, since a gap would shift the other sides.
    const margins = [marginTop, marginRight, marginBottom, marginLeft].map((length) => cssLength(length) || 0);
    const box = h('div', `${cssPrefix}-progress`).css('padding', margins.join(' '));
    box.children(
      iconPart(imageStyle),
      mainValue.showMainValue
        ? valuePart(
            warnText(main?.text ?? '-', main?.value, style),
            mainValue.progressMainValueStyle,
            mainValue.mainValueMargin,
          )
        : null,
      barPart(progressBarStyle, shareOf(ratio) ?? 0, ratioText(ratio, progressBarStyle.BarPercent ? 1 : 2)),
      viceValue.showViceValue
        ? valuePart(vice?.text ?? '-', viceValue.progressViceValueStyle, viceValue.viceValueMargin)
        : null,
    );
    this.showNumbers(box.el, [box.el]);
  }
}
