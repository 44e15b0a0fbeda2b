/*
 * Runs a long task behind a small card with its progress and a button to stop it. The task reports
 * through the step it is given and must watch the signal itself, since stopping merely aborts that
 * signal. Errors end here as a message, so callers check for undefined instead of catching.
 */
import './progress.css';
import '../grid/texts';
import { h } from '../../widgets/base/h';
import { displayText } from '../../widgets/base/texts';
import { LmButton } from '../../widgets/button/LmButton';
import { LmMessage } from '../../widgets/message/LmMessage';
import { REPORT_PREFIX } from '../../widgets/report/dom';

export interface ProgressStep {
  progress(done: number, total: number): void;
  signal: AbortSignal;
}

export const PRINTING = ['正在准备打印', '打印失败'] as const;
export const EXPORTING = ['正在导出', '导出失败'] as const;

/** What is done sooner needs no note. */
const PATIENCE_MS = 400;

/**
 * Runs what may take long, and says how far it is. The user can stop it. Returns nothing when it was stopped or failed,
 * of which the user hears.
 */
export async function withProgress<Result>(
  [title, failure]: readonly [running: string, failed: string],
  run: (step: ProgressStep) => Promise<Result>,
): Promise<Result | undefined> {
  const control = new AbortController();
  const bar = h('progress').attr({ max: 1, 'aria-label': displayText(title) });
  const count = h('span');
  const card = h('div', `${REPORT_PREFIX}-progress-card`).attr({ role: 'status' });
  const note = h('div', `${REPORT_PREFIX}-progress`).child(
    card.children(h('div').children(`${displayText(title)} `, count), bar),
  );
  const stop = new LmButton(card.el, {
    children: displayText('取消'),
    size: 'small',
    classNames: { root: `${REPORT_PREFIX}-progress-end` },
    onClick: () => control.abort(),
  });
  // A task that settles sooner clears this timer, and the card is never seen.
  const timer = setTimeout(() => document.body.append(note.el), PATIENCE_MS);
  try {
    // The await matters: without it the cleanup would run at once and a rejection would pass the
    // catch by.
    return await run({
      signal: control.signal,
      progress(done, total) {
        // 3 of 12 gives 0.25; a total of 0 stays at 0 instead of dividing.
        bar.attr('value', total > 0 ? done / total : 0);
        count.innerText(`${done}/${total}`);
      },
    });
  } catch (error) {
    // Once the user has stopped the task, whatever it throws counts as the stop and is not
    // reported.
    if (control.signal.aborted) return undefined;
    console.error(error);
    LmMessage.error(displayText(failure));
    return undefined;
  } finally {
    clearTimeout(timer);
    stop.destroy();
    note.el.remove();
  }
}
