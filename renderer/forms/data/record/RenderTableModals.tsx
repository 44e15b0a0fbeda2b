import { ImportDataModal } from '../import/ImportDataModal';
import { useTable } from '../table/RecordsTable';
import { DetailPreviewDrawer } from './DetailPreviewDrawer';
import { EditModal, type EditModalProps } from './EditModal';

/** The dialogs of a records table. Each opens with a form of its own. */
export function RenderTableModals(props: EditModalProps) {
  const editing = useTable((state) => state.editing);
  const isImporting = useTable((state) => state.isImporting);
  const hasDetail = useTable((state) => state.detail !== undefined);
  return (
    <>
      {hasDetail && <DetailPreviewDrawer can={props.can} />}
      {editing && <EditModal {...props} />}
      {isImporting && <ImportDataModal />}
    </>
  );
}
