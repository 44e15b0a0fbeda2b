import type { JobLog } from '../contracts/jobs';
import type { Id } from '../contracts/widget';
import type { Query } from '../shell/core/service';

const NEWEST = 50;

/** The newest runs of these jobs, in the log that has them. */
export async function newestRuns(
  readLog: (query: Query) => Promise<{ results?: JobLog[] }>,
  ids: readonly Id[],
): Promise<JobLog[]> {
  const [task] = ids.length === 1 ? ids : [];
  const { results = [] } = await readLog({ p: 1, count: NEWEST, ordering: '-start_time', task });
  return results.filter((run) => ids.some((id) => String(id) === String(run.task)));
}
