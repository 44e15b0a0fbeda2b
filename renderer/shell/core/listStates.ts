/** What the list pages last searched for, so that a page opened again looks as it was left. */
import { auth } from './auth';
import { type AppState, addSlice } from './store';

export interface ListState {
  /** The page's full address. */
  url: string;
  /** The login under which it was used. */
  token?: string;
  formData?: Record<string, unknown>;
  pageSize?: number;
  current?: number;
  sortOrder?: unknown;
}

declare module './store' {
  interface AppState {
    tableListSlice: { states: ListState[] };
  }
}

const REMEMBERED_LISTS = 4;

const lists = addSlice('tableListSlice', { states: [] });

export const selectTableList = (state: AppState) => state.tableListSlice.states;

export function changeTableList(change: Omit<ListState, 'token'>): void {
  const { token } = auth.get();
  lists.set(({ states }) => {
    const known = states.find((state) => state.url === change.url && state.token === token);
    const others = states.filter((state) => state !== known);
    // The one that was used longest ago gives way.
    return { states: [...others, { ...known, ...change, token }].slice(-REMEMBERED_LISTS) };
  });
}
