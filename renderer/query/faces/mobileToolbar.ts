import type { CleanHtml } from '../../kernel/html/markup';
import './mobile.css';
import type { ParamsConfig, QueryOption, QueryParamValue } from '../../contracts/query';
import type { Id } from '../../contracts/widget';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { DOWN_OUTLINED_SVG, icon, lines, UP_OUTLINED_SVG } from '../../widgets/base/icons';
import type { OptionLoader } from '../form/association';
import type { SheetResult } from '../form/options';
import { getParamsButtonConfig, getParamsConfig } from '../records';
import { type TextKey, t } from '../texts';
import { moblieToolbarForm } from './mobileForm';

type Config = Partial<ParamsConfig> | null | undefined;

const REFRESH_SVG = lines(
  'M13.4 6.6A5.6 5.6 0 0 0 3 5.4',
  'M2.6 2.6v3h3',
  'M2.6 9.4A5.6 5.6 0 0 0 13 10.6',
  'M13.4 13.4v-3h-3',
);
/** Three lines with a magnifier. */
const QUERY_SVG = lines(
  'M2 3.5h12',
  'M2 8h4.5',
  'M2 12.5h4.5',
  'M10.4 7.2a2.7 2.7 0 1 0 0 5.4a2.7 2.7 0 0 0 0-5.4Z',
  'm12.4 11.9 1.9 1.9',
);

const name = 'lmparams-mobile';

/** On phones: a floating strip of buttons, of which one opens the parameters. @public */
export class moblieToolbarPanelParams {
  readonly el: HTMLElement;
  currentPage = 1;
  totalPage = 1;
  /** Reads the rows of a dataset for lists that depend on other parameters. Hosts set it and what follows. */
  biDataConfig?: OptionLoader;
  panelParamsSubmit?: (values: QueryParamValue[]) => unknown;
  refreshEvent?: () => unknown;
  jumpLastPaging?: () => unknown;
  jumpNextPaging?: () => unknown;

  readonly #strip = h('div', `${name}_strip`).attr('role', 'toolbar').hide();
  readonly #query: ElementWrapper;
  readonly #up: ElementWrapper;
  readonly #page = h('span', `${name}_page`);
  readonly #down: ElementWrapper;
  #form?: moblieToolbarForm;
  /** The parameters that the form was made from. */
  #shown = '';
  #sheets: readonly SheetResult[] = [];
  #hasOpened = false;

  /** Hosts whose record is always at hand need not name it in `show`. `isSheet` adds arrows that turn pages. */
  constructor(
    private readonly ownConfig: () => Config = () => undefined,
    isSheet = false,
  ) {
    const refresh = button('shuaxin', REFRESH_SVG, () => this.refreshEvent?.());
    this.#query = button('chaxun', QUERY_SVG, () => this.openForm());
    this.#up = button('shangyiye', UP_OUTLINED_SVG, () => this.jumpLastPaging?.());
    this.#down = button('xiayiye', DOWN_OUTLINED_SVG, () => this.jumpNextPaging?.());
    this.#strip.children(refresh, this.#query, ...(isSheet ? [this.#up, this.#page, this.#down] : []));
    this.el = h('div', `${name} no-print`).child(this.#strip).el;
    this.changePage(1, 1);
  }

  /** Shows the strip, and the first time the form, where the author wants that. */
  show(config: Config = this.ownConfig()): void {
    const { isOpen, defaultOpen } = getParamsButtonConfig(config);
    const params = getParamsConfig({ paramsConfig: config });
    const record = JSON.stringify(params);
    if (record !== this.#shown) {
      this.#form?.destroy();
      this.#form = new moblieToolbarForm(params, () => this.#strip.show());
      this.#form.getBiData = (...question) => this.biDataConfig?.(...question);
      this.#form.on('submit', (values) => this.panelParamsSubmit?.(values));
      this.#form.setSheetData(this.#sheets);
      this.el.append(this.#form.el);
    }
    this.#shown = record;
    this.#query.is_show(isOpen);
    this.#strip.show();
    if (!isOpen || !defaultOpen || this.#hasOpened) return;
    this.#hasOpened = true;
    this.openForm();
  }

  hide(): void {
    this.#strip.hide();
  }

  openForm(): void {
    this.#form?.show();
    this.#strip.hide();
  }

  async getParams(use?: string): Promise<QueryParamValue[] | false> {
    return this.getParamsSync(use);
  }

  /** False while something required is missing: what there is comes from `getData`. */
  getParamsSync(_use?: string): QueryParamValue[] | false {
    return this.#form?.form.collect('read').missing.length ? false : this.getData();
  }

  getData(): QueryParamValue[] {
    return this.#form?.getData() ?? [];
  }

  getCurrentParamOptions(id: Id): readonly QueryOption[] {
    return this.#form?.getCurrentOptions(id) ?? [];
  }

  setSheetData(results: readonly SheetResult[]): void {
    this.#sheets = results;
    this.#form?.setSheetData(results);
  }

  changePage(current: number, total: number): void {
    this.currentPage = current;
    this.totalPage = total;
    this.#up.active(current <= 1, `${name}_button-end`);
    this.#down.active(current >= total, `${name}_button-end`);
    this.#page.innerText(`${current}/${total}`);
  }

  destroy(): void {
    this.#form?.destroy();
    this.el.remove();
  }
}

const button = (text: TextKey, markup: CleanHtml, run: () => unknown): ElementWrapper =>
  h('button', `${name}_button`)
    .attr({ type: 'button', 'aria-label': t(text) })
    .child(icon(markup))
    .on('click', () => void run());
