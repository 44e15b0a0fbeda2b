/*
 * Draws a frame from the press to the pointer and reports the widgets under it while it changes.
 * `follow` runs the gesture: the start collects the candidates, each move measures them against
 * the frame, and a drop only removes the frame, as the last selection already stands. A press
 * without a drag ends in the caller's `cancel`.
 */
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import type { Box } from '../contracts';
import { boundsOf } from '../edits/place';
import type { Stage } from '../view/Stage';
import { follow } from './Drag';

interface AreaSteps {
  /** What can be selected, and where it is seen. */
  candidates(): ReadonlyMap<string, Box>;
  /** The area touches these now. */
  select(ids: string[]): void;
  /** Nothing was drawn, or it was taken back. */
  cancel(): void;
}

/** A frame that is drawn on empty ground takes what it touches. */
export function selectArea(stage: Stage, press: PointerEvent, { candidates, select, cancel }: AreaSteps): Release {
  const band = h('div', 'lm-canvas_band');
  const from = stage.pointAt(press.clientX, press.clientY);
  let known: [string, Box][] = [];
  let touched = '';
  return follow(press, {
    start() {
      // Boxes are collected once per drag, and turned ones are replaced by their upright bounds,
      // so the test below needs no angles.
      known = [...candidates()].map(([id, box]) => [id, boundsOf([box])]);
      stage.marks.child(band);
    },
    move({ clientX, clientY }) {
      const to = stage.pointAt(clientX, clientY);
      const [left, right] = [Math.min(from.x, to.x), Math.max(from.x, to.x)];
      const [top, bottom] = [Math.min(from.y, to.y), Math.max(from.y, to.y)];
      const { scale } = stage;
      // The points are in units of the page, the band in scaled pixels: at a scale of 0.5, a span
      // of 200 is drawn 100 pixels wide.
      band.css({
        width: `${(right - left) * scale}px`,
        height: `${(bottom - top) * scale}px`,
        transform: `translate(${left * scale}px, ${top * scale}px)`,
      });
      const isTouched = ([, { x, y, width, height }]: [string, Box]) =>
        x < right && x + width > left && y < bottom && y + height > top;
      const ids = known.filter(isTouched).map(([id]) => id);
      // Most moves touch the same widgets as the one before, and `select` is called only when the
      // ids differ.
      if (ids.join() === touched) return;
      touched = ids.join();
      select(ids);
    },
    drop: () => band.el.remove(),
    cancel() {
      band.el.remove();
      cancel();
    },
    click: cancel,
  });
}
