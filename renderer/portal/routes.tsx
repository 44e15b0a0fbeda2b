import { Navigate } from 'react-router';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';
import { registerViewer } from '../shell/ui/viewers';

registerViewer('dashboard', () => import('./viewers/LMChartShowPage'));
registerViewer('adHoc', () => import('./viewers/ad-hoc/AdHocWorkspaceViewer'));
registerViewer('spreadsheet', () => import('./viewers/TableShowPage'));

export const portalRoutes: AreaRoutes = {
  workspace: [
    {
      path: 'analysis',
      element: lazyPage(() => import('./my-analysis/MyAnalysis')),
      meta: { label: 'wodefenxi', requiredPermissions: ['m_dashboard', 'm_adhoc', 'm_report', 'm_document'] },
    },
  ],
  framed: [{ path: 'analysis', element: <Navigate to="/workspace/analysis" replace />, meta: { hidden: true } }],
  windows: [
    { path: '/report-preview', element: lazyPage(() => import('./viewers/ReportPreview')) },
    { path: '/pcAppShow', element: lazyPage(() => import('./viewers/PcAppShow')) },
  ],
};
