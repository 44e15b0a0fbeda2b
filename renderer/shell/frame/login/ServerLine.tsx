import { CloudServerOutlined, RightOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ServerEntry } from '../../../../bridge/records';

/** Which server the login goes to, and the way to the list of servers. */
export function ServerLine({ server }: { server?: ServerEntry }) {
  const { t } = useTranslation('pages/login');
  return (
    <Link to="/client_servers" className="yqt-login-server">
      <CloudServerOutlined />
      <span className="yqt-login-server-name">
        {server ? server.name || server.url : t('shangweipeizhifuwuqi')}
        {server?.name && <small>{server.url}</small>}
      </span>
      <RightOutlined />
    </Link>
  );
}
