import { ApartmentOutlined, SafetyOutlined, TeamOutlined, UserOutlined } from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';

export const adminRoutes: AreaRoutes = {
  settings: [
    {
      path: 'users',
      element: lazyPage(() => import('./people/users')),
      meta: { label: 'yonghuguanli', icon: <UserOutlined />, requiredPermissions: ['m_user'] },
    },
    {
      path: 'departments',
      element: lazyPage(() => import('./people/departments')),
      meta: { label: 'bumenguanli', icon: <ApartmentOutlined />, requiredPermissions: ['m_dept'] },
    },
    {
      path: 'roles',
      element: lazyPage(() => import('./people/roles')),
      meta: { label: 'jueseguanli', icon: <TeamOutlined />, requiredPermissions: ['m_role'] },
    },
    {
      path: 'permissions',
      element: lazyPage(() => import('./permissions')),
      meta: { label: 'quanxianguanli', icon: <SafetyOutlined />, requiredPermissions: ['m_permission'] },
    },
  ],
};
