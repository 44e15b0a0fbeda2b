import type { Id } from '../../../contracts/widget';
import { getFormDataAPI, sumbitBatchFormAPI } from '../../../services/form';
import { failureStatus, isUnanswered } from '../../../shell/core/failures';
import { reasonOf } from '../reasonOf';
import { findRecords } from '../record/saveRecord';
import type { ImportRow } from './mapping';

const BATCH_LIMIT = 100;

export interface ImportResult {
  total: number;
  success: number;
  failed: number;
  /** The rows that the server didn't take, and what it said. */
  failures: { row: number; reason: string }[];
}

interface ImportRequest {
  formId: Id;
  rows: readonly ImportRow[];
  /** How many rows go together; with 1 they go one by one. */
  size?: number;
  onProgress?(percent: number): void;
  /** Ends the import after the slice under way; the other rows are named with its reason. */
  signal?: AbortSignal;
}

/** Nothing where the server doesn't tell. */
const countRecords = (formId: Id): Promise<number | undefined> =>
  getFormDataAPI(formId, { p: 1, count: 1 }, { skipErrorMessage: true }).then(
    ({ count }) => count,
    () => undefined,
  );

const areThere = (formId: Id, rows: readonly ImportRow[]): Promise<boolean> =>
  findRecords(
    formId,
    rows.map(({ data }) => data),
  ).then(
    (found) => found.every(Boolean),
    () => false,
  );

/**
 * Creates a record for each row. The server takes all rows of a slice or none: one that it refuses is halved until it is
 * known which rows are wrong. After a lost answer the records tell whether the rows have arrived; they aren't sent again.
 */
export async function importRecords({
  formId,
  rows,
  size = BATCH_LIMIT,
  onProgress,
  signal,
}: ImportRequest): Promise<ImportResult> {
  const failures: ImportResult['failures'] = [];
  let success = 0;
  const before = await countRecords(formId);
  /** Whoever imports a file again has the same rows from the first time. */
  async function haveArrived(slice: readonly ImportRow[]): Promise<boolean> {
    const now = await countRecords(formId);
    if (before !== undefined && now !== undefined && now < before + success + slice.length) return false;
    return areThere(formId, slice);
  }
  async function send(slice: readonly ImportRow[]): Promise<void> {
    if (signal?.aborted) {
      failures.push(...slice.map(({ row }) => ({ row, reason: String(signal.reason) })));
      return;
    }
    try {
      await sumbitBatchFormAPI(
        formId,
        slice.map(({ data }) => data),
        { skipErrorMessage: true },
      );
      success += slice.length;
    } catch (failure) {
      const status = failureStatus(failure) ?? 0;
      const isRefused = status >= 400 && status < 500 && status !== 401 && status !== 403;
      if (isUnanswered(failure) && (await haveArrived(slice))) {
        success += slice.length;
        return;
      }
      if (!isRefused || slice.length === 1) {
        const reason = await reasonOf(failure);
        failures.push(...slice.map(({ row }) => ({ row, reason })));
        return;
      }
      const middle = Math.ceil(slice.length / 2);
      await send(slice.slice(0, middle));
      await send(slice.slice(middle));
    }
  }
  for (let start = 0; start < rows.length; start += size) {
    await send(rows.slice(start, start + size));
    onProgress?.(Math.min(100, Math.round(((start + size) * 100) / rows.length)));
  }
  return { total: rows.length, success, failed: failures.length, failures };
}
