import { SafetyOutlined } from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';

export const adminRoutes: AreaRoutes = {
  settings: [
    {
      path: 'permissions',
      element: lazyPage(() => import('./permissions')),
      meta: { label: 'quanxianguanli', icon: <SafetyOutlined />, requiredPermissions: ['m_permission'] },
    },
  ],
};
