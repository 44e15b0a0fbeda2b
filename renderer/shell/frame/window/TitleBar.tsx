/*
 * Draws the bar at the top of a client window and passes its clicks and drags on to the desktop
 * host. The kind of window decides what stands in the bar: navigation tools in the main window,
 * the document's title in a child window, neither in the login window. Whether the window is
 * frameless decides if the page also has to move it and draw its buttons. The maximized state
 * comes from the host and is shared by the dragging and the buttons.
 */
import {
  ArrowLeftOutlined,
  ArrowRightOutlined,
  MenuFoldOutlined,
  MenuUnfoldOutlined,
  ReloadOutlined,
} from '@ant-design/icons';
import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DesktopBridge } from '../../../../bridge/desktopBridge';
import { desktopBridge } from '../../core/bridge';
import { toggleSidebar, useClientLayout } from '../../core/clientLayout';
import { confirmLeaving } from '../../ui/hooks/useUnsavedChanges';
import { moveWindow } from './dragWindow';
import { CloseGlyph, MaximizeGlyph, MinimizeGlyph, RestoreGlyph } from './glyphs';
import './window.css';

type WindowHost = DesktopBridge['window'];

/**
 * Matches platform strings such as `MacIntel`, whatever their case.
 */
const isMac = () => navigator.platform.toUpperCase().includes('MAC');

/** The title bar of a window that the system draws without one. On macOS the system keeps its three buttons there. */
export function TitleBar() {
  const host = desktopBridge()?.window;
  const maximized = useMaximized(host);
  // A layout effect runs before the browser paints, so the first visible frame already has the
  // attribute. It is also removed here when there is no host.
  useLayoutEffect(() => {
    document.documentElement.toggleAttribute('data-title-bar', !!host);
  }, [host]);
  // Stands below the hooks, since React needs them called in the same order on each render.
  if (!host) return null;
  // The login window gets neither the maximize button nor the double click for it.
  const resizable = host.kind !== 'login';
  // A double click maximizes only on the bare bar: on a button or the title, the target is a child
  // and not the header itself.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the pointer moves the window by it; keyboards have the system's own way
    <header
      className={`yqt-title-bar ${host.frameless && isMac() ? 'yqt-title-bar-mac' : ''}`}
      onPointerDown={(event) => host.frameless && moveWindow(event, maximized)}
      onDoubleClick={(event) => resizable && event.target === event.currentTarget && void host.maximize()}
    >
      {host.kind === 'main' && <MainWindowTools host={host} />}
      {host.kind === 'child' && <PageTitle />}
      {host.frameless && !isMac() && <WindowButtons host={host} resizable={resizable} maximized={maximized} />}
    </header>
  );
}

/**
 * The sidebar button is the one tool here in the tab order. Its label and icon follow the shared
 * layout state, while the other three just call the host.
 */
function MainWindowTools({ host }: { host: WindowHost }) {
  const { t } = useTranslation('components/layout');
  const { isSidebarVisible } = useClientLayout();
  return (
    <>
      <img className="yqt-title-icon" src="./favicon.ico" alt="" />
      <TitleButton
        label={t(isSidebarVisible ? 'yincangcebianlan' : 'xianshicebianlan')}
        tabIndex={0}
        onClick={toggleSidebar}
      >
        {isSidebarVisible ? <MenuFoldOutlined /> : <MenuUnfoldOutlined />}
      </TitleButton>
      <TitleButton label={t('houtui')} onClick={() => void host.goBack()}>
        <ArrowLeftOutlined />
      </TitleButton>
      <TitleButton label={t('qianjin')} onClick={() => void host.goForward()}>
        <ArrowRightOutlined />
      </TitleButton>
      <TitleButton label={t('chongxinjiazai')} onClick={() => void host.reload()}>
        <ReloadOutlined />
      </TitleButton>
    </>
  );
}

/** A child window shows the title that its page gives the document. */
function PageTitle() {
  const [title, setTitle] = useState(document.title);
  useEffect(() => {
    // The title can change by a new text node, by an edit of the old one or by a new title
    // element, so the whole head is watched for both kinds of change.
    const observer = new MutationObserver(() => setTitle(document.title));
    observer.observe(document.head, { childList: true, subtree: true, characterData: true });
    return () => observer.disconnect();
  }, []);
  return (
    <>
      <img className="yqt-title-icon" src="./favicon.ico" alt="" />
      <span className="yqt-title-text">{title}</span>
    </>
  );
}

interface WindowButtonsProps {
  host: WindowHost;
  resizable: boolean;
  maximized: boolean;
}

/**
 * The middle button makes the same call in both states, because `maximize` also restores a
 * maximized window; only label and glyph differ.
 */
function WindowButtons({ host, resizable, maximized }: WindowButtonsProps) {
  const { t } = useTranslation('components/layout');
  return (
    <div className="yqt-window-buttons">
      <TitleButton label={t('zuixiaohua')} onClick={() => void host.minimize()}>
        <MinimizeGlyph />
      </TitleButton>
      {resizable && (
        <TitleButton label={t(maximized ? 'huanyuan' : 'zuidahua')} onClick={() => void host.maximize()}>
          {maximized ? <RestoreGlyph /> : <MaximizeGlyph />}
        </TitleButton>
      )}
      <TitleButton label={t('guanbi')} closes onClick={() => void closeWindow(host)}>
        <CloseGlyph />
      </TitleButton>
    </div>
  );
}

/** The main window only hides, and keeps what is in it. */
async function closeWindow(host: WindowHost): Promise<void> {
  // The main window skips the question. For another kind, a refusal in `confirmLeaving` leaves the
  // window open.
  if (host.kind === 'main' || (await confirmLeaving())) await host.close();
}

interface TitleButtonProps {
  label: string;
  closes?: boolean;
  /** Only what the keyboard has no other way to: the browser and the system know keys for the rest. */
  tabIndex?: 0;
  onClick(): void;
  children: ReactNode;
}

/**
 * `rest` is spread last, so a given `tabIndex` of 0 replaces the -1. Leave the prop out where it
 * isn't wanted: an explicit undefined would replace the -1 too.
 */
function TitleButton({ label, closes, ...rest }: TitleButtonProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      title={label}
      className={`yqt-title-button ${closes ? 'yqt-title-button-close' : ''}`}
      {...rest}
    />
  );
}

/**
 * False until the host has answered, and for good without a host.
 */
function useMaximized(host: WindowHost | undefined): boolean {
  const [maximized, setMaximized] = useState(false);
  useEffect(() => {
    if (!host) return;
    // Asks for the state at the start, since the subscription below reports changes.
    void host.isMaximized().then(setMaximized);
    // The returned function is the effect's cleanup and ends the subscription.
    return host.onMaximizedChange(setMaximized);
  }, [host]);
  return maximized;
}
