import type { Id } from '../../../contracts/widget';
import { getFormDataAPI, sumbitBatchFormAPI } from '../../../services/form';
import { failureStatus, hasEndedInFault, isUnanswered } from '../../../shell/core/failures';
import { reasonOf } from '../reasonOf';
import { findRecords } from '../record/saveRecord';
import type { ImportRow } from './mapping';

const BATCH_LIMIT = 100;
/** A gateway gives up on a slow server before that has stored the rows: between the looks for them it gets some time. */
const PAUSES_MS = [1000, 3000, 6000, 10_000];
/** One row that a server stumbles over is found by then; a server that fails on all rows isn't asked about each. */
const MOST_FAULTS = Math.ceil(Math.log2(BATCH_LIMIT));

export interface ImportResult {
  success: number;
  /** The rows that the server didn't take, and what it said. */
  failures: { row: number; reason: string }[];
  /** Rows without an answer, of which nobody can tell whether the server has or will have them. */
  unknown: number[];
}

interface ImportRequest {
  formId: Id;
  rows: readonly ImportRow[];
  /** How many rows go together; with 1 they go one by one. */
  size?: number;
  /** `soFar` tells how the import stands at any time, and names the rows that were not sent yet with a reason. */
  onProgress?(percent: number, soFar: (reason: string) => ImportResult): void;
  /** Ends the import after the slice under way; the other rows are named with its reason. */
  signal?: AbortSignal;
  pauses?: readonly number[];
}

/** Nothing where the server doesn't tell. */
const countRecords = (formId: Id): Promise<number | undefined> =>
  getFormDataAPI(formId, { p: 1, count: 1 }, { skipErrorMessage: true }).then(
    ({ count }) => count,
    () => undefined,
  );

/** Of these rows the server has all or none. */
const areAmongNewest = (formId: Id, rows: readonly ImportRow[], newest: number): Promise<boolean> =>
  findRecords(
    formId,
    rows.map(({ data }) => data),
    newest,
  ).then(
    (found) => found.some(Boolean),
    () => false,
  );

const pause = (ms: number, signal?: AbortSignal) =>
  new Promise<void>((resolve) => {
    if (signal?.aborted) return resolve();
    const timer = setTimeout(resolve, ms);
    signal?.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });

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
  pauses = PAUSES_MS,
}: ImportRequest): Promise<ImportResult> {
  const failures: ImportResult['failures'] = [];
  const lost: (readonly ImportRow[])[] = [];
  let success = 0;
  /** How many rows the server is asked to take just now. */
  let underWay = 0;
  /** Why nothing more is sent. */
  let end: string | undefined;
  /** How often the server has ended with a fault since it last took rows. */
  let faults = 0;

  /** Rows are sent in their order: those without an outcome are the last ones. */
  function soFar(reason: string): ImportResult {
    const rest = rows.slice(success + failures.length + lost.flat().length);
    const named = [...failures, ...rest.slice(underWay).map(({ row }) => ({ row, reason }))];
    const unknown = [...lost.flat(), ...rest.slice(0, underWay)].map(({ row }) => row);
    return { success, failures: named, unknown };
  }
  onProgress?.(0, soFar);
  const before = await countRecords(formId);

  /** Whoever imports a file again has the same rows from the first time: only what is new since then counts. */
  async function haveArrived(slice: readonly ImportRow[]): Promise<boolean | undefined> {
    const now = await countRecords(formId);
    if (before === undefined || now === undefined) return undefined;
    const added = now - before - success;
    return added >= slice.length && areAmongNewest(formId, slice, added);
  }

  async function findLost(slice: readonly ImportRow[], failure: unknown): Promise<void> {
    const reason = await reasonOf(failure);
    const hasEnded = hasEndedInFault(failure);
    let isThere = await haveArrived(slice);
    for (const ms of hasEnded ? [] : pauses) {
      if (isThere || signal?.aborted) break;
      await pause(ms, signal);
      isThere = await haveArrived(slice);
    }
    if (isThere) success += slice.length;
    else if (hasEnded && isThere === false) {
      // Rows go out again only where nothing at all has come.
      const hasNone = (await countRecords(formId)) === before! + success;
      return refuse(slice, reason, hasNone && ++faults <= MOST_FAULTS);
    } else lost.push(slice);
    // Of a server out of reach all further rows would be as unknown.
    if (isThere === undefined && !hasEnded) end = reason;
  }

  /** The server has none of these rows. Some of them may be fine. */
  async function refuse(slice: readonly ImportRow[], reason: string, isAboutRows: boolean): Promise<void> {
    if (!isAboutRows || slice.length === 1) {
      failures.push(...slice.map(({ row }) => ({ row, reason })));
      return;
    }
    const middle = Math.ceil(slice.length / 2);
    await send(slice.slice(0, middle));
    await send(slice.slice(middle));
  }

  async function send(slice: readonly ImportRow[]): Promise<void> {
    const stopped = signal?.aborted ? String(signal.reason) : end;
    if (stopped !== undefined) {
      failures.push(...slice.map(({ row }) => ({ row, reason: stopped })));
      return;
    }
    underWay = slice.length;
    try {
      await sumbitBatchFormAPI(
        formId,
        slice.map(({ data }) => data),
        { skipErrorMessage: true },
      );
      success += slice.length;
      faults = 0;
    } catch (failure) {
      if (isUnanswered(failure)) return findLost(slice, failure);
      underWay = 0;
      const isAboutUser = [401, 403].includes(failureStatus(failure) ?? 0);
      await refuse(slice, await reasonOf(failure), !isAboutUser);
    }
  }
  for (let start = 0; start < rows.length; start += size) {
    await send(rows.slice(start, start + size));
    underWay = 0;
    onProgress?.(Math.min(100, Math.round(((start + size) * 100) / rows.length)), soFar);
  }
  for (const slice of [...lost]) {
    // The later ones took their time, too.
    if (end || !(await haveArrived(slice))) continue;
    lost.splice(lost.indexOf(slice), 1);
    success += slice.length;
  }
  return soFar('');
}
