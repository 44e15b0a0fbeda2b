import { useTranslation } from 'react-i18next';
import { usePermissionSummaryStatus } from '../../../core/permissionSummary';
import { useVisibleRouters } from '../../../core/visibleRoutes';
import { LocalSpaceTrees } from '../local-spaces/LocalSpaceTrees';
import { NavigationItem } from './NavigationItem';
import { enterpriseRoutes, workspaceRoutes } from './routeTables';
import { SidebarFoot } from './SidebarFoot';
import { SidebarHead } from './SidebarHead';
import '../../../ui/plainButtons.css';
import './sidebar.css';

export type Navigate = (target: string, state?: unknown) => void;

interface ClientSidebarProps {
  /** The path to highlight: the page that was asked for, also before it shows. */
  activePath: string;
  onNavigate: Navigate;
}

const WORKSPACE = '/workspace';

export function ClientSidebar({ activePath, onNavigate }: ClientSidebarProps) {
  const { t } = useTranslation('components/layout');
  const { visibleRouters } = useVisibleRouters();
  const isComing = usePermissionSummaryStatus() === 'unknown';
  const workspace = visibleRouters.find(({ path }) => path === WORKSPACE);
  const areas = visibleRouters.filter((route) => route.meta?.isHeader && route !== workspace);
  const item = { activePath, onNavigate };
  return (
    <nav className="yqt-sidebar yqt-plain-buttons" aria-label={t('daohang')} aria-busy={isComing}>
      <SidebarHead workspace={workspace} onNavigate={onNavigate} />
      <div className="yqt-sidebar-pages">
        {workspace?.children
          ?.filter((route) => !route.index && route.path)
          .map((route) => (
            <NavigationItem
              key={route.path}
              route={route}
              parentPath={WORKSPACE}
              icon={workspaceRoutes[route.path ?? ''] ?? route.meta?.icon}
              {...item}
            />
          ))}
        {areas.length > 0 && workspace && <hr />}
        {areas.map((route) => {
          const area = enterpriseRoutes[route.path?.replace(/^\//, '') ?? ''];
          return (
            <NavigationItem
              key={route.path}
              route={route}
              icon={area?.icon ?? route.meta?.icon}
              fallback={area?.fallback}
              {...item}
            />
          );
        })}
      </div>
      <LocalSpaceTrees />
      <SidebarFoot {...item} />
    </nav>
  );
}
