import './workbook.css';
import { isEmpty } from 'lodash';
import '../../formula';
import type { ReportV2Config, TemplateSheet } from '../../../contracts/reportTemplate';
import type { ReportSettings, SheetRecord, SpreadsheetOptions } from '../../../contracts/sheet';
import { followCells, isSameName, moved, renameSheet } from '../../../kernel/cells/references';
import { mergeRecords } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { ptox } from '../../olderExpansion/output';
import { v2ToInternal } from '../../template/toInternal';
import { fitForReading } from '../cells/fitRows';
import type { SheetOwner, SheetWorkbook } from '../contracts';
import { formulas } from '../formulas';
import { converters, type SheetEntry } from '../legacy/converters';
import { DataProxy } from '../model/DataProxy';
import { type Follower, nameFollower } from '../model/follow';
import { copySheetData } from '../reader';
import { Clipboard } from '../store/Clipboard';
import { getV2Config } from '../template';
import type { SheetChart } from '../view/charts/ChartsElement';
import { Sheet, type ViewRules } from '../view/Sheet';
import { appendSheet } from './appendSheet';
import { BookHistory, type BookState } from './BookHistory';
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
  /** What the report has once. Never changed, but replaced. */
  report: ReportSettings = { datasets: [] };
  readonly history = new BookHistory(this);
  readonly clipboard = new Clipboard<DataProxy>();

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
    this.sheet = new Sheet(this.rootEl, this.datas[0]!, this, this.rules);
    this.rootEl.append(this.bottombar.el.el);
    this.showBottombar(this.datas[0]!.settings.showBottombar);
    this.syncTabs();
  }

  /** What differs in its view. It is asked while the workbook is still being made. */
  protected get rules(): ViewRules {
    return {};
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
    data.stepped = (isNew) => this.history.add(data, isNew);
    return data;
  }

  getData(): SheetRecord[] {
    return this.datas.map((data) => data.getData());
  }

  /** The template of the report, as it is stored. */
  getV2Config(): ReportV2Config {
    return getV2Config(this);
  }

  private invalidateFormulas(): void {
    formulas.invalidateFormulaCache(this);
  }

  // ---- steps of undo

  undo(): boolean {
    return this.history.undo();
  }

  redo(): boolean {
    return this.history.redo();
  }

  readState(): BookState {
    const { datas, report, sheet } = this;
    return { datas, names: datas.map(({ name }) => name), report, shown: sheet.data };
  }

  /** Brings back the list of sheets and the settings of the report. */
  restore({ datas, names, report }: BookState): void {
    this.setSheets([...datas]);
    for (const [place, name] of names.entries()) datas[place]!.name = name;
    this.report = report;
  }

  showData(data: DataProxy): void {
    this.selectSheet(this.datas.indexOf(data));
  }

  stepped(): void {
    this.sheet.trigger('step');
  }

  private setSheets(datas: DataProxy[]): void {
    for (const data of this.datas) {
      if (datas.includes(data)) continue;
      this.sheet.charts.dropSheet(data);
      if (this.clipboard.sheet === data) this.clipboard.clear();
    }
    this.datas = datas;
    this.invalidateFormulas();
  }

  // ---- adding, taking out and renaming

  /** Adds a sheet behind the others, and shows it unless `active` is false. Whether it can be renamed is up to all tabs. */
  addSheet(name?: string, active = true, _isRenamed?: boolean, options?: WorkbookOptions): DataProxy {
    if (options) Object.assign(this.options, options);
    const data = this.createData(this.checkName(name));
    this.history.change(() => {
      this.setSheets([...this.datas, data]);
      if (active) this.showData(data);
    });
    this.syncTabs();
    return data;
  }

  /**
   * Adds sheets that come from elsewhere, as one step, and shows the first. Among them formulas go on with other names.
   * They take the place of an empty sheet that is alone, which readers would see first.
   */
  addRecords(records: readonly SheetRecord[]): void {
    const isNew = this.datas.length === 1 && this.data.contentRange().eri === 0 && isEmpty(this.data.charts);
    const kept = isNew ? [] : this.datas;
    const added: DataProxy[] = [];
    for (const record of records) {
      const taken = [...kept, ...added].map(({ name }) => name);
      added.push(this.createData(freeName(record.name, taken), record));
    }
    for (const [place, { name }] of records.entries()) {
      const own = added[place]!.name;
      if (own === name) continue;
      const follower = nameFollower((formula) => renameSheet(formula, name, own));
      for (const data of added) data.changes.follow(follower);
    }
    this.history.change(() => {
      this.setSheets([...kept, ...added]);
      if (added[0]) this.showData(added[0]);
    });
    this.syncTabs();
  }

  /** Adds a copy of the sheet in front. */
  copySheet(index = this.shownIndex): DataProxy | undefined {
    const source = this.datas[index];
    if (!source) return undefined;
    const ending = displayText(COPY_ENDING);
    let name = source.name + ending;
    while (this.getSheetByName(name)) name += ending;
    const copy = copySheetData(source, (_, record) => this.createData(name, record));
    // All charts stand in the same page.
    const charts = Object.entries(source.charts ?? {});
    copy.charts = Object.fromEntries(charts.map(([id, chart]) => [`${id}-${this.datas.length + 1}`, chart]));
    this.history.change(() => this.setSheets([...this.datas, copy]));
    this.syncTabs();
    return copy;
  }

  /** Takes a sheet out. What named its cells is lost, until the step is undone. */
  deleteSheet(index = this.shownIndex): void {
    const gone = this.datas[index];
    if (!gone || this.datas.length === 1) return;
    this.remove(
      gone,
      0,
      nameFollower((formula) => renameSheet(formula, gone.name)),
    );
  }

  /** Puts the rows of a sheet below those of the sheet on its left. */
  mergeSheet(index = this.shownIndex): void {
    const [target, source] = [this.datas[index - 1], this.datas[index]];
    if (!target || !source) return;
    const whole = { sr: 0, sc: 0, er: Number.POSITIVE_INFINITY, ec: Number.POSITIVE_INFINITY };
    const isSource = (sheet: string | undefined) => sheet !== undefined && isSameName(sheet, source.name);
    this.history.run(() => {
      const offset = appendSheet(target, source);
      const follower = nameFollower(
        (formula) => renameSheet(followCells(formula, moved(whole, offset, 0), isSource), source.name, target.name),
        (name) => (isSource(name) ? target.name : name),
      );
      this.remove(source, index - 1, follower);
      this.showData(target);
    });
  }

  /** `next`: the sheet that comes to the front where it was the one that goes. */
  private remove(gone: DataProxy, next: number, follower: Follower): void {
    const isShown = gone === this.sheet.data;
    this.history.change(() => {
      this.setSheets(this.datas.filter((data) => data !== gone));
      if (isShown) this.selectSheet(next);
    }, follower);
    this.sheet.sheetReset();
    this.syncTabs();
  }

  /** Gives a sheet another name. Formulas and links of all sheets follow. */
  renameSheet(index: number, name: string): void {
    const renamed = this.datas[index];
    if (!renamed) return;
    const before = renamed.name;
    const follower = nameFollower(
      (formula) => renameSheet(formula, before, name),
      (link) => (isSameName(link, before) ? name : link),
    );
    const change = () => {
      renamed.name = name;
      this.invalidateFormulas();
    };
    this.history.change(change, isSameName(before, name) ? undefined : follower);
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
    this.history.change(() => this.setSheets(datas));
    this.syncTabs();
    data.change(data.getData());
  }

  /** Takes the tab of a sheet from readers, or gives it back. */
  hideSheet(index = this.shownIndex): void {
    const data = this.datas[index];
    if (!data) return;
    data.changeData(() => {
      data.hide = !data.hide || undefined;
    });
    this.syncTabs();
  }

  private runTabMenu(key: string, index: number): void {
    if (key === 'hide') this.hideSheet(index);
    else if (key === 'delete') this.deleteSheet(index);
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
      this.datas.map(({ name, hide }) => ({ name, isHidden: Boolean(hide) })),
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
    const load = () => this.replaceSheets([records].flat() as SheetRecord[], renderSheetIndex);
    if (this.history.isOpen) {
      this.history.change(load);
    } else {
      const former = this.datas;
      load();
      this.history.clear();
      for (const data of former) data.destroy();
    }
    if (options?.showBottombar !== undefined) this.showBottombar(options.showBottombar);
    this.syncTabs();
    return this;
  }

  private replaceSheets(records: readonly SheetRecord[], shown: number): void {
    const scales = new Map(this.datas.map(({ name, sheetScale }) => [name, sheetScale]));
    this.datas = [];
    this.clipboard.clear();
    for (const record of records) {
      const data = this.createData(this.checkName(record.name), record);
      // Who has enlarged a report wants the next answer as large.
      data.sheetScale = record.sheetScale ?? scales.get(data.name) ?? this.sheet.sheetScale;
      this.datas.push(data);
    }
    // Without sheets an empty one is shown, and no old numbers.
    if (this.datas.length === 0) this.datas.push(this.createData(this.checkName()));
    this.invalidateFormulas();
    for (const data of this.datas) fitForReading(data);
    this.sheet.charts.clear();
    this.sheet.resetData(this.datas[shown] ?? this.datas[0]!);
  }

  /** Shows a template, in either form, as its author sees it: without data. `count`: the least number of rows. */
  designData(template: unknown, count?: number): this {
    const entries = Array.isArray(template)
      ? (template as SheetEntry[])
      : v2ToInternal(template as ReportV2Config, true, displayText('分组'));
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
    this.history.clear();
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
