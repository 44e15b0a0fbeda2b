import { useOptimistic, useTransition } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useClientLayout } from '../../core/clientLayout';
import { AppShell } from './AppShell';
import { preloadPage } from './preloadPage';
import { ClientSidebar } from './sidebar/ClientSidebar';
import './shell.css';

/** The frame around every page of the main window. */
export function ClientShell() {
  const { isSidebarVisible } = useClientLayout();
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
      {isSidebarVisible && <ClientSidebar activePath={activePath} onNavigate={show} />}
      <div className="yqt-client-content" aria-busy={isPending}>
        <AppShell />
        {isPending && <div className="yqt-client-cover" aria-hidden="true" />}
      </div>
    </div>
  );
}
