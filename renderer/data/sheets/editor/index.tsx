import { Spin } from 'antd';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import { SHEET } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import {
  addDataAssetTable,
  batchCreateExcelDataAssetTable,
  getColmunById,
  updateDataAssetTable,
} from '../../../services/datasheet';
import { closeWindow } from '../../../shell/core/windowOps';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { sheetEditors } from '../editors';
import { SheetView } from '../page/SheetView';
import { loadSheetTree } from '../page/sheetTree';
import { forgetAnswers } from '../preview/previewCache';
import { UnreadSheet } from '../preview/UnreadSheet';
import { AddSheet } from './AddSheet';

/** The editor of data sheets in a window of its own, for the designers that use the sheet. */
export default function SheetEditorWindow() {
  const [query] = useSearchParams();
  const { t } = useTranslation('pages/dataAsset');
  const message = useMessage();
  const navigate = useNavigate();
  const id = query.get('id') ?? undefined;
  const place = query.get('source') === 'publicsheet' ? 'centre' : 'mine';
  const { value: sheet, hasFailed, reload, update } = useLoaded(id, (key) => getColmunById(key));
  const folder = useLoaded(id === undefined ? place : undefined, async () => (await loadSheetTree(place)).id).value;
  const isVisual = sheet?.type === SHEET.visual;
  useEffect(() => {
    if (isVisual && id !== undefined) void navigate(sheetEditors.visual?.({ id }) ?? '.', { replace: true });
  }, [isVisual, id]);

  async function save(record: object, isEdit: boolean): Promise<void> {
    let saved: Id | undefined = id;
    try {
      if (isEdit && id !== undefined) await updateDataAssetTable({ id, params: record });
      else if ('sheets' in record) await batchCreateExcelDataAssetTable(record as never);
      else saved = (await addDataAssetTable(record)).id;
    } catch (failure) {
      message.error(t(isEdit ? 'bianjishujubiaoshibai' : 'tianjiashujubiaoshibai'));
      throw failure;
    }
    message.success(t(isEdit ? 'bianjishujubiaochenggong' : 'tianjiashujubiaochenggong'));
    if (query.get('closeOnSave') !== '0') return closeWindow();
    if (saved === undefined) return;
    forgetAnswers(saved);
    if (saved === id) await reload();
    else
      void navigate(`?${new URLSearchParams({ ...Object.fromEntries(query), id: String(saved) })}`, { replace: true });
  }

  if (hasFailed) return <UnreadSheet onRetry={reload} />;
  if (isVisual || (id === undefined ? folder === undefined : !sheet)) return <Spin className="yqt-data-spin" />;
  if (sheet?.type === SHEET.workbook) {
    return (
      <EditorShell title={sheet.name} contentClassName="yqt-sheet-editor-view">
        <SheetView
          sheet={sheet}
          hasFailed={false}
          canEdit
          onReload={() => void reload()}
          onSaved={(change) => update((shown) => ({ ...shown, ...change }))}
        />
      </EditorShell>
    );
  }
  return (
    <AddSheet
      key={`${sheet?.id} ${sheet?.update_time}`}
      editData={sheet}
      isEditMode={sheet !== undefined}
      selectedKey={sheet?.folder ?? folder ?? ''}
      onConfirm={save}
      setAddSheetVisible={closeWindow}
    />
  );
}
