/*
 * Draws the first value of each bound measure in a row with one common title. The data step stores
 * names and values in the chart options, and drawing matches them to the measures by place, so
 * both have to keep the same order. Settings are merged over the defaults at each draw.
 */
import './textValue.css';
import { mergeRecords } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { chartshow } from '../../core/base/chartshow';
import { cssPrefix } from '../../core/base/cssPrefix';
import { cssLength } from '../../core/frame/cssValues';
import { DisplayWidget } from '../shared/DisplayWidget';
import { elementStyle } from '../shared/elementStyles';
import { firstValues, hasVisiblePaint } from '../shared/values';
import { pickStyle, warnText } from '../shared/warnText';
import { textValueSchema } from './schema';
import { resolveTextValueColor, textValueSettings } from './settings';

/** The first value of a measure beside its name. */
export class TextValue extends DisplayWidget {
  definition(): void {
    Object.assign(this.definitions, {
      columnName: chartshow.t('zhibiao'),
      dataType: 2,
      synchronization: true,
      useDynamicTag: false,
      supportWarn: true,
      defaultOption: textValueSettings(),
      jsonConfig: textValueSchema,
    });
  }

  /**
   * The parent goes first, and the names and values are then laid over the options, where draw
   * picks them up.
   */
  override _transData(): void {
    super._transData();
    Object.assign(this.chartOptions, firstValues(this));
  }

  protected draw(): void {
    const { textStyle } = mergeRecords(textValueSettings(), this.chartConfig);
    const { background, fontPosition, textMargin, titleTextStyle, valueTextStyle } = textStyle;
    const { columnsName, columnsValue } = this.chartOptions as ReturnType<typeof firstValues>;
    // The colour is written after the spread, so the resolved one replaces whatever the style
    // brought along.
    const textOf = (style: object) => ({
      ...elementStyle(style),
      color: resolveTextValueColor((style as { color?: unknown }).color, this),
    });
    // The text shown is the stored one, while the warning gets the raw value of the column. A
    // missing value shows as a dash.
    const values = this.dataHandler.bindMeasures.map(({ uuid }, place) => {
      const text = String(columnsValue[place] ?? '-');
      const [raw] = this.dataHandler.getDataByColumn(uuid);
      const style = pickStyle(this.SET_WARN_obj, columnsName[place]!, 'last');
      // The style of the value is spread over that of the title, so what it leaves unset is taken
      // from the title.
      return h('span')
        .css(textOf({ ...titleTextStyle, ...elementStyle(valueTextStyle) }))
        .child(warnText(text, raw, style));
    });
    // Several measures share one title: names A and B give 'A / B'.
    const title = h('span').css(textOf(titleTextStyle)).innerText(columnsName.join(' / '));
    const row = h('div').css('gap', cssLength(textMargin));
    // Only 'right' puts the title behind the values; any other setting puts it in front.
    row.children(...(fontPosition === 'right' ? [...values, title] : [title, ...values]));
    const ground = hasVisiblePaint(background.colorStops) ? background.colorStops.value : '';
    const box = h('div', `${cssPrefix}-text_value`).css('background', ground).child(row);
    this.showNumbers(box.el, [row.el]);
  }
}
