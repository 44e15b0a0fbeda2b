import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { BindObj, ReportDataset, ReportDatasetEntry, SheetCell } from '../../../contracts/sheet';
import { displayText } from '../../../widgets/base/texts';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { formulaDatasetsOf } from '../../formula';
import type { TextKind } from '../../output/text';
import { expandReport, isFillIn } from '../loading/expandReport';
import { findLinkedDataCell } from '../reader';
import type { SheetChart } from '../view/charts/ChartsElement';
import type { Sheet } from '../view/Sheet';
import { Workbook, type WorkbookOptions } from './Workbook';

export interface ReportSource {
  /** The template, in either form. */
  reportConfig?: unknown;
  datasets?: readonly ReportDatasetEntry[];
  defaultParams?: Readonly<Record<string, unknown>>;
  browserType?: 'phone' | 'pc';
}

/** The data cell that a header cell filters and sorts. */
export interface LinkedDataCell {
  bindObj: BindObj;
  o_r?: number;
  o_c?: number;
}

/** What the reader has set in a header's filter dialog. Headers of one field share it. */
export interface HeaderFilter {
  name: string;
  data_type: BindObj['data_type'];
  _filter: unknown[];
  o_r?: number;
  o_c?: number;
  header_r: number;
  header_c: number;
}

export interface HeaderSort {
  row: number;
  col: number;
  datacell: LinkedDataCell;
  sort: string;
}

/** A report that people read, fill in, print and export. */
export class Spreadsheet extends Workbook {
  override readonly browserType: string;
  reportConfig: unknown;
  jsonDataConfig: readonly ReportDatasetEntry[];
  defaultParams: Readonly<Record<string, unknown>>;
  _v2Config: ReportV2Config | null = null;
  /** The rows that the report was expanded with last. */
  cacheDatas: ReportDataset[] = [];
  formulaDatasets: ReportDataset[] = [];
  formulaDatasetRevision = 0;
  filterCell: Record<string, HeaderFilter> = {};
  sortCell: HeaderSort[] = [];
  /** The name of files that are saved without one of their own. */
  downloadName = '';
  private readonly hasOwnMode: boolean;
  /** Counts what was asked for: answers that come late are left. */
  private asked = 0;

  constructor(container: HTMLElement, options: WorkbookOptions = {}, source: ReportSource = {}) {
    super(container, options);
    this.hasOwnMode = options.mode !== undefined;
    this.browserType = source.browserType ?? 'pc';
    this.reportConfig = source.reportConfig;
    this.jsonDataConfig = source.datasets ?? [];
    this.defaultParams = source.defaultParams ?? {};
    this.sheet.on('icon-click', (cell, ri, ci, kind) => this.onHeaderIcon(cell, ri, ci, kind));
  }

  get sheetType(): string {
    return 'report';
  }

  /** Hears of what happens in the sheet. */
  get on(): Sheet['on'] {
    return this.sheet.on;
  }

  /** Asks for the rows, and shows the report with them. */
  async refresh(): Promise<void> {
    const asked = ++this.asked;
    const isLate = () => asked !== this.asked;
    const isFirst = !this._v2Config;
    this.sheet.showLoading(true, isFirst);
    if (isFirst) this.showBottombar(false);
    try {
      const datasets = (await this.options.onUpdateData?.([...this.jsonDataConfig], [])) ?? [];
      if (!isLate()) this.pivotData(this.reportConfig, datasets);
    } catch (error) {
      if (isLate()) return;
      console.error(error);
      LmMessage.error(displayText('报表加载失败'));
    } finally {
      if (!isLate()) this.sheet.showLoading(false);
    }
  }

  /** Expands a template of either form over the answers of its datasets, and shows its sheets with their charts. */
  pivotData(template: unknown, datasets: readonly ReportDataset[]): void {
    const { config, records } = expandReport(template, datasets);
    this._v2Config = config;
    this.cacheDatas = [...datasets];
    this.formulaDatasetRevision++;
    this.formulaDatasets = formulaDatasetsOf(datasets, this.formulaDatasetRevision);
    this.loadData(records, {
      showBottombar: Number(records[0]?.showSheetTabs ?? 1) === 1,
      ...(Number(records[0]?.showRowCol ?? 1) === 0 && { hideRowCol: true }),
      ...(!this.hasOwnMode && { mode: isFillIn(config) ? 'edit' : 'read' }),
    });
    for (const [index, { charts }] of config.sheets.entries()) {
      for (const [id, chart] of Object.entries((charts ?? {}) as Record<string, SheetChart>)) {
        this.sheet.initChart(chart, id, false, this.datas[index]!.name);
      }
    }
  }

  /** The data cell behind a header cell, also while a filter leaves no row of it. */
  getLinkDataCell(cell: SheetCell, ri: number, ci: number): LinkedDataCell | undefined {
    const linked = findLinkedDataCell(this.sheet.data.reader, ri, ci);
    if (linked?.bindObj) return { bindObj: { ...linked.bindObj }, o_r: linked.o_r, o_c: linked.o_c };
    if (cell.linkedDataCell) return structuredClone(cell.linkedDataCell);
    const saved = Object.values(this.filterCell).find(({ header_r, header_c }) => header_r === ri && header_c === ci);
    return saved && { bindObj: { value: saved.name, data_type: saved.data_type }, o_r: saved.o_r, o_c: saved.o_c };
  }

  private onHeaderIcon(cell: SheetCell, ri: number, ci: number, kind: string): void {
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
      this.openFilter(this.filterCell[value]);
      return;
    }
    const known = this.sortCell.find(({ row, col }) => row === ri && col === ci);
    if (known) known.sort = kind;
    else this.sortCell.push({ row: ri, col: ci, datacell, sort: kind });
    this.funRender();
  }

  /** Asks for the conditions of a header. */
  protected openFilter(_filter: HeaderFilter): void {}

  /** Expands the report again, with what its headers say. */
  funRender(): void {}

  /** Saves the sheets as text with tabs, as they show. */
  exportTXT(options?: { fileName?: string }): Promise<void> {
    return this.saveAsText('txt', options?.fileName);
  }

  /** Saves the values of the sheets for other programs. */
  exportCSV(options?: { fileName?: string }): Promise<void> {
    return this.saveAsText('csv', options?.fileName);
  }

  private async saveAsText(kind: TextKind, fileName = ''): Promise<void> {
    try {
      const { saveAsText } = await import('../../output/text');
      await saveAsText(this.datas, kind, fileName || this.downloadName, (data) =>
        this.sheet.table.templateValues(data),
      );
    } catch (error) {
      console.error(error);
      LmMessage.error(displayText('导出失败'));
    }
  }

  override destroy(): void {
    this.asked++;
    super.destroy();
    this.jsonDataConfig = [];
    this.reportConfig = null;
    this._v2Config = null;
    this.cacheDatas = [];
    this.formulaDatasets = [];
  }
}
