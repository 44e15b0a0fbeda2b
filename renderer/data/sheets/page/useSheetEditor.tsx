/*
 * Holds the state of the sheet editor that replaces the list, and decides which editor a sheet
 * goes to by its type. Visual sheets are opened by navigating to an address, workbooks are not
 * opened at all, and other sheets are read first and then shown in `page`. A confirmed save closes
 * the editor before the caller hears of it.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { type DataAssetTable, SHEET } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { sheetEditors } from '../editors';
import { useSheetSave } from '../useSheetSave';
import { readSheet } from './sheetTree';

interface SheetEditorOptions {
  canEdit: boolean;
  /** The folder of new sheets. */
  folder: Id | undefined;
  /** Told the id of a new sheet that was made alone. */
  onSaved(added: Id | undefined): Promise<void>;
}

/** Data sheets are changed in the editor of their kind: `page` takes the place of the list, others have an address. */
export function useSheetEditor({ canEdit, folder = '', onSaved }: SheetEditorOptions) {
  const { t } = useTranslation('pages/dataAsset');
  const message = useMessage();
  const navigate = useNavigate();
  const save = useSheetSave();
  // Undefined while no editor is open; without `editData` the editor makes a new sheet. The folder
  // is kept from the moment of opening, so choosing another one later doesn't change it.
  const [opened, setOpened] = useState<{ editData?: DataAssetTable; folder: Id }>();

  async function open(id: Id): Promise<void> {
    // A failed read becomes undefined and ends in the message below.
    const editData = await readSheet(id).catch(() => undefined);
    if (!editData) return void message.error(t('huoqushujubiaoxiangqingshibai'));
    // The type is checked again on the record itself, as the caller's `type` in `edit` may differ
    // from it.
    if (editData.type !== SHEET.workbook) setOpened({ editData, folder });
  }

  async function confirm(record: object, known?: DataAssetTable): Promise<boolean> {
    const saved = await save(record, known);
    // Compared with `false` itself, because an undefined id still counts as saved.
    if (saved === false) return false;
    setOpened(undefined);
    // Only a new sheet's id is passed on; after a change `onSaved` gets undefined.
    await onSaved(known ? undefined : saved);
    return true;
  }

  const Editor = sheetEditors.sheet;
  const page: ReactNode = opened && Editor && (
    <Editor
      editData={opened.editData}
      isEditMode={Boolean(opened.editData)}
      selectedKey={opened.folder}
      onConfirm={confirm}
      setAddSheetVisible={() => setOpened(undefined)}
    />
  );
  return {
    page,
    add: () => setOpened({ folder }),
    isEditable: (type: unknown) =>
      canEdit && type !== SHEET.workbook && Boolean(type === SHEET.visual ? sheetEditors.visual : Editor),
    edit(id: Id, type: unknown) {
      // Without a visual editor the address is '.', the current route.
      if (type === SHEET.visual) void navigate(sheetEditors.visual?.({ id }) ?? '.');
      else if (type !== SHEET.workbook) void open(id);
    },
  };
}
