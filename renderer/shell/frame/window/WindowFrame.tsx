/*
 * Puts the client's title bar, notices and resize edges around the routed page, depending on the
 * kind of window and on whether the system draws its frame. Without a desktop host the page is
 * returned bare.
 */
import { Outlet } from 'react-router';
import { desktopBridge } from '../../core/bridge';
import { UnsavedChangesGuard } from '../../ui/page/UnsavedChangesGuard';
import { OfflineBanner } from '../notices/OfflineBanner';
import { UpdateNotice } from '../notices/UpdateNotice';
import { type Edge, resizeWindow } from './dragWindow';
import { TitleBar } from './TitleBar';
import { useOtherWindows } from './useOtherWindows';
import './window.css';

/** What every window of the client has around its page; a plain browser shows the page alone. */
export function WindowFrame() {
  // Called before the early return, as a hook must be, and so it runs in a plain browser too.
  useOtherWindows();
  const host = desktopBridge()?.window;
  // Shared by both results, so that the guard for unsaved changes is there without a host as well.
  const page = (
    <>
      <UnsavedChangesGuard />
      <Outlet />
    </>
  );
  if (!host) return page;
  return (
    <div className={`yqt-window yqt-window-${host.kind} ${host.frameless ? 'yqt-window-frameless' : ''}`}>
      <TitleBar />
      {host.kind === 'main' && <UpdateNotice />}
      {host.kind !== 'login' && <OfflineBanner />}
      <div className="yqt-window-page">{page}</div>
      {host.frameless && host.kind !== 'login' && <WindowEdges />}
    </div>
  );
}

const EDGES: Edge[] = ['n', 'e', 's', 'w', 'ne', 'se', 'sw', 'nw'];

/**
 * One strip for each side and corner; pressing it starts the resizing in that direction.
 */
function WindowEdges() {
  return EDGES.map((edge) => (
    <div
      key={edge}
      className={`yqt-window-edge yqt-window-edge-${edge}`}
      onPointerDown={(event) => resizeWindow(event, edge)}
    />
  ));
}
