import { EyeInvisibleOutlined } from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';

export const dataRoutes: AreaRoutes = {
  settings: [
    {
      path: 'masking-rules',
      element: lazyPage(() => import('./sheets/masking')),
      meta: { label: 'shujutuomin', icon: <EyeInvisibleOutlined />, requiredPermissions: ['m_masking'] },
    },
  ],
};
