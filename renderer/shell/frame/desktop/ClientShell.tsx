import { useOptimistic, useTransition } from 'react';
import { Navigate, useLocation, useNavigate } from 'react-router';
import { loginRouteFrom, selectIsAuthenticated } from '../../core/auth';
import { desktopBridge } from '../../core/bridge';
import { useClientLayout } from '../../core/clientLayout';
import { useEmbedLayoutOptions } from '../../core/embedLayout';
import { useAppStore } from '../../core/store';
import { AppShell } from './AppShell';
import { preloadPage } from './preloadPage';
import { ClientSidebar } from './sidebar/ClientSidebar';
import './shell.css';

/** The frame around every page of the main window. In a browser, whoever isn't logged in is led to the login first. */
export function ClientShell() {
  const isAuthenticated = useAppStore(selectIsAuthenticated);
  const { pathname, search } = useLocation();
  if (!isAuthenticated && !desktopBridge()) return <Navigate to={loginRouteFrom(pathname + search)} replace />;
  return <Frame />;
}

function Frame() {
  const { isSidebarVisible } = useClientLayout();
  const isHidden = useEmbedLayoutOptions().hideSidebar && !desktopBridge(); // embedded in a page of others
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const [isPending, startTransition] = useTransition();
  // The clicked item lights up at once, while its page is still loading.
  const [activePath, setActivePath] = useOptimistic(pathname);

  function show(target: string, state?: unknown): void {
    startTransition(async () => {
      setActivePath(target);
      await preloadPage(target);
      await navigate(target, { state });
    });
  }

  return (
    <div className="yqt-client-shell">
      {isSidebarVisible && !isHidden && <ClientSidebar activePath={activePath} onNavigate={show} />}
      <div className="yqt-client-content" aria-busy={isPending}>
        <AppShell />
        {isPending && <div className="yqt-client-cover" aria-hidden="true" />}
      </div>
    </div>
  );
}
