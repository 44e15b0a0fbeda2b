/*
 * Declares the pages of two areas, `ai` and `workspace`, as plain data. An entry ties a path to a
 * page and to `meta`, which holds its label and, where given, an icon, the permissions it requires
 * and whether it is hidden. The same path can stand in both areas: `knowledge` leads to one page
 * under `ai` and to another under `workspace`.
 */
import {
  ApiOutlined,
  BookOutlined,
  MessageOutlined,
  RobotOutlined,
  TeamOutlined,
  ToolOutlined,
} from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';

/**
 * The import sits inside a function, so a page's module is loaded when that function is called and
 * not together with this table. A static import of a page would undo that. Entries without
 * `requiredPermissions` name no permission at all.
 */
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
    {
      path: 'skills',
      element: lazyPage(() => import('./skills/management')),
      meta: { label: 'jinengguanli', icon: <ToolOutlined />, requiredPermissions: ['m_ai_skill'] },
    },
    {
      path: 'connectors',
      element: lazyPage(() => import('./connectors/catalogue')),
      meta: { label: 'lianjieqi', icon: <ApiOutlined />, requiredPermissions: ['m_ai_connector'] },
    },
    {
      path: 'knowledge',
      element: lazyPage(() => import('./knowledge/OrganisationKnowledge')),
      meta: { label: 'qiyezhishiku', icon: <BookOutlined />, requiredPermissions: ['m_ai_knowledge'] },
    },
  ],
  workspace: [
    {
      path: 'knowledge',
      element: lazyPage(() => import('./knowledge/UserKnowledge')),
      meta: { label: 'wodezhishiku' },
    },
    {
      path: 'agent/automation',
      element: lazyPage(() => import('./tasks/runs')),
      meta: { label: 'zidonghuarenwu', hidden: true, requiredPermissions: ['m_ai_task'] },
    },
    {
      path: 'agent/skills',
      element: lazyPage(() => import('./skills/mine')),
      meta: { label: 'jinengyulianjieqi', hidden: true },
    },
    {
      path: 'agent/memories',
      element: lazyPage(() => import('./memories')),
      meta: { label: 'jiyi', hidden: true, requiredPermissions: ['m_ai_memory'] },
    },
  ],
};
