import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Navigate, useLocation, useNavigate, useNavigationType } from 'react-router';
import { getAccountMe, loginRouteFrom, selectIsAuthenticated } from '../../core/auth';
import { desktopBridge } from '../../core/bridge';
import { closeSidebarOnPhone, useClientLayout } from '../../core/clientLayout';
import { useEmbedLayoutOptions } from '../../core/embedLayout';
import { isOnPhone } from '../../core/mobileRuntime';
import { useAppStore } from '../../core/store';
import { confirmLeaving } from '../../ui/hooks/useUnsavedChanges';
import { AppShell } from './AppShell';
import { preloadPage } from './preloadPage';
import { ClientSidebar } from './sidebar/ClientSidebar';
import './shell.css';

/** The frame around every page of the main window. In a browser, whoever isn't logged in is led to the login first. */
export function ClientShell() {
  const isAuthenticated = useAppStore(selectIsAuthenticated);
  const { pathname, search } = useLocation();
  if (pathname === '/' && isOnPhone()) return <Navigate to="/mobile" replace />;
  if (!isAuthenticated && !desktopBridge()) return <Navigate to={loginRouteFrom(pathname + search)} replace />;
  return <Frame />;
}

function Frame() {
  const { isSidebarVisible } = useClientLayout();
  const isHidden = useEmbedLayoutOptions().hideSidebar && !desktopBridge(); // embedded in a page of others
  const { activePath, isPending, show } = usePageChange();
  const { key, pathname } = useLocation();
  useEffect(closeSidebarOnPhone, [key, pathname]); // addresses that the user types all have the same key
  // Whoever was signed out elsewhere is led to the login, also when nobody touches this client.
  useEffect(() => desktopBridge()?.agent.onLoginRefused(() => void getAccountMe().catch(() => {})), []);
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

/** The clicked item lights up at once. Its page shows when its code is there, unless the user has gone elsewhere. */
function usePageChange() {
  const { pathname, search, key } = useLocation();
  const current = pathname + search;
  const navigate = useNavigate();
  const navigationType = useNavigationType();
  const [askedPath, setAskedPath] = useState<string>();
  const turn = useRef(0);
  const coming = useRef<{ path: string; turn: number }>(undefined);
  useLayoutEffect(() => {
    const arrived = coming.current;
    coming.current = undefined;
    if (!arrived && navigationType === 'REPLACE') return; // a page that led on by itself: what the user asked for still comes
    // It may come so late that another page has been asked for since.
    if (arrived?.path === current && arrived.turn < turn.current) return;
    turn.current += 1;
    setAskedPath(undefined);
  }, [key, current]); // addresses that a notice has set all have the same key

  async function show(path: string, state?: unknown): Promise<void> {
    if (!(await confirmLeaving())) return;
    turn.current += 1;
    const own = turn.current;
    setAskedPath(path);
    await preloadPage(path);
    if (own !== turn.current) return;
    coming.current = { path, turn: own };
    await navigate(path, { state, replace: path === current });
  }

  return { activePath: askedPath ?? pathname, isPending: askedPath !== undefined, show };
}
