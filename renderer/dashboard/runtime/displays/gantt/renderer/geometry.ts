/** Where the parts of a plan stand. Sizes are in pixels. */

export const BAR_HEIGHT = 20;
export const PADDING = 18;
export const ROW_HEIGHT = BAR_HEIGHT + PADDING;
export const HEADER_HEIGHT = 60;
export const CORNER = 3;

const ARROW_CURVE = 5;
/** How far an arrow runs straight into a bar. */
const ARROW_APPROACH = 12;
const HANDLE = 8;

/** A bar, without its row. */
export interface Span {
  x: number;
  width: number;
}

export interface Bar extends Span {
  y: number;
}

export const barOf = ({ x, width }: Span, row: number): Bar => ({ x, width, y: row * ROW_HEIGHT + PADDING / 2 });

export const handleOf = ({ x, width, y }: Bar, side: 'left' | 'right') => ({
  x: side === 'left' ? x + 1 : x + width - HANDLE - 1,
  y: y + 1,
  width: HANDLE,
  height: BAR_HEIGHT - 2,
  rx: CORNER,
});

/** The triangle at the end of the done part. */
export function progressHandleOf(end: number, { y }: Bar): string {
  const bottom = y + BAR_HEIGHT;
  return `${end - 5},${bottom} ${end + 5},${bottom} ${end},${bottom - 8.66}`;
}

type Point = readonly [x: number, y: number];

/** A line through points with rounded bends. */
function roundedPath(points: readonly Point[]): string {
  const [first, ...rest] = points;
  const steps = rest.slice(0, -1).map((corner, place) => {
    const [before, after] = [points[place]!, rest[place + 1]!];
    const towards = ([x, y]: Point): Point => {
      const [across, down] = [x - corner[0], y - corner[1]];
      const length = Math.hypot(across, down) || 1;
      const bend = Math.min(ARROW_CURVE, length / 2) / length;
      return [corner[0] + across * bend, corner[1] + down * bend];
    };
    return `L${towards(before)} Q${corner} ${towards(after)}`;
  });
  return `M${first} ${steps.join(' ')} L${rest.at(-1)}`;
}

/** From the lower edge of a bar into the left edge of one that waits for it. */
export function arrowPath(from: Bar, to: Bar): string {
  const bottom = from.y + BAR_HEIGHT;
  const middle = to.y + BAR_HEIGHT / 2;
  const turn = to.x - ARROW_APPROACH;
  const start = Math.max(from.x + CORNER, Math.min(from.x + from.width / 2, turn));
  const isStraight = start <= turn && middle > bottom;
  const between: Point[] = [
    [start, bottom + PADDING / 2],
    [turn, bottom + PADDING / 2],
    [turn, middle],
  ];
  const tip = `M${to.x - 5},${middle - 4} L${to.x},${middle} L${to.x - 5},${middle + 4}`;
  return `${roundedPath([[start, bottom], ...(isStraight ? [[start, middle] as const] : between), [to.x, middle]])} ${tip}`;
}
