/*
 * Opens the sheet that the address names, or a new one, in the editor that fits its kind. The
 * outer component first settles whether a right is needed; only then does the inner one load the
 * record or, for a new sheet, the folder it goes to. A visual sheet is sent on to its own page, a
 * workbook gets the sheet view, and the others go to `AddSheet`. A save comes back through `save`,
 * which closes the window, reads the sheet again or moves to the new id.
 */
import { Spin } from 'antd';
import { useEffect } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { type DataAssetTable, SHEET } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { getColmunById } from '../../../services/datasheet';
import { ProtectedRoute } from '../../../shell/core/ProtectedRoute';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { closeWindow } from '../../../shell/core/windowOps';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { sheetEditors } from '../editors';
import { SheetView } from '../page/SheetView';
import { idOf, loadSheetTree } from '../page/sheetTree';
import { UnreadSheet } from '../preview/UnreadSheet';
import { useSheetSave } from '../useSheetSave';
import { AddSheet } from './AddSheet';

const { f_datasheet_add, f_datasheet_edit } = PERMISSIONS.m_datasheet;

/** The editor of data sheets in a window of its own, for the designers that use the sheet. */
export default function SheetEditorWindow() {
  const [query] = useSearchParams();
  const id = query.get('id') ?? undefined;
  // A new sheet in one's own folders needs neither a look at the tree nor a right. A new one for
  // the public place falls through to the right to add.
  const isNewAndOwn = id === undefined && query.get('source') !== 'publicsheet';
  // What the address says of a sheet may be wrong: only those in one's own folders need no right.
  const own = useLoaded(isNewAndOwn ? undefined : id, isOwnSheet);
  if (own.hasFailed) return <UnreadSheet onRetry={own.reload} />;
  // Undefined means that the answer is still due, false that the sheet is somebody else's. A test
  // for falsiness would leave the latter spinning for ever.
  if (id !== undefined && own.value === undefined) return <Spin className="yqt-data-spin" />;
  if (isNewAndOwn || own.value) return <SheetEditor />;
  return (
    <ProtectedRoute requiredPermissions={[id === undefined ? f_datasheet_add : f_datasheet_edit]}>
      <SheetEditor />
    </ProtectedRoute>
  );
}

async function isOwnSheet(id: Id): Promise<boolean> {
  // Ids are compared as text, since the address gives a string. A folder with the same id doesn't
  // count, but its children are searched.
  const has = (node: ResourceNode): boolean =>
    (!isFolder(node) && String(idOf(node)) === String(id)) || Boolean(node.children?.some(has));
  return has(await loadSheetTree('mine'));
}

function SheetEditor() {
  const [query] = useSearchParams();
  const saveSheet = useSheetSave();
  const navigate = useNavigate();
  const id = query.get('id') ?? undefined;
  const place = query.get('source') === 'publicsheet' ? 'centre' : 'mine';
  const { value: sheet, hasFailed, reload, update } = useLoaded(id, (key) => getColmunById(key));
  // Only a new sheet asks for this: it goes to the root folder of its place.
  const folder = useLoaded(id === undefined ? place : undefined, async () => (await loadSheetTree(place)).id).value;
  const isVisual = sheet?.type === SHEET.visual;
  // The address is replaced, so that going back doesn't lead here and straight on again.
  useEffect(() => {
    if (isVisual && id !== undefined) void navigate(sheetEditors.visual?.({ id }) ?? '.', { replace: true });
  }, [isVisual, id]);

  async function save(record: object, known?: DataAssetTable): Promise<unknown> {
    const saved = await saveSheet(record, known);
    // False is handed on as it came, and the window stays open.
    if (saved === false) return false;
    // After several at once there is none to stay with.
    if (saved === undefined || query.get('closeOnSave') !== '0') return closeWindow();
    // The address would stay the same, so the record is read again instead.
    if (saved === sheet?.id) return reload();
    return navigate(`?${new URLSearchParams({ ...Object.fromEntries(query), id: String(saved) })}`, { replace: true });
  }

  if (hasFailed) return <UnreadSheet onRetry={reload} />;
  // A new sheet waits for its folder, a stored one for its record. A visual one spins until the
  // navigation has taken place.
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
  // The key changes with the id and the time of the last update, so after a save the form starts
  // afresh from the stored record.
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
