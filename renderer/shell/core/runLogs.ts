/** The search of a run log, and the address of the list from which a run's detail was opened. */
import { onLogout } from './session';
import { type AppState, addSlice } from './store';

type DateRange = [from?: string, to?: string] | null;

export interface RunLogForm {
  nodeId?: string | number;
  flowId?: string | number | null;
  index_str1?: string;
  index_str2?: string;
  state?: string | number;
  execute_date?: DateRange;
  index_datetime1?: DateRange;
  index_datetime2?: DateRange;
}

export interface RunLogQuery {
  nodeId?: string | number;
  flowId?: string | number | null;
  index_str1?: string;
  index_str2?: string;
  state?: string | number;
  start_date_gte?: string;
  start_date_lte?: string;
  index_datetime1_gte?: string;
  index_datetime1_lte?: string;
  index_datetime2_gte?: string;
  index_datetime2_lte?: string;
  p: number;
  count: number;
}

declare module './store' {
  interface AppState {
    logSlice: { data: RunLogQuery; logUrl: string };
  }
}

const FIRST_PAGE = { p: 1, count: 20 };

const runLogs = addSlice('logSlice', { data: { ...FIRST_PAGE, flowId: null }, logUrl: '' });
onLogout(runLogs.reset);

export const selectRunLogQuery = (state: AppState) => state.logSlice.data;
/** @public */
export const selectLogUrl = (state: AppState) => state.logSlice.logUrl;

/** Path and query of the list, so that closing the detail leads back to it. */
export function setLogUrl(logUrl: string): void {
  runLogs.set({ logUrl });
}

/** Takes over the values of the filter form; a change of the filter begins at the first page. */
export function changeFrom(form: RunLogForm): void {
  runLogs.set({
    data: {
      nodeId: form.nodeId,
      flowId: form.flowId ?? null,
      ...present({
        index_str1: form.index_str1,
        index_str2: form.index_str2,
        state: form.state,
        start_date_gte: form.execute_date?.[0],
        start_date_lte: form.execute_date?.[1],
        index_datetime1_gte: form.index_datetime1?.[0],
        index_datetime1_lte: form.index_datetime1?.[1],
        index_datetime2_gte: form.index_datetime2?.[0],
        index_datetime2_lte: form.index_datetime2?.[1],
      }),
      ...FIRST_PAGE,
    },
  });
}

function present<Values extends object>(values: Values): Partial<Values> {
  const filled = Object.entries(values).filter(([, value]) => value !== undefined && value !== null && value !== '');
  return Object.fromEntries(filled) as Partial<Values>;
}
