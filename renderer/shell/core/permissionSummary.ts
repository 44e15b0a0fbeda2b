/** Keeps the permission summary fresh, and tells a user without rights from a summary that never came. */
import { clearFeaturePermissions, fetchFeaturePermissions } from './featurePermissions';
import { onRefusal } from './service';
import { onLogout, onOrganisationSwitch } from './session';
import { addSlice, useAppStore } from './store';

interface PermissionSummaryState {
  /** "known" stays while the summary is read again, so that pages and menus don't go away for that time. */
  status: 'unknown' | 'known' | 'failed';
}

declare module './store' {
  interface AppState {
    permissionSummary: PermissionSummaryState;
  }
}

const summary = addSlice('permissionSummary', { status: 'unknown' });
onLogout(summary.reset);
onOrganisationSwitch(() => {
  summary.reset();
  clearFeaturePermissions();
});

let reading = Promise.resolve();

export const usePermissionSummaryStatus = () => useAppStore((state) => state.permissionSummary.status);

let underWay = 0;

/** One reading after the other: an answer for the organisation that was left never comes last. */
export function refreshPermissionSummary(): Promise<void> {
  underWay += 1;
  reading = reading.then(read).finally(() => {
    underWay -= 1;
  });
  return reading;
}

/** For pages in a window of their own: in the main one the frame has begun to read it before any page shows. */
export function needPermissionSummary(): void {
  if (summary.get().status === 'unknown' && !underWay) void refreshPermissionSummary();
}

const OUTDATED_AFTER_MS = 30_000;
/** Several calls may be refused at once, and some are every time. */
const AFTER_REFUSAL_MS = 5000;
let readAt = 0;

/** Reads it again when it is older; a window that has needed none so far gets none. */
export function refreshOldPermissionSummary(age = OUTDATED_AFTER_MS): void {
  if (summary.get().status === 'known' && !underWay && Date.now() - readAt >= age) void refreshPermissionSummary();
}
onRefusal(() => refreshOldPermissionSummary(AFTER_REFUSAL_MS));

async function read(): Promise<void> {
  readAt = Date.now();
  if (summary.get().status === 'failed') summary.set({ status: 'unknown' });
  try {
    await fetchFeaturePermissions();
    summary.set({ status: 'known' });
  } catch {
    if (summary.get().status !== 'known') summary.set({ status: 'failed' });
  }
}
