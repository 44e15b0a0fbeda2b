import { EditOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import { resolveRoutePath } from '../../../core/routeFilter';
import type { AppRoute } from '../../../core/routes';
import type { Navigate } from './ClientSidebar';

interface NewConversationProps {
  workspace?: AppRoute;
  onNavigate: Navigate;
}

/** The agent page starts afresh whenever its location's state carries a new `newConversation`. */
export function NewConversation({ workspace, onNavigate }: NewConversationProps) {
  const { t } = useTranslation('components/layout');
  const agent = workspace?.children?.find(({ path }) => path === 'agent');
  if (!agent) return null;
  const open = () => onNavigate(resolveRoutePath(agent.path, workspace?.path), { newConversation: Date.now() });
  return (
    <button type="button" className="yqt-new-conversation" onClick={open}>
      <EditOutlined />
      {t('xinduihua')}
    </button>
  );
}
