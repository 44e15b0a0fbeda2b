import { Cron } from 'croner';
import type { AutomationTask } from '../../../bridge/records';

export interface Job {
  stop(): void;
}

/** The longest wait of one timer; longer ones go in stages. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;
const MINUTE_MS = 60_000;

/** Calls back at the given time, however far away it is. */
export function runAt(time: number, callback: () => void): Job {
  let timer: NodeJS.Timeout;
  const wait = () => {
    const left = Math.max(time - Date.now(), 0);
    const step = Math.min(left, LONGEST_TIMER_MS);
    timer = setTimeout(step === left ? callback : wait, step);
  };
  wait();
  return { stop: () => clearTimeout(timer) };
}

/** Repeats on a grid that is the same for every start, so that a task fetched anew does not begin its wait again. */
function runEvery(minutes: number, callback: () => void): Job {
  const period = minutes * MINUTE_MS;
  let job: Job;
  const next = () => {
    job = runAt((Math.floor(Date.now() / period) + 1) * period, () => {
      next();
      callback();
    });
  };
  next();
  return { stop: () => job.stop() };
}

/** The job of a repeating task; nothing for one that is only started by hand. Fails when the schedule can't be read. */
export function startRepeating(task: AutomationTask, callback: () => void): Job | undefined {
  if (task.schedule_type === 'manual') return undefined;
  if (task.schedule_type === 'interval') {
    const minutes = Number(task.interval_minutes);
    if (!(minutes > 0)) throw new Error('no interval');
    return runEvery(minutes, callback);
  }
  if (!task.cron_expr) throw new Error('no cron expression');
  const cron = new Cron(task.cron_expr, callback);
  return { stop: () => cron.stop() };
}
