import type { Job } from '../../renderer/contracts/jobs';
import type { PipelineSchedule } from '../../renderer/contracts/pipelines';
import { nextRun } from '../../renderer/kernel/cron';
import { readSchedule, type Schedule } from '../../renderer/kernel/schedule';

const MINUTE_MS = 60_000;
const LOOK_MS = 10_000;

/** Whether a job has to run by itself, after the first moment and not after the second. */
export function isDue(job: Job, after: Date, now: Date): boolean {
  const { kind, times, minutes, cron } = readSchedule(job);
  if (!job.activate || kind === 2) return false;
  if (kind === 1) {
    const last = job.last_execute_time ? new Date(job.last_execute_time).getTime() : 0;
    return now.getTime() - last >= minutes * MINUTE_MS;
  }
  const daily = times.map((time) => `${Number(time.split(':')[1])} ${Number(time.split(':')[0])} * * *`);
  return (kind === 3 ? [cron] : daily).some((expression) => {
    const next = nextRun(expression, after);
    return next ? next <= now : false;
  });
}

/** The schedule of a pipeline as jobs have theirs. */
export function pipelineSchedule({ mode, frequency, ...when }: PipelineSchedule = {}): Schedule {
  const { time = '', weekday = 1, interval_minutes } = when;
  if (mode !== 'scheduled') return { refresh_type: 2 };
  if (frequency === 'interval') return { refresh_type: 1, refresh_interval: interval_minutes };
  const [hour, minute] = time.split(':').map(Number);
  return frequency === 'weekly'
    ? { refresh_type: 3, refresh_cron: `${minute} ${hour} * * ${weekday % 7}` }
    : { refresh_type: 0, refresh_time: time };
}

/** Looks again and again for jobs that have become due, as long as the process lives. */
export function keepSchedules(run: (isDue: (job: Job) => boolean) => void): void {
  let before = new Date();
  setInterval(() => {
    const [after, now] = [before, new Date()];
    before = now;
    run((job) => isDue(job, after, now));
  }, LOOK_MS).unref();
}
