/*
 * Picks the target of "/" from the visible routes: the first one marked isHeader, and within it
 * the page that findFirstPage names. It waits while the rights are unknown, and without a target
 * it tells a failed read of them from a real refusal.
 */
import { LoadingPage } from '../../core/pages/LoadingPage';
import { RedirectPage } from '../../core/pages/RedirectPage';
import { ResultPage } from '../../core/pages/ResultPage';
import { SummaryFailed } from '../../core/pages/SummaryFailed';
import { usePermissionSummaryStatus } from '../../core/permissionSummary';
import { findFirstPage } from '../../core/routeFilter';
import { useVisibleRouters } from '../../core/visibleRoutes';

/** "/" leads to the first page that the user may see. */
export function FirstPage() {
  const status = usePermissionSummaryStatus();
  const { visibleRouters } = useVisibleRouters();
  if (status === 'unknown') return <LoadingPage />;
  const first = visibleRouters.find(({ meta }) => meta?.isHeader);
  if (first) return <RedirectPage to={findFirstPage(first)} />;
  return status === 'failed' ? <SummaryFailed /> : <ResultPage status={403} showHome={false} />;
}
