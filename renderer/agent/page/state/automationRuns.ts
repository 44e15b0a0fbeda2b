import type { AutomationRun } from '../../../services/agent/automation';

/** The runs of one task, as far as they have been read. */
export interface RunPages {
  runs: AutomationRun[];
  /** The last page read; 0 before the first one. */
  page: number;
  hasMore: boolean;
  isLoadingMore: boolean;
}

export const NO_RUNS: RunPages = { runs: [], page: 0, hasMore: false, isLoadingMore: false };

/** Every page: with a smaller first one, the second would begin behind runs that nobody has read. */
export const AUTOMATION_PAGE_SIZE = 10;

type Answer = AutomationRun[] | { results?: AutomationRun[]; next_page?: number | null };

export function appendRunPage(before: RunPages, page: number, answer: Answer): RunPages {
  const runs = Array.isArray(answer) ? answer : (answer.results ?? []);
  const hasMore = !Array.isArray(answer) && answer.next_page !== undefined && answer.next_page !== null;
  return { ...before, runs: page === 1 ? runs : [...before.runs, ...runs], page, hasMore };
}
