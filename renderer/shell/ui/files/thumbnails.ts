/** The sizes of the pictures in a table's cell. */
export const MIN_THUMB_SIZE = 24;
export const THUMB_GAP = 6;

interface Size {
  width: number;
  height: number;
}

/** The room in a cell: never lower than its row, or than the height that the table prefers. */
export function getInnerSize(box: Size, rowHeight: number, baseline = 0): Size {
  const row = Number.isFinite(rowHeight) ? Math.floor(rowHeight) : 0;
  const preferred = baseline > 0 ? baseline : Math.max(Math.floor(box.height), row);
  return {
    width: Math.max(MIN_THUMB_SIZE, Math.floor(box.width)),
    height: Math.max(MIN_THUMB_SIZE, row, preferred),
  };
}

/** How wide a picture of this size shows at this height; one without a size shows as a square. */
export function calculateDisplaySize(natural: Size, available: number): Size {
  const height = Math.max(MIN_THUMB_SIZE, Math.floor(available));
  if (!(natural.width > 0 && natural.height > 0)) return { width: height, height };
  return { width: Math.max(MIN_THUMB_SIZE, Math.round((height * natural.width) / natural.height)), height };
}

const wide = (width: number) => Math.max(MIN_THUMB_SIZE, width);

/** Shares the width of a cell among its visible pictures; `images` counts the hidden ones too. */
export function allocateWidths(measured: readonly (number | undefined)[], images: number, limit: number): number[] {
  const widths = measured.map((width) => wide(width ?? 0));
  if (images <= 1 && widths.length === 1) return [wide(limit)];
  if (images > 1) {
    const most = wide(Math.floor((limit - THUMB_GAP) / 2));
    return widths.map((width) => Math.min(width, most));
  }
  const space = wide(limit - THUMB_GAP * (widths.length - 1));
  const sum = widths.reduce((total, width) => total + width, 0);
  if (sum <= space) return widths;
  const scaled = widths.map((width) => wide(Math.floor((width * space) / sum)));
  const free = space - scaled.reduce((total, width) => total + width, 0);
  return scaled.map((width, place) => width + (place < free ? 1 : 0));
}
