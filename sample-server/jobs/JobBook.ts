import { setTimeout as wait } from 'node:timers/promises';
import type { Job, JobLog } from '../../renderer/contracts/jobs';
import { RefusedRequest, type SampleRequest } from '../http';
import { isWithin } from '../moments';
import { page } from '../paging';

export interface StoredJob extends Job {
  id: number;
  type: number;
  organisation: number;
}

/** What a run has done. */
interface Result {
  count: number;
  note: string;
}

/** The run that some work belongs to. */
export interface Run {
  isStopped(): boolean;
  /** Is awaited before anything is written: the run has taken its time by then. Fails when somebody has stopped it. */
  writes(): Promise<void>;
}

const WAITING_MS = 800;
const RUNNING_MS = 3000;
const STOPPED = '已终止';

/** Jobs, their runs, which take some seconds, and the log of them. */
export class JobBook<Stored extends StoredJob> {
  readonly jobs: Stored[] = [];
  /** The newest first. */
  readonly log: (JobLog & { organisation: number })[] = [];
  readonly #work: (job: Stored, run: Run) => Promise<Result>;
  readonly #stopped = new Set<JobLog>();
  /** The last run of each job. */
  readonly #running = new WeakMap<Stored, Promise<void>>();
  #lastId: number;

  constructor(firstId: number, work: (job: Stored, run: Run) => Promise<Result>) {
    this.#lastId = firstId;
    this.#work = work;
  }

  newId(): number {
    this.#lastId += 1;
    return this.#lastId;
  }

  of(organisation: number): Stored[] {
    return this.jobs.filter((job) => job.organisation === organisation);
  }

  find({ organisationId }: SampleRequest, id: unknown): Stored {
    const found = this.of(organisationId).find((job) => String(job.id) === String(id));
    if (!found) throw new RefusedRequest(404, '任务不存在');
    return found;
  }

  /** The jobs that a batch call names; those that are gone are left out. */
  named({ body, organisationId }: SampleRequest): Stored[] {
    const ids = new Set((Array.isArray(body.ids) ? body.ids : []).map(String));
    return this.of(organisationId).filter(({ id }) => ids.has(String(id)));
  }

  add(record: object, organisation: number): Stored {
    const job = { status: 0, execute_count: 0, ...record, id: this.newId(), organisation } as Stored;
    if (!job.name?.trim()) throw new RefusedRequest(400, '请填写名称');
    this.jobs.unshift(job);
    return job;
  }

  remove(gone: readonly Stored[]): void {
    this.jobs.splice(0, this.jobs.length, ...this.jobs.filter((job) => !gone.includes(job)));
  }

  /** The runs that the query of a log asks for. */
  runs({ query, organisationId }: SampleRequest) {
    const { search, status, type, task, task_type } = query;
    const found = this.log.filter(
      (entry) =>
        entry.organisation === organisationId &&
        (!search || entry.task_name.includes(search)) &&
        (!status || String(entry.status) === status) &&
        (!type || String(entry.type) === type) &&
        (!task || String(entry.task) === task) &&
        (!task_type || String(entry.task_type) === task_type) &&
        isBetween(entry.start_time, query.start_time_s, query.start_time_e) &&
        isBetween(entry.end_time, query.end_time_s, query.end_time_e) &&
        isBetween(entry.duration, query.duration_s, query.duration_e),
    );
    return page(ordered(found, query.ordering), query);
  }

  runDue(isDue: (job: Stored) => boolean): void {
    for (const job of this.jobs) if (isDue(job)) void this.run(job, 0);
  }

  /** Runs a job unless it is under way; settles when the run has ended. */
  run(job: Stored, type: 0 | 1 = 1): Promise<void> {
    const known = (job.status === 1 || job.status === 2) && this.#running.get(job);
    if (known) return known;
    const run = this.#run(job, type);
    this.#running.set(job, run);
    return run;
  }

  async #run(job: Stored, type: 0 | 1): Promise<void> {
    const started = new Date();
    const { id: task, name: task_name, type: task_type, organisation } = job;
    const id = this.newId();
    const start_time = started.toISOString();
    const entry = { id, task, task_name, task_type, organisation, start_time, type, status: 2 } as JobLog & {
      organisation: number;
    };
    this.log.unshift(entry);
    job.status = 2;
    await wait(WAITING_MS, undefined, { ref: false });
    if (this.#stopped.delete(entry)) return;
    job.status = 1;
    entry.status = 1;
    const time = wait(RUNNING_MS, undefined, { ref: false });
    const isStopped = () => this.#stopped.has(entry);
    const writes = async () => {
      await time;
      if (isStopped()) throw new Error(STOPPED);
    };
    const work = this.#work(job, { isStopped, writes }).then(
      (done) => ({ ...done, status: 0 }),
      (failure: Error) => ({ count: 0, note: failure.message, status: -1 }),
    );
    const [done] = await Promise.all([work, time]);
    if (this.#stopped.delete(entry)) return;
    this.#end(job, entry, done);
  }

  stop(job: Stored): void {
    const entry = this.log.find(({ task, status }) => task === job.id && status > 0);
    if (!entry) return;
    this.#stopped.add(entry);
    this.#end(job, entry, { count: 0, note: STOPPED, status: -1 });
  }

  #end(job: Stored, entry: JobLog, { status, ...done }: Result & { status: number }): void {
    const ended = new Date();
    const duration = Math.round((ended.getTime() - new Date(entry.start_time).getTime()) / 1000);
    Object.assign(entry, done, { status, end_time: ended.toISOString(), duration });
    job.status = 0;
    job.last_result = String(status);
    job.last_execute_time = entry.end_time;
    job.execute_count = (job.execute_count ?? 0) + 1;
  }
}

/** Whether a value, such as a start time, lies in the range that the query gives for it. */
export const isBetween = (value: string | number | undefined, from?: string, to?: string): boolean => {
  const fits = (limit: string, isUpper: boolean) => {
    if (value === undefined) return false;
    if (typeof value === 'number') return isUpper ? value <= Number(limit) : value >= Number(limit);
    return isUpper ? isWithin(value, undefined, limit) : isWithin(value, limit);
  };
  return (!from || fits(from, false)) && (!to || fits(to, true));
};

/** Sorts by the server's `ordering`: "-start_time,name". */
export function ordered<Row extends object>(rows: Row[], ordering = ''): Row[] {
  const fields = ordering.split(',').filter(Boolean);
  const textOf = (row: Row, field: string) => (row as Record<string, unknown>)[field] ?? '';
  const compare = (one: unknown, other: unknown) =>
    typeof one === 'number' && typeof other === 'number' ? one - other : String(one).localeCompare(String(other), 'zh');
  return rows.toSorted((one, other) => {
    for (const text of fields) {
      const field = text.replace(/^-/, '');
      const result = compare(textOf(one, field), textOf(other, field));
      if (result) return text === field ? result : -result;
    }
    return 0;
  });
}
