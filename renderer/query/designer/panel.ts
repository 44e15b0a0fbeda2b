import type { QueryParam } from '../../contracts/query';
import { type ElementWrapper, h } from '../../widgets/base/h';
import type { Sheet } from './choiceSources';
import { DesignParamsDialog, type SheetLoader, type Target } from './dialog';
import { DesignParamsPanel } from './list';

interface PanelOptions extends Partial<Record<'top' | 'right' | 'bottom' | 'left', string>> {
  /** 2: a part of a form. Anything else floats over the page. */
  type?: number;
  zIndex?: number;
  setSheetData?: SheetLoader;
}

/** The parameters of a query with the dialog that defines one. */
export class DesignPanelStyles {
  readonly rootEl: ElementWrapper = h('div', 'lmparams-panel');
  readonly panelEl: DesignParamsPanel;
  readonly dialogEl = new DesignParamsDialog();

  constructor(container: string | Element, { type, setSheetData, ...place }: PanelOptions = {}) {
    const target = typeof container === 'string' ? document.querySelector(container) : container;
    if (!target) throw new Error(`No element for the parameters: ${container}`);
    const isFloating = Number(type) !== 2;
    this.dialogEl.loadSheet = setSheetData;
    this.panelEl = new DesignParamsPanel(this.dialogEl, { isFloating });
    if (isFloating) h(this.panelEl.el).css(place);
    this.rootEl.child(this.panelEl.el);
    target.append(this.rootEl.el);
  }

  show(): void {
    this.panelEl.show();
  }

  hide(): void {
    this.panelEl.hide();
  }

  on(...event: Parameters<DesignParamsPanel['on']>): this {
    this.panelEl.on(...event);
    return this;
  }

  getData(): QueryParam[] {
    return this.panelEl.getData();
  }

  setData(params: readonly QueryParam[]): void {
    this.panelEl.setData(params);
  }

  /** The columns that parameters can filter. */
  setColumns(columns: readonly Target[]): void {
    this.dialogEl.columns = columns;
  }

  /** The datasets' parameters that parameters can stand for. */
  setDatasetParams(params: readonly Target[]): void {
    this.dialogEl.datasetParams = params;
  }

  /** The datasets that can give choices. */
  setSheetList(sheets: readonly Sheet[]): void {
    this.dialogEl.sheets = sheets;
  }

  /** Reads columns and parameters of a dataset that gives choices. */
  setSheetData(loader: SheetLoader): void {
    this.dialogEl.loadSheet = loader;
  }

  destroy(): void {
    this.dialogEl.destroy();
    this.rootEl.el.remove();
  }
}
