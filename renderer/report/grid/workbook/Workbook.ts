import './workbook.css';
import '../../formula';
import type { ReportV2Config, TemplateSheet } from '../../../contracts/reportTemplate';
import type { SheetRecord, SpreadsheetOptions } from '../../../contracts/sheet';
import { followCells, isSameName, moved, renameSheet } from '../../../kernel/cells/references';
import { mergeRecords } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { ptox } from '../../data/output';
import { v2ToInternal } from '../../template/toInternal';
import type { SheetOwner, SheetWorkbook } from '../contracts';
import { formulas } from '../formulas';
import { converters, type SheetEntry } from '../legacy/converters';
import { DataProxy } from '../model/DataProxy';
import { copySheetData } from '../reader';
import { getV2Config } from '../template';
import type { SheetChart } from '../view/charts/ChartsElement';
import { Sheet } from '../view/Sheet';
import { appendSheet } from './appendSheet';
import { freeName } from './sheetNames';
import { Bottombar } from './tabs/Bottombar';
import { roundScale } from './tabs/ZoomControl';

const COPY_ENDING = '_复制';

type TemplateSizes = Pick<TemplateSheet, 'defaultRowHeight' | 'defaultColWidth'>;

export type WorkbookOptions = Partial<SpreadsheetOptions>;

/** Sheets in tabs, one of which is shown. What the report's and the designer's workbook have in common. */
export abstract class Workbook implements SheetOwner, SheetWorkbook {
  /** The view asks for it while the workbook is still being made. */
  abstract get sheetType(): string;
  readonly browserType: string = 'pc';
  readonly options: WorkbookOptions;
  datas: DataProxy[] = [];
  readonly rootEl = h('div', REPORT_PREFIX).el;
  readonly sheet: Sheet;
  readonly bottombar: Bottombar;

  constructor(container: HTMLElement, options: WorkbookOptions = {}) {
    const view = { width: () => container.clientWidth, height: () => container.clientHeight };
    this.options = { view, ...options };
    const { showBottombarMenu = true, showEditSheetName = true } = this.options;
    this.bottombar = new Bottombar(
      {
        add: () => this.addSheet(),
        select: (index) => this.selectSheet(index),
        rename: (index, name) => this.renameSheet(index, name),
        move: (from, to) => this.changeSheet(from, to),
        menu: (key, index) => this.runTabMenu(key, index),
      },
      { hasMenu: showBottombarMenu, canRename: showBottombarMenu && showEditSheetName },
    );
    this.bottombar.on('zoomChange', (scale) => this.applyZoom(scale));
    this.datas.push(this.createData(this.checkName()));
    container.append(this.rootEl);
    this.sheet = new Sheet(this.rootEl, this.datas[0]!, this);
    this.rootEl.append(this.bottombar.el.el);
    this.showBottombar(this.datas[0]!.settings.showBottombar);
    this.syncTabs();
  }

  /** The sheet that was first. */
  get data(): DataProxy {
    return this.datas[0]!;
  }

  // ---- sheets and their names

  getSheetIndexByName(name: string): number {
    return this.datas.findIndex((data) => isSameName(data.name, name));
  }

  getSheetByName(name: string): DataProxy | undefined {
    return this.datas[this.getSheetIndexByName(name)];
  }

  /** A name that no other sheet has. */
  checkName(name?: string): string {
    return freeName(
      name,
      this.datas.map((data) => data.name),
    );
  }

  /** A sheet of this workbook, not yet in any tab. */
  createData(name: string, record?: Partial<SheetRecord>): DataProxy {
    const data = new DataProxy(name, this.datas.length, this.options, this);
    data.cellDeleted = (cell, what) => this.sheet.trigger('deleteCell', cell, what);
    // What the workbook was opened for counts more than what the sheet was saved with: a report stays one to read.
    if (record) data.setData({ ...record, name, settings: { ...record.settings, ...this.options } });
    // The first cell may be merged with others.
    data.selector.set(0, 0);
    data.change = (changed) => this.sheet.trigger('change', changed);
    return data;
  }

  getData(): SheetRecord[] {
    return this.datas.map((data) => data.getData());
  }

  getCharts(sheetName: string): SheetRecord['charts'] {
    return { ...this.sheet.charts.getRecords(sheetName) };
  }

  /** The template of the report, as it is stored. */
  getV2Config(): ReportV2Config {
    return getV2Config(this);
  }

  private invalidateFormulas(): void {
    formulas.invalidateFormulaCache(this);
  }

  /** Adds a sheet behind the others, and shows it unless `active` is false. Whether it can be renamed is up to all tabs. */
  addSheet(name?: string, active = true, _isRenamed?: boolean, options?: WorkbookOptions): DataProxy {
    if (options) Object.assign(this.options, options);
    const data = this.createData(this.checkName(name));
    this.datas.push(data);
    this.invalidateFormulas();
    if (active) this.selectSheet(this.datas.length - 1);
    else this.syncTabs();
    return data;
  }

  /** Adds a copy of the sheet in front. */
  copySheet(index = this.shownIndex): DataProxy | undefined {
    const source = this.datas[index];
    if (!source) return undefined;
    let name = source.name + COPY_ENDING;
    while (this.getSheetByName(name)) name += COPY_ENDING;
    const copy = copySheetData(source, (_, record) => this.createData(name, record));
    this.datas.push(copy);
    this.invalidateFormulas();
    if (this.sheet.isDesign) this.copyCharts(source, copy);
    this.syncTabs();
    return copy;
  }

  private copyCharts(source: DataProxy, copy: DataProxy): void {
    copy.charts = undefined;
    for (const [id, chart] of Object.entries(this.sheet.charts.getRecords(source.name))) {
      this.sheet.initChart(chart, `${id}-${this.datas.length}`, true, copy.name);
    }
  }

  /** Takes a sheet out. What named its cells is lost. */
  deleteSheet(index = this.shownIndex): void {
    const gone = this.datas[index];
    if (!gone || this.datas.length === 1) return;
    const isShown = gone === this.sheet.data;
    this.datas = this.datas.filter((data) => data !== gone);
    for (const data of this.datas) data.rewriteFormulas((formula) => renameSheet(formula, gone.name));
    this.remove(gone, isShown ? 0 : undefined);
  }

  /** Puts the rows of a sheet below those of the sheet on its left. */
  mergeSheet(index = this.shownIndex): void {
    const [target, source] = [this.datas[index - 1], this.datas[index]];
    if (!target || !source) return;
    const offset = appendSheet(target, source);
    const whole = { sr: 0, sc: 0, er: Number.POSITIVE_INFINITY, ec: Number.POSITIVE_INFINITY };
    this.datas = this.datas.filter((data) => data !== source);
    for (const data of this.datas) {
      const isSource = (sheet: string | undefined) => sheet !== undefined && isSameName(sheet, source.name);
      data.rewriteFormulas(
        (formula) => renameSheet(followCells(formula, moved(whole, offset, 0), isSource), source.name, target.name),
        (name) => (isSameName(name, source.name) ? target.name : name),
      );
    }
    this.remove(source, index - 1);
  }

  private remove(gone: DataProxy, shown?: number): void {
    this.invalidateFormulas();
    if (shown !== undefined) this.selectSheet(shown);
    else this.sheet.sheetReset();
    this.sheet.charts.dropSheet(gone.name);
    gone.destroy();
    this.syncTabs();
  }

  /** Gives a sheet another name. Formulas and links of all sheets follow. */
  renameSheet(index: number, name: string): void {
    const renamed = this.datas[index];
    if (!renamed) return;
    const before = renamed.name;
    renamed.name = name;
    if (!isSameName(before, name)) {
      for (const data of this.datas) {
        data.rewriteFormulas(
          (formula) => renameSheet(formula, before, name),
          (link) => (isSameName(link, before) ? name : link),
        );
      }
      this.invalidateFormulas();
    }
    this.sheet.charts.renameSheet(before, name);
    this.syncTabs();
    this.sheet.table.render();
    renamed.change(renamed.getData());
  }

  /** Moves a sheet to another place among the tabs. */
  changeSheet(from: number, to: number): void {
    const datas = [...this.datas];
    const [data] = datas.splice(from, 1);
    if (!data) return;
    datas.splice(to, 0, data);
    this.datas = datas;
    this.invalidateFormulas();
    this.syncTabs();
    data.change(data.getData());
  }

  private runTabMenu(key: string, index: number): void {
    if (key === 'delete') this.deleteSheet(index);
    else if (key === 'copy') this.copySheet(index);
    else if (key === 'merge') this.mergeSheet(index);
  }

  // ---- what is shown

  get shownIndex(): number {
    return Math.max(this.datas.indexOf(this.sheet.data), 0);
  }

  selectSheet(index: number): void {
    const data = this.datas[index];
    if (!data) return;
    if (data !== this.sheet.data) this.sheet.resetData(data);
    this.syncTabs();
  }

  private syncTabs(): void {
    this.bottombar.setTabs(
      this.datas.map(({ name }) => name),
      this.shownIndex,
    );
    this.bottombar.setZoomValue(this.sheet.data.sheetScale);
  }

  /** Shows the sheet in front larger or smaller. */
  applyZoom(scale: number): void {
    const rounded = roundScale(scale);
    this.sheet.setSheetScale(rounded);
    this.bottombar.setZoomValue(rounded);
  }

  protected showBottombar(isShown: boolean): void {
    this.bottombar.el.is_show(isShown);
  }

  /** Puts other sheets in the place of all that are there. */
  loadData(records: SheetRecord | readonly SheetRecord[], options?: WorkbookOptions, renderSheetIndex = 0): this {
    if (options) Object.assign(this.options, options);
    // A formula that is being typed has lost its cell.
    this.sheet.activeFormulaEditHost?.releaseFormulaSession?.();
    const former = this.datas;
    const scales = new Map(former.map(({ name, sheetScale }) => [name, sheetScale]));
    this.datas = [];
    for (const record of [records].flat() as SheetRecord[]) {
      const data = this.createData(this.checkName(record.name), record);
      // Who has enlarged a report wants the next answer as large.
      data.sheetScale = record.sheetScale ?? scales.get(data.name) ?? this.sheet.sheetScale;
      this.datas.push(data);
    }
    // Without sheets an empty one is shown, and no old numbers.
    if (this.datas.length === 0) this.datas.push(this.createData(this.checkName()));
    this.invalidateFormulas();
    this.sheet.charts.clear();
    const shown = this.datas[renderSheetIndex] ?? this.datas[0]!;
    if (options?.showBottombar !== undefined) this.showBottombar(options.showBottombar);
    this.sheet.resetData(shown);
    for (const data of former) data.destroy();
    this.syncTabs();
    return this;
  }

  /** Shows a template, in either form, as its author sees it: without data. `count`: the least number of rows. */
  designData(template: unknown, count?: number): this {
    const entries = Array.isArray(template)
      ? (template as SheetEntry[])
      : v2ToInternal(template as ReportV2Config, true);
    const [records] = ptox(
      entries.map((entry) => converters(entry, true)),
      count,
      this.sheetType,
    );
    if (records.length === 0) return this;
    this.loadData(records.map(withSizes));
    for (const [index, { SheetData }] of entries.entries()) {
      const charts = (SheetData.charts ?? {}) as Record<string, SheetChart>;
      for (const [id, chart] of Object.entries(charts)) this.sheet.initChart(chart, id, true, this.datas[index]!.name);
    }
    return this;
  }

  /** Changes the settings of the sheet in front. */
  changeSetting(options: WorkbookOptions): void {
    const { data } = this.sheet;
    data.settings = mergeRecords(data.settings, options);
    if (options.showBottombar !== undefined) this.showBottombar(options.showBottombar);
    this.sheet.sheetReset();
  }

  destroy(): void {
    this.invalidateFormulas();
    this.sheet.destroy();
    this.bottombar.destroy();
    for (const data of this.datas) data.destroy();
    this.datas = [];
    this.rootEl.remove();
  }
}

/** Rows and columns without a size of their own are as large as they will be in the finished report. */
function withSizes(record: SheetRecord): SheetRecord {
  const { defaultRowHeight, defaultColWidth } = record as TemplateSizes;
  const settings = {
    ...(defaultRowHeight && { row: { height: defaultRowHeight } }),
    ...(defaultColWidth && { col: { width: defaultColWidth } }),
  };
  return { ...record, settings: { ...record.settings, ...settings } };
}
