import { Cron } from 'croner';
import type { AutomationTask } from '../../../bridge/records';
import { type Job, runAt } from '../clock';

const MINUTE_MS = 60_000;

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
