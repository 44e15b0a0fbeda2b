import { Fragment, Suspense, startTransition, useLayoutEffect, useRef, useState } from 'react';
import { Outlet } from 'react-router';
import { fetchApps } from '../../core/applications';
import { fetchUserProfile } from '../../core/auth';
import { desktopBridge } from '../../core/bridge';
import { useEmbedLayoutOptions } from '../../core/embedLayout';
import { onBackOnline } from '../../core/networkStatus';
import { useOrganisationChange } from '../../core/organisation';
import { LoadingPage } from '../../core/pages/LoadingPage';
import { refreshPermissionSummary } from '../../core/permissionSummary';
import { ContextHolderProvier } from '../../ui/feedback/ContextHolderProvier';
import { ShellContext } from '../../ui/page/ShellContext';
import { usePermissionSummaryRefresh } from '../usePermissionSummaryRefresh';
import { PageHeader } from './PageHeader';
import { usePageRound } from './usePageRound';

/** The area in which the routed page renders. */
export function AppShell() {
  const layoutRef = useRef<HTMLElement>(null);
  const { hideHeader } = useEmbedLayoutOptions();
  const hasHeader = !hideHeader && !desktopBridge()?.platform.isDesktop;
  const isReady = useUserData();
  const round = usePageRound();
  usePermissionSummaryRefresh();
  return (
    <ContextHolderProvier>
      <ShellContext value={{ layoutRef }}>
        <main ref={layoutRef} className="yqt-app-shell">
          {hasHeader && <PageHeader layoutRef={layoutRef} />}
          <div className="yqt-app-page">
            <Suspense fallback={<LoadingPage />}>
              <Fragment key={round}>{isReady ? <Outlet /> : <LoadingPage />}</Fragment>
            </Suspense>
          </div>
        </main>
      </ShellContext>
    </ContextHolderProvier>
  );
}

/** True once applications and permissions are on their way: a page that renders earlier would find no rights at all. */
function useUserData(): boolean {
  const isChanging = useOrganisationChange();
  const [isStarted, setStarted] = useState(false);
  useLayoutEffect(() => {
    if (isChanging) return;
    const read = () => {
      fetchApps().catch(() => {}); // the HTTP client has told the user
      void refreshPermissionSummary();
      void fetchUserProfile();
    };
    read();
    const endOnline = onBackOnline(read);
    startTransition(() => setStarted(true)); // what stands in for the page stays until that can show
    return () => {
      endOnline();
      setStarted(false);
    };
  }, [isChanging]);
  return isStarted && !isChanging;
}
