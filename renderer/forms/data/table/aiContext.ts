/*
 * Gathers the table's state, the form's settings and the user's rights into one object and reports
 * it to a callback. Each part of the state is read by its own selector, the object is rebuilt only
 * when one of its parts changes, and an effect passes it on after rendering.
 */
import { useEffect, useMemo } from 'react';
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import {
  type AiSettings,
  type ApprovalSettings,
  getAiSettings,
  getApprovalSettings,
  getFormExtensions,
  getValidationSettings,
  type ValidationSettings,
} from '../../settings/records';
import type { useItemPermission } from '../itemPermission';
import { keyOfRecord } from '../model/displayRows';
import type { QueryState } from '../model/query';
import { useRecordsTable, useTable } from './RecordsTable';
import { useRecordActions } from './useRecordActions';

/** What the user sees, for an assistant beside the table. */
export interface RecordsTableAiContext extends QueryState {
  schema?: FormSchema;
  extensions: Json;
  aiSettings: AiSettings;
  approvalSettings: ApprovalSettings;
  validationSettings: ValidationSettings;
  /**
   * Each row is flat: the form's values with the record's own properties laid over them. If both
   * have a "create_time", the record's own wins.
   */
  selectedRows: Json[];
  selectedRowKeys: string[];
  currentPageData: Json[];
  pagination: { current: number; pageSize: number; total: number };
  canAdd: boolean;
  canEdit: boolean;
  canDelete: boolean;
  canImport: boolean;
  canExport: boolean;
  canApprove: boolean;
  /**
   * Needs at least one selected record. The length is tested separately, as "every" alone would be
   * true for an empty selection.
   */
  canApproveSelected: boolean;
  /** Reads the page again. */
  refresh(): Promise<void>;
}

/** A record with its values beside what the system knows of it. */
const flattenData = ({ data, ...record }: FormRecord): Json => ({ ...data, ...record });

export function useAiContext(
  onChange: ((context: RecordsTableAiContext) => void) | undefined,
  can: ReturnType<typeof useItemPermission>['can'],
): void {
  const table = useRecordsTable();
  const schema = useTable((state) => state.schema);
  const records = useTable((state) => state.records);
  const selected = useTable((state) => state.selected);
  const pagination = useTable((state) => state.pagination);
  const searchState = useTable((state) => state.searchState);
  const filterState = useTable((state) => state.filterState);
  const sortState = useTable((state) => state.sortState);
  const { mayApprove, canUseSimpleApproval } = useRecordActions();
  // The array is new on every render, so it is taken apart into five booleans that the memo below
  // can compare by value. The names on the next line must keep the order of this list, or rights
  // would be swapped.
  const rights = ['add', 'edit', 'delete', 'import', 'export'].map((right) => can(right as 'add'));
  const [canAdd = false, canEdit = false, canDelete = false, canImport = false, canExport = false] = rights;
  const context = useMemo(
    (): RecordsTableAiContext => ({
      schema,
      extensions: getFormExtensions(schema),
      aiSettings: getAiSettings(schema),
      approvalSettings: getApprovalSettings(schema),
      validationSettings: getValidationSettings(schema),
      selectedRows: selected.map(flattenData),
      selectedRowKeys: selected.map(keyOfRecord),
      currentPageData: records.map(flattenData),
      ...{ pagination, searchState, filterState, sortState },
      ...{ canAdd, canEdit, canDelete, canImport, canExport },
      canApprove: canUseSimpleApproval,
      canApproveSelected: canUseSimpleApproval && selected.length > 0 && selected.every(mayApprove),
      refresh: () => table.refresh(),
    }),
    [
      ...[table, schema, records, selected, pagination, searchState, filterState, sortState],
      ...[canAdd, canEdit, canDelete, canImport, canExport, canUseSimpleApproval, mayApprove],
    ],
  );
  // Runs again when the callback itself changes, too. A caller that passes a new function on each
  // render is told on each render, so it should pass a stable one.
  useEffect(() => onChange?.(context), [onChange, context]);
}
