/*
 * Builds the table columns for connections, plus two helpers that the details panel uses as well:
 * the name of a type and the status dot. Nothing is stored here; the caller passes in the types,
 * the running changes and the toggle handler, and has to build the columns again when one of them
 * changes.
 */
import { Switch } from 'antd';
import type { Id } from '../../../contracts/widget';
import type { Say } from '../../../locales/texts';
import type { ConnectionType, ExternalConnection } from '../../../services/externalConnection';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { StatusDot } from '../../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../../shell/ui/table/columns';

interface ColumnOptions {
  t: Say<'pages/externalConnections'>;
  types: readonly ConnectionType[];
  /**
   * Ids of connections whose switch is being saved, as text; the lookup below converts the id in
   * the same way.
   */
  changing: ReadonlySet<string>;
  canEdit: boolean;
  onToggle(connection: ExternalConnection, isActive: boolean): void;
}

/**
 * Falls back to the key itself, so a cell is not blank while the types are loading or when a type
 * is unknown.
 */
export const typeName = (types: readonly ConnectionType[], key: Id) =>
  types.find((type) => type.key === key)?.name ?? key;

/**
 * The order matters: an inactive connection shows as disabled even if its last test failed. An
 * active one counts as enabled unless that test failed, so an untested one is enabled too.
 */
export function ConnectionStatus({ connection, t }: { connection: ExternalConnection } & Pick<ColumnOptions, 't'>) {
  if (!connection.is_active) return <StatusDot>{t('status.disabled')}</StatusDot>;
  if (connection.last_test_status === 'failed') return <StatusDot type="error">{t('status.failed')}</StatusDot>;
  return <StatusDot type="success">{t('status.enabled')}</StatusDot>;
}

export const applicationColumns = ({
  t,
  types,
  changing,
  canEdit,
  onToggle,
}: ColumnOptions): DynamicColumn<ExternalConnection>[] => [
  { key: 'name', title: t('columns.name'), dataIndex: 'name', width: 180, sorter: true },
  {
    key: 'type',
    title: t('columns.type'),
    dataIndex: 'connection_type',
    width: 130,
    sorter: true,
    render: (key) => typeName(types, key as string),
  },
  {
    key: 'status',
    title: t('columns.status'),
    dataIndex: 'is_active',
    width: 110,
    // Needs the whole record, because the dot depends on `last_test_status` besides `is_active`.
    render: (_value, connection) => <ConnectionStatus connection={connection} t={t} />,
  },
  {
    key: 'enabled',
    title: t('columns.enabled'),
    dataIndex: 'is_active',
    width: 80,
    render: (isActive, connection) => (
      <Switch
        size="small"
        checked={Boolean(isActive)}
        disabled={!canEdit}
        loading={changing.has(String(connection.id))}
        aria-label={`${t('columns.enabled')} ${connection.name}`}
        onClick={(next, event) => {
          // Keeps the click from reaching the row, where it would also open or close the details.
          event.stopPropagation();
          onToggle(connection, next);
        }}
      />
    ),
  },
  {
    key: 'updated_at',
    title: t('columns.updatedAt'),
    dataIndex: 'updated_at',
    width: 140,
    sorter: true,
    render: (time) => formatTime(time as string),
  },
  { key: 'description', title: t('fields.description'), dataIndex: 'description', width: 240 },
];
