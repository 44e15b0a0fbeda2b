import type { ParamsConfig, QueryOption, QueryParamValue } from '../../contracts/query';
import type { Id } from '../../contracts/widget';
import { isBright, LmColor } from '../../kernel/colour/LmColor';
import { EventRegistry } from '../../widgets/base/events';
import { h } from '../../widgets/base/h';
import type { OptionLoader } from '../form/association';
import type { SheetResult } from '../form/options';
import { getParamsButtonConfig, getParamsConfig, PANEL_BACKGROUND } from '../records';
import { t } from '../texts';
import { panelParams } from './inlinePanel';

type Config = Partial<ParamsConfig> | null | undefined;

const name = 'lmparams-holder';

/** The place of the panel on the page, above what it asks for or on its left, with a handle that folds it. */
export class pagePanelParams extends EventRegistry<{
  submit: (values: QueryParamValue[]) => unknown;
  /** The panel takes more or less room than before. */
  resize: () => unknown;
}> {
  /** Reads the rows of a dataset for lists that depend on other parameters. Hosts set it. */
  getBiData?: OptionLoader;
  readonly el: HTMLElement;
  readonly #place = h('div', `${name}_panel`);
  readonly #handle = h('button', `${name}_handle`).attr('type', 'button');
  #panel?: panelParams;
  /** The record that the panel was made from. */
  #shown = '';
  #sheets: readonly SheetResult[] = [];
  #isFolded = false;
  /** That of the author. */
  #ground = '';
  #around = '';
  readonly #observer: ResizeObserver;

  /** Hosts whose record is always at hand need not name it in `show`. */
  constructor(private readonly ownConfig: () => Config = () => undefined) {
    super();
    this.#handle.on('click', () => this.#fold(!this.#isFolded));
    this.el = h('div', `${name} no-print`).children(this.#place, this.#handle).hide().el;
    let size = '0 0';
    this.#observer = new ResizeObserver(() => {
      const now = `${this.getPanelElWidth()} ${this.getPanelElHeight()}`;
      if (now !== size) this.trigger('resize');
      size = now;
    });
    this.#observer.observe(this.el);
  }

  /** Shows the panel of a record. One that is there already keeps what its reader has chosen. */
  show(config: Config = this.ownConfig()): void {
    const record = JSON.stringify(config ?? null);
    if (record !== this.#shown) this.#build(config);
    this.#shown = record;
    this.el.style.display = '';
  }

  hide(): void {
    this.el.style.display = 'none';
  }

  getPanelElHeight(): number {
    return this.el.offsetHeight;
  }

  getPanelElWidth(): number {
    return this.el.offsetWidth;
  }

  async getParams(): Promise<QueryParamValue[]> {
    return this.getData();
  }

  getParamsSync(): QueryParamValue[] {
    return this.getData();
  }

  /** What is chosen now. */
  getData(): QueryParamValue[] {
    return this.#panel?.getData() ?? [];
  }

  getCurrentParamOptions(id: Id): readonly QueryOption[] {
    return this.#panel?.getCurrentOptions(id) ?? [];
  }

  setSheetData(results: readonly SheetResult[]): void {
    this.#sheets = results;
    this.#panel?.setSheetData(results);
  }

  destroy(): void {
    this.#observer.disconnect();
    this.#panel?.destroy();
    this.el.remove();
  }

  #build(config: Config): void {
    const styles = getParamsButtonConfig(config);
    const isLeft = String(styles.position) === '2';
    this.#panel?.destroy();
    this.#panel = new panelParams(this.#place.el, getParamsConfig({ paramsConfig: config }));
    this.#panel.getBiData = (...question) => this.getBiData?.(...question);
    this.#panel.on('submit', (values) => this.trigger('submit', values));
    this.#panel.setButtonStyle(styles);
    this.#panel.setPlStyle(isLeft);
    this.#panel.setSheetData(this.#sheets);
    h(this.el).active(isLeft, `${name}-left`);
    this.#ground = styles.panelBackground ?? '';
    this.#paint();
    this.#fold(styles.defaultUnfold === false);
  }

  /** The colour around the page, where it isn't that of the page: panels without a ground of their own take it. */
  setAround(colour: string): void {
    this.#around = colour;
    this.#paint();
  }

  /** The controls are light or dark as the ground of the panel. */
  #paint(): void {
    const ground = this.#ground && this.#ground !== PANEL_BACKGROUND ? this.#ground : this.#around;
    const theme = ground ? (isBright(new LmColor(ground)) ? 'light' : 'dark') : null;
    h(this.el).css('background', ground).attr('data-theme', theme);
  }

  #fold(isFolded: boolean): void {
    this.#isFolded = isFolded;
    this.el.classList.toggle(`${name}-folded`, isFolded);
    const text = t(isFolded ? 'zhankai' : 'zhedie');
    this.#handle.attr({ 'aria-expanded': !isFolded, 'aria-label': text, title: text });
  }
}
