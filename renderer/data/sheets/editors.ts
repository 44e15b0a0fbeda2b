/** The editors of data sheets. Each registers itself, and the pages of sheets offer what is there. */
import type { ComponentType } from 'react';
import type { DataAssetTable } from '../../contracts/data';
import type { Id } from '../../contracts/widget';

/** What the editor of queries, workbooks, web services, forms and scripts gets; it takes the place of the page. */
export interface SheetEditorProps {
  /** The sheet that is changed; absent for a new one. */
  editData?: DataAssetTable;
  isEditMode: boolean;
  /** The folder of a new sheet. */
  selectedKey: Id;
  /**
   * Saves; the editor stays open when that fails or gives false. A record with a list `sheets` makes several. `known` is
   * the sheet with which its author began, perhaps before his last login ended.
   */
  onConfirm(record: object, known?: DataAssetTable): Promise<unknown>;
  setAddSheetVisible(visible: false): void;
}

interface SheetEditors {
  sheet?: ComponentType<SheetEditorProps>;
  /** The address of the editor of a visual table; of a new one without an id. */
  visual?(at: { id?: Id; folder?: Id }): string;
  /** The address of the page on which a sheet's rows are processed. */
  processing?(id: Id): string;
}

export const sheetEditors: SheetEditors = {};

/** Called from a module that `renderer/data/routes.tsx` imports. */
export function registerSheetEditors(editors: SheetEditors): void {
  Object.assign(sheetEditors, editors);
}
