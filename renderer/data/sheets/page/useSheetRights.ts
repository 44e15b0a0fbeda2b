/*
 * Answers what the user may do with data sheets: among his own every action is allowed without a
 * look at the permissions, and in the centre each one follows its own feature permission.
 */
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import type { SheetsPlace } from './sheetTree';

/**
 * Derived from the hook, so a right added there appears here too.
 */
export type SheetRights = ReturnType<typeof useSheetRights>;

/** What the user may do in the data centre; his own data are his. */
export function useSheetRights(place: SheetsPlace) {
  const { hasFeature } = useFeaturePermission();
  const may = (action: keyof typeof PERMISSIONS.m_datasheet) =>
    place === 'mine' || hasFeature(PERMISSIONS.m_datasheet[action]);
  return {
    canAdd: may('f_datasheet_add'),
    canEdit: may('f_datasheet_edit'),
    canDelete: may('f_datasheet_del'),
    canImport: may('f_datasheet_import'),
    canExport: may('f_datasheet_export'),
    canPreview: may('f_datasheet_preview'),
  };
}
