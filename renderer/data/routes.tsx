import { ApiOutlined, DatabaseOutlined, EyeInvisibleOutlined } from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';

export const dataRoutes: AreaRoutes = {
  settings: [
    {
      path: 'data-connections',
      element: lazyPage(() => import('./connections/databases')),
      meta: { label: 'shujukulianjie', icon: <DatabaseOutlined />, requiredPermissions: ['m_connection'] },
    },
    {
      path: 'external-connections',
      element: lazyPage(() => import('./connections/applications')),
      meta: { label: 'waibuyingyong', icon: <ApiOutlined /> },
    },
    {
      path: 'masking-rules',
      element: lazyPage(() => import('./sheets/masking')),
      meta: { label: 'shujutuomin', icon: <EyeInvisibleOutlined />, requiredPermissions: ['m_masking'] },
    },
  ],
};
