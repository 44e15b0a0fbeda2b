import { Cron } from 'croner';
import type { AutomationTask } from '../../../bridge/records';
import { type Job, LOOK_AGAIN_MS } from '../clock';

const MINUTE_MS = 60_000;

/** The first time after the given one. */
type NextTime = (after: number) => number;

/** A grid that is the same for every start, so that a task fetched anew does not begin its wait again. */
function everyMinutes(minutes: number): NextTime {
  const period = minutes * MINUTE_MS;
  return (after) => (Math.floor(after / period) + 1) * period;
}

function byExpression(expression: string): NextTime {
  const cron = new Cron(expression, { sloppyRanges: true });
  return (after) => cron.nextRun(new Date(after))?.getTime() ?? Number.POSITIVE_INFINITY;
}

/**
 * Reckons the next time anew at each look: after a clock was set back by hours, the one that was due lies far ahead. The
 * time at which the job has run just now does not come again when the clock is put right by a moment.
 */
function repeat(nextTime: NextTime, callback: () => void): Job {
  let timer: NodeJS.Timeout;
  let last: number | undefined;
  let due = nextTime(Date.now());
  const look = () => {
    const now = Date.now();
    const nearest = nextTime(now);
    if (now >= due) {
      last = due;
      due = nearest;
      wait();
      callback();
    } else {
      if (nearest !== last) due = Math.min(due, nearest);
      wait();
    }
  };
  const wait = () => {
    timer = setTimeout(look, Math.min(Math.max(due - Date.now(), 0), LOOK_AGAIN_MS));
  };
  wait();
  return { stop: () => clearTimeout(timer) };
}

/** The job of a repeating task; nothing for one that is only started by hand. Fails when the schedule can't be read. */
export function startRepeating(task: AutomationTask, callback: () => void): Job | undefined {
  if (task.schedule_type === 'manual') return undefined;
  if (task.schedule_type === 'interval') {
    const minutes = Number(task.interval_minutes);
    if (!(minutes > 0)) throw new Error('no interval');
    return repeat(everyMinutes(minutes), callback);
  }
  if (!task.cron_expr) throw new Error('no cron expression');
  return repeat(byExpression(task.cron_expr), callback);
}
