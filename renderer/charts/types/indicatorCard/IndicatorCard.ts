import './indicatorCard.css';
import { h } from '../../../widgets/base/h';
import type { BoundField } from '../../contracts';
import { cssPrefix } from '../../core/base/cssPrefix';
import { getColumnName } from '../../core/base/texts';
import { DisplayWidget } from '../shared/DisplayWidget';
import { pickStyle, warnText } from '../shared/warnText';
import { buildMainIconDom, buildMainTextBoxDom, buildMainValBoxDom, buildSubValBoxDom } from './builders';
import { cardSchema } from './schema';
import { type CardValue, partsOf, readSettings } from './settings';

interface Affixes {
  prefix: string;
  suffix: string;
}

/** The width of a figure, in letters that are as wide as they are high: digits take less. */
const widthOf = (text: string): number => text.length - 0.4 * (text.match(/[ -~]/g)?.length ?? 0);
/** Up to "9,999,999", so that cards beside each other have figures of one size. */
const USUAL_WIDTH = 5.4;

const ROWS = '.mainText_box, .main_val, .val_box > .sub_val, .subVal_box';

/** A key figure with its caption, and another one to compare it with. */
export class IndicatorCard extends DisplayWidget {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      synchronization: true,
      jsonConfig: cardSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
    });
  }

  protected draw(): void {
    const settings = readSettings(this.chartConfig);
    const [main, sub] = this.dataHandler.bindMeasures;
    const { layout, mainText, mainVal, subVal } = settings;
    // A figure without a name says nothing.
    if (main && !this.container.title?.show) mainText.val ||= getColumnName(main);
    if (sub) subVal.prefix ||= `${getColumnName(sub)} `;
    const values = { mainVal: this.#valueOf(main, mainVal), subVal: sub ? this.#valueOf(sub, subVal) : null };
    const body = h('div', `${cssPrefix}-indicator_body`).css('alignItems', layout.align);
    body.children(
      ...buildMainTextBoxDom(settings, values),
      ...buildMainValBoxDom(settings, values),
      ...buildSubValBoxDom(settings, values),
    );
    const card = h('div', `${cssPrefix}-indicator`).css('justifyContent', layout.align);
    // A long number is written smaller.
    card.css('--letters', Math.max(USUAL_WIDTH, widthOf(body.el.querySelector('.main_val')?.textContent ?? '')));
    card.children(...buildMainIconDom(settings), body);
    // A picture takes its room when it is there.
    card.el.addEventListener('load', () => this.resize(), true);
    this.showNumbers(card.el, card.el.querySelectorAll<HTMLElement>(ROWS));
  }

  /** The first value of a measure. One that a rule styles stays in one piece. */
  #valueOf(measure: BoundField | undefined, { prefix, suffix }: Affixes): CardValue {
    const [value = ''] = measure ? this.dataHandler.getDataByColumn(measure.uuid) : [];
    const text = value === null || value === '' ? '' : String(this.dataHandler.formatValue(measure!, value));
    const style = measure ? pickStyle(this.SET_WARN_obj, getColumnName(measure), 'last') : null;
    if (style) return { prefix, val: warnText(text, value, style), decimals: '', unit: '', suffix };
    const parts = partsOf(text || '-');
    return { ...parts, prefix: prefix + parts.prefix, suffix };
  }
}
