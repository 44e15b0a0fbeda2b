/*
 * Turns one box or a whole selection as a rigid group: each box's middle goes round the common
 * middle, and its own rotation grows by the same angle.
 */
import { turned } from '../../runtime/layout/angles';
import type { Box } from '../contracts';
import { boundsOf } from '../edits/place';
import type { Point } from '../view/Stage';

const STEP = 15;

/** Boxes after the pointer has gone around their common middle, in whole degrees or in steps of 15. */
export function turn(start: readonly Box[], from: Point, to: Point, isStepped = false): Box[] {
  const frame = start.length === 1 ? start[0]! : boundsOf(start);
  const middle = { x: frame.x + frame.width / 2, y: frame.y + frame.height / 2 };
  const angleOf = ({ x, y }: Point) => (Math.atan2(y - middle.y, x - middle.x) * 180) / Math.PI;
  const step = isStepped ? STEP : 1;
  // The frame's final angle is rounded, not the sweep: rotated by 10 and swept by 12 in steps of
  // 15, 22 becomes 15, so 5 degrees are added.
  const degrees = Math.round((frame.rotate + angleOf(to) - angleOf(from)) / step) * step - frame.rotate;
  return start.map((box) => {
    const { width, height } = box;
    const way = turned({ x: box.x + width / 2 - middle.x, y: box.y + height / 2 - middle.y }, degrees);
    return { ...box, x: middle.x + way.x - width / 2, y: middle.y + way.y - height / 2, rotate: box.rotate + degrees };
  });
}
