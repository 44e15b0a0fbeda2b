import isEqual from 'lodash/isEqual';
import { useCallback, useEffect, useState } from 'react';
import type { Id } from '../../contracts/widget';
import { getReport, type ReportRecord } from '../../services/bi';
import { failureStatus } from '../../shell/core/failures';
import { onBackOnline } from '../../shell/core/networkStatus';
import { getShareUID } from '../../shell/core/shareIdentity';

interface Reading {
  id?: Id;
  report?: ReportRecord;
  /** The status of the refusal, or 0 when the server couldn't be reached. */
  failure?: number;
}

/** Refusals that end what was shown: the report has gone, or its reader may not see it any more. */
const FINAL = [403, 404];

/** What its readers see of it; the time of the last change is nothing of that. */
const isSameReport = (one: ReportRecord | undefined, other: ReportRecord): boolean =>
  one !== undefined && isEqual({ ...one, update_time: '' }, { ...other, update_time: '' });

/**
 * Reads a report; without an id, none. The last one that was asked for counts, however late others answer. Another
 * `revision` reads it again: what is the same stays the same record, and so does what the server could not give again.
 */
export function useReport(id: Id | undefined, revision = 0) {
  const [reading, setReading] = useState<Reading>({});
  const [attempt, setAttempt] = useState(0);
  useEffect(() => {
    if (id === undefined || id === '') return undefined;
    let isCurrent = true;
    const settle = (answer: Reading) => {
      if (!isCurrent) return;
      setReading((last) => {
        const known = last.id === id ? last.report : undefined;
        const isOver = answer.failure !== undefined && FINAL.includes(answer.failure);
        const keeps = known && !isOver && (!answer.report || isSameReport(known, answer.report));
        return keeps ? last : { id, ...answer };
      });
    };
    getReport(id, getShareUID(), { skipErrorMessage: true }).then(
      (report) => settle({ report }),
      (failure) => settle({ failure: failureStatus(failure) ?? 0 }),
    );
    return () => {
      isCurrent = false;
    };
  }, [id, attempt, revision]);

  const readAgain = useCallback(() => setAttempt((last) => last + 1), []);
  const retry = useCallback(() => {
    setReading({});
    readAgain();
  }, [readAgain]);
  const { report, failure } = reading.id === id ? reading : {};
  const hasFailed = failure !== undefined;
  useEffect(() => (hasFailed ? onBackOnline(retry) : undefined), [hasFailed, retry]);
  return { report, failure, retry, readAgain };
}
