import './richText.css';
import { changeMarkup } from '../../../kernel/html/markup';
import { plainMarkup } from '../../../kernel/html/plainMarkup';
import { openAddress } from '../../../platform/openAddress';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { authorFrame, themeVariables } from '../../../widgets/frame/authorFrame';
import { cssPrefix } from '../../core/base/cssPrefix';
import { publishEvent, TRANSTION_EVENT } from '../../core/base/topics';
import { DisplayWidget, isJump } from '../shared/DisplayWidget';
import { firstValues } from '../shared/values';
import { pickStyle, warnText } from '../shared/warnText';
import { confineStyles } from './confineStyles';
import { buildMarkup, fillTexts, getHtmlAndJsCode, type Values } from './markup';
import { richTextSchema } from './schema';

/** The text of the page, also for frames. */
const TEXT = `
  line-height: 1;
  font-family: var(--lm-chart-text-family, sans-serif);
  font-size: var(--lm-chart-text-size-css, 30px);
  color: var(--lm-chart-text-color, var(--lm-text-color-primary, #091E40));`;
const FRAME_STYLE = `:root { color-scheme: light } body { margin: 0; background: transparent; ${TEXT} }`;

/**
 * HTML of the author's, with values of the data in it. Plain text and pictures stand in the page. Whatever could run or
 * reach further gets a frame of its own, from which it reaches nothing.
 */
export class RichText extends DisplayWidget {
  #frame: { script: string; frame: ReturnType<typeof authorFrame> } | null = null;
  #box: ElementWrapper | null = null;

  definition(): void {
    Object.assign(this.definitions, {
      noDataRender: true,
      supportWarn: true,
      synchronization: true,
      jsonConfig: richTextSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
    });
  }

  override _transData(): void {
    super._transData();
    Object.assign(this.chartOptions, firstValues(this));
  }

  protected draw(): void {
    if (!this.chartConfig.chartBasic) return;
    const { txt } = this.settingsOf('chartBasic');
    const { html, script } = getHtmlAndJsCode(typeof txt === 'string' ? txt : '');
    const id = `container${this.id}`;
    const values = this.#values();
    const markup = buildMarkup(html, values, (css) => confineStyles(css, id));
    const plain = script === '' ? plainMarkup(markup) : null;
    const wrap = (wrapper: HTMLElement, content: Iterable<Node>) => {
      wrapper.className = `${cssPrefix}-rice-dom`;
      wrapper.id = id;
      wrapper.append(...content);
      if (values) fillTexts(wrapper, values);
    };
    if (plain === null) {
      const wrapped = changeMarkup(markup, (content) => {
        // Not one of the page's own elements: in these it would run at once.
        const wrapper = content.ownerDocument.createElement('div');
        wrap(wrapper, [...content.childNodes]);
        content.append(wrapper);
      });
      this.#showInFrame(wrapped, script);
    } else {
      const wrapper = h('div').html(plain);
      wrap(wrapper.el, []);
      this.#showInPage(wrapper);
    }
  }

  protected override get answersPresses(): boolean {
    return this._clickEvents.length > 0;
  }

  override destroy(): void {
    this.#frame?.frame.destroy();
    super.destroy();
  }

  /** The bound values by their names; nothing while there are none. */
  #values(): Values | null {
    const { columnsName, columnsValue } = this.chartOptions as ReturnType<typeof firstValues>;
    if (columnsValue[0] === undefined) return null;
    const text = (name: string) => String(columnsValue[columnsName.indexOf(name)] ?? '');
    const node = (name: string) => {
      const measure = this.dataHandler.bindMeasures[columnsName.indexOf(name)];
      const raw = measure && this.dataHandler.getDataByColumn(measure.uuid)[0];
      return warnText(text(name), raw, pickStyle(this.SET_WARN_obj, name, 'merge'));
    };
    return { text, node };
  }

  #place(content: ElementWrapper | HTMLElement): void {
    this.#box = h('div', `riceDom${this.id} ${cssPrefix}-rice-dom ${cssPrefix}-rice_box`)
      .on('click.stop', () => this.#tell())
      .child(content);
    this.controlEl.el.replaceChildren(this.#box.el);
  }

  #showInPage(wrapper: ElementWrapper): void {
    this.#frame?.frame.destroy();
    this.#frame = null;
    // The page itself stays where it is.
    wrapper.on('click', (event) => {
      const link = (event.target as Element).closest('a');
      if (!link) return;
      event.preventDefault();
      openAddress(link.getAttribute('href') ?? '');
    });
    this.#place(wrapper);
  }

  /** The frame stays, so that new values appear without a blank in between. */
  #showInFrame(html: string, script: string): void {
    const variables = themeVariables(this.controlEl.el);
    if (this.#frame?.script === script && this.#box?.el.isConnected) {
      this.#frame.frame.update(html, variables);
      return;
    }
    this.#frame?.frame.destroy();
    const title = this.container.title?.text || this.id;
    const frame = authorFrame({ html, script, variables, title, style: FRAME_STYLE, onClick: () => this.#tell() });
    this.#frame = { script, frame };
    this.#place(frame.element);
  }

  /** Every click event of the widget hears of a click, with the first row of the data. */
  #tell(): void {
    const { df, renames } = this.dataHandler;
    const values = (df?.$columns ?? []).map((column, place) => ({
      name: renames[column] ?? String(column),
      value: df!.$data[0]?.[place] ?? '',
    }));
    for (const event of this._clickEvents) {
      const { content } = event;
      if (!content && isJump(event)) this.follow(event, values);
      else publishEvent(TRANSTION_EVENT, { content, values }, this);
    }
  }
}
