import type { SheetRecord } from '../../../../contracts/sheet';
import { DataProxy } from '../../../grid/model/DataProxy';
import type { Sheet } from '../../../grid/view/Sheet';
import { PaperPager } from '../../pages/previewer';
import { repeatInGroups } from '../../pages/repeated';
import { repeatedRows } from '../../pages/settings';
import { pageRecord, rowsOfPage } from './pageData';
import { type Pager, SheetPager } from './SheetPager';
import { BY_PAPER, isByGroups } from './sheetPages';

/** Turns the pages of a report. Each sheet has its own, and begins with the first when it is first shown. */
export class ReportPaging {
  private pagers = new Map<DataProxy, Pager | undefined>();

  /** `changed` hears of another page, and of another sheet in front. */
  constructor(
    private readonly sheet: Sheet,
    private readonly changed: () => void,
  ) {
    sheet.on('cell-edited', () => {
      const pager = this.pagers.get(sheet.data);
      if (pager instanceof SheetPager && pager.recompute()) sheet.table.render();
    });
  }

  private get pager(): Pager | undefined {
    return this.pagers.get(this.sheet.data);
  }

  get isPaged(): boolean {
    return this.pager !== undefined;
  }

  get current(): number {
    return this.pager?.current ?? 1;
  }

  get total(): number {
    return this.pager?.total ?? 1;
  }

  /** Other sheets were loaded: all pages of before are gone. */
  reset(): void {
    const former = this.pagers;
    this.pagers = new Map();
    for (const pager of former.values()) pager?.destroy();
    this.enter();
  }

  /** Another sheet is in front. */
  enter(): void {
    const { data } = this.sheet;
    if (!this.pagers.has(data)) {
      this.pagers.set(data, this.createPager(data));
    }
    const { pager } = this;
    this.sheet.showPrintedPage(pager instanceof PaperPager);
    if (pager && pager.current === 0) this.show(1);
    else if (pager instanceof PaperPager) pager.show(pager.current);
    this.changed();
  }

  private createPager(data: DataProxy): Pager | undefined {
    // What is shown as it will be printed has the pages of the paper alone.
    if (data.settings.mode === 'print') return undefined;
    const isByPaper = !data.columnsPaging && Number(data._sheetPaging?.type) === BY_PAPER;
    return isByPaper ? new PaperPager(this.sheet, data, undefined, this.changed) : SheetPager.of(data);
  }

  /** Shows a page. Numbers that there are no pages of lead to the first one. */
  turnTo(page: number): void {
    const number = Number.isInteger(page) && page >= 1 && page <= this.total ? page : 1;
    if (this.pager && number !== this.current) this.show(number);
    this.changed();
  }

  private show(page: number): void {
    const { pager, sheet } = this;
    // What is being typed belongs to the page before.
    sheet.editor.clear();
    pager?.show(page);
    if (!(pager instanceof SheetPager)) return;
    sheet.resetScrollXY();
    sheet._resetData(sheet.data);
  }

  /** All rows of a sheet, of which it may show a page, with what was typed on it. */
  whole(data: DataProxy): DataProxy {
    const pager = this.pagers.get(data);
    return pager instanceof SheetPager ? pager.whole : data;
  }

  /** What goes on paper and into files: whole sheets, and those that are paged by groups as one for each group. */
  getPrintPivotData(datas: readonly DataProxy[]): DataProxy[] {
    return datas.flatMap((data) => {
      const pager = this.pagers.get(data);
      if (!(pager instanceof SheetPager)) return sheetsOnPaper(data);
      pager.takeBack();
      return sheetsOnPaper(data, pager);
    });
  }

  destroy(): void {
    for (const pager of this.pagers.values()) pager?.destroy();
    this.pagers.clear();
  }
}

/** A sheet that is paged by groups as one for each group, any other as it is. */
export function sheetsOnPaper(data: DataProxy, shown?: SheetPager): DataProxy[] {
  const { _sheetPaging: paging, columnsPaging } = data;
  const isGrouped = paging && !columnsPaging && isByGroups(paging);
  const pager = shown ?? (isGrouped ? SheetPager.of(data) : undefined);
  return pager && isGrouped ? groupSheets(pager, data) : [pager?.whole ?? data];
}

function groupSheets({ whole, pages }: SheetPager, data: DataProxy): DataProxy[] {
  const { _sheetParams } = data as Pick<SheetRecord, '_sheetParams'>;
  const { rowProvider: _, rows: __, ...record } = whole.getData();
  // Rows that repeat on paper stand in the whole sheet only once.
  const onPaper = repeatInGroups(whole, pages, repeatedRows(whole.printOptions?.repeat));
  return onPaper.map((page, place) => {
    const name = `${whole.name}-${place + 1}`;
    const sheet = new DataProxy(name, whole._index, whole.settings, whole.spreadsheet);
    sheet.pageOf = { whole, rows: rowsOfPage(page) };
    return sheet.setData({ ...record, ...pageRecord(whole, page), name, _sheetParams });
  });
}
