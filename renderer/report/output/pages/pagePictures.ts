import { LatePictures } from '../../grid/cells/LatePictures';
import { SheetCells } from '../../grid/cells/SheetCells';
import type { TemplateValues } from '../../grid/cells/templates';
import type { CellSource } from '../../grid/contracts';
import { Draw } from '../../grid/draw/Draw';
import { hasIcons, loadIcons } from '../../grid/draw/icons';
import type { DataProxy } from '../../grid/model/DataProxy';
import { paintRange } from '../../grid/panes/paintRange';
import { generateWatermarkTile } from '../../grid/view/WatermarkLayer';
import type { SheetLayout, SheetPage } from './layout';
import { PageCells } from './PageCells';
import { readsPage, withPageValue } from './pageFormulas';
import type { PaperGeometry } from './settings';
import { lengthOf, type Span } from './split';

/** Canvas pixels for each pixel of the page. */
const SHARPNESS = 4;
const QUALITY = 0.7;
/** What every browser can hold in one canvas. */
const MOST_PIXELS = 100_000_000;
/** The longest side of a JPEG file. */
const MOST_IN_LINE = 65_500;

/** The sheet of paper that all pages of a run have. */
export type RunPaper = Pick<PaperGeometry, 'owidth' | 'oheight'> & { isLandscape: boolean };

/**
 * Draws the pages of a run as JPEG files. All share one canvas, since a page takes 57 MB of it. Page numbers are those of
 * the run. A sheet that lies the other way is turned.
 */
export class PagePainter {
  private readonly draw: Draw;
  private readonly ratio: number;
  private readonly pages: readonly { sheet: PaperSheet; page: SheetPage }[];
  private number = 0;

  constructor(
    layouts: readonly SheetLayout[],
    private readonly paper: RunPaper,
    parameters: (data: DataProxy) => TemplateValues['$PARAM'],
    /** Lies over the whole of each page. */
    private readonly cover?: HTMLImageElement,
  ) {
    const { owidth, oheight } = paper;
    const most = [Math.sqrt(MOST_PIXELS / (owidth * oheight)), MOST_IN_LINE / Math.max(owidth, oheight)];
    this.ratio = Math.min(SHARPNESS, ...most);
    this.draw = new Draw(document.createElement('canvas'), 1, 1, false, undefined, this.ratio);
    this.pages = layouts.flatMap((layout) => {
      const $PARAM = parameters(layout.data);
      const sheet = new PaperSheet(layout, () => ({ TOTAL_PAGE: this.total, CUR_PAGE: this.number, $PARAM }));
      return layout.pages.map((page) => ({ sheet, page }));
    });
  }

  get total(): number {
    return this.pages.length;
  }

  /** The page with this number, from 1 on. One at a time. */
  async paint(number: number): Promise<Blob> {
    const { sheet, page } = this.pages[number - 1]!;
    const { draw, ratio } = this;
    if (!hasIcons()) await loadIcons().catch(console.error);
    const watermark = await sheet.watermark;
    this.number = number;
    draw.ratio = ratio;
    const { owidth, oheight } = this.paper;
    if (draw.drawW !== owidth || draw.drawH !== oheight) draw.resize(owidth, oheight);
    // What was still on its way is there the second time.
    for (let loading = paintPage(draw, sheet, page, this.paper, watermark); loading.length > 0; ) {
      await Promise.all(loading);
      draw.ratio = ratio;
      loading = paintPage(draw, sheet, page, this.paper, watermark);
    }
    if (this.cover) draw.ctx.drawImage(this.cover, 0, 0, draw.el.width, draw.el.height);
    return pictureOf(draw.el);
  }

  /** The memory of a canvas comes back when it is small, otherwise much later. */
  release(): void {
    this.draw.resize(1, 1);
  }
}

const pictureOf = (canvas: HTMLCanvasElement) =>
  new Promise<Blob>((resolve, reject) => {
    const take = (picture: Blob | null) => (picture ? resolve(picture) : reject(new Error('The page is too large')));
    canvas.toBlob(take, 'image/jpeg', QUALITY);
  });

/** A sheet as paper shows it: its formulas may name the cells of the page that they stand on. */
class PaperSheet {
  readonly cells: SheetCells;
  readonly watermark: Promise<HTMLImageElement | undefined>;
  private page: SheetPage | undefined;

  constructor(
    readonly layout: SheetLayout,
    templates: () => TemplateValues,
  ) {
    this.watermark = loadWatermark(layout.data);
    this.cells = new SheetCells(layout.data, {
      pictures: new LatePictures(() => {}),
      templates,
      isPaper: true,
      cellOf: (cell, row, column) =>
        readsPage(cell) && this.page ? withPageValue(layout.data, cell, row, column, this.page.rows) : cell,
    });
  }

  begin(page: SheetPage): void {
    this.page = page;
    this.cells.refresh();
  }
}

function paintPage(
  draw: Draw,
  sheet: PaperSheet,
  page: SheetPage,
  run: RunPaper,
  watermark: HTMLImageElement | undefined,
): Promise<void>[] {
  const { ctx, el, ratio } = draw;
  const { data, paper, scale, isLandscape } = sheet.layout;
  sheet.begin(page);
  ctx.save();
  ctx.fillStyle = '#ffffff';
  ctx.fillRect(0, 0, el.width, el.height);
  if (isLandscape !== run.isLandscape) {
    ctx.translate(el.width, 0);
    ctx.rotate(Math.PI / 2);
  }
  draw.ratio = ratio * scale;
  const { rows, columns } = page;
  const loading: Promise<void>[] = [];
  const over: (() => void)[] = [];
  const { layout } = sheet;
  const paint = (span: Span, top: number, isEmpty = false) => {
    // Behind the last cells there may be room for charts.
    const last = { er: Math.min(span.last, data.rows.len - 1), ec: Math.min(columns.last, data.cols.len - 1) };
    const range = { sr: span.first, sc: columns.first, ...last };
    if (range.sr > range.er || range.sc > range.ec) return;
    const paintThere = (what: () => Promise<void>[]) => {
      draw.save().translate(paper.left / scale, top);
      loading.push(...what());
      draw.restore();
    };
    paintThere(() => paintRange(draw, new PageCells(sheet.cells as CellSource, range, isEmpty), range));
    if (isEmpty) return;
    over.push(() => paintThere(() => sheet.cells.paintOver(draw, range)));
  };
  let top = paper.top / scale;
  for (const span of [...(rows.head ? [rows.head] : []), ...rows.rows]) {
    paint(span, top);
    if (span !== rows.head) paintCharts(draw, layout, { rows: span, columns }, top);
    top += lengthOf(layout.rows, span);
  }
  for (const row of rows.fill ?? []) {
    const span = { first: row, last: row };
    paint(span, top, true);
    top += lengthOf(layout.rows, span);
  }
  if (rows.foot) paint(rows.foot, (paper.oheight - paper.bottom) / scale - lengthOf(layout.rows, rows.foot));
  for (const paintOver of over) paintOver();
  if (watermark) paintWatermark(ctx, watermark, paper, ratio);
  ctx.restore();
  return loading;
}

/** The part of each chart that lies over these cells. */
function paintCharts(draw: Draw, layout: SheetLayout, part: { rows: Span; columns: Span }, top: number): void {
  const { ctx } = draw;
  const { paper, scale, charts, rows, columns } = layout;
  if (charts.length === 0) return;
  const left = paper.left / scale;
  const [width, height] = [lengthOf(columns, part.columns), lengthOf(rows, part.rows)];
  draw.save();
  ctx.beginPath();
  ctx.rect(draw.npx(left), draw.npx(top), draw.npx(width), draw.npx(height));
  ctx.clip();
  for (const chart of charts) {
    const x = left + chart.x - columns.start(part.columns.first);
    const y = top + chart.y - rows.start(part.rows.first);
    ctx.drawImage(chart.image, draw.npx(x), draw.npx(y), draw.npx(chart.width), draw.npx(chart.height));
  }
  draw.restore();
}

async function loadWatermark(data: DataProxy): Promise<HTMLImageElement | undefined> {
  const tile = generateWatermarkTile(data.waterMask);
  if (!tile) return undefined;
  const image = new Image(tile.tileWidth, tile.tileHeight);
  image.src = tile.dataUrl;
  await image.decode();
  return image;
}

function paintWatermark(
  ctx: CanvasRenderingContext2D,
  tile: HTMLImageElement,
  { left, top, iwidth, iheight }: PaperGeometry,
  ratio: number,
): void {
  ctx.save();
  ctx.scale(ratio, ratio);
  ctx.beginPath();
  ctx.rect(left, top, iwidth, iheight);
  ctx.clip();
  ctx.globalCompositeOperation = 'multiply';
  for (let y = top; y < top + iheight; y += tile.height) {
    for (let x = left; x < left + iwidth; x += tile.width) ctx.drawImage(tile, x, y, tile.width, tile.height);
  }
  ctx.restore();
}
