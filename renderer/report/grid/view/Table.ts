import type { CellArea, PrintOptions, Rect, SheetCell } from '../../../contracts/sheet';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { pageEnds } from '../../output/pages/layout';
import { filledText } from '../cells/cellText';
import { type CellPlace, LatePictures } from '../cells/LatePictures';
import { loadPicture } from '../cells/loadPicture';
import { SheetCells } from '../cells/SheetCells';
import { hasTemplate, type NamedParameter, new_templateFun, type TemplateValues } from '../cells/templates';
import { forEachFreezeRegion } from '../designer/panes';
import type { Draw } from '../draw/Draw';
import { forgetWidths } from '../draw/fonts';
import { hasIcons, loadIcons } from '../draw/icons';
import { formulas } from '../formulas';
import type { DataProxy } from '../model/DataProxy';
import { formulaOf } from '../model/formulaTypes';
import { HEADER_FONT } from '../panes/headers';
import { OverlayCanvas } from '../panes/OverlayCanvas';
import { SheetPanes } from '../panes/SheetPanes';
import type { SheetPart } from '../panes/TiledPane';
import { onThemeChange } from '../theme';
import { shownSelection } from './SelectionLayer';

interface TableOptions {
  /** Hears of each new picture, with the cells in view. */
  tableRender(range: CellArea): void;
  parameters(): readonly NamedParameter[];
  showsIcons(ri: number, ci: number): boolean;
  ground(): string | undefined;
}

const PRINT_LINE = '#1677ff';
const FREEZE_LINE = `${REPORT_PREFIX}-freeze-line`;

function onFontsLoaded(callback: () => void): Release {
  document.fonts.addEventListener('loadingdone', callback);
  return () => document.fonts.removeEventListener('loadingdone', callback);
}

/** Draws one sheet: its cells, headers and frozen panes, and what its author sees over them. */
export class Table {
  readonly el = h('div', `${REPORT_PREFIX}-table`).el;
  /** The designer's print settings: lines where pages end, and the picture of a form that is printed on. */
  showPrintLine = false;
  private ends: { made: readonly unknown[]; value: ReturnType<typeof pageEnds> } | undefined;
  sheetPrintOptions: PrintOptions | null = null;
  _showPrintBgUrl = false;
  printBgUrl: string | null = null;

  private readonly pictures = new LatePictures((cells) => this.repaintSoon(cells));
  private cells: SheetCells;
  private readonly panes: SheetPanes;
  private readonly overlay = new OverlayCanvas(this.el);
  private readonly freezeLines = [h('div', FREEZE_LINE).el, h('div', FREEZE_LINE).el] as const;
  private background: { address: string; image?: HTMLImageElement } | undefined;
  /** Runtime parameters, read once for each picture. */
  private parameters: readonly NamedParameter[] | undefined;
  private readonly late = new Map<string, Rect>();
  private lateFrame = 0;
  private headerFrame = 0;
  private isEnded = false;
  /** Whoever makes a workbook loads sheets into it at once: the first picture waits for them. */
  private firstFrame = requestAnimationFrame(() => {
    this.firstFrame = 0;
    this.render();
  });
  private fontFrame = 0;
  private readonly releases = [
    onThemeChange(() => this.panes.renderHeaders()),
    onFontsLoaded(() => this.fontsArrived()),
  ];

  constructor(
    public data: DataProxy,
    private readonly options: TableOptions,
  ) {
    this.cells = this.cellsOf(data);
    this.panes = new SheetPanes(this.cells, {
      selection: () => shownSelection(this.data),
      background: (draw, part) => this.paintBackground(draw, part),
      shown: () => this.drawOverlay(),
    });
    this.el.append(this.panes.el, ...this.freezeLines);
    if (!hasIcons()) loadIcons().then(() => this.fontsArrived(), console.error);
    void document.fonts.load(`500 12px ${HEADER_FONT}`);
  }

  private cellsOf(data: DataProxy): SheetCells {
    return new SheetCells(data, {
      pictures: this.pictures,
      templates: () => this.templateValues(),
      showsIcons: (ri, ci) => this.options.showsIcons(ri, ci),
    });
  }

  /** A canvas doesn't wait for its fonts: what it has drawn without one is drawn again. */
  private fontsArrived(): void {
    forgetWidths();
    this.fontFrame ||= requestAnimationFrame(() => {
      this.fontFrame = 0;
      this.render();
    });
  }

  /** Takes another sheet. The next picture shows it. */
  resetData(data: DataProxy): void {
    if (data === this.data) return;
    this.data = data;
    this.cells = this.cellsOf(data);
    this.panes.setSource(this.cells);
    this.pictures.clear();
  }

  /** Takes the size of the view, and the place of the frozen cells. */
  layOut(): void {
    const { data } = this;
    const [width, height, scale] = [data.viewWidth(), data.viewHeight(), data.sheetScale];
    this.panes.setLayout({ width, height, scale, headers: data.headers });
    this.overlay.setSize(width, height, this.panes.ratio, scale);
    const [across, down] = this.freezeLines;
    const [rows, columns] = data.settings.showFreeze ? data.frozen : [0, 0];
    across.hidden = rows === 0;
    across.style.top = `${(data.headers.height + data.freezeTotalHeight()) * scale}px`;
    down.hidden = columns === 0;
    down.style.left = `${(data.headers.width + data.freezeTotalWidth()) * scale}px`;
  }

  /** Paints all that is in view. */
  render(): void {
    if (this.isEnded || this.firstFrame) return;
    // What is painted now stays as it is when a change goes on.
    this.data.changes.share();
    this.parameters = undefined;
    this.cells.refresh();
    this.late.clear();
    const { x, y } = this.data.scroll;
    this.panes.render({ x, y });
  }

  /** Paints what the view shows besides, since it has another size. */
  complete(): void {
    const { x, y } = this.data.scroll;
    if (!this.isEnded && !this.firstFrame) this.panes.complete({ x, y });
  }

  /** Follows the scroll position of the sheet. */
  scroll(): void {
    const { x, y } = this.data.scroll;
    this.panes.scrollTo({ x, y });
  }

  /** Other rows or columns are selected. While the pointer moves, the next frame is soon enough. */
  renderHeaders(isMoving = false): void {
    cancelAnimationFrame(this.headerFrame);
    if (isMoving) this.headerFrame = requestAnimationFrame(() => this.panes.renderHeaders());
    else this.panes.renderHeaders();
  }

  /** Paints a cell again, with all that it is merged with. */
  renderCell(ri: number, ci: number): void {
    this.panes.repaint(this.data.merges.at(ri, ci) ?? { sr: ri, sc: ci, er: ri, ec: ci });
  }

  private repaintSoon(places: Iterable<CellPlace>): void {
    for (const [ri, ci] of places) {
      this.late.set(`${ri},${ci}`, this.data.merges.at(ri, ci) ?? { sr: ri, sc: ci, er: ri, ec: ci });
    }
    this.lateFrame ||= requestAnimationFrame(() => {
      this.lateFrame = 0;
      for (const cell of this.late.values()) this.panes.repaint(cell);
      this.late.clear();
    });
  }

  // ---- over the cells

  /** The canvas on which others draw over the cells. It is empty at each "tableRender". */
  overlayContext(): CanvasRenderingContext2D {
    return this.overlay.context();
  }

  private drawOverlay(): void {
    const range = this.data.viewRange();
    this.pictures.keepNear(range.sri, range.eri);
    this.overlay.clear();
    if (this.showPrintLine && this.sheetPrintOptions) this.drawPrintLines(this.sheetPrintOptions);
    this.options.tableRender(range);
  }

  /** Lines where the pages of a print end. */
  private drawPrintLines(settings: PrintOptions): void {
    const { data } = this;
    const sheet = { data, trigger: () => undefined, overlay: () => this.overlay.context() };
    const ends = this.endsOf(settings);
    const [lastX, lastY] = [data.cols.axis.total(), data.rows.axis.total()];
    forEachFreezeRegion({ sheet }, (context, { tX, tY, cx, cy, cw, ch }) => {
      const [left, top] = [cx - data.headers.width - tX, cy - data.headers.height - tY];
      const [right, bottom] = [Math.min(left + cw, lastX), Math.min(top + ch, lastY)];
      context.strokeStyle = PRINT_LINE;
      context.lineWidth = 1;
      context.setLineDash([6, 4]);
      context.beginPath();
      for (const x of ends.x) {
        if (x < left || x > right) continue;
        context.moveTo(x, top);
        context.lineTo(x, bottom);
      }
      for (const y of ends.y) {
        if (y < top || y > bottom) continue;
        context.moveTo(left, y);
        context.lineTo(right, y);
      }
      context.stroke();
    });
  }

  /** They stay while the sheet is scrolled. */
  private endsOf(settings: PrintOptions): ReturnType<typeof pageEnds> {
    const { rows, cols } = this.data;
    const made = [rows.state, cols.state, settings];
    if (!this.ends?.made.every((part, place) => part === made[place])) {
      this.ends = { made, value: pageEnds(this.data, settings) };
    }
    return this.ends!.value;
  }

  /** The picture of a printed form lies below the cells, from the first one on. */
  private paintBackground(draw: Draw, { left, top, width: across, height: down }: SheetPart): void {
    const ground = this.options.ground();
    if (ground) {
      draw.ctx.fillStyle = ground;
      draw.ctx.fillRect(0, 0, draw.npx(across), draw.npx(down));
    }
    const address = this._showPrintBgUrl ? this.printBgUrl : null;
    if (!address) {
      this.background = undefined;
      return;
    }
    if (this.background?.address !== address) void this.loadBackground(address);
    const image = this.background?.image;
    if (!image) return;
    const { naturalWidth: width, naturalHeight: height } = image;
    draw.ctx.drawImage(image, draw.npx(-left), draw.npx(-top), draw.npx(width), draw.npx(height));
  }

  private async loadBackground(address: string): Promise<void> {
    const background: NonNullable<Table['background']> = { address };
    this.background = background;
    try {
      background.image = (await loadPicture(address, this.data.settings.serverAddress)).image;
    } catch (error) {
      console.error('[report picture]', error);
      return;
    }
    if (this.background === background) this.render();
  }

  // ---- texts with page numbers and parameters

  /** What the tokens in the texts of a sheet stand for. */
  templateValues(data = this.data): TemplateValues {
    this.parameters ??= this.options.parameters();
    return { TOTAL_PAGE: data.totalPage, CUR_PAGE: data.currentPage, $PARAM: this.parameters };
  }

  /** The same for any sheet, with the parameters of now also after another query. */
  templatesNow(): (data: DataProxy) => TemplateValues {
    const { $PARAM } = this.templateValues();
    return ({ totalPage, currentPage }) => ({ TOTAL_PAGE: totalPage, CUR_PAGE: currentPage, $PARAM });
  }

  new_templateFun(text: string, values: TemplateValues): string {
    return new_templateFun(text, values);
  }

  /** What a text shows in a cell: with its tokens filled in, or as the result of its formula. */
  fmtRender(text: unknown, cell: SheetCell, [ri, ci]: CellPlace, data = this.data): unknown {
    if (typeof text !== 'string') return text;
    if (hasTemplate(text)) return filledText(data, cell, [ri, ci], text, this.templateValues(data));
    const formula = formulaOf(text);
    return formula ? formulas.renderFormulaCell(data, cell, ri, ci, formula) : text;
  }

  destroy(): void {
    this.isEnded = true;
    cancelAnimationFrame(this.lateFrame);
    cancelAnimationFrame(this.headerFrame);
    cancelAnimationFrame(this.fontFrame);
    cancelAnimationFrame(this.firstFrame);
    for (const release of this.releases) release();
    this.pictures.clear();
    this.panes.destroy();
    this.el.remove();
  }
}
