import { isEqual } from 'lodash';
import type { ParamsConfig, QueryParamValue } from '../../../contracts/query';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type {
  PrintOptions,
  ReportDataset,
  ReportDatasetEntry,
  SheetCell,
  SheetRecord,
  SpreadData,
} from '../../../contracts/sheet';
import { getRequestParams, withAddress } from '../../../dashboard/runtime/data/parameters';
import type { RequestParameter } from '../../../dashboard/runtime/routing/filters';
import { displayText } from '../../../widgets/base/texts';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { LmModal } from '../../../widgets/modal/LmModal';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { formulaDatasetsOf } from '../../formula';
import { isOnWeb, type WebDataset } from '../../olderExpansion/intake/datasets';
import type { BatchData, ExportCall, PrintCall } from '../../output/entries';
import type { TextKind } from '../../output/text';
import { PreviewToolbar } from '../../output/toolbar/PreviewToolbar';
import { ReportPaging } from '../../output/toolbar/paging/ReportPaging';
import { detectFormat } from '../../template/detect';
import { normalizeRawRowsToObjects } from '../../template/rawRows';
import { v2ToInternal } from '../../template/toInternal';
import { compatible } from '../../template/upgrade';
import { readApiSources } from '../loading/apiSource';
import {
  beginsWithChoice,
  collectParamOptionNames,
  fieldsOf,
  filterDatasets,
  isOnServer,
  isStored,
} from '../loading/datasets';
import { type ExpandedReport, expandReport, hasOpenCells, isFillIn } from '../loading/expandReport';
import { askHeaderFilter } from '../loading/filterDialog';
import {
  type HeaderFilter,
  type HeaderSort,
  type HeaderState,
  type LinkedDataCell,
  ORDERS,
} from '../loading/headerState';
import { ReportQuery } from '../loading/ReportQuery';
import type { DataProxy } from '../model/DataProxy';
import { defaultToolbarButtons } from '../model/settings';
import { showPanel } from '../panelSettings';
import { findLinkedDataCell } from '../reader';
import type { SheetChart } from '../view/charts/ChartsElement';
import type { Sheet, ViewRules } from '../view/Sheet';
import { Workbook, type WorkbookOptions } from './Workbook';

export interface ReportSource {
  /** The template, in either form. */
  reportConfig?: unknown;
  datasets?: readonly ReportDatasetEntry[];
  /** What the page's address says. */
  defaultParams?: Readonly<Record<string, unknown>>;
  browserType?: 'phone' | 'pc';
}

/** From the end of the page to above the buttons. */
const PHONE_BUTTONS = 96;

/** Of which the reader has heard, with the reason. */
class LostRows extends Error {}

function tellFailure(name: string, error: unknown): void {
  console.error(`[${name}]`, error);
  LmMessage.error(`${displayText('接口数据读取失败')}：${name}，${error instanceof Error ? error.message : error}`);
}

/** A report that people read, fill in, print and export. */
export class Spreadsheet extends Workbook {
  override readonly browserType: string;
  /** The template as a list of sheets, of which the first has the settings of the whole report. */
  reportConfig: unknown;
  jsonDataConfig: readonly ReportDatasetEntry[];
  /** Those that the platform doesn't know: their rows come from any address of the web. */
  private readonly webDatasets: readonly WebDataset[];
  defaultParams: Readonly<Record<string, unknown>>;
  _v2Config: ReportV2Config | null = null;
  /** The rows that the report was expanded with last. */
  cacheDatas: ReportDataset[] = [];
  formulaDatasets: ReportDataset[] = [];
  formulaDatasetRevision = 0;
  /** What the rows in view were asked with. The reader may have chosen something else since, without asking. */
  askedValues: readonly QueryParamValue[] | undefined;
  /** The name of files that are saved without one of their own. */
  downloadName: string;
  readonly query: ReportQuery;
  readonly paging: ReportPaging;
  readonly toolbar: PreviewToolbar | undefined;
  /** As it was given, in either form. */
  private template: unknown;
  private readonly headers = new Map<string, HeaderState>();
  private readonly hasOwnMode: boolean;
  /** Counts what was asked for: answers that come late are left. */
  private asked = 0;
  private isEnded = false;
  /** Whether anything was filled in since the sheets came. */
  private isFilledIn = false;
  private choices: Promise<void> | undefined;
  private closeFilter: (() => void) | undefined;

  constructor(container: HTMLElement, options: WorkbookOptions = {}, source: ReportSource = {}) {
    super(container, options);
    this.hasOwnMode = options.mode !== undefined;
    this.browserType = source.browserType ?? 'pc';
    this.template = source.reportConfig;
    this.reportConfig = internalForm(source.reportConfig);
    this.jsonDataConfig = (source.datasets ?? []).filter((entry) => !isOnWeb(entry));
    this.webDatasets = (source.datasets ?? []).filter(isOnWeb);
    this.defaultParams = source.defaultParams ?? {};
    this.downloadName = options.downloadFileName ?? '';
    this.query = this.createQuery();
    this.paging = new ReportPaging(this.sheet, () => {
      this.toolbar?.setPage();
      this.mobileToolbar?.changePage(this.paging.current, this.paging.total);
    });
    if (options.showPreviewToolbar !== false) {
      this.toolbar = new PreviewToolbar(this);
      this.sheet.toolbarEl.child(this.toolbar.el);
      this.toolbar.render(this.firstSettings.toolbarButtonList ?? defaultToolbarButtons());
    }
    this.sheet.on('icon-click', (cell, ri, ci, kind) => void this.onHeaderIcon(cell, ri, ci, kind));
    this.sheet.on('change', () => {
      this.isFilledIn ||= this.datas.some(({ changes }) => changes.hasWritten);
    });
  }

  get sheetType(): string {
    return 'report';
  }

  /** Phones have buttons over the end of the page. */
  protected override get rules(): ViewRules {
    const isCovered = () => (this.query as ReportQuery | undefined)?.mobileToolbar !== undefined;
    return { coveredEnd: () => (isCovered() ? PHONE_BUTTONS - this.bottombar.el.el.offsetHeight : 0) };
  }

  /** Hears of what happens in the sheet. */
  get on(): Sheet['on'] {
    return this.sheet.on;
  }

  // ---- what the reader asks for

  get panelParams(): ReportQuery['panelParams'] {
    // The view asks for it while the workbook is still being made.
    return (this.query as ReportQuery | undefined)?.panelParams;
  }

  get mobileToolbar(): ReportQuery['mobileToolbar'] {
    return this.query.mobileToolbar;
  }

  private createQuery(): ReportQuery {
    const settings = showPanel(this);
    const query = new ReportQuery(
      this.sheet.getParamsConfig() as Partial<ParamsConfig> | undefined,
      settings,
      this.defaultParams,
      {
        load: async (_id, _names, params, _row, _limit, name) => this.getApiData(params, name),
        submit: (values) => this.submitQuery(values),
        planChanged: (...change) => this.sheet.trigger('query-plan', ...change),
        resized: () => this.sheet.reload(),
        refresh: async () => {
          if (await this.mayBeginAnew()) void this.refresh();
        },
        turnPage: (step) => this.paging.turnTo(Math.min(Math.max(this.paging.current + step, 1), this.paging.total)),
      },
    );
    if (query.el) this.rootEl.prepend(query.el);
    this.rootEl.classList.toggle(
      `${REPORT_PREFIX}-beside`,
      Boolean(query.panelParams) && String(settings.position) === '2',
    );
    if (query.dialog && settings.isOpen) {
      this.options
        .queryPlans?.()
        .then((plans) => query.dialog?.setQueryPlan(plans))
        .catch((error) => console.error('[Query]', error));
    }
    return query;
  }

  private async submitQuery(values: QueryParamValue[]): Promise<void> {
    if (this.isWrittenIn && !(await this.mayBeginAnew())) return;
    this.sheet.trigger('query-request', values);
    await this.commitUpdate(values);
  }

  async getRuntimeParams(): Promise<QueryParamValue[]> {
    return this.getRuntimeParamsSync();
  }

  getRuntimeParamsSync(): QueryParamValue[] {
    return this.query.values;
  }

  /** The rows of one dataset with other values for its parameters. */
  private async getApiData(params: readonly { name: string; value: unknown }[], name: string) {
    const entries = this.jsonDataConfig.filter((entry) => entry.name === name && !isStored(entry));
    const answers = await this.readRows(entries, params as QueryParamValue[]);
    return answers.at(-1) as { response_data?: { columns: string[]; data: unknown[][] } } | undefined;
  }

  /** Reads what there is to choose from. */
  private async loadChoices(): Promise<void> {
    const names = collectParamOptionNames(this.query.definitions);
    const entries = this.jsonDataConfig.filter(({ name }) => names.has(name));
    if (entries.length === 0) return;
    const asked = entries.map((entry) => ({ ...entry, __paramOptionNames: names.get(entry.name) }));
    const answers = await this.readRows(asked, [], 'params');
    const lost = answers.filter(({ isFailed }) => isFailed);
    if (lost.length > 0) throw new LostRows(`No choices of ${lost.map(({ name }) => name).join(', ')}`);
    this.query.setSheetData(
      answers.map(({ id, name = '', response_data }) => ({
        id: id ?? entries.find((entry) => entry.name === name)?.id,
        name,
        response_data: normalizeRawRowsToObjects(response_data),
      })),
    );
  }

  /** The rows of these datasets: from the report itself, from its host, and from the web services of the platform. */
  private async readRows(
    entries: readonly ReportDatasetEntry[],
    params: readonly RequestParameter[],
    scene?: 'params',
  ): Promise<ReportDataset[]> {
    const onServer = entries.filter(isOnServer);
    const given = params.map((parameter) => ({ ...parameter })) as QueryParamValue[];
    const [answers = [], services] = await Promise.all([
      onServer.length > 0 ? this.options.onUpdateData?.(onServer, given, scene) : [],
      readApiSources(entries, {
        config: this.firstSettings.apiConfig,
        params,
        serverAddress: this.options.serverAddress,
        failed: tellFailure,
      }),
    ]);
    // Formulas may call a dataset by its own name instead of that in the report.
    const named = answers.map((answer) => ({
      oname: onServer.find(({ name }) => name === answer.name)?.oname,
      ...answer,
    }));
    return [...entries.filter(isStored), ...named, ...services];
  }

  /** The rows of all datasets of the report for these values of its query. */
  private async readDatasets(values: readonly QueryParamValue[]): Promise<ReportDataset[]> {
    const { jsonParams, apiParams } = getRequestParams(values);
    const address = this.defaultParams as Readonly<Record<string, string>>;
    const params = withAddress(apiParams, address, this.query.filters);
    const [answers, others] = await Promise.all([
      this.readRows(this.jsonDataConfig, params),
      this.webDatasets.length > 0
        ? import('../../olderExpansion/intake/requests').then(({ readWebDatasets }) =>
            readWebDatasets(this.webDatasets, this.options.serverAddress, tellFailure),
          )
        : [],
    ]);
    return filterDatasets([...answers, ...others], jsonParams);
  }

  /** What the first sheet of the template says of the whole report. */
  private get firstSettings(): Partial<SheetRecord> {
    const [first] = Array.isArray(this.reportConfig) ? this.reportConfig : [];
    return first?.SheetData ?? {};
  }

  // ---- loading

  /** The first load. An author may want readers to ask first: until then they see the empty template. */
  async open(): Promise<void> {
    const { isOpen, initLoad, defaultOpen } = this.query.settings;
    if (isOpen && defaultOpen) void this.readChoices().then(() => this.isEnded || this.query.dialog?.show());
    if (!isOpen || initLoad !== false) return this.refresh();
    this.showTemplate();
    await this.readChoices();
  }

  /** Reads what there is to choose from, once. A dialog that opens by itself comes with it. */
  private readChoices(): Promise<void> {
    this.choices ??= this.loadChoices().catch((error) => {
      console.error('[Query]', error);
      // The next query reads them again.
      this.choices = undefined;
    });
    return this.choices;
  }

  /** The report without any rows, and without totals of them. */
  private showTemplate(): void {
    if (!this.hasOwnMode) this.options.mode = 'read';
    const config = compatible(this.template);
    const sheets = config.sheets.map(({ rows = [], ...sheet }) => ({
      ...sheet,
      rows: rows.map((row) => ({ ...row, cells: row.cells.map(({ formula, ...cell }) => cell) })),
    }));
    this.designData({ ...config, sheets });
  }

  /** Asks for the rows again, with what the reader has chosen. */
  refresh(): Promise<void> {
    return this.commitUpdate();
  }

  private get isWrittenIn(): boolean {
    return this.isFilledIn && this.data.settings.mode === 'edit';
  }

  /** What somebody has filled in goes when the sheets begin anew: he is asked before. */
  async mayBeginAnew(): Promise<boolean> {
    if (!this.isWrittenIn) return true;
    return new Promise((resolve) => {
      LmModal.confirm({
        title: displayText('确定刷新吗？'),
        content: displayText('刷新后，已填写的内容将丢失。'),
        okText: displayText('刷新'),
        centered: true,
        onOk: () => resolve(true),
        onCancel: () => resolve(false),
      });
    });
  }

  /** Asks for the rows with these values, and shows the report with them. The last question counts. */
  async commitUpdate(values?: readonly QueryParamValue[]): Promise<void> {
    const isFirst = !this._v2Config;
    if (isFirst) this.showBottombar(false);
    await this.load(async () => {
      const { asked } = this;
      const { datasets, askedValues } = await this.readReport(values);
      if (asked === this.asked) this.sheet.trigger('answered', datasets);
      if (isEqual(askedValues, this.askedValues)) this.refuseLoss(datasets);
      return { datasets, askedValues, ...(await expandReport(this.template, datasets, {}, this.headers)) };
    }, isFirst);
  }

  /** The rows of all datasets, for these values or for what is chosen. Nothing on the screen changes. */
  async readReport(
    values?: readonly QueryParamValue[],
  ): Promise<{ datasets: ReportDataset[]; askedValues: readonly QueryParamValue[] }> {
    const choices = this.readChoices();
    if (this.query.filters.some(beginsWithChoice)) await choices;
    const askedValues = values ?? this.getRuntimeParamsSync();
    return { datasets: await this.readDatasets(askedValues), askedValues };
  }

  /** Rows that came before and don't now are still the best answer to the same question. */
  private refuseLoss(datasets: readonly ReportDataset[]): void {
    const known = new Set(this.cacheDatas.flatMap(({ name, isFailed }) => (isFailed ? [] : name)));
    const lost = datasets.filter(({ name, isFailed }) => isFailed && known.has(name));
    // The sheets stay as a whole or not at all, and what the reader may no longer see has to go.
    if (lost.some(({ isDenied }) => isDenied)) return;
    if (lost.length > 0) throw new LostRows(`No rows of ${lost.map(({ name }) => name).join(', ')}`);
  }

  /** The sheets of the report for one set of values. Nothing on the screen changes. Fails when any rows are missing. */
  async requestData(values: readonly QueryParamValue[]): Promise<SpreadData> {
    return (await this.requestSheets(values)).records;
  }

  /** The same with the rows, which formulas of the sheets may read. */
  async requestSheets(values: readonly QueryParamValue[]): Promise<{ records: SpreadData; datasets: ReportDataset[] }> {
    const datasets = await this.readDatasets(values);
    // Without its report a batch would go on with empty sheets.
    if (this.isEnded) throw new Error('The report was closed');
    const lost = datasets.filter(({ isFailed }) => isFailed);
    if (lost.length > 0) throw new Error(`No rows of ${lost.map(({ name }) => name).join(', ')}`);
    const { records } = await expandReport(this.template, datasets, {}, this.headers);
    return { records, datasets };
  }

  /**
   * Expands a template of either form over the answers of its datasets, and shows its sheets with their charts.
   * `askedValues`: what the datasets were asked with, for texts that name it.
   */
  async pivotData(
    template: unknown,
    datasets: readonly ReportDataset[],
    askedValues?: readonly QueryParamValue[],
  ): Promise<void> {
    const asked = ++this.asked;
    if (template !== this.template) this.headers.clear();
    this.template = template;
    const expanded = await expandReport(template, datasets, {}, this.headers);
    if (asked !== this.asked) return;
    this.askedValues = askedValues;
    this.show(expanded, datasets);
  }

  /** Expands the report again, with what its headers say. */
  funRender(): Promise<void> {
    return this.load(async () => ({
      datasets: this.cacheDatas,
      ...(await expandReport(this.template, this.cacheDatas, {}, this.headers)),
    }));
  }

  /** Shows what a question gives, unless another one was asked meanwhile. When it fails, the sheets stay as they were. */
  private async load(
    ask: () => Promise<ExpandedReport & { datasets: ReportDataset[]; askedValues?: readonly QueryParamValue[] }>,
    isBlank = false,
  ): Promise<void> {
    const asked = ++this.asked;
    this.sheet.showLoading(true, isBlank);
    try {
      const answer = await ask();
      if (asked !== this.asked) return;
      this.askedValues = answer.askedValues ?? this.askedValues;
      this.show(answer, answer.datasets);
    } catch (error) {
      if (asked !== this.asked) return;
      console.error(error);
      if (!(error instanceof LostRows)) LmMessage.error(displayText('报表加载失败'));
    } finally {
      if (asked === this.asked) this.sheet.showLoading(false);
    }
  }

  private show(expanded: ExpandedReport, datasets: readonly ReportDataset[]): void {
    const { config, records, lostParts, sharedNames } = expanded;
    // Once is enough: each query would say it again.
    if (lostParts > 0 && !this._v2Config) LmMessage.warning(displayText('报表中有无法识别的内容，没有显示'));
    const first = records.findIndex(({ hide }) => !hide);
    const shown = this._v2Config ? this.shownIndex : Math.max(first, 0);
    this._v2Config = config;
    this.cacheDatas = [...datasets];
    this.formulaDatasetRevision++;
    this.formulaDatasets = formulaDatasetsOf(datasets, this.formulaDatasetRevision);
    this.sheet.setFormulaDatasets(datasets.map((dataset) => fieldsOf(dataset, this.jsonDataConfig)));
    const settings: WorkbookOptions = {
      showBottombar: Number(records[0]?.showSheetTabs ?? 1) === 1,
      ...(Number(records[0]?.showRowCol ?? 1) === 0 && { hideRowCol: true }),
      ...(!this.hasOwnMode && { mode: isFillIn(config) ? 'edit' : 'read' }),
    };
    const buttons = records[0]?.toolbarButtonList ?? defaultToolbarButtons();
    if (this.toolbar) settings.showPreviewToolbar = this.toolbar.render(buttons);
    const sheets = hasOpenCells(config) ? records : records.map((record) => ({ ...record, pageProtection: 0 }));
    this.loadData(sheets, settings, shown);
    this.paging.reset();
    this.isFilledIn = false;
    this.sheet.trigger('names-shared', sharedNames);
    for (const [index, { charts }] of config.sheets.entries()) {
      for (const [id, chart] of Object.entries((charts ?? {}) as Record<string, SheetChart>)) {
        this.sheet.initChart(chart, id, false, this.datas[index]!.name);
      }
    }
  }

  override selectSheet(index: number): void {
    super.selectSheet(index);
    this.paging.enter();
  }

  /** For whoever reads a sheet by its name: with all its rows, also while it shows a page of them. */
  override getSheetByName(name: string): DataProxy | undefined {
    const data = super.getSheetByName(name);
    return data && this.paging.whole(data);
  }

  // ---- sorting and filtering by headers

  /** What the reader has set in the headers of the sheet in front. */
  private get headerState(): HeaderState {
    const { name } = this.sheet.data;
    const state = this.headers.get(name) ?? { filterCell: {}, sortCell: [] };
    this.headers.set(name, state);
    return state;
  }

  get filterCell(): Record<string, HeaderFilter> {
    return this.headerState.filterCell;
  }

  get sortCell(): HeaderSort[] {
    return this.headerState.sortCell;
  }

  isHeaderInUse(ri: number, ci: number): boolean {
    const { filterCell = {}, sortCell = [] } = this.headers.get(this.sheet.data.name) ?? {};
    return (
      sortCell.some(({ row, col, sort }) => row === ri && col === ci && sort in ORDERS) ||
      Object.values(filterCell).some(
        ({ header_r, header_c, _filter }) => header_r === ri && header_c === ci && _filter.length > 0,
      )
    );
  }

  /** The data cell behind a header cell, also while a filter leaves no row of it. */
  getLinkDataCell(cell: SheetCell, ri: number, ci: number): LinkedDataCell | undefined {
    const linked = findLinkedDataCell(this.sheet.data.reader, ri, ci);
    if (linked?.bindObj) return { bindObj: { ...linked.bindObj }, o_r: linked.o_r, o_c: linked.o_c };
    if (cell.linkedDataCell) return structuredClone(cell.linkedDataCell);
    const saved = Object.values(this.filterCell).find(({ header_r, header_c }) => header_r === ri && header_c === ci);
    return saved && { bindObj: { value: saved.name, data_type: saved.data_type }, o_r: saved.o_r, o_c: saved.o_c };
  }

  private async onHeaderIcon(cell: SheetCell, ri: number, ci: number, kind: string): Promise<void> {
    const datacell = this.getLinkDataCell(cell, ri, ci);
    if (!datacell) return;
    if (kind === 'filter') {
      const { value, data_type } = datacell.bindObj;
      this.filterCell[value] ??= {
        name: value,
        data_type,
        _filter: [],
        o_r: datacell.o_r,
        o_c: datacell.o_c,
        header_r: ri,
        header_c: ci,
      };
      this.closeFilter = askHeaderFilter(
        this.filterCell[value],
        () => this.mayBeginAnew(),
        () => void this.funRender(),
      );
      return;
    }
    if (this.isWrittenIn && !(await this.mayBeginAnew())) return;
    const { headerState } = this;
    const others = headerState.sortCell.filter(({ row, col }) => row !== ri || col !== ci);
    headerState.sortCell = [{ row: ri, col: ci, datacell, sort: kind }, ...others];
    void this.funRender();
  }

  // ---- paper and files. All take whole sheets, never the page in view.

  /** Prints the report, or writes it as PDF. */
  async print({ mode = 'print', ...call }: PrintCall = {}): Promise<void> {
    this.sheet.trigger(mode === 'print' ? 'toolbar_print' : 'toolbar_download');
    const { printDatas } = await import('../../output/entries');
    await printDatas(this, this.wholeSheets(), { mode, ...call });
  }

  /** The report as a PDF file, which can be shown at this address. */
  async getPdfUrl({ type = 'dataUrl' }: { type?: 'blobUrl' | 'dataUrl' } = {}): Promise<{ blobUrl: string }> {
    const { printDatas } = await import('../../output/entries');
    const mode = type === 'blobUrl' ? 'pdfBlobUrl' : 'pdfDataUrl';
    const blobUrl = await printDatas(this, this.wholeSheets(), { mode, fileName: 'new' });
    if (!blobUrl) throw new Error('The file was not written');
    return { blobUrl };
  }

  /** Prints a template for one record or for each of a batch, without showing it. */
  async implicitPrint(template: unknown, data: BatchData, call?: PrintCall, settings?: PrintOptions): Promise<void> {
    const { printTemplate } = await import('../../output/entries');
    await printTemplate(this, template, data, call, settings);
  }

  /** The same on the paper of the template itself. */
  implicitTemplatePrint(template: unknown, data: BatchData, call?: PrintCall): Promise<void> {
    return this.implicitPrint(template, data, call);
  }

  /** Prints sheets that the caller has expanded. */
  async previewImplicitPrint(records: SpreadData, call?: PrintCall, settings?: PrintOptions): Promise<void> {
    const { printRecords } = await import('../../output/entries');
    await printRecords(this, records, call, settings);
  }

  newPrint(records: SpreadData): Promise<void> {
    return this.previewImplicitPrint(records);
  }

  /** Saves the report as a workbook. */
  async exportExcel(options?: ExportCall): Promise<void> {
    this.sheet.trigger('toolbar_download');
    const { saveWorkbook } = await import('../../output/entries');
    await saveWorkbook(this, this.wholeSheets(), options);
  }

  /** Saves the sheets as text with tabs, as they show. */
  exportTXT(options?: ExportCall): Promise<void> {
    return this.saveAsText('txt', options?.fileName);
  }

  /** Saves the values of the sheets for other programs. */
  exportCSV(options?: ExportCall): Promise<void> {
    return this.saveAsText('csv', options?.fileName);
  }

  private wholeSheets(): DataProxy[] {
    return this.paging.getPrintPivotData(this.datas);
  }

  private async saveAsText(kind: TextKind, fileName = ''): Promise<void> {
    this.sheet.trigger('toolbar_download');
    try {
      const { saveAsText } = await import('../../output/text');
      const templates = this.sheet.table.templatesNow();
      await saveAsText(this.wholeSheets(), kind, fileName || this.downloadName, templates);
    } catch (error) {
      console.error(error);
      LmMessage.error(displayText('导出失败'));
    }
  }

  override destroy(): void {
    this.isEnded = true;
    this.asked++;
    this.closeFilter?.();
    this.query.destroy();
    this.paging.destroy();
    this.toolbar?.destroy();
    super.destroy();
    this.jsonDataConfig = [];
    this.reportConfig = null;
    this._v2Config = null;
    this.cacheDatas = [];
    this.formulaDatasets = [];
  }
}

/**
 * The template as a list of sheets, the first with the settings of the whole report, wherever they are stored. One that
 * nobody can read stays as it is, and fails when it is shown.
 */
const internalForm = (template: unknown): unknown =>
  detectFormat(template) === 'unknown' || Array.isArray(template) ? template : v2ToInternal(compatible(template));
