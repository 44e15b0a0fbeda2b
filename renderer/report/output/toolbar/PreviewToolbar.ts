/*
 * Draws the buttons above a previewed report and ties them to its workbook. The owner calls render
 * with the stored buttons; it drops those that are hidden or not permitted and redraws if the rest
 * has changed. Page buttons go through the workbook's paging, while print and export open menus
 * where there is a choice. After a page turn setPage brings the number and the disabled state up
 * to date.
 */
import './toolbar.css';
import '../../grid/texts';
import type { SheetToolbarButton } from '../../../contracts/sheet';
import { openAddress, webAddress } from '../../../platform/openAddress';
import { getParamsButtonConfig, queryButtonText } from '../../../query';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { LmDropdown } from '../../../widgets/dropdown/LmDropdown';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import { buttonColor, buttonIcon, buttonLabel } from './buttonLook';
import {
  type BatchModel,
  ButtonType,
  batchParams,
  EXPORT_BATCH,
  ExportKind,
  getExportOptions,
  isShown,
  PRINT_BATCH,
} from './buttons';

const name = `${REPORT_PREFIX}-toolbar`;

/** Kinds of custom buttons: a report of this platform, any address; others tell the page. */
const OPEN_REPORT = 1;
const OPEN_ADDRESS = 2;

/** The strip of buttons above a report: its query, its pages, and the ways to take it along. */
export class PreviewToolbar {
  readonly el = h('div', `${name} no-print`).attr('role', 'toolbar').el;
  /**
   * The buttons last drawn. Export options and batch parameters are worked out from the whole
   * list, not from one button.
   */
  private buttons: SheetToolbarButton[] = [];
  /**
   * The drawn buttons as JSON, by which render sees whether anything has changed.
   */
  private shown = '';
  private readonly field = h('input').attr({ inputmode: 'numeric', 'aria-label': displayText('页码') });
  private readonly total = h('span');
  /**
   * Page buttons by their type, kept so that setPage can disable them at either end.
   */
  private readonly turners = new Map<number, HTMLButtonElement>();
  private readonly menus: { destroy(): void }[] = [];

  constructor(private readonly workbook: Spreadsheet) {
    // Listens to change, not input, so the page turns when the entry is finished and not at each
    // digit.
    this.field.on('change', () => workbook.paging.turnTo(Number(this.field.val())));
  }

  /** Shows the buttons of a report. Answers whether there are any. */
  render(buttons: readonly SheetToolbarButton[]): boolean {
    // Only an explicit false refuses; a missing permission allows.
    const { print, export: mayExport } = this.workbook.options.permissions ?? {};
    const isRefused = ({ type }: SheetToolbarButton) =>
      (type === ButtonType.Print && print === false) || (type === ButtonType.Export && mayExport === false);
    const offered = buttons.filter((button) => isShown(button) && !isRefused(button));
    const state = JSON.stringify(offered);
    // The same buttons keep their elements, and with them the focus and an open menu.
    if (state !== this.shown || !this.el.hasChildNodes()) this.draw(offered);
    this.shown = state;
    // Runs even without a redraw, since the page may have changed while the buttons have not.
    this.setPage();
    const { length } = this.el.children;
    this.el.hidden = length === 0;
    return length > 0;
  }

  private draw(buttons: SheetToolbarButton[]): void {
    // Stored before the buttons are created, because create reads this list for its menus. The old
    // menus go first too, as create fills the same collections anew.
    this.buttons = buttons;
    this.release();
    const drawn = buttons.map((button) => this.create(button));
    const query = this.queryButton();
    const parts = query ? [query, ...drawn] : drawn;
    // A divider stands before each part but the first: three parts make five children.
    this.el.replaceChildren(
      ...parts.flatMap((part, place) => (place === 0 ? [part] : [h('span', `${name}_divider`).el, part])),
    );
  }

  /** The page of the sheet in front, of how many. */
  setPage(): void {
    const { current, total, isPaged } = this.workbook.paging;
    this.field.val(current).el.toggleAttribute('disabled', !isPaged);
    this.total.innerText(`/${total}`);
    for (const [type, button] of this.turners) {
      const isBack = type === ButtonType.First || type === ButtonType.Previous;
      // On page 1 of 5 the first two are disabled, on page 5 the other two. With a single page all
      // of them are.
      button.disabled = isBack ? current <= 1 : current >= total;
    }
  }

  private create(button: SheetToolbarButton): HTMLElement {
    const { type } = button;
    if (type === ButtonType.Page) return h('label', `${name}_page`).children(this.field, this.total).el;
    const element = this.button(button);
    // Tells the page of the click before the action runs. With a menu the button itself does
    // nothing more, and its entries do the work.
    const click = (run: () => unknown) =>
      element.on('click', () => {
        this.workbook.sheet.trigger('toolbar-item-click', type, element.el);
        run();
      });
    const { paging } = this.workbook;
    // Current page and total are read at the click, so these stay right when paging moves on after
    // drawing.
    const turns: Partial<Record<number, () => void>> = {
      [ButtonType.First]: () => paging.turnTo(1),
      [ButtonType.Previous]: () => paging.turnTo(paging.current - 1),
      [ButtonType.Next]: () => paging.turnTo(paging.current + 1),
      [ButtonType.Last]: () => paging.turnTo(paging.total),
    };
    if (turns[type]) {
      this.turners.set(type, element.el as HTMLButtonElement);
      return click(turns[type]).el;
    }
    if (type === ButtonType.Print) {
      // Without parameters for a batch there is nothing to choose, and the button prints directly.
      const isBatch = this.batchParams(PRINT_BATCH).length > 0;
      const print = () => this.workbook.print();
      return isBatch
        ? this.menu(
            click(() => undefined),
            [
              ['打印', print],
              ['批量打印', () => this.openBatch(PRINT_BATCH)],
            ],
          )
        : click(print).el;
    }
    if (type === ButtonType.Export)
      return this.menu(
        click(() => undefined),
        this.exports(button),
      );
    // Any type not handled above is a custom button.
    return click(() => this.runCustom(button)).el;
  }

  private button({ type, text, icon, color, showIcon = true, showText = true }: SheetToolbarButton): ElementWrapper {
    const label = buttonLabel({ type, text });
    // The label is set as title and accessible name as well, so a button that shows just its icon
    // still has one.
    const element = h('button', `${name}_button`).attr({ type: 'button', title: label, 'aria-label': label });
    element.css('color', buttonColor({ color }));
    if (showIcon) element.child(buttonIcon({ type, icon }));
    if (showText && label) element.child(h('span').innerText(label));
    return element;
  }

  private queryButton(): HTMLElement | undefined {
    const { dialog, settings } = this.workbook.query;
    // Drawn when there is a dialog to open and the settings switch it on.
    if (!dialog || !settings.isOpen) return undefined;
    const styles = getParamsButtonConfig(this.workbook.sheet.getParamsConfig() as never);
    const button = this.button({ type: ButtonType.Query, text: queryButtonText(styles) });
    // The text colour counts only together with a background; alone it might not be readable on
    // the page's own.
    button.css({ color: styles.bgColor && styles.color, background: styles.bgColor });
    return button.on('click', () => {
      this.workbook.sheet.trigger('toolbar-item-click', ButtonType.Query, button.el);
      dialog.show();
    }).el;
  }

  private exports(button: SheetToolbarButton): MenuEntry[] {
    const { workbook } = this;
    const options = getExportOptions(this.buttons, button);
    // Converted to numbers to compare with the kinds. An empty or missing choice offers all four.
    const chosen = (button.exportTypeSelect ?? []).map(Number);
    // PDF goes through print in its own mode and takes just the file name from the options.
    const entries: [kind: number, ...MenuEntry][] = [
      [ExportKind.Excel, 'Excel', () => workbook.exportExcel(options)],
      [ExportKind.Pdf, 'PDF', () => workbook.print({ mode: 'pdf', fileName: options.fileName })],
      [ExportKind.Csv, 'CSV', () => workbook.exportCSV(options)],
      [ExportKind.Text, '文本', () => workbook.exportTXT(options)],
    ];
    const offered = entries.filter(([kind]) => chosen.length === 0 || chosen.includes(kind));
    const batch: MenuEntry[] =
      this.batchParams(EXPORT_BATCH).length > 0 ? [['批量导出', () => this.openBatch(EXPORT_BATCH)]] : [];
    return [...offered.map(([, text, run]): MenuEntry => [text, run]), ...batch];
  }

  private menu(button: ElementWrapper, entries: readonly MenuEntry[]): HTMLElement {
    const holder = h('span').el;
    const menu = new LmDropdown(holder, {
      children: button.el,
      placement: 'bottomRight',
      items: entries.map(([text], place) => ({ key: String(place), label: displayText(text) })),
      // The key is the entry's place as text: "1" runs the second entry.
      onClick: ({ key }) => void entries[Number(key)]?.[1](),
    });
    // Noted here so that release can destroy it at the next draw.
    this.menus.push(menu);
    return holder;
  }

  batchParams(model: BatchModel) {
    // Calls the imported function of the same name, not this method, which would need "this".
    return batchParams(this.buttons, this.workbook.query.definitions, model);
  }

  private async openBatch(model: BatchModel): Promise<void> {
    // The dialog is loaded when a batch is first asked for, not along with the toolbar.
    const { BatchDialog } = await import('../batch/dialog');
    const file = getExportOptions(this.buttons);
    new BatchDialog(this.workbook, { model, params: this.batchParams(model), file }).open();
  }

  private runCustom(button: SheetToolbarButton): void {
    const { eventType, reportId, customUrl, isOpen } = button;
    // A function from the workbook's options takes precedence over the platform's own.
    const open = this.workbook.options.openAddress ?? openAddress;
    const target = Number(isOpen) === 1 ? '_blank' : '_self';
    // The report id is passed on as text, while a custom address goes through webAddress first.
    // Other event types open nothing and hand the whole button to the page.
    if (Number(eventType) === OPEN_REPORT) open(String(reportId ?? ''), target);
    else if (Number(eventType) === OPEN_ADDRESS) open(webAddress(customUrl ?? ''), target);
    else this.workbook.sheet.trigger('toolbar-event', button);
  }

  private release(): void {
    // splice empties the list as it hands it over, so no menu is destroyed twice when destroy
    // follows a redraw.
    for (const menu of this.menus.splice(0)) menu.destroy();
    this.turners.clear();
  }

  destroy(): void {
    this.release();
    this.el.remove();
  }
}

type MenuEntry = [text: string, run: () => unknown];
