import { vi } from 'vitest';
import { inNextTask } from '../../../charts/core/base/nextTask';
import type { LMChart } from '../../../charts/core/LMChart';
import { missingCodes } from '../../../platform/codes';
import { loadExtraKinds } from '../../../platform/drawing';
import { loadIconFont } from '../../../platform/iconFont';

/** What else would come between two pictures of the same widget. */
export const loadDrawing = () => Promise.all([loadExtraKinds(), missingCodes(), loadIconFont()]);

/** Nothing for widgets that are made of elements. */
const drawingOf = ({ chart }: LMChart) => (chart && 'dispatchAction' in chart ? chart : undefined);

/** Takes what style sheets move to its end. What turns for ever has none. */
function endAnimations({ rootEl }: LMChart): void {
  for (const animation of rootEl.el.getAnimations({ subtree: true })) {
    if (Number.isFinite(animation.effect?.getComputedTiming().endTime)) animation.finish();
  }
}

/** Waits for what a widget draws later than the rest. */
export async function finishDrawing(widget: LMChart): Promise<void> {
  // Maps read their outlines first.
  if (widget.prepare) await widget.update(null);
  // Words come in a task of their own, and have their places in the next picture.
  if (drawingOf(widget) && widget.definitions.type !== 'Wordcloud') return;
  // Tables make room for their pages, and may do so again after a frame in which they rest. Some widgets never do.
  for (let seen = '', resting = 0, left = 10; resting < 2 && left > 0; left--) {
    await inNextTask(() => {}).done;
    endAnimations(widget);
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    const now = widget.rootEl.el.innerHTML;
    resting = now === seen ? resting + 1 : 0;
    seen = now;
  }
  // Nobody sees in which order a table is read, which it tells once it has stood still for a while.
  for (const order of widget.rootEl.el.querySelectorAll('.lm-table-v2__reading')) order.remove();
}

/** Takes what moves to its end. The clock has to be a false one. */
export function endMovement(widget: LMChart): void {
  const chart = drawingOf(widget);
  if (!chart) return;
  // What moves begins with the first frame. A highlight comes with the next one, and all has moved by then.
  chart.getZr().flush();
  vi.setSystemTime(Date.now() + 500);
  chart.getZr().animation.update();
}
