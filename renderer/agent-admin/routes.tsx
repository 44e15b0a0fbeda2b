import { MessageOutlined, RobotOutlined } from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';

export const agentAdminRoutes: AreaRoutes = {
  ai: [
    {
      path: 'models',
      element: lazyPage(() => import('./models')),
      meta: { label: 'moxingguanli', icon: <RobotOutlined />, requiredPermissions: ['m_ai_llm'] },
    },
    {
      path: 'channels',
      element: lazyPage(() => import('./channels')),
      meta: { label: 'jiqirentongdao', icon: <MessageOutlined />, requiredPermissions: ['m_ai_channel'] },
    },
  ],
};
