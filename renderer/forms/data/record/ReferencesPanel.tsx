/*
 * Shows records already loaded by the caller in a table of their own form, and prepares the link
 * that a record added there starts with.
 */
import { useMemo } from 'react';
import type { FormRecord } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';
import type { ReferenceGroup } from '../../../services/form';
import { RenderTable } from '../table/RenderTable';

interface ReferencesPanelProps extends ReferenceGroup {
  targetRecord: FormRecord;
  onRefresh(): unknown;
}

/** The records of another form that point at the open one. A new one points at it from the start. */
export function ReferencesPanel(props: ReferencesPanelProps) {
  const { form_id, source_field, display_field, records, targetRecord, onRefresh } = props;
  // Memoized because EditModal recomputes its schema when the locked fields are another array. For
  // `source_field` 'order', `display_field` 'name' and target 7, a new record starts with order =
  // { id: '7', name: … }, and that field is locked.
  const preset = useMemo(() => {
    if (!source_field) return {};
    // The values may lie under `data` or directly on the record.
    const shown = isRecord(targetRecord.data) ? targetRecord.data : targetRecord;
    const link = { id: String(targetRecord.id), ...(display_field && { [display_field]: shown[display_field] }) };
    return { createInitialValues: { [source_field]: link }, createLockedFields: [source_field] };
  }, [source_field, display_field, targetRecord]);
  return (
    <RenderTable
      form_id={form_id}
      actionMode="reference"
      enablePermission
      externalData={records}
      onRefresh={onRefresh}
      style={{ height: 'calc(100vh - 200px)' }}
      {...preset}
    />
  );
}
