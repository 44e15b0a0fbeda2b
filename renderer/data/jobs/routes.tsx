/*
 * Lists the routes of the data jobs, each with a page that is loaded when needed, its menu data
 * and the permissions that go with it. Entries with a label and an icon are the main lists;
 * editors, logs and views reached from elsewhere are marked hidden. The views of the pipelines are
 * generated from a list of names and share one element with the main pipeline route, and among
 * them only "runs" takes the log permission. The message editor is exported by itself, because it
 * doesn't belong under the data space.
 */
import {
  DeploymentUnitOutlined,
  HistoryOutlined,
  ImportOutlined,
  ScheduleOutlined,
  SendOutlined,
} from '@ant-design/icons';
import { type AppRoute, lazyPage } from '../../shell/core/routes';

// One element, so that a change of the tab keeps the page.
const pipelinePages = lazyPage(() => import('../pipelines'));
/**
 * Shared by "pipelines/new" and "pipelines/:id". Making one has a route of its own because it
 * takes only the add permission, and the page gets no id parameter there. React Router ranks fixed
 * segments above parameters, so "new" or "runs" isn't taken for an id, wherever it stands in the
 * list.
 */
const pipelineEditor = lazyPage(() => import('../pipelines/PipelineDetail'));

/** The pages of data jobs, in the data space. */
export const jobRoutes: AppRoute[] = [
  {
    path: 'etl',
    element: lazyPage(() => import('./imports')),
    meta: { label: 'shujudaoru', icon: <ImportOutlined />, requiredPermissions: ['m_etl'] },
  },
  {
    path: 'etl/:id',
    element: lazyPage(() => import('./imports/editor')),
    meta: { hidden: true, requiredPermissions: ['f_etl_add', 'f_etl_edit'] },
  },
  {
    path: 'schedules',
    element: lazyPage(() => import('./schedules')),
    meta: { label: 'zuoyediaodu', icon: <ScheduleOutlined />, requiredPermissions: ['m_schedule'] },
  },
  {
    path: 'schedules/:id',
    element: lazyPage(() => import('./schedules/JobScheduleDetail')),
    meta: { hidden: true, requiredPermissions: ['f_schedule_add', 'f_schedule_edit'] },
  },
  {
    path: 'run-log',
    element: lazyPage(() => import('./log')),
    meta: { label: 'zhixingrizhi', icon: <HistoryOutlined />, requiredPermissions: ['f_etl_log', 'f_schedule_log'] },
  },
  {
    path: 'subscription/tasks',
    element: lazyPage(() => import('./messages/PushTaskList')),
    meta: { label: 'xiaoxituisong', icon: <SendOutlined />, requiredPermissions: ['m_push'] },
  },
  {
    path: 'subscription/logs',
    element: lazyPage(() => import('./messages/TaskExecutionLog')),
    meta: { hidden: true, requiredPermissions: ['f_push_task_log'] },
  },
  {
    path: 'pipelines',
    element: pipelinePages,
    meta: { label: 'shujuguandao', icon: <DeploymentUnitOutlined />, requiredPermissions: ['m_pipeline'] },
  },
  ...['runs', 'states', 'versions', 'quality', 'assets'].map(
    (view): AppRoute => ({
      path: `pipelines/${view}`,
      element: pipelinePages,
      meta: { hidden: true, requiredPermissions: [view === 'runs' ? 'f_pipeline_log' : 'm_pipeline'] },
    }),
  ),
  {
    path: 'pipelines/new',
    element: pipelineEditor,
    meta: { hidden: true, requiredPermissions: ['f_pipeline_add'] },
  },
  {
    path: 'pipelines/:id',
    element: pipelineEditor,
    meta: {
      hidden: true,
      requiredPermissions: ['f_pipeline_add', 'f_pipeline_edit', 'f_pipeline_run', 'f_pipeline_publish'],
    },
  },
  {
    path: 'pipelines/:id/topology',
    element: lazyPage(() => import('../pipelines/PipelineTopology')),
    meta: { hidden: true, requiredPermissions: ['m_pipeline'] },
  },
];

/** Opened from lists of messages anywhere in the main window. */
export const messageEditorRoute: AppRoute = {
  path: 'push-task-detail',
  element: lazyPage(() => import('./messages/PushTask')),
  meta: { hidden: true, requiredPermissions: ['f_push_task_add', 'f_push_task_edit'] },
};
