/*
 * Loads the first rows of a sheet and hands the view one sorted page of them, with the functions
 * that change it. Entered values live in state; mounting, apply and reset copy them to a ref, and
 * request sends what that ref holds. The answer then runs through tableOf and pageOf, which need
 * no server. Requests are numbered, and an answer counts only while its number is the current one.
 * An answer that is known already shows at once and is asked for again in the background.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, ParamValues, PreviewAnswer } from '../../../contracts/data';
import { getDataAssetTableData, updateDataAssetTable } from '../../../services/datasheet';
import { failureText } from '../../../shell/core/failures';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { listText } from '../../../shell/core/translations';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { buildParams, cacheKey, initialValues, missingParams, normalizePreviewRow, paramsKey } from './parameters';
import { keepAnswer, knownAnswer } from './previewCache';
import { columnsOf, pageOf, type Sorting, sortRows, validColumns } from './previewTable';

/** Whoever steps through many sheets asks for the last one only. */
const PATIENCE_MS = 300;
const PAGE_SIZE = 20;

interface Applied {
  params: ParamValues;
  /** By which the server finds the cache entry that it is filling. */
  rid?: string;
}

interface PreviewOptions {
  sheet: DataAssetTable;
  /** Whether there are rows to show. */
  onDataLoaded?(hasData: boolean): void;
}

/** The first rows of one sheet. Paging and sorting work on what is loaded; only new parameters or a new count ask again. */
export function usePreview({ sheet, onDataLoaded }: PreviewOptions) {
  const { t } = useTranslation('pages/dataApplication');
  const message = useMessage();
  const { id, type, columns: sheetColumns, params: definitions = [] } = sheet;
  const definitionsKey = paramsKey(definitions);
  const [values, setValues] = useState(() => initialValues(definitions));
  const [previewRows, setPreviewRows] = useState(() => normalizePreviewRow(sheet.preview_rows));
  // The row count is no part of this key, so a kept answer may have fewer or more rows than are
  // wanted now, until the request on mounting replaces it. With a required parameter missing,
  // nothing is looked up.
  const [answer, setAnswer] = useState(() =>
    missingParams(definitions, initialValues(definitions)).length
      ? undefined
      : knownAnswer(cacheKey(id, buildParams(definitions, initialValues(definitions)), definitionsKey)),
  );
  const [sorting, setSorting] = useState<Sorting>();
  const [paging, setPaging] = useState({ current: 1, pageSize: PAGE_SIZE });
  const [loading, setLoading] = useState(false);
  const [failure, setFailure] = useState<string>();
  // What was last applied, as against what is being typed. Retrying and changing the row count
  // send this, so half-entered values don't slip into them.
  const applied = useRef<Applied>({ params: [] });
  const turn = useRef(0);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  /** What comes in the background leaves the reader's page and order alone. */
  async function request(rows: number, { keepsView = false } = {}): Promise<void> {
    clearTimeout(timer.current);
    turn.current += 1;
    // If request 2 starts while 1 is under way, turn is 2 and the answer to 1 is dropped at the
    // check below. The loading flag is then left to request 2.
    const own = turn.current;
    const { params, rid } = applied.current;
    setLoading(true);
    setFailure(undefined);
    try {
      const loaded = await getDataAssetTableData(
        { type: 'sheet', data_sheet: id, preview_rows: rows, runtime_params: params, rid },
        { skipErrorMessage: true },
      );
      if (own !== turn.current) return;
      keepAnswer(cacheKey(id, params, definitionsKey), id, loaded);
      setAnswer(loaded);
      if (!keepsView) showFirstPage();
      onDataLoaded?.(true);
    } catch (error) {
      // Getting the text of the failure takes time as well, so the turn is compared after it. Rows
      // from an earlier answer stay in place.
      const reason = await failureText(error, t('preview.failed'));
      if (own === turn.current) setFailure(reason);
    }
    if (own === turn.current) setLoading(false);
  }

  function showFirstPage(): void {
    setSorting(undefined);
    setPaging(({ pageSize }) => ({ current: 1, pageSize }));
  }

  function take(entered: typeof values): void {
    const params = buildParams(definitions, entered);
    applied.current = { params, rid: params.length ? crypto.randomUUID().replaceAll('-', '') : undefined };
  }

  function empty(): void {
    clearTimeout(timer.current);
    turn.current += 1; // answers on their way come too late
    setLoading(false);
    setFailure(undefined);
    setAnswer(undefined);
    showFirstPage();
    onDataLoaded?.(false);
  }

  // Runs on mounting only, so a caller that shows another sheet has to mount the hook anew.
  // Leaving clears the waiting timer and raises the turn, which makes answers under way too old.
  useEffect(() => {
    take(values);
    if (missingParams(definitions, values).length) onDataLoaded?.(false);
    else if (answer) {
      onDataLoaded?.(true);
      void request(previewRows, { keepsView: true });
    } else {
      // Loading is set before the wait, or the view would look idle for the first 300 ms.
      setLoading(true);
      timer.current = setTimeout(() => void request(previewRows), PATIENCE_MS);
    }
    return () => {
      clearTimeout(timer.current);
      turn.current += 1;
    };
  }, []);

  // The listener below outlives single renders; through this ref it calls the newest request
  // instead of the one it was set up with.
  const latest = useRef(request);
  latest.current = request;
  const hasFailed = failure !== undefined;
  useEffect(() => {
    if (hasFailed) return onBackOnline(() => void latest.current(previewRows));
  }, [hasFailed, previewRows]);

  function apply(): void {
    const missing = missingParams(definitions, values);
    if (missing.length) return void message.error(t('preview.missing', { names: listText(missing) }));
    take(values);
    void request(previewRows);
  }

  function reset(): void {
    const first = initialValues(definitions);
    setValues(first);
    // The defaults are handed over directly, because values still holds the old entries until the
    // next render.
    take(first);
    if (missingParams(definitions, first).length) empty();
    else void request(previewRows);
  }

  function changePreviewRows(text: unknown): void {
    const rows = normalizePreviewRow(text);
    setPreviewRows(rows);
    // Who may not change the sheet gets the rows all the same, without a message.
    const change = { type, data_sheet: id, preview_rows: rows };
    updateDataAssetTable({ id, params: change }, { skipErrorMessage: true }).catch(() => {});
    // The new count goes in as an argument, since previewRows changes with the next render only.
    // The request doesn't wait for the sheet to be saved.
    void request(rows);
  }

  // Kept apart from paging, so that turning a page doesn't sort the rows again.
  const table = useMemo(() => tableOf(answer, sheetColumns, sorting), [answer, sheetColumns, sorting]);
  const total = answer?.count ?? table.rows.length;
  const shown = useMemo(() => pageOf(table.rows, { ...paging, total }), [table, paging, total]);
  return {
    ...{ values, setValues, apply, reset, previewRows, changePreviewRows, sorting, setSorting, loading, failure },
    retry: () => request(previewRows),
    columns: table.columns,
    pageRows: shown.rows,
    paging: { ...paging, current: shown.page, total },
    setPaging,
    totalCount: answer?.total_count ?? answer?.count,
    updateTime: answer?.data_update_time,
  };
}

/**
 * Before there is an answer, the sheet's valid columns give an empty table its head.
 */
function tableOf(answer: PreviewAnswer | undefined, sheetColumns: DataAssetTable['columns'], sorting?: Sorting) {
  if (!answer) return { columns: validColumns(sheetColumns), rows: [] };
  const columns = columnsOf(answer, sheetColumns);
  return { columns, rows: sortRows(answer.data ?? [], columns, sorting) };
}
