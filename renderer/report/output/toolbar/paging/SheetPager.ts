import type { RowRecord } from '../../../../contracts/sheet';
import { fitForReading } from '../../../grid/cells/fitRows';
import { DataProxy } from '../../../grid/model/DataProxy';
import { formulaOf } from '../../../grid/model/formulaTypes';
import { copySheetData } from '../../../grid/reader';
import { addWarn } from '../../../grid/warnings';
import type { RowPage } from '../../pages/split';
import { pageRecord, rowsOfPage } from './pageData';
import { sheetPages } from './sheetPages';

/** Shows something one page after the other. */
export interface Pager {
  readonly total: number;
  readonly current: number;
  show(page: number): void;
  destroy(): void;
}

/** The pages of a sheet in its own place. The whole sheet stands behind it, and takes what was typed on a page. */
export class SheetPager implements Pager {
  current = 0;
  private page: RowPage | undefined;
  /** The rows as they were loaded: others take the place of those that were typed in. */
  private loaded: (RowRecord | undefined)[] = [];
  private isEdited = false;

  /** Nothing for a sheet that shows as a whole. */
  static of(shown: DataProxy): SheetPager | undefined {
    const pages = sheetPages(shown);
    if (!pages || pages.length === 0) return undefined;
    const whole = copySheetData(shown, (name, record) =>
      new DataProxy(name, shown._index, shown.settings, shown.spreadsheet).setData(record),
    );
    fitForReading(whole);
    return new SheetPager(shown, whole, pages);
  }

  private constructor(
    private readonly shown: DataProxy,
    readonly whole: DataProxy,
    readonly pages: readonly RowPage[],
  ) {}

  get total(): number {
    return this.pages.length;
  }

  show(number: number): void {
    this.takeBack();
    this.current = number;
    this.page = this.pages[number - 1]!;
    this.load();
  }

  /** After an edit: formulas of the page may show something else. Answers whether they had to be read again. */
  recompute(): boolean {
    const { shown } = this;
    const hasFormula = Array.from({ length: shown.rows.len }, (_, row) => shown.rows.get(row)).some((row) =>
      Object.values(row?.cells ?? {}).some(({ text }) => formulaOf(text) !== undefined),
    );
    this.takeBack();
    if (!this.isEdited || !hasFormula) return false;
    const { ri, ci } = shown.selector;
    this.load();
    shown.selector.set(ri, ci);
    return true;
  }

  private load(): void {
    const { shown, whole, page, current, total } = this;
    const record = pageRecord(whole, page!);
    const warned = { name: whole.name, cols: whole.cols.getData(), styles: whole.styles, ...record } as Parameters<
      typeof addWarn
    >[0][number];
    addWarn([warned]);
    shown.setData(warned);
    Object.assign(shown, { totalPage: total, currentPage: current, pageOf: { whole, rows: rowsOfPage(page!) } });
    this.isEdited = false;
    this.loaded = Array.from({ length: shown.rows.len }, (_, row) => shown.rows.get(row) ?? undefined);
  }

  /** Writes what was typed on the page into the whole sheet. */
  takeBack(): void {
    if (!this.page) return;
    this.whole.changeData(() => {
      for (const [place, row] of rowsOfPage(this.page!).entries()) {
        const [before, now] = [this.loaded[place], this.shown.rows.get(place)];
        if (row === undefined || !now || now === before) continue;
        for (const key in now.cells) {
          const column = Number(key);
          const cell = now.cells[column]!;
          if (cell === before?.cells[column]) continue;
          const { text, isChecked } = cell;
          const own = this.whole.rows.getCellOrNew(row, column);
          if (own.text === text && own.isChecked === isChecked) continue;
          // Where the former formula led is forgotten with it.
          if (own.text !== text) this.whole.rows.setCellText(row, column, text);
          if (isChecked !== undefined) own.isChecked = isChecked;
          this.isEdited = true;
        }
      }
    });
  }

  destroy(): void {
    this.page = undefined;
    this.whole.destroy();
  }
}
