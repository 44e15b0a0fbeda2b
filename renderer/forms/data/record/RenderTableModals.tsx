import { useEffect, useId } from 'react';
import { readLeftWork } from '../../../shell/core/leftWork';
import { useWayBack } from '../../../shell/ui/hooks/useOverlay';
import { confirmLeaving } from '../../../shell/ui/hooks/useUnsavedChanges';
import { ImportDataModal } from '../import/ImportDataModal';
import { leftImport } from '../import/outcome';
import { useRecordsTable, useTable } from '../table/RecordsTable';
import { DetailPreviewDrawer } from './DetailPreviewDrawer';
import { EditModal, type EditModalProps } from './EditModal';
import { findLeftRecord } from './leftRecord';

/** The phone's way back leads from a record to the list, and from its editor to the record. */
function WayBack({ id }: { id: string }) {
  const table = useRecordsTable();
  useWayBack(
    useTable((state) => state.detail !== undefined),
    table.closeDetail,
    `record${id}`,
  );
  useWayBack(
    useTable((state) => state.editing !== undefined),
    async () => (await confirmLeaving()) && table.closeEditor(),
    `editor${id}`,
  );
  return null;
}

/** The dialogs of a records table. Each opens with a form of its own. */
export function RenderTableModals(props: EditModalProps & { isPhone: boolean }) {
  const id = useId();
  const editing = useTable((state) => state.editing);
  const isImporting = useTable((state) => state.isImporting);
  const hasDetail = useTable((state) => state.detail !== undefined);
  const hasSchema = useTable((state) => state.schema !== undefined);
  const table = useRecordsTable();
  const { formId } = table;
  // Whoever comes back after the end of his login goes on where he was.
  useEffect(() => {
    if (!hasSchema || formId === undefined) return;
    if (readLeftWork(leftImport(formId))) table.setImporting(true);
    findLeftRecord(formId).then(
      (left) => left && table.edit(left.record),
      () => {}, // the HTTP client has told why
    );
  }, [hasSchema, formId, table]);
  return (
    <>
      {props.isPhone && <WayBack id={id} />}
      {hasDetail && <DetailPreviewDrawer can={props.can} />}
      {editing && <EditModal {...props} />}
      {isImporting && <ImportDataModal />}
    </>
  );
}
