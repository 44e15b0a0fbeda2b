/*
 * Links to the server list and shows the active server, by name and address or by address alone,
 * or says that it does not answer.
 */
import { CloudServerOutlined, RightOutlined } from '@ant-design/icons';
import { useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ServerEntry } from '../../../../bridge/records';
import { networkStatus } from '../../core/networkStatus';

/** Which server the login goes to, and the way to the list of servers. */
export function ServerLine({ server }: { server?: ServerEntry }) {
  const { t } = useTranslation('pages/login');
  // React compares this value after each report from networkStatus and renders the line again when
  // it has changed.
  const isOnline = useSyncExternalStore(networkStatus.subscribe, () => networkStatus.isOnline);
  // Without a server this is falsy even offline, and the line says that none is configured.
  const isLost = server && !isOnline;
  return (
    <Link to="/client_servers" className="yqt-login-server">
      <CloudServerOutlined />
      {isLost ? (
        <span role="alert" className="yqt-login-server-lost">
          {t('fuwuqimeiyouhuiying', { name: server.name || server.url })}
        </span>
      ) : (
        <span className="yqt-login-server-name">
          {server ? server.name || server.url : t('shangweipeizhifuwuqi')}
          {server?.name && <small>{server.url}</small>}
        </span>
      )}
      <RightOutlined />
    </Link>
  );
}
