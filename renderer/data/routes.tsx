/*
 * Collects the routes of the data area in one object, grouped by the section of the shell that
 * shows them. Each element written here comes from lazyPage around an import() callback, so
 * importing this module does not itself pull in the pages' code. Entries with a label carry their
 * menu text and mostly an icon, while hidden ones are reached by path. Importing the module also
 * registers the datasheet viewer and runs the sheet editor's register module.
 */
import {
  ApiOutlined,
  BranchesOutlined,
  DatabaseOutlined,
  EyeInvisibleOutlined,
  LineChartOutlined,
} from '@ant-design/icons';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';
import { registerViewer } from '../shell/ui/viewers';
import { jobRoutes, messageEditorRoute } from './jobs/routes';
import './sheets/editor/register';

// Runs as a side effect of importing this module. The viewer is handed over as an import()
// callback, so its code need not be loaded at this point.
registerViewer('datasheet', () => import('./sheets/preview/SheetViewer'));

// One element, so that a change of the tab keeps the page.
const flowPages = lazyPage(() => import('./flows/project'));

/**
 * The three project views share flowPages and differ only in path and permission: 'scenes' becomes
 * project/:appid/scenes with m_kr, while 'summary' and 'runs' need f_kr_flow_log. Paths under
 * windows start with a slash, unlike those written out in the other groups.
 */
export const dataRoutes: AreaRoutes = {
  workspace: [
    {
      path: 'dataset',
      element: lazyPage(() => import('./sheets/page/MyData')),
      meta: { label: 'wodeshuju' },
    },
  ],
  dataspace: [
    {
      path: 'data-center/enterprise-data',
      element: lazyPage(() => import('./sheets/page')),
      meta: { label: 'shujuzhongxin', icon: <DatabaseOutlined />, requiredPermissions: ['m_datasheet'] },
    },
    {
      path: 'data-center/enterprise-data/visual-data-table/:id?',
      element: lazyPage(() => import('./visual')),
      meta: { hidden: true, requiredPermissions: ['f_datasheet_add', 'f_datasheet_edit'] },
    },
    {
      path: 'data-center/indicators',
      element: lazyPage(() => import('./indicators')),
      meta: { label: 'zhibiaokoujing', icon: <LineChartOutlined />, requiredPermissions: ['m_caliber'] },
    },
    {
      path: 'data-center/enterprise-data/processing/:tableId',
      element: lazyPage(() => import('./processing')),
      meta: { hidden: true, requiredPermissions: ['f_datasheet_edit'] },
    },
    ...jobRoutes,
    {
      path: 'project',
      element: flowPages,
      meta: { label: 'zidonghualiucheng', icon: <BranchesOutlined />, requiredPermissions: ['m_kr'] },
    },
    ...['scenes', 'summary', 'runs'].map((view) => ({
      path: `project/:appid/${view}`,
      element: flowPages,
      meta: { hidden: true, requiredPermissions: [view === 'scenes' ? ('m_kr' as const) : ('f_kr_flow_log' as const)] },
    })),
  ],
  framed: [messageEditorRoute],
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
  windows: [
    { path: '/datasheet-editor', element: lazyPage(() => import('./sheets/editor')) },
    {
      path: '/flows/workbench',
      element: lazyPage(() => import('./flows/designer')),
      meta: { requiredPermissions: ['m_kr'] },
    },
    {
      path: '/config/:flow',
      element: lazyPage(() => import('./flows/quick')),
      meta: { requiredPermissions: ['m_kr'] },
    },
  ],
};
