import type { PrintOptions } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { DataProxy } from '../../grid/model/DataProxy';
import type { ChartPicture } from '../../grid/view/charts/ChartsElement';
import type { Sheet } from '../../grid/view/Sheet';
import type { Pager } from '../toolbar/paging/SheetPager';
import { PagePainter } from './pagePictures';
import { layOutRun } from './print';

/** Shows the printed pages of a sheet in the place of its cells. Each is drawn when it is first looked at. */
export class PaperPager implements Pager {
  current = 0;
  private painter: PagePainter;
  private readonly pages = new Map<number, Promise<string>>();
  private width = 0;
  private queue: Promise<unknown> = Promise.resolve();
  private isEnded = false;

  /** `changed` hears when there are other pages than before: charts come after their sheet. */
  constructor(
    private readonly sheet: Sheet,
    private readonly data: DataProxy,
    private readonly settings?: PrintOptions,
    changed: () => void = () => undefined,
  ) {
    this.painter = this.createPainter();
    setTimeout(() => this.addCharts().then((isAdded) => isAdded && changed(), console.error));
  }

  private createPainter(charts: readonly ChartPicture[] = []): PagePainter {
    const { sheet, data } = this;
    const { layouts, paper } = layOutRun([data], this.settings, [charts]);
    this.width = paper.owidth;
    return new PagePainter(layouts, paper, () => sheet.table.templateValues(data).$PARAM);
  }

  private async addCharts(): Promise<boolean> {
    const charts = await this.sheet.charts.getPictures(this.data.name);
    await this.queue;
    if (charts.length === 0 || this.isEnded) return false;
    this.painter.release();
    this.forget();
    this.painter = this.createPainter(charts);
    if (this.isInFront) this.show(Math.min(this.current, this.total));
    return true;
  }

  private get isInFront(): boolean {
    return this.sheet.data === this.data && !this.isEnded;
  }

  private forget(): void {
    for (const page of this.pages.values()) page.then(URL.revokeObjectURL, () => undefined);
    this.pages.clear();
  }

  get total(): number {
    return Math.max(this.painter.total, 1);
  }

  /** Addresses of pictures that stay until the end: the canvas itself is drawn on again. */
  private page(number: number): Promise<string> {
    const known = this.pages.get(number);
    if (known) return known;
    const drawn = this.queue.then(async () => URL.createObjectURL(await this.painter.paint(number)));
    this.queue = drawn.catch(() => undefined);
    this.pages.set(number, drawn);
    return drawn;
  }

  show(number: number): void {
    this.current = number;
    this.sheet.showPrintedPage(true);
    if (this.painter.total === 0) return;
    this.page(number)
      .then((address) => {
        if (this.current !== number || !this.isInFront) return;
        const picture = h('img', `${REPORT_PREFIX}-printed-page`)
          .attr({ src: address, alt: `${displayText('页码')} ${number}` })
          .css('width', `${this.width}px`);
        this.sheet.printTableEl.el.replaceChildren(picture.el);
        this.sheet.printTableEl.el.scrollTo(0, 0);
      })
      .catch(console.error);
  }

  destroy(): void {
    this.isEnded = true;
    this.sheet.showPrintedPage(false);
    this.sheet.printTableEl.el.replaceChildren();
    this.forget();
    void this.queue.then(() => this.painter.release());
  }
}

/** The same for page scripts: the printed pages of any sheet of a workbook, in the place of its cells. */
class PrintModePreview {
  private pager: PaperPager | undefined;

  constructor(private readonly workbook: { sheet: Sheet }) {}

  /** Shows the first page. `ready` hears how many there are. */
  preview(settings?: PrintOptions, data = this.workbook.sheet.data, ready?: (total: number) => void): void {
    this.reset();
    this.pager = new PaperPager(this.workbook.sheet, data, settings);
    this.pager.show(1);
    ready?.(this.pager.total);
  }

  /** Shows a page, counted from 1. */
  showCanvas(page: number): void {
    if (this.pager && page >= 1 && page <= this.pager.total) this.pager.show(page);
  }

  /** Shows the cells again. */
  reset(): void {
    this.pager?.destroy();
    this.pager = undefined;
  }
}

export const LMPRINTER = { PrintModePreview };
