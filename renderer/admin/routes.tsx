/*
 * Declares the administration pages as route tables, grouped by the area of the shell they belong
 * to. Each element is a dynamic import wrapped in `lazyPage`, so no page is imported statically
 * here and a bundler can split each one off. The meta of an entry holds its label, icon and
 * required permissions; the tables only state these and check nothing themselves. The settings
 * list serves twice: as routes, and as the source of the permissions for the overview page that
 * stands in front of them.
 */
import {
  ApartmentOutlined,
  AppstoreOutlined,
  AuditOutlined,
  BankOutlined,
  BgColorsOutlined,
  CopyrightOutlined,
  DashboardOutlined,
  DatabaseOutlined,
  DeleteOutlined,
  DesktopOutlined,
  FileTextOutlined,
  IdcardOutlined,
  NotificationOutlined,
  RobotOutlined,
  SafetyOutlined,
  TeamOutlined,
  UserOutlined,
} from '@ant-design/icons';
import type { PermissionId } from '../contracts/permissions';
import { type AppRoute, type AreaRoutes, lazyPage } from '../shell/core/routes';

/**
 * The settings pages without their index route. That one is added in `adminRoutes`, because its
 * permissions are collected from this list and have to exist first. A page added here is therefore
 * counted for the overview as well: `['m_user']` and `['m_dept']` of the first two entries become
 * `['m_user', 'm_dept', ...]` in `anyOfThem`, and an entry without `requiredPermissions` would add
 * nothing. Paths have no leading slash. `audit-log` also occurs in the `server` list, where it
 * leads to another page under another permission.
 */
const settings: AppRoute[] = [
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
  {
    path: 'user-attributes',
    element: lazyPage(() => import('./settings/user-attributes')),
    meta: { label: 'yonghushuxing', icon: <IdcardOutlined />, requiredPermissions: ['m_user_extension'] },
  },
  {
    path: 'organisation',
    element: lazyPage(() => import('./settings/organisation')),
    meta: { label: 'zuzhixinxi', icon: <BankOutlined />, requiredPermissions: ['m_org'] },
  },
  {
    path: 'appearance',
    element: lazyPage(() => import('./settings/appearance')),
    meta: { label: 'dengluwaiguan', icon: <BgColorsOutlined />, requiredPermissions: ['m_appearance'] },
  },
  {
    path: 'watermark',
    element: lazyPage(() => import('./settings/watermark')),
    meta: { label: 'shuiyin', icon: <CopyrightOutlined />, requiredPermissions: ['m_watermark'] },
  },
  {
    path: 'announcements',
    element: lazyPage(() => import('./settings/announcements')),
    meta: { label: 'gonggao', icon: <NotificationOutlined />, requiredPermissions: ['m_notice'] },
  },
  {
    path: 'sessions',
    element: lazyPage(() => import('./records/sessions')),
    meta: { label: 'dengluhuihua', icon: <DesktopOutlined />, requiredPermissions: ['m_session'] },
  },
  {
    path: 'audit-log',
    element: lazyPage(() => import('./records/audit-log')),
    meta: { label: 'shenjirizhi', icon: <AuditOutlined />, requiredPermissions: ['m_log'] },
  },
  {
    path: 'recycle-bin',
    element: lazyPage(() => import('./records/recycle-bin')),
    meta: { label: 'huishouzhan', icon: <DeleteOutlined />, requiredPermissions: ['m_recycle'] },
  },
];

/** Whoever may see one of the pages begins with the overview. */
const anyOfThem: PermissionId[] = settings.flatMap(({ meta }) => meta?.requiredPermissions ?? []);

/** The console of whoever runs the server. */
const server: AppRoute[] = [
  {
    index: true,
    element: lazyPage(() => import('./server')),
    meta: { label: 'gailan', icon: <DashboardOutlined />, requiredPermissions: ['m_server'] },
  },
  {
    path: 'organization-manage',
    element: lazyPage(() => import('./server/organisations')),
    meta: { label: 'zuzhiguanli', icon: <ApartmentOutlined />, requiredPermissions: ['m_server'] },
  },
  {
    path: 'user-manage',
    element: lazyPage(() => import('./server/accounts')),
    meta: { label: 'zhanghaoguanli', icon: <UserOutlined />, requiredPermissions: ['m_server'] },
  },
  {
    path: 'agent-manage',
    element: lazyPage(() => import('./server/agents')),
    meta: { label: 'zhinengtiguanli', icon: <RobotOutlined />, requiredPermissions: ['m_server'] },
  },
  {
    path: 'integration-app',
    element: lazyPage(() => import('./server/apps')),
    meta: { label: 'jichengyingyong', icon: <AppstoreOutlined />, requiredPermissions: ['m_server'] },
  },
  {
    path: 'audit-log',
    element: lazyPage(() => import('./server/operations')),
    meta: { label: 'caozuorizhi', icon: <AuditOutlined />, requiredPermissions: ['m_server'] },
  },
  {
    path: 'server-log',
    element: lazyPage(() => import('./server/log')),
    meta: { label: 'fuwuqirizhi', icon: <FileTextOutlined />, requiredPermissions: ['m_server'] },
  },
  {
    path: 'backups',
    element: lazyPage(() => import('./server/backups')),
    meta: { label: 'beifen', icon: <DatabaseOutlined />, requiredPermissions: ['m_server'] },
  },
];

/**
 * The routes handed to the shell, by area. The `recycle-bin` of `workspace` shares its path with
 * the one in `settings` but loads a different component and names no permission. In `settings` the
 * index route comes first with the collected permissions, followed by the pages themselves.
 * `admin` takes the server list as it stands, in which each entry, the index included, asks for
 * `m_server`. The one `framed` page is marked hidden and has neither label nor icon.
 */
export const adminRoutes: AreaRoutes = {
  workspace: [
    {
      path: 'recycle-bin',
      element: lazyPage(() => import('./records/recycle-bin/DataApplicationRecycleBin')),
      meta: { label: 'huishouzhan' },
    },
  ],
  settings: [
    {
      index: true,
      element: lazyPage(() => import('./overview')),
      meta: { label: 'gailan', icon: <DashboardOutlined />, requiredPermissions: anyOfThem },
    },
    ...settings,
  ],
  admin: server,
  framed: [
    {
      path: 'notices',
      element: lazyPage(() => import('./settings/announcements/MyNotice')),
      meta: { hidden: true },
    },
  ],
};
