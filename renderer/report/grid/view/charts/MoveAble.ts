/*
 * Turns mouse drags on one selected chart into new positions, with a frame of eight handles for
 * its size. Dragging the whole chart and dragging a handle both run through `start`, told apart
 * only by four factors. During a drag just the chart on the page changes. Its record is written
 * through `moved` on release, so a whole drag is one step of undo.
 */
import type { Release } from '../../../../widgets/base/events';
import { h } from '../../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import { followPointer } from '../followPointer';
import type { Sheet } from '../Sheet';
import type { ChartPosition, ChartsElement } from './ChartsElement';

const LEAST = 60;
/** Which sides of a chart a handle takes along: by how much left, top, width and height follow the pointer. */
const HANDLES: Record<string, readonly [x: number, y: number, w: number, h: number]> = {
  nw: [1, 1, -1, -1],
  n: [0, 1, 0, -1],
  ne: [0, 1, 1, -1],
  e: [0, 0, 1, 0],
  se: [0, 0, 1, 1],
  s: [0, 0, 0, 1],
  sw: [1, 0, -1, 1],
  w: [1, 0, -1, 0],
};

/** Moves the selected chart of a design, and changes its size. */
export class MoveAble {
  private readonly frame = h('div', `${REPORT_PREFIX}-chart-frame`);
  private target: ChartsElement | undefined;
  private stop: Release = () => undefined;

  constructor(
    private readonly sheet: Sheet,
    /** Called once the pointer is released. */
    private readonly moved: (chart: ChartsElement) => void,
  ) {
    for (const [name, follows] of Object.entries(HANDLES)) {
      const handle = h('div', `${REPORT_PREFIX}-chart-handle`).attr('data-side', name);
      // The frame sits inside the chart's element, so a press that bubbled up to the layer would
      // start moving the whole chart as well.
      handle.on('mousedown.stop', (event) => this.start(event, follows));
      this.frame.child(handle);
    }
  }

  setTarget(target: ChartsElement | undefined): void {
    this.target = target;
    if (target) target.el.child(this.frame);
    else this.frame.el.remove();
  }

  /** Takes the whole chart along. */
  startMoving(event: MouseEvent): void {
    this.start(event, [1, 1, 0, 0]);
  }

  /**
   * Each move is reckoned from where the drag began, not from the last step, so limits don't add
   * up. Handle `w` pulled 30 right on x 20, w 480 gives x 50, w 450: the right edge stays at 500.
   */
  private start(event: MouseEvent, [x, y, w, height]: readonly [number, number, number, number]): void {
    const { target, sheet } = this;
    if (!target || event.button !== 0) return;
    event.preventDefault();
    // `moveTo` puts a new object in place of this one and never changes it, so comparing
    // references on release tells whether the chart moved.
    const from = target.position;
    const start = sheet.pointOf(event);
    this.stop = followPointer(
      (moved) => {
        const { x: pointX, y: pointY } = sheet.pointOf(moved);
        const [right, down] = [pointX - start.x, pointY - start.y];
        const next: ChartPosition = {
          x: from.x + right * x,
          y: from.y + down * y,
          w: Math.max(from.w + right * w, LEAST),
          h: Math.max(from.h + down * height, LEAST),
        };
        // Nothing lies before the first cell.
        target.moveTo({ ...next, x: Math.max(next.x, 0), y: Math.max(next.y, 0) });
      },
      () => {
        if (target.position !== from) this.moved(target);
      },
    );
  }

  destroy(): void {
    this.stop();
    this.frame.el.remove();
  }
}
