import { Spin } from 'antd';
import { useEffect } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { SHEET } from '../../../contracts/data';
import { getColmunById } from '../../../services/datasheet';
import { ProtectedRoute } from '../../../shell/core/ProtectedRoute';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { closeWindow } from '../../../shell/core/windowOps';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { sheetEditors } from '../editors';
import { SheetView } from '../page/SheetView';
import { loadSheetTree } from '../page/sheetTree';
import { UnreadSheet } from '../preview/UnreadSheet';
import { useSheetSave } from '../useSheetSave';
import { AddSheet } from './AddSheet';

const { f_datasheet_add, f_datasheet_edit } = PERMISSIONS.m_datasheet;

/** The editor of data sheets in a window of its own, for the designers that use the sheet. */
export default function SheetEditorWindow() {
  const [query] = useSearchParams();
  if (query.get('source') !== 'publicsheet') return <SheetEditor />;
  return (
    <ProtectedRoute requiredPermissions={[query.has('id') ? f_datasheet_edit : f_datasheet_add]}>
      <SheetEditor />
    </ProtectedRoute>
  );
}

function SheetEditor() {
  const [query] = useSearchParams();
  const saveSheet = useSheetSave();
  const navigate = useNavigate();
  const id = query.get('id') ?? undefined;
  const place = query.get('source') === 'publicsheet' ? 'centre' : 'mine';
  const { value: sheet, hasFailed, reload, update } = useLoaded(id, (key) => getColmunById(key));
  const folder = useLoaded(id === undefined ? place : undefined, async () => (await loadSheetTree(place)).id).value;
  const isVisual = sheet?.type === SHEET.visual;
  useEffect(() => {
    if (isVisual && id !== undefined) void navigate(sheetEditors.visual?.({ id }) ?? '.', { replace: true });
  }, [isVisual, id]);

  async function save(record: object): Promise<void> {
    const saved = await saveSheet(record, id);
    // After several at once there is none to stay with.
    if (saved === undefined || query.get('closeOnSave') !== '0') return closeWindow();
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
