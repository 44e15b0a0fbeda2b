/** The features that the logged-in user may use, from the server's permission summary. */
import { useMemo } from 'react';
import { YBI_BASE } from '../../../bridge/addresses';
import { service } from './service';
import { onLogout } from './session';
import { type AppState, addSlice, useAppStore } from './store';

export interface FeaturePermissionState {
  loading: boolean;
  moduleIds: string[];
  featureIds: string[];
}

declare module './store' {
  interface AppState {
    featurePermission: FeaturePermissionState;
  }
}

/**
 * Starts with nothing held and not loading, so a check for a real id fails until the first answer
 * has come.
 */
const featurePermission = addSlice('featurePermission', { loading: false, moduleIds: [], featureIds: [] });

export const selectModuleIds = (state: AppState) => state.featurePermission.moduleIds;
/** @public */
export const selectFeatureIds = (state: AppState) => state.featurePermission.featureIds;
/** @public */
export const selectFeaturePermissionLoading = (state: AppState) => state.featurePermission.loading;

/** Changes with the user and the organisation, whose rights an answer that is still under way would bring back. */
let holder = 0;

/**
 * The counter goes up along with the reset, so a request still under way finds its number outdated
 * and stores nothing afterwards.
 */
export function clearFeaturePermissions(): void {
  holder += 1;
  featurePermission.reset();
}
onLogout(clearFeaturePermissions);

/**
 * Rejects when the request fails and also when the holder has changed meanwhile; in both cases the
 * call stores no ids.
 */
export async function fetchFeaturePermissions(): Promise<void> {
  const asked = holder;
  featurePermission.set({ loading: true });
  try {
    const { moduleIds, featureIds } = normalizePermissionSummary(await service.get(`${YBI_BASE}/permissions/summary/`));
    // Throws instead of returning, so that a caller doesn't go on as if the rights were there.
    // Asked at 0, with a logout raising the counter to 1, the answer is dropped here before it
    // reaches the store.
    if (asked !== holder) throw new Error('The rights are those of another login');
    featurePermission.set({ moduleIds, featureIds });
  } finally {
    // An outdated call must leave the flag alone, as a request of the next login may have set it.
    if (asked === holder) featurePermission.set({ loading: false });
  }
}

/** The server sends the summary bare or in `data`. */
export function normalizePermissionSummary(reply: unknown) {
  // A reply of { data: { productCodes: ['a'] } } reads the same as { productCodes: ['a'] }. A
  // reply that is null or plain text becomes an empty record, and so gives empty lists.
  const summary = record(record(reply).data ?? reply);
  const operations = list(summary.operationCodes);
  // The prefix alone decides: operations ['m_user', 'f_user_edit'] with products ['m_user'] give
  // moduleIds ['m_user'], listed once thanks to the set, and featureIds ['f_user_edit'].
  const isModule = (code: string) => code.startsWith('m_');
  return {
    moduleIds: [...new Set([...list(summary.productCodes), ...operations.filter(isModule)])],
    featureIds: [...new Set(operations.filter((code) => !isModule(code)))],
    revision: summary.revision ?? null,
    resourceModules: record(summary.modules),
  };
}

function list(value: unknown): string[] {
  return Array.isArray(value) ? value : [];
}

function record(value: unknown): Record<string, unknown> {
  return value && typeof value === 'object' ? (value as Record<string, unknown>) : {};
}

/** An empty id and an empty list pass every check. */
export function useFeaturePermission() {
  const { loading, moduleIds, featureIds } = useAppStore((state) => state.featurePermission);
  return useMemo(() => {
    // Modules and features share one set, which is why hasFeature and hasModule can be the same
    // function.
    const held = new Set([...moduleIds, ...featureIds]);
    const has = (id?: string | null) => !id || held.has(id);
    // The length is checked because some() is false for an empty list; hasAll needs no such check,
    // since every() is true there.
    const hasAny = (ids?: readonly string[]) => !Array.isArray(ids) || !ids.length || ids.some((id) => held.has(id));
    const hasAll = (ids?: readonly string[]) => !Array.isArray(ids) || ids.every((id) => held.has(id));
    return {
      loading,
      moduleIds,
      featureIds,
      hasFeature: has,
      hasModule: has,
      hasAnyFeature: hasAny,
      hasAllFeatures: hasAll,
      // Actions that name no permission stay, and the order is kept; without a list the result is
      // an empty array.
      filterActions: <Action extends { permission?: string }>(actions?: Action[]): Action[] =>
        Array.isArray(actions) ? actions.filter(({ permission }) => has(permission)) : [],
    };
  }, [loading, moduleIds, featureIds]);
}
