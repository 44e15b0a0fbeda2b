import { Spin } from 'antd';
import { useTranslation } from 'react-i18next';
import type { TextKey } from '../../../locales/texts';
import type { DatabaseConnection } from '../../../services/datasource';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { type Detail, DetailList } from '../../parts/DetailList';
import { EDIT_PASSWORD_MASK, maskConnectionString, normalizeSoftVersionValue, settingsOf } from './request';
import { databaseTypeName } from './types';

interface DatabaseDetailProps {
  connection?: DatabaseConnection;
  hasFailed: boolean;
  onRetry(): void;
}

/** A connection as it is stored, with its secrets masked. */
export function DatabaseDetail({ connection, hasFailed, onRetry }: DatabaseDetailProps) {
  const { t } = useTranslation(['pages/dataConnection', 'common']);
  if (hasFailed) return <LoadFailed title={t('loadFailed')} onRetry={onRetry} />;
  if (!connection) return <Spin className="yqt-data-spin" />;

  const { ds_type, host, port, username, db_name, charset, auth_source, odbc_driver, note } = connection;
  const shown: Record<ReturnType<typeof settingsOf>[number], Detail['value']> = {
    host,
    port,
    username,
    password: EDIT_PASSWORD_MASK,
    db_name,
    charset,
    auth_source,
    odbc_driver,
    odbc_cus_config: undefined,
    odbc_conn_str: maskConnectionString(connection.odbc_conn_str),
  };
  const settings = settingsOf(ds_type, connection.odbc_cus_config).filter((name) => name !== 'odbc_cus_config');
  return (
    <>
      <DetailList
        title={t('sections.basic')}
        items={[
          { key: 'type', label: t('fields.type'), value: databaseTypeName(ds_type, t) },
          {
            key: 'software',
            label: t('fields.software'),
            value: normalizeSoftVersionValue(connection.soft_version ?? connection.soft_categories),
          },
          { key: 'note', label: t('fields.note'), value: note },
          { key: 'time', label: t('fields.updateTime'), value: formatTime(connection.update_time) },
        ]}
      />
      <DetailList
        title={t('sections.connection')}
        items={settings.map((name) => ({ key: name, label: t(LABELS[name]), value: shown[name] }))}
      />
    </>
  );
}

const LABELS: Record<ReturnType<typeof settingsOf>[number], TextKey<'pages/dataConnection'>> = {
  host: 'fields.host',
  port: 'fields.port',
  username: 'fields.username',
  password: 'fields.password',
  db_name: 'fields.database',
  charset: 'fields.charset',
  auth_source: 'fields.authSource',
  odbc_cus_config: 'fields.odbcOwnString',
  odbc_driver: 'fields.odbcDriver',
  odbc_conn_str: 'fields.odbcString',
};
