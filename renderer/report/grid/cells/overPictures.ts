import type { PictureWatermark, Rect } from '../../../contracts/sheet';
import type { Axis } from '../contracts';
import { drawPart, placePicture } from '../draw/pictures';
import type { DataProxy } from '../model/DataProxy';
import type { LatePicture } from './LatePictures';

/** A picture that an author has laid over a cell, with numbers for all that the dialog may have stored as texts. */
export function readOverPicture({ url, display, layer, ...given }: PictureWatermark) {
  const number = (value: unknown, usual: number) =>
    value === '' || Number.isNaN(Number(value)) ? usual : Number(value);
  const { w = 100, h = 100, x = 0, y = 0, angle = 0, opacity = 100 } = given;
  return {
    url,
    display,
    /** It ends where its cell does; others may reach beyond it. */
    isInCell: Number(layer) === 1,
    x: number(x, 0),
    y: number(y, 0),
    width: number(w, 100),
    height: number(h, 100),
    turn: (number(angle, 0) * Math.PI) / 180,
    opacity: number(opacity, 100) / 100,
  };
}
export type OverPicture = ReturnType<typeof readOverPicture>;

/** The box around a picture, turned as it is, from the corner of its cell on. */
export function boxAround({ x, y, width, height, turn }: OverPicture) {
  const [sin, cos] = [Math.abs(Math.sin(turn)), Math.abs(Math.cos(turn))];
  const whole = { width: width * cos + height * sin, height: width * sin + height * cos };
  return { left: x - (whole.width - width) / 2, top: y - (whole.height - height) / 2, ...whole };
}

/** Draws a picture on a canvas whose origin is the corner of its cell. */
export function paintOverCell(
  ctx: CanvasRenderingContext2D,
  { image, ...size }: LatePicture,
  { x, y, width, height, turn, opacity, display }: OverPicture,
): void {
  ctx.save();
  ctx.globalAlpha = opacity;
  ctx.translate(x + width / 2, y + height / 2);
  ctx.rotate(turn);
  ctx.beginPath();
  ctx.rect(-width / 2, -height / 2, width, height);
  ctx.clip();
  for (const place of placePicture(size, { x: -width / 2, y: -height / 2, width, height }, display)) {
    drawPart(ctx, image, size, place);
  }
  ctx.restore();
}

type Pictures = Readonly<Record<string, PictureWatermark>>;
const designed = new WeakMap<object, { ofSheet: Pictures; all: Pictures }>();

/** The pictures of a sheet by their place. A design has them in its cells: nobody knows yet where these will go. */
export function picturesOf({ spreadsheet, waterMaskImageConfig: ofSheet, rows }: DataProxy): Pictures {
  if (spreadsheet?.sheetType !== 'design') return ofSheet;
  const known = designed.get(rows.state);
  if (known?.ofSheet === ofSheet) return known.all;
  const all = { ...ofSheet };
  rows.each((ri, { cells }) => {
    for (const ci in cells) {
      const picture = cells[Number(ci)]!.waterMaskImageConfig;
      if (picture?.url) all[`${ri}:${ci}`] = picture;
    }
  });
  designed.set(rows.state, { ofSheet, all });
  return all;
}

interface Placed {
  row: number;
  col: number;
  picture: OverPicture;
}

interface Plan {
  byRow: ReadonlyMap<number, readonly Placed[]>;
  /** How far any of them reaches down from its cell. */
  reach: number;
}

const plans = new WeakMap<object, Plan>();

function planOf(pictures: Pictures): Plan {
  let plan = plans.get(pictures);
  if (!plan) {
    const byRow = new Map<number, Placed[]>();
    let reach = 0;
    for (const [place, stored] of Object.entries(pictures)) {
      if (!stored?.url) continue;
      const [row = 0, col = 0] = place.split(':').map(Number);
      const picture = readOverPicture(stored);
      const { top, height } = boxAround(picture);
      reach = Math.max(reach, top + height);
      byRow.set(row, [...(byRow.get(row) ?? []), { row, col, picture }]);
    }
    plan = { byRow, reach };
    plans.set(pictures, plan);
  }
  return plan;
}

/** The pictures of the cells in a range; with `rows` also those that reach into it from above. */
export function picturesIn(pictures: Pictures, range: Rect, rows?: Axis): Placed[] {
  const { byRow, reach } = planOf(pictures);
  if (byRow.size === 0) return [];
  const first = rows ? rows.at(Math.max(rows.start(range.sr) - reach, 0)).index : range.sr;
  const found: Placed[] = [];
  for (let row = first; row <= range.er; row++) found.push(...(byRow.get(row) ?? []));
  return found.filter(({ col }) => col <= range.ec);
}

/** Where the last of those ends that reach beyond their cells. */
export function endOfPictures(
  pictures: Pictures,
  { rows, cols }: { rows: Axis; cols: Axis },
): { right: number; bottom: number } {
  const end = { right: 0, bottom: 0 };
  for (const { row, col, picture } of [...planOf(pictures).byRow.values()].flat()) {
    if (picture.isInCell) continue;
    const { left, top, width, height } = boxAround(picture);
    end.right = Math.max(end.right, cols.start(col) + left + width);
    end.bottom = Math.max(end.bottom, rows.start(row) + top + height);
  }
  return end;
}
