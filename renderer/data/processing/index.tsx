/*
 * Loads the table named by the route's tableId and hands it, with the preview and save calls, to a
 * workspace that does the editing. A spinner stands in before the first table arrives, and a
 * failed load becomes an alert whose button starts the same load again. Loads can overlap, so they
 * share a counter that decides which of them may still write state.
 */
import { Alert, Button, Spin } from 'antd';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useParams } from 'react-router';
import type { DataAssetTable } from '../../contracts/data';
import { getDataAssetProcessingSource, previewDataAssetProcessing } from '../../services/dataProcessing';
import { getColmunById, updateDataAssetTable } from '../../services/datasheet';
import { failureStatus, failureText } from '../../shell/core/failures';
import { forgetAnswers } from '../sheets/preview/previewCache';
import { ProcessingWorkspace } from './ProcessingWorkspace';

/** Processes one data sheet: which fields it has, of which types, and in which shape. */
export default function DataProcessingPage() {
  const { tableId } = useParams();
  const { t } = useTranslation(['pages/dataApplication', 'common']);
  const navigate = useNavigate();
  const [table, setTable] = useState<DataAssetTable>();
  const [failure, setFailure] = useState<string>();
  // Number of the newest load; one that finds another number here after an await has been
  // overtaken and must not set state.
  const turn = useRef(0);

  const load = useCallback(async () => {
    turn.current += 1;
    const own = turn.current;
    setFailure(undefined);
    try {
      const record = tableId ? await getColmunById(tableId, { skipErrorMessage: true }) : undefined;
      if (own !== turn.current) return;
      // Without a tableId no request is made, and the undefined record ends in the same text as a
      // 404.
      if (record?.id === undefined) setFailure(t('processingTableNotFound'));
      else setTable(record);
    } catch (error) {
      const isMissing = failureStatus(error) === 404;
      const reason = isMissing
        ? t('processingTableNotFound')
        : await failureText(error, t('processingLoadTableFailed'));
      // Compared here because failureText is awaited too: if load 2 began meanwhile, own is 1,
      // turn is 2, and the old reason is dropped.
      if (own === turn.current) setFailure(reason);
    }
  }, [tableId]);
  useEffect(() => {
    void load();
    return () => {
      // Moving the counter on at unmount or for another tableId leaves a running load with a
      // number that no longer matches.
      turn.current += 1;
    };
  }, [load]);

  // Tested before the table, so a failed reload replaces a workspace that was already shown.
  if (failure) {
    const retry = <Button onClick={() => void load()}>{t('common:shuaxin')}</Button>;
    return <Alert className="yqt-visual-failure" type="error" showIcon title={failure} action={retry} />;
  }
  if (!table) return <Spin className="yqt-data-spin" />;
  return (
    <ProcessingWorkspace
      key={table.id}
      tableData={table}
      sourcePreviewData={getDataAssetProcessingSource}
      processingPreviewData={previewDataAssetProcessing}
      updateDataAssetTable={updateDataAssetTable}
      onTableDataUpdate={({ id }) => forgetAnswers(id)}
      onBack={() => void navigate(-1)}
    />
  );
}
