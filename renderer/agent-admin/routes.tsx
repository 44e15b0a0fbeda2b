import { MessageOutlined, RobotOutlined, TeamOutlined } from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';

export const agentAdminRoutes: AreaRoutes = {
  ai: [
    {
      path: 'models',
      element: lazyPage(() => import('./models')),
      meta: { label: 'moxingguanli', icon: <RobotOutlined />, requiredPermissions: ['m_ai_llm'] },
    },
    {
      path: 'employees',
      element: lazyPage(() => import('./employees')),
      meta: { label: 'shuziyuangong', icon: <TeamOutlined />, requiredPermissions: ['m_ai_employee'] },
    },
    {
      path: 'channels',
      element: lazyPage(() => import('./channels')),
      meta: { label: 'jiqirentongdao', icon: <MessageOutlined />, requiredPermissions: ['m_ai_channel'] },
    },
  ],
};
