/*
 * Lists the items that still refer to a connection and offers to delete it all the same. The
 * dialog holds no state: it is open while `references` is set, and the caller does the deletion in
 * `onForce` and clears `references` to close it.
 */
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConnectionReference, ExternalConnection } from '../../../services/externalConnection';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { StatusTag } from '../../../shell/ui/list/StatusTag';

/**
 * The refused deletion: the connection together with what refers to it. The record is kept whole
 * because the forced attempt needs its id and revision.
 */
export interface References {
  record: ExternalConnection;
  items: ConnectionReference[];
}

interface ReferencesDialogProps {
  references?: References;
  isDeleting: boolean;
  onForce(): void;
  onClose(): void;
}

/**
 * Reference types whose names become links to the data centre; names of other types stay plain
 * text.
 */
const SHEET_TYPES = ['datasheet', 'sheet', 'table'];

/** What still uses a connection that the user wants to delete. */
export function ReferencesDialog({ references, isDeleting, onForce, onClose }: ReferencesDialogProps) {
  const { t } = useTranslation('pages/externalConnections');
  // The id goes into a query string, so it is encoded; a raw `&` or `#` would cut it short.
  const nameOf = ({ type, id, name }: ConnectionReference) =>
    SHEET_TYPES.includes(type) ? (
      <Link to={`/dataspace/data-center/enterprise-data?node=${encodeURIComponent(id)}`}>{name}</Link>
    ) : (
      name
    );
  return (
    <BasicModal
      open={references !== undefined}
      title={t('references.title')}
      onCancel={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('actions.cancel')}</Button>
          <Button danger type="primary" loading={isDeleting} onClick={onForce}>
            {t('references.forceDelete')}
          </Button>
        </>
      }
    >
      <p>{t('references.note', { name: references?.record.name })}</p>
      <ul className="yqt-connection-references">
        {references?.items.map((item) => (
          <li key={`${item.type} ${item.id}`}>
            <StatusTag>{t([`references.types.${item.type}`, 'references.types.other'])}</StatusTag>
            {nameOf(item)}
          </li>
        ))}
      </ul>
    </BasicModal>
  );
}
