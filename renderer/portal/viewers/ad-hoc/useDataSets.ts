/*
 * Reads the present fields of each data set by its id and lays them over the stored ones. The
 * `sheets` map holds an answer or 'lost' per id, and ids without an entry are the missing ones
 * that the first effect requests. Retrying deletes the lost entries, which makes them missing
 * again and so sets off the same effect.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { AdHocDataSet } from '../../../contracts/workspace';
import { normalizeDataSet } from '../../../dashboard/adhoc/workspace/dataSets';
import { getColmunById } from '../../../services/datasheet';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { getShareUID } from '../../../shell/core/shareIdentity';

/**
 * The data sets of an analysis with the fields that their sheets have now. One that can't be read keeps the fields that were
 * stored, and is read again when the server is back.
 */
export function useDataSets(chosen: readonly AdHocDataSet[]) {
  const [sheets, setSheets] = useState<ReadonlyMap<string, AdHocDataSet | 'lost'>>(new Map());
  const ids = [...new Set(chosen.map(({ id }) => String(id)))];
  // Joined into a string so that the effect compares content: "12,15" stays equal across renders,
  // where a new array would not. Ids must not contain a comma.
  const missing = ids.filter((id) => !sheets.has(id)).join();

  useEffect(() => {
    let isCurrent = true;
    for (const id of missing.split(',').filter(Boolean)) {
      // Builds on the latest map, so answers that arrive together don't overwrite each other.
      // Nothing is stored once the effect has been cleaned up.
      const settle = (sheet: AdHocDataSet | 'lost') =>
        isCurrent && setSheets((known) => new Map([...known, [id, sheet]]));
      getColmunById(id, { share_uid: getShareUID(), skipErrorMessage: true }).then(
        (sheet) => settle(normalizeDataSet({ id, name: '', fields: [], params: [] }, sheet)),
        () => settle('lost'),
      );
    }
    return () => {
      isCurrent = false;
    };
  }, [missing]);

  const retry = useCallback(
    () => setSheets((known) => new Map([...known].filter(([, sheet]) => sheet !== 'lost'))),
    [],
  );
  const hasLost = ids.some((id) => sheets.get(id) === 'lost');
  useEffect(() => (hasLost ? onBackOnline(retry) : undefined), [hasLost, retry]);

  const dataSets = useMemo(
    () =>
      chosen.map((dataSet): AdHocDataSet => {
        const sheet = sheets.get(String(dataSet.id));
        if (!sheet || sheet === 'lost')
          return { ...dataSet, fields: dataSet.fields ?? [], params: dataSet.params ?? [] };
        // A sheet without a name keeps the stored one.
        return { ...dataSet, name: sheet.name || dataSet.name, fields: sheet.fields, params: sheet.params };
      }),
    [chosen, sheets],
  );
  // A lost id has an entry too, so a failed read ends the loading; a retry turns it on again.
  return { dataSets, isLoading: missing !== '', hasLost, retry };
}
