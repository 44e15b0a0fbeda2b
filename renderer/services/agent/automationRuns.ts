import type { AutomationRun } from './automation';

/** The runs of one task, as far as they have been read. */
export interface RunPages {
  runs: AutomationRun[];
  /** The last page read; 0 before the first one. */
  page: number;
  hasMore: boolean;
  isLoadingMore: boolean;
}

export const NO_RUNS: RunPages = { runs: [], page: 0, hasMore: false, isLoadingMore: false };

/** Servers tell in different ways whether more follows; some leave it to the length of the page. */
interface RunPage {
  results?: AutomationRun[];
  next_page?: number | boolean | null;
  next?: string | null;
  count?: number;
}

/** Adds a page that was asked for with `size` runs. */
export function appendRunPage(
  before: RunPages,
  { page, size }: { page: number; size: number },
  answer: AutomationRun[] | RunPage,
): RunPages {
  const { results: added = [], ...rest } = Array.isArray(answer) ? { results: answer } : answer;
  const runs = page === 1 ? added : [...before.runs, ...added];
  return { ...before, runs, page, hasMore: tellsMore(rest, runs.length) ?? added.length >= size };
}

function tellsMore({ next_page, next, count }: RunPage, known: number): boolean | undefined {
  if (next_page !== undefined) return next_page !== null && next_page !== false;
  if (next) return true;
  return typeof count === 'number' ? known < count : undefined;
}
