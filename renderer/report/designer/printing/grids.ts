/*
 * Fills one grid per set of rows with a print template, shows them below each other and prints
 * them together. `show` loads data only for a new template and otherwise just applies view and
 * paper; `print` uses the grids and settings that `show` left behind. After `destroy`, a `show`
 * that still waits for data adds nothing.
 */
import type { PrintOptions } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import type { PrintHost, PrintTemplate } from './host';
import { showPaper } from './showPaper';

export interface PreviewView {
  headers: boolean;
  background: boolean;
  lines: boolean;
  tabs: boolean;
}

const PLAIN: PreviewView = { headers: false, background: false, lines: false, tabs: false };

/** A template filled with each set of rows, as it will be printed. What is printed is what it shows. */
export class PreviewGrids {
  readonly el = h('div', 'lm-report-print-preview').el;
  private grids: Spreadsheet[] = [];
  private template: PrintTemplate | undefined;
  private view = PLAIN;
  private settings: PrintOptions | undefined;
  private isEnded = false;

  constructor(private readonly host: PrintHost) {}

  get isShown(): boolean {
    return this.grids.length > 0;
  }

  /** `settings`: of paper, in place of those that the sheets have. */
  async show(template: PrintTemplate, view: PreviewView = PLAIN, settings?: PrintOptions): Promise<void> {
    // Stored before any waiting, so a call that is still loading ends with the latest view and
    // paper.
    this.view = view;
    this.settings = settings;
    if (template !== this.template) {
      this.clear();
      this.template = template;
      // Meanwhile the same template may have been chosen again and filled by an earlier call;
      // `isShown` then keeps the grids from being added twice.
      const data = await this.host.sheetData();
      // Another one was chosen meanwhile, or the dialog closed.
      if (this.isEnded || template !== this.template || this.isShown) return;
      this.grids = data.map(() => this.addGrid());
      const { print, sheet } = template;
      await Promise.all(
        this.grids.map(async (grid, place) => {
          const { datasets, askedValues } = data[place]!;
          await grid.pivotData(print, datasets, askedValues);
          // Sheets can be selected only once `pivotData` has filled the grid.
          if (sheet !== undefined) grid.selectSheet(grid.getSheetIndexByName(sheet));
        }),
      );
    }
    for (const grid of this.grids) this.applyView(grid);
  }

  private addGrid(): Spreadsheet {
    const place = h('div').el;
    this.el.append(place);
    const options = {
      ...{ renderArrow: false, showSelect: false, showFreeze: false, showGrid: false, showToolbar: false },
      ...{ showBottombarMenu: false, isNoSelector: true },
    };
    const grid = this.host.createGrid(place, options);
    // View and paper are applied to the selected sheet alone, so each newly selected one needs
    // them again.
    grid.sheet.on('sheet-selected', () => this.applyView(grid));
    return grid;
  }

  private applyView(grid: Spreadsheet): void {
    const { headers, tabs } = this.view;
    // A template limited to one sheet gets no tabs, even if the view asks for them.
    const isWhole = this.template?.sheet === undefined;
    showPaper(grid.sheet, this.view, this.settings);
    grid.changeSetting({ hideRowCol: !headers, showBottombar: tabs && isWhole });
  }

  /** The pages of all sets of rows, in one job. */
  async print(): Promise<void> {
    const [first] = this.grids;
    if (!first) return;
    const { printDatas } = await import('../../output/entries');
    const sheet = this.template?.sheet;
    // With two sets of rows and a template for one sheet, this takes that sheet from both grids
    // into a single list.
    const printed = this.grids.flatMap(({ paging, datas }) =>
      paging.getPrintPivotData(datas.filter(({ name }) => sheet === undefined || name === sheet)),
    );
    await printDatas(first, printed, { mode: 'print' }, this.settings);
  }

  /** What was shown goes; the next template begins anew. */
  clear(): void {
    // `splice` empties the list at once, so `isShown` is already false while the grids are
    // destroyed.
    for (const grid of this.grids.splice(0)) grid.destroy();
    this.template = undefined;
    this.el.replaceChildren();
  }

  destroy(): void {
    this.isEnded = true;
    this.clear();
    this.el.remove();
  }
}
