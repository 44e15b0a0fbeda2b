/*
 * Shows one text in a styled box, as a paragraph or as a link. Both the data step and the drawing
 * step pass the record through `migrateLabelConfig`, so the rest handles a single shape. A bound
 * value is written into `chartConfig` as the text, and drawing then reads it like one that was
 * typed. The box and the text element outlive a draw, and a click reads the text back from that
 * element.
 */
import './label.css';
import { isRecord } from '../../../kernel/records';
import { openAddress } from '../../../platform/openAddress';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { chartshow } from '../../core/base/chartshow';
import { cssPrefix } from '../../core/base/cssPrefix';
import { isURL } from '../../core/base/filterControls';
import { publishEvent, TRANSTION_EVENT } from '../../core/base/topics';
import { DisplayWidget } from '../shared/DisplayWidget';
import { elementStyle, stripEmpty, themeText } from '../shared/elementStyles';
import { migrateLabelConfig } from './migrateLabelConfig';
import { labelSchema } from './schema';

const defaults = () => ({
  content: { text: chartshow.t('biaoti'), link: '' },
  textStyle: { ...themeText(undefined, '#000000'), letterSpacing: '0px' },
  layout: { display: 'flex', justifyContent: 'center', alignItems: 'center' },
});

/** One text on the dashboard, which may be a link or lead to another page. */
export class Label extends DisplayWidget {
  #box: ElementWrapper | null = null;
  #text: HTMLElement | null = null;

  definition(): void {
    Object.assign(this.definitions, {
      designerScale: 2,
      showDataSheet: false,
      showDataConfig: false,
      noDataRender: true,
      useDynamicTag: false,
      useEventTag: false,
      synchronization: true,
      defaultOption: defaults(),
      jsonConfig: labelSchema,
    });
  }

  /** A bound value takes the place of the text, and is saved with it. */
  override _transData(): void {
    // The first cell of the first row decides. A zero passes the test and shows as "0", while a
    // missing or empty value leaves the saved text in place.
    const value = this.dataHandler.df?.$data?.[0]?.[0];
    if (value === undefined || value === null || value === '') return;
    const { content, ...settings } = migrateLabelConfig(this.chartConfig);
    this.chartConfig = { ...settings, content: { ...(isRecord(content) && content), text: String(value) } };
  }

  protected draw(): void {
    const saved = migrateLabelConfig(this.chartConfig);
    const settings = stripEmpty(saved);
    const { content, textStyle, layout } = defaults();
    const { text, link } = { ...content, ...(settings.content as object) };
    this.#box ??= h('div', `${cssPrefix}-label`);
    // The box is reused, so without this a property from the draw before would stay after its
    // setting was taken out.
    this.#box.el.removeAttribute('style');
    // Later spreads win, so saved layout and text settings come after their defaults.
    this.#box.css({
      ...elementStyle(settings.background),
      ...layout,
      ...elementStyle(settings.layout),
      ...textStyle,
      ...elementStyle(settings.textStyle),
    });
    // Nobody wrote a text, or somebody wants none.
    const isEmptied = isRecord(saved.content) && 'text' in saved.content && !('text' in Object(settings.content));
    this.#write(isEmptied ? '' : String(text), isURL(link) ? String(link) : '');
    this.controlEl.child(this.#box);
  }

  #write(text: string, link: string): void {
    const tag = link ? 'a' : 'p';
    // The element is kept while its tag fits. Between text and link it is swapped in place, and
    // the old click listener goes with it.
    if (this.#text?.localName !== tag) {
      const element = h(tag).el;
      if (this.#text) this.#text.replaceWith(element);
      else this.#box!.child(element);
      this.#text = element;
      // The client itself must stay where it is.
      if (link) {
        // The address is read at the click, because a later draw may change `href` on this same
        // element without adding a listener.
        element.addEventListener('click', (event) => {
          event.preventDefault();
          openAddress(element.getAttribute('href') ?? '');
        });
      }
    }
    this.#text.textContent = text;
    if (link) this.#text.setAttribute('href', link.trim());
  }

  /**
   * A jump with `content` is published as an event, another one is followed directly. Both carry
   * the drawn text as name and value.
   */
  protected override answerClick(): void {
    if (!this.jump) return;
    const text = this.#text?.textContent ?? '';
    const { content } = this.jump;
    const values = [{ name: text, value: text }];
    if (content) publishEvent(TRANSTION_EVENT, { content, values, controlType: 'Label' }, this);
    else this.follow(this.jump, values);
  }
}
