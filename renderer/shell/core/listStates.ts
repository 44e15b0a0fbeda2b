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

/** What was last asked for at an address, under the present login. */
export function findTableList(url: string): ListState | undefined {
  const { token } = auth.get();
  return lists.get().states.find((state) => state.url === url && state.token === token);
}

export function changeTableList(change: Omit<ListState, 'token'>): void {
  const { token } = auth.get();
  const known = findTableList(change.url);
  lists.set(({ states }) => {
    const others = states.filter((state) => state !== known);
    // The one that was used longest ago gives way.
    return { states: [...others, { ...known, ...change, token }].slice(-REMEMBERED_LISTS) };
  });
}
