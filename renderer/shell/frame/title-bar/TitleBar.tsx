import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { desktopBridge } from '../../core/bridge';
import { dragWindow } from './dragWindow';
import { CloseGlyph, MaximizeGlyph, MinimizeGlyph, RestoreGlyph } from './glyphs';
import './titleBar.css';

interface Props {
  /** What the window's own page puts beside the window buttons. */
  children?: ReactNode;
  /** A window of fixed size has no button for it. */
  resizable?: boolean;
}

/** The title bar of a window that the system draws without one. */
export function TitleBar({ children, resizable = true }: Props) {
  const host = desktopBridge()?.window;
  const maximized = useMaximized();
  const { t } = useTranslation('components/layout');
  if (!host?.frameless) return children ? <header className="yqt-title-bar">{children}</header> : null;
  const toggle = resizable ? () => void host.maximize() : undefined;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the pointer moves the window by it; keyboards have the system's own way
    <header
      className="yqt-title-bar"
      onPointerDown={(event) => !maximized && dragWindow(event)}
      onDoubleClick={(event) => event.target === event.currentTarget && toggle?.()}
    >
      {children}
      <div className="yqt-window-buttons">
        <WindowButton label={t('zuixiaohua')} onClick={() => void host.minimize()}>
          <MinimizeGlyph />
        </WindowButton>
        {toggle && (
          <WindowButton label={t(maximized ? 'huanyuan' : 'zuidahua')} onClick={toggle}>
            {maximized ? <RestoreGlyph /> : <MaximizeGlyph />}
          </WindowButton>
        )}
        <WindowButton label={t('guanbi')} close onClick={() => void host.close()}>
          <CloseGlyph />
        </WindowButton>
      </div>
    </header>
  );
}

function WindowButton({
  label,
  close,
  ...rest
}: {
  label: string;
  close?: boolean;
  onClick: () => void;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      title={label}
      className={`yqt-window-button ${close ? 'yqt-window-button-close' : ''}`}
      {...rest}
    />
  );
}

function useMaximized(): boolean {
  const [maximized, setMaximized] = useState(false);
  useEffect(() => {
    const host = desktopBridge()?.window;
    if (!host) return;
    void host.isMaximized().then(setMaximized);
    return host.onMaximizedChange(setMaximized);
  }, []);
  return maximized;
}
