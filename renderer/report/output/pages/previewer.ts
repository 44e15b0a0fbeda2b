import type { PrintOptions } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { DataProxy } from '../../grid/model/DataProxy';
import type { Sheet } from '../../grid/view/Sheet';
import type { Pager } from '../toolbar/paging/SheetPager';
import { PagePainter } from './pagePictures';
import { layOutRun } from './print';

/** Shows the printed pages of a sheet in the place of its cells. Each is drawn when it is first looked at. */
export class PaperPager implements Pager {
  current = 0;
  private readonly painter: PagePainter;
  private readonly pages = new Map<number, Promise<string>>();
  private readonly width: number;
  private queue: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly sheet: Sheet,
    data: DataProxy,
    settings?: PrintOptions,
  ) {
    const { layouts, paper } = layOutRun([data], settings);
    this.width = paper.owidth;
    this.painter = new PagePainter(layouts, paper, () => sheet.table.templateValues(data).$PARAM);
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
        if (this.current !== number) return;
        const picture = h('img', `${REPORT_PREFIX}-printed-page`)
          .attr({ src: address, alt: `${displayText('页码')} ${number}` })
          .css('width', `${this.width}px`);
        this.sheet.printTableEl.el.replaceChildren(picture.el);
        this.sheet.printTableEl.el.scrollTo(0, 0);
      })
      .catch(console.error);
  }

  destroy(): void {
    this.current = 0;
    this.sheet.showPrintedPage(false);
    this.sheet.printTableEl.el.replaceChildren();
    for (const page of this.pages.values()) page.then(URL.revokeObjectURL, () => undefined);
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
