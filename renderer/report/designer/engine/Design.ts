/*
 * Puts a spreadsheet on the page with toolbar and panels around it, and carries data between them.
 * Panels and dialogs change the report through `edit` and `set`; events of the sheet are gathered
 * by `tell` and passed on once by `refresh`, on which the panels read the sheet again. Opening,
 * replacing and renaming all go through `open`. Work that waits for an answer looks at `isEnded`
 * afterwards, because the designer may be gone by then.
 */
import './design.css';
import '../texts';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry, ReportSettings } from '../../../contracts/sheet';
import { cellName } from '../../../kernel/cells/addresses';
import { AddApiDataSet } from '../../../query/designer';
import type { ApiDataset } from '../../../query/designer/apiPicker';
import type { ApiConfig } from '../../../query/publicApi';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { SidePanel } from '../../../widgets/layout/SidePanel';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { LmTabs } from '../../../widgets/tabs/LmTabs';
import { isMergeCell } from '../../grid/designer/cells';
import { renderGroupBorders } from '../../grid/groups/borders';
import { checkCellIsGroup, groupLabel } from '../../grid/groups/ranges';
import type { DataProxy } from '../../grid/model/DataProxy';
import { EventMap } from '../../grid/view/EventMap';
import { DesignSheet } from '../../grid/workbook/DesignSheet';
import { expansionToFlags } from '../../template/normalize';
import type { DesignHost, DesignOptions, Selected } from '../contracts';
import { DataPanel } from '../data/DataPanel';
import { askJsonDataset } from '../data/jsonDataset';
import { GroupPanel } from '../groups/GroupPanel';
import { PropertyPanel } from '../properties/PropertyPanel';
import { QueryPanel } from '../query/QueryPanel';
import { Toolbar } from '../toolbar/Toolbar';
import { ToolbarButtons } from '../toolbar-buttons/panel';
import { completeBinding, exchangeField } from './bindings';
import { writeBinding } from './commands';
import { type DraggedField, FieldDrag } from './fieldDrag';
import {
  fieldTypeIn,
  findDataset,
  freeName,
  fromPicked,
  idOf,
  isRemote,
  Kind,
  renameDatasets,
  withSheet,
} from './sources';

/**
 * The events carry no values: a listener reads the current state from the designer.
 */
type Events = Record<'selection' | 'datasets' | 'sheet', []>;

const NAME = 'lm-report-design';
/**
 * The most cells that the warning after an import names before it ends in an ellipsis.
 */
const MOST_NAMED = 5;

/** The designer of a spreadsheet report: the sheet, and the toolbar and panels around it. All its state is the sheet's. */
export class Design implements DesignHost {
  readonly el = h('div', NAME).el;
  readonly spreadSheet: DesignSheet;
  private readonly events = new EventMap<Events>();
  /**
   * What has happened since the last refresh. It also tells whether a refresh is already queued.
   */
  private readonly news = new Set<keyof Events>();
  private readonly drag: FieldDrag;
  private services?: AddApiDataSet;
  /** All that there were: one may be open in an earlier language. */
  private readonly dialogs: AddApiDataSet['dialogEl'][] = [];
  private readonly releases: Release[];
  private readonly place = h('div', `${NAME}-sheet`).el;
  /** Toolbar and panels. */
  private parts: { destroy(): void }[] = [];
  /**
   * The list of datasets that was last announced, compared by identity in `refresh`.
   */
  private known: ReportDatasetEntry[] = [];
  /** Counts what was asked of the datasets: an older answer is left. */
  private asked = 0;
  /**
   * The history state at the last loading or saving; `isChanged` compares with it.
   */
  private saved = 0;
  private isEnded = false;

  constructor(
    container: HTMLElement,
    readonly options: DesignOptions,
  ) {
    const { place } = this;
    this.el.append(h('div', `${NAME}-main`).child(place).el);
    container.append(this.el);
    // The sheet is created before the parts, which get this designer in their constructors and may
    // read the sheet there.
    this.spreadSheet = new DesignSheet(place, { serverAddress: options.serverAddress });
    const { sheet } = this.spreadSheet;
    this.drag = new FieldDrag(sheet, (ri, ci, field) => this.bindField(ri, ci, field));
    this.surround();
    this.releases = [
      sheet.on('cell-selected', () => this.tell('selection')),
      sheet.on('cells-selected', () => this.tell('selection')),
      sheet.on('sheet-selected', () => this.tell('selection', 'sheet')),
      sheet.on('step', () => this.tell('selection', 'sheet')),
      sheet.on('tableRender', () => renderGroupBorders(sheet.data.dataGroupConfig, this.spreadSheet)),
    ];
  }

  /** Puts toolbar and panels around the sheet. */
  private surround(): void {
    const left = new SidePanel({ side: 'left', name: '数据面板', width: 280, least: 200, most: 480 });
    const right = new SidePanel({ side: 'right', name: '设置面板', width: 320, least: 260, most: 600 });
    // Works only because the constructor has already put `place` into its parent: `before` and
    // `after` do nothing for an element without one.
    this.place.before(left.el);
    this.place.after(right.el);
    const data = new DataPanel(this, (event, field) => this.drag.start(event, field));
    left.content.append(data.el);
    const toolbar = new Toolbar(this);
    this.el.prepend(toolbar.el);
    const [properties, groups, query] = [new PropertyPanel(this), new GroupPanel(this), new QueryPanel(this)];
    const buttons = new ToolbarButtons(this);
    const tabs = new LmTabs(right.content, {
      size: 'small',
      items: [
        { key: 'properties', label: displayText('属性'), children: properties.el },
        { key: 'groups', label: displayText('分组'), children: groups.el, forceRender: true },
        { key: 'query', label: displayText('参数'), children: query.el, forceRender: true },
        { key: 'buttons', label: displayText('按钮'), children: buttons.el, forceRender: true },
      ],
      // What stands behind another tab follows nobody.
      onChange: () => this.tell('selection', 'sheet'),
    });
    // Kept together so that `speakAnew` and `destroy` can end them all; whatever is added around
    // the sheet belongs in this list.
    this.parts = [left, right, data, toolbar, tabs, properties, groups, query, buttons];
  }

  /** Says everything anew, in the language that the page speaks by now. A formula that can't stay as it is goes first. */
  speakAnew(): void {
    if (!this.finishEditing()) return;
    const field = document.activeElement;
    // Leaves the focused field while its panel still stands, so that one that writes on being left
    // can still do so.
    if (field instanceof HTMLElement && this.el.contains(field)) field.blur();
    for (const part of this.parts) part.destroy();
    this.services = undefined; // one that is open goes on
    this.surround();
    this.spreadSheet.bottombar.setNames();
    // The new parts have seen no event yet, so they are told all three.
    this.tell('selection', 'sheet', 'datasets');
  }

  // ---- what panels and dialogs use

  get report(): Readonly<ReportSettings> {
    return this.spreadSheet.report;
  }

  selected(): Selected | null {
    const { data } = this.spreadSheet.sheet;
    const { range } = data.selector;
    const { sri, sci } = range;
    // Negative indexes stand for no selection.
    if (sri < 0 || sci < 0) return null;
    const name = cellName(sri, sci);
    // A merged cell is a selection of several cells but counts as one, so it is titled `B2` and
    // not by its range.
    const isOne = !data.selector.multiple || isMergeCell(this.spreadSheet);
    return { range, cell: data.getCell(sri, sci), name, title: isOne ? name : groupLabel(range) };
  }

  edit(change: (data: DataProxy) => void, field?: string): void {
    const { sheet } = this.spreadSheet;
    const { data } = sheet;
    const { sri, sci, eri, eci } = data.selector.range;
    // The second argument is a key made of the field and the selection: `prefix` on B2 gives
    // `prefix,1,1,1,1`. It stays the same only while the same field is changed for the same cells;
    // without a field no key is passed on.
    data.changeData(() => change(data), field && [field, sri, sci, eri, eci].join());
    sheet.sheetReset();
  }

  set(settings: Partial<ReportSettings>): void {
    this.spreadSheet.set(settings);
  }

  fieldLabel(source: string, field: string): string {
    // Falls back to the code when the dataset is unknown or has no display name: `kd07` with the
    // name 订单 gives `订单.金额`, otherwise `kd07.金额`.
    return `${findDataset(this.report.datasets, source)?.oname || source}.${field}`;
  }

  on(event: keyof Events, listener: () => void): Release {
    return this.events.on(event, listener);
  }

  /** However much happens in one go, toolbar and panels follow once. */
  private tell(...news: (keyof Events)[]): void {
    // Has to be looked at before anything is added: a set that isn't empty means that a refresh is
    // queued already.
    if (this.news.size === 0) queueMicrotask(() => this.refresh());
    for (const event of news) this.news.add(event);
  }

  private refresh(): void {
    // The microtask may run after `destroy`, when there is nothing left to tell.
    if (this.isEnded) return;
    const { datasets } = this.report;
    // Datasets also change through undo, which announces only a step, so the comparison adds the
    // missing event here.
    if (datasets !== this.known) {
      this.known = datasets;
      this.news.add('datasets');
      this.spreadSheet.sheet.setFormulaDatasets(datasets);
    }
    // Copied and cleared before the listeners run, so that one that causes further news queues
    // another refresh and loses nothing.
    const news = [...this.news];
    this.news.clear();
    for (const event of news) this.events.trigger(event);
  }

  // ---- the report

  /** Opens a stored report; without one an empty workbook. */
  load(template: unknown, datasets: ReportDatasetEntry[]): void {
    this.open(template, datasets);
    // Taken after the opening, which therefore doesn't count as a change. The refresh below only
    // learns fields and leaves the state as it is.
    this.saved = this.state;
    void this.refreshDatasets();
  }

  /** Puts another report in the place of what is designed, as one step of undo. */
  replace(template: unknown, datasets: ReportDatasetEntry[]): void {
    this.spreadSheet.history.run(() => this.open(template, datasets));
    void this.refreshDatasets();
  }

  private open(template: unknown, datasets: ReportDatasetEntry[]): void {
    // The callback completes the bindings of the sheets with field types from the datasets that
    // come with them.
    this.spreadSheet.designData(template, undefined, datasets, (sheets) => {
      for (const data of sheets) completeBindings(data, datasets);
    });
    this.tell('selection', 'sheet', 'datasets');
  }

  getData(): { config: ReportV2Config; datasets: ReportDatasetEntry[] } {
    return { config: this.spreadSheet.getV2Config(), datasets: this.report.datasets };
  }

  /** Takes in what is being typed; false when a formula can't stay as it is. */
  finishEditing(): boolean {
    const { editor, activeFormulaEditHost: host } = this.spreadSheet.sheet;
    // A formula can also be edited outside the cell, as in the formula bar. Such a session is
    // finished by its own host, and the answer is passed on.
    if (host && host !== editor && host.hasActiveEditSession()) return host.commitForExternalSelection();
    return editor.clear();
  }

  /** Names what is designed now. */
  get state(): number {
    return this.spreadSheet.history.state;
  }

  /** Whether it differs from what was loaded or saved. */
  get isChanged(): boolean {
    return this.state !== this.saved;
  }

  /**
   * The caller names the state that it stored: when the user goes on typing during the saving, the
   * later state differs and the report still counts as changed.
   */
  markSaved(state: number): void {
    this.saved = state;
    this.tell('sheet');
  }

  /** Adds the sheets of a file. */
  async importWorkbook(file: Blob): Promise<void> {
    try {
      // Loaded on demand, so the code that reads workbooks is fetched only when a file is
      // imported.
      const { openWorkbook } = await import('../../output/workbook/open');
      const { sheets, fixed } = await openWorkbook(file);
      if (this.isEnded) return;
      this.spreadSheet.addRecords(sheets);
      if (fixed.length === 0) return;
      // With seven cells this gives the first five and an ellipsis; with five or fewer the list is
      // complete.
      const names = `${fixed.slice(0, MOST_NAMED).join(', ')}${fixed.length > MOST_NAMED ? ' …' : ''}`;
      LmMessage.warning(`${displayText('这些单元格的公式无法计算，已改为文件中的数值，不会再变化：')}${names}`, 0, {
        closable: true,
      });
    } catch (error) {
      console.error(error);
      LmMessage.error(displayText('文件无法读取'));
    }
  }

  // ---- datasets

  pickSheets(): void {
    const { datasets } = this.report;
    this.options.pickData(datasets, async (picked) => {
      // Read again inside the callback, because the datasets may have changed while the picker was
      // open.
      const known = this.report.datasets;
      // Entries that were taken over from the known list are the same objects and aren't read
      // again; only new ones are.
      const next = await this.read(fromPicked(picked, known), (entry) => !known.includes(entry));
      if (!this.isEnded) this.set({ datasets: next });
    });
  }

  pickServices(): void {
    const { datasets, apiConfig } = this.report;
    const services = datasets.filter(({ type }) => Number(type) === Kind.Api);
    // The dialog is created once and used again, until `speakAnew` forgets it so that the next one
    // speaks the new language.
    this.services ??= this.createServices();
    this.services.update({ apiConfig, select: services.map(({ oname, name }) => oname ?? name) });
    this.services.show();
  }

  private createServices(): AddApiDataSet {
    const dialog = new AddApiDataSet({}, this.options.serverAddress);
    const { authDialogEl } = dialog.dialogEl;
    // Remembered for `destroy`, since `services` may point to a newer dialog by then.
    this.dialogs.push(dialog.dialogEl);
    return dialog.on('submit', (chosen) => this.takeServices(chosen, authDialogEl.getFormFieldValue()));
  }

  private takeServices(chosen: readonly { val: ApiDataset }[], apiConfig: ApiConfig): void {
    const { datasets } = this.report;
    // Starts with everything that is no service; the chosen services are added behind, so one that
    // was deselected drops out.
    const next = datasets.filter(({ type }) => Number(type) !== Kind.Api);
    for (const { val } of chosen) {
      const { name, path, columns, params } = val;
      const known = datasets.find((entry) => Number(entry.type) === Kind.Api && entry.path === path);
      // A service that was listed before, found by its path, keeps its code, because cells refer
      // to it. A new one gets a name that is checked against `next`, which already holds the
      // services added earlier in this loop.
      const own = known?.name ?? freeName(name, next);
      const method = { request_method: String(val.request_method) };
      // `known` is spread first, so old details survive only where the chosen service doesn't
      // bring its own.
      const service: ReportDatasetEntry = { ...known, name: own, type: Kind.Api, response_data: [], path, ...method };
      next.push({
        ...service,
        columns: columns.map(({ name: column, data_type }) => ({ name: column, data_type })),
        params,
        ...(own !== name && { oname: name }),
      });
    }
    // Where no service was listed, none was taken out.
    this.set({ apiConfig, ...(chosen.length > 0 && { datasets: next }) });
  }

  /** A dataset whose rows the report keeps: a new one, or the given one. */
  async editRows(edited?: ReportDatasetEntry): Promise<void> {
    const entry = await askJsonDataset(this.report.datasets, edited);
    if (!entry || this.isEnded) return;
    // Read after the dialog has closed, so that changes made to the datasets in the meantime
    // aren't overwritten.
    const { datasets } = this.report;
    const next = edited ? datasets.map((other) => (other === edited ? entry : other)) : [...datasets, entry];
    if (edited && edited.name !== entry.name) this.renameDataset(edited.name, entry.name, next);
    else this.set({ datasets: next });
  }

  /** Whatever names it goes on with the new name. */
  private renameDataset(before: string, after: string, datasets: ReportDatasetEntry[]): void {
    const { history, shownIndex } = this.spreadSheet;
    // The name is exchanged in the stored form of the whole report, which is then opened again;
    // this reaches cells and formulas alike.
    const template = renameDatasets(this.spreadSheet.getV2Config(), new Map([[before, after]]));
    history.run(() => {
      this.open(template, datasets);
      // Opening the report anew may change which sheet is in front, so the index from before is
      // selected again.
      this.spreadSheet.selectSheet(shownIndex);
    });
  }

  removeDataset(gone: ReportDatasetEntry): void {
    // Compared by identity, so the entry must come from the current list; another one removes
    // nothing.
    this.set({ datasets: this.report.datasets.filter((entry) => entry !== gone) });
  }

  /** Reads the fields of all data sheets anew. */
  async refreshDatasets(): Promise<void> {
    this.asked++;
    const { asked } = this;
    const before = this.report.datasets;
    const next = await this.read(before, () => true);
    // A later refresh has raised the counter meanwhile, so this answer is out of date and is
    // dropped.
    if (asked !== this.asked || this.isEnded) return;
    // What was added or taken out meanwhile stays so.
    const read = new Map(before.map((entry, place) => [entry, next[place]!]));
    const { datasets } = this.report;
    // Goes through the current list: an entry that was removed isn't in it, and one that was added
    // has no answer and stays as it is.
    const latest = datasets.map((entry) => read.get(entry) ?? entry);
    if (latest.every((entry, place) => entry === datasets[place])) return;
    // `learn` and not `set`: new fields are no edit, and the report must not count as changed
    // because of them.
    this.spreadSheet.learn(latest);
    this.tell('datasets');
  }

  /**
   * Keeps length and order of the list, and hands back the same object for an entry that isn't
   * read; callers rely on both.
   */
  private read(
    datasets: readonly ReportDatasetEntry[],
    isWanted: (entry: ReportDatasetEntry) => boolean,
  ): Promise<ReportDatasetEntry[]> {
    return Promise.all(
      datasets.map(async (entry) => {
        const id = idOf(entry);
        if (!isRemote(entry) || !isWanted(entry) || id === undefined) return entry;
        // A sheet that can't be read keeps the fields that it had.
        return this.options.readSheet(id).then(
          (sheet) => withSheet(entry, sheet),
          () => entry,
        );
      }),
    );
  }

  // ---- cells

  /** The type of the data group that a cell stands in. */
  groupTypeAt(ri: number, ci: number): number | undefined {
    return checkCellIsGroup(this.spreadSheet.sheet.data.dataGroupConfig, ri, ci)?.group.type;
  }

  /** Puts a field into the selected cell, the first one of several. */
  bindSelected(field: DraggedField): void {
    const { range } = this.selected() ?? {};
    if (range) this.bindField(range.sri, range.sci, field);
  }

  private bindField(ri: number, ci: number, field: DraggedField): void {
    const { sheet } = this.spreadSheet;
    // The cell is selected first, because `edit` and the panels go by the selection; after a drop
    // it may still be elsewhere.
    sheet.selectorSet(false, ri, ci);
    const groupType = this.groupTypeAt(ri, ci);
    this.edit((data) => {
      // The old cell and the type of its group decide together what the field becomes there, so
      // the type is looked up before the edit.
      const { binding, expansion } = exchangeField(field, data.getCell(ri, ci), groupType);
      writeBinding(data, ri, ci, { binding, ...expansionToFlags(expansion) });
    });
    // Gives the keyboard back to the sheet, away from the list that the field came from.
    sheet.selector.focus();
    this.tell('selection');
  }

  destroy(): void {
    // Set before anything is taken down, so that a queued refresh and answers that are still under
    // way find the designer ended.
    this.isEnded = true;
    for (const release of this.releases) release();
    for (const part of [...this.parts, this.drag, ...this.dialogs]) part.destroy();
    this.events.clear();
    // Comes after the parts and the drag, which hold on to the sheet until they are destroyed.
    this.spreadSheet.destroy();
    this.el.remove();
  }
}

function completeBindings(data: DataProxy, datasets: readonly ReportDatasetEntry[]): void {
  data.changeData(() => {
    data.rows.each((ri) => {
      data.rows.eachCells(ri, (ci, { binding }) => {
        // Cells without a binding, or with one that names no field yet, are left alone.
        if (!binding?.field) return;
        const next = completeBinding(binding, fieldTypeIn(datasets, binding.source, binding.field));
        data.rows.getCellOrNew(ri, ci).binding = next;
      });
    });
  });
}
