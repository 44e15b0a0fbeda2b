import type { Rect } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { CellPicture, CellSource } from '../contracts';
import { Draw } from '../draw/Draw';
import { DrawBox } from '../draw/DrawBox';
import { CELL_PADDING, writeTexts } from './paintRange';

/** The part of the page in which cells are seen, in sheet pixels. */
interface View {
  width: number;
  height: number;
  headers: { width: number; height: number };
  /** Page pixels for each sheet pixel. */
  scale: number;
}

/** Room for a line of text, when less of its cell is in view. */
const LINE = 25;

/**
 * The texts of merged cells that are high beside the view, such as the name of a group of a thousand rows. They stay in the
 * part of their cell that is seen, wherever the sheet is scrolled to.
 */
export class TallTexts {
  private draw: Draw | undefined;
  private isBlank = true;

  constructor(private readonly parent: HTMLElement) {}

  /** Whether a merged cell is one of them. Its text is then not painted with the cell. */
  isTall({ rows, freeze }: CellSource, view: View, { sr, sc, er, ec }: Rect, picture: CellPicture): boolean {
    const room = view.height - view.headers.height - rows.start(freeze[0]);
    const isInOnePane = sr >= freeze[0] && (sc >= freeze[1] || ec < freeze[1]);
    const isText = picture.paint ? picture.isText : picture.text;
    return isInOnePane && Boolean(isText) && rows.start(er + 1) - rows.start(sr) > room / 2;
  }

  /** Writes those in view, with the sheet scrolled to a place. `ratio`: canvas pixels for each sheet pixel. */
  show(source: CellSource, view: View, ratio: number, { x, y }: { x: number; y: number }): void {
    const { rows, cols, freeze } = source;
    const [frozenWidth, frozenHeight] = [cols.start(freeze[1]), rows.start(freeze[0])];
    const top = view.headers.height + frozenHeight;
    const range = {
      sr: rows.at(frozenHeight + y).index,
      sc: 0,
      er: rows.at(frozenHeight + y + view.height - top).index,
      ec: cols.at(frozenWidth + x + view.width).index,
    };
    const tall = source.merges(range).flatMap((merge) => {
      const picture = source.picture(merge.sr, merge.sc);
      return picture && this.isTall(source, view, merge, picture) ? { merge, picture } : [];
    });
    if (tall.length === 0 && this.isBlank) return;
    this.isBlank = tall.length === 0;
    const draw = this.canvasFor(view, ratio);
    const { ctx } = draw;
    ctx.clearRect(0, 0, ctx.canvas.width, ctx.canvas.height);
    for (const { merge, picture } of tall) {
      const isFrozen = merge.ec < freeze[1];
      const left = view.headers.width + cols.start(merge.sc) - (isFrozen ? 0 : x);
      const width = cols.start(merge.ec + 1) - cols.start(merge.sc);
      const start = top + rows.start(merge.sr) - frozenHeight - y;
      const end = start + rows.start(merge.er + 1) - rows.start(merge.sr);
      let [first, last] = [Math.max(start, top), Math.min(end, view.height)];
      if (last - first < LINE) [first, last] = start > top ? [first, first + LINE] : [last - LINE, last];

      const paneLeft = view.headers.width + (isFrozen ? 0 : frozenWidth);
      ctx.save();
      ctx.beginPath();
      ctx.rect(
        draw.npxLine(paneLeft),
        draw.npxLine(top),
        draw.npxLine(isFrozen ? frozenWidth : view.width),
        ctx.canvas.height,
      );
      ctx.clip();
      this.write(draw, source, picture, new DrawBox(left, first, width, last - first, source.padding ?? CELL_PADDING));
      ctx.restore();
    }
  }

  private write(draw: Draw, source: CellSource, picture: CellPicture, box: DrawBox): void {
    if (picture.paint) {
      void picture.paint(draw, box);
      return;
    }
    const [left, top] = [draw.npxLine(box.x), draw.npxLine(box.y)];
    const [right, bottom] = [draw.npxLine(box.x + box.width), draw.npxLine(box.y + box.height)];
    const padding = (source.padding ?? CELL_PADDING) * draw.ratio;
    writeTexts(draw, new Map([[picture.font ?? '', [{ picture, left, top, right, bottom }]]]), padding);
  }

  /** The canvas takes no memory before there is a text for it. */
  private canvasFor({ width, height, scale }: View, ratio: number): Draw {
    const known = this.draw;
    if (known?.drawW === width && known.drawH === height && known.ratio === ratio) return known;
    known?.el.remove();
    const { el } = h('canvas', `${REPORT_PREFIX}-tall-texts`).offset({ width: width * scale, height: height * scale });
    this.parent.append(el);
    this.draw = new Draw(el, width, height, false, undefined, ratio);
    return this.draw;
  }
}
