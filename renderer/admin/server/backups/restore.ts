import type { RestoreStatus } from '../../../services/serverConsole';
import { failureStatus, isUnanswered } from '../../../shell/core/failures';

const PAUSE_MS = 3000;
const LONGEST_MS = 30 * 60_000;

export type RestoreOutcome = { state: 'success' } | { state: 'failed'; message?: string } | { state: 'unknown' };

interface Watch {
  read(): Promise<RestoreStatus | null>;
  /** Nobody waits for the outcome any more. */
  isStopped?(): boolean;
  pauseMs?: number;
  longestMs?: number;
}

const isUnderWay = (status: RestoreStatus | null) => ['running', 'pending'].includes(status?.state ?? '');

/** Gives whether the server restores the backup. One that is busy with it may not have said so. */
export async function startRestore(start: () => Promise<unknown>, read: Watch['read']): Promise<boolean> {
  try {
    await start();
    return true;
  } catch (failure) {
    return isUnanswered(failure) && isUnderWay(await read().catch(() => null));
  }
}

/**
 * Asks until the server says how the restore has ended. A server that doesn't answer may be in the middle of it, or lost:
 * only "success" is a success, and silence is none.
 */
export async function watchRestore(watch: Watch): Promise<RestoreOutcome> {
  const { read, isStopped, pauseMs = PAUSE_MS, longestMs = LONGEST_MS } = watch;
  for (let passed = 0; passed <= longestMs && !isStopped?.(); passed += pauseMs) {
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
    const status = await read().catch((failure) => {
      if (failureStatus(failure) === undefined) console.error('[backups] no answer from the server yet:', failure);
      return null;
    });
    if (status?.state === 'success') return { state: 'success' };
    if (status?.state && !isUnderWay(status)) {
      return { state: 'failed', message: status.message };
    }
  }
  return { state: 'unknown' };
}
