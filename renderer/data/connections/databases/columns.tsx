import type { Say } from '../../../locales/texts';
import type { DatabaseConnection } from '../../../services/datasource';
import { formatTime } from '../../../shell/ui/list/formatTime';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DatabaseIcon } from './DatabaseIcon';
import { databaseTypeName } from './types';

export const connectionColumns = (t: Say<['pages/dataConnection', 'common']>): DynamicColumn<DatabaseConnection>[] => [
  { key: 'name', title: t('fields.name'), dataIndex: 'name', width: 180, sorter: true },
  {
    key: 'type',
    title: t('fields.type'),
    dataIndex: 'ds_type',
    width: 150,
    sorter: true,
    render: (type) => (
      <span className="yqt-database-name">
        <DatabaseIcon type={type} />
        {databaseTypeName(type, t)}
      </span>
    ),
  },
  { key: 'host', title: t('fields.host'), dataIndex: 'host', width: 200 },
  { key: 'db_name', title: t('fields.database'), dataIndex: 'db_name', width: 140 },
  { key: 'user', title: t('fields.username'), dataIndex: 'username', width: 110 },
  {
    key: 'update_time',
    title: t('fields.updateTime'),
    dataIndex: 'update_time',
    width: 140,
    sorter: true,
    render: (time) => formatTime(time as string),
  },
];
