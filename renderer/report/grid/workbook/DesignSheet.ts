import type { ReportV2Config, TemplateSheet } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry, ReportSettings } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';
import { displayText } from '../../../widgets/base/texts';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { present } from '../../engine/read/styles';
import { compatible } from '../../template/upgrade';
import { createDefaultDataGroup } from '../groups/dataGroup';
import type { DataProxy } from '../model/DataProxy';
import { syncFormulaDataTypesInWorkbook } from '../model/formulaTypes';
import type { BookState } from './BookHistory';
import { Workbook, type WorkbookOptions } from './Workbook';

/** Settings of the report that each sheet keeps for itself until the author changes them. */
const OF_EACH_SHEET = ['pageProtection', 'showRowCol'] as const;

/** The workbook that the report designer edits. */
export class DesignSheet extends Workbook {
  /** For the designer's use. */
  config: Record<string, unknown> = {};
  /** The template that was opened. */
  _v2Config: ReportV2Config | null = null;

  /** The container may also be named by a selector. */
  constructor(container: HTMLElement | string, options: WorkbookOptions = {}) {
    const element = typeof container === 'string' ? document.querySelector<HTMLElement>(container) : container;
    if (!element) throw new Error(`No element for the sheets: ${String(container)}`);
    // An author wants to see the formulas, not what they give without data.
    super(element, { showPreviewToolbar: false, renderFormularText: false, ...options });
  }

  get sheetType(): string {
    return 'design';
  }

  /** Other fields of the same datasets, as the server tells them. That is no step of the author. */
  learn(datasets: ReportDatasetEntry[]): void {
    this.useReport({ ...this.report, datasets });
  }

  /**
   * Opens a template in any of its forms, an empty one as an empty workbook, with the datasets of its report. What
   * `complete` writes belongs to it.
   */
  override designData(
    template: unknown,
    count?: number,
    datasets: ReportDatasetEntry[] = [],
    complete: (sheets: readonly DataProxy[]) => void = () => undefined,
  ): this {
    const isEmpty = !template || (isRecord(template) && Object.keys(template).length === 0);
    let lostParts = 0;
    const config = isEmpty ? null : compatible(template, { dataArray: datasets, lose: () => lostParts++ });
    if (lostParts > 0) LmMessage.warning(displayText('报表中有无法识别的内容，保存后将不再保留'));
    const open = () => {
      if (config?.sheets.length) super.designData(config, count);
      else this.loadData([]);
      this._v2Config = config;
      this.useReport(settingsOf(config, datasets));
      syncFormulaDataTypesInWorkbook(this.datas);
      complete(this.datas);
      for (const data of this.datas) data.changes.clear();
    };
    if (this.history.isOpen) {
      this.history.change(open);
    } else {
      open();
      this.history.clear();
    }
    return this;
  }

  /** Changes settings of the report, as one step of undo. Quick changes of the same ones are a single step. */
  set(settings: Partial<ReportSettings>): void {
    this.history.change(
      () => {
        this.useReport({ ...this.report, ...settings });
        for (const key of OF_EACH_SHEET) {
          if (!(key in settings)) continue;
          for (const data of this.datas) data.changeData(() => Reflect.set(data, key, settings[key]));
        }
      },
      undefined,
      Object.keys(settings).join(),
    );
  }

  override readState(): BookState {
    return { ...super.readState(), template: this._v2Config };
  }

  override restore(state: BookState): void {
    super.restore(state);
    this._v2Config = state.template ?? null;
    this.useReport(state.report);
  }

  override createData(...given: Parameters<Workbook['createData']>): DataProxy {
    const data = super.createData(...given);
    const { datasets, pageProtection, showRowCol } = this.report;
    data.dataConfig = datasets;
    if (!given[1]) Object.assign(data, present({ pageProtection, showRowCol }));
    if (!given[1]?.dataGroupConfig) data.dataGroupConfig = [createDefaultDataGroup(`${displayText('分组')}1`)];
    return data;
  }

  private useReport(report: ReportSettings): void {
    this.report = report;
    for (const data of this.datas) data.dataConfig = report.datasets;
  }
}

function settingsOf(config: ReportV2Config | null, datasets: ReportDatasetEntry[]): ReportSettings {
  const { parameters, toolbarButtonList, apiConfig, viewReportType, showSheetTabs, sheets = [] } = config ?? {};
  const { pageProtection, showRowCol, toolbarButtonList: ofFirst }: Partial<TemplateSheet> = sheets[0] ?? {};
  // Older reports have the buttons with their first sheet.
  const buttons = { toolbarButtonList: toolbarButtonList ?? ofFirst };
  const own = { ...buttons, apiConfig, viewReportType, showSheetTabs, pageProtection, showRowCol };
  const all: Record<keyof ReportSettings, unknown> = { datasets, paramsConfig: parameters, ...own };
  return present(all) as unknown as ReportSettings;
}
