/*
 * Lays out a titled section with a row of buttons above its content, and closes through `onClose`
 * by button or by Escape. The panel does not know whether it is open: the parent mounts and
 * unmounts it, and the focus moves at just these two moments. The buttons to download and to
 * maximize appear only when their callbacks are given.
 */
import { CloseOutlined, DownloadOutlined, FullscreenExitOutlined, FullscreenOutlined } from '@ant-design/icons';
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import './SidePanel.css';

interface SidePanelProps {
  icon?: ReactNode;
  title: string;
  /** Small, after the title. */
  note?: ReactNode;
  /** Further buttons, before those of every panel. */
  actions?: ReactNode;
  onDownload?(): void;
  /**
   * Kept by the parent; the panel only chooses the icon and the label by it.
   */
  isMaximized?: boolean;
  onToggleMaximize?(): void;
  onClose(): void;
  children: ReactNode;
}

/** The frame of what opens beside a conversation. It takes the focus, and gives it back when it closes. */
export function SidePanel({
  icon,
  title,
  note,
  actions,
  onDownload,
  isMaximized = false,
  onToggleMaximize,
  onClose,
  children,
}: SidePanelProps) {
  const { t } = useTranslation('components/agentChat');
  const panel = useRef<HTMLElement>(null);

  useEffect(() => {
    // Read before the panel takes the focus, or it would remember itself.
    const opener = document.activeElement;
    panel.current?.focus({ preventScroll: true });
    return () => {
      // Removing the focused element leaves the focus on the body. If the user has moved it
      // elsewhere meanwhile, it stays there, and an opener that has left the page is not focused.
      const isLost = !document.activeElement || document.activeElement === document.body;
      if (isLost && opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
    };
  }, []);

  function closeByKey(event: KeyboardEvent) {
    // Content that used Escape for itself and prevented the default keeps the panel open.
    // Preventing it here tells handlers further out the same.
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    onClose();
  }

  return (
    <section ref={panel} className="chat-sdk-side-panel" aria-label={title} tabIndex={-1} onKeyDown={closeByKey}>
      <header>
        {icon}
        <h2 title={title}>{title}</h2>
        {note && <span className="chat-sdk-side-panel-note">{note}</span>}
        <div className="chat-sdk-side-panel-actions">
          {actions}
          {onDownload && <PanelButton label={t('baocunwenjian')} icon={<DownloadOutlined />} onClick={onDownload} />}
          {onToggleMaximize && (
            <PanelButton
              label={t(isMaximized ? 'huanyuan' : 'zuidahua')}
              icon={isMaximized ? <FullscreenExitOutlined /> : <FullscreenOutlined />}
              onClick={onToggleMaximize}
            />
          )}
          <PanelButton label={t('common:guanbi')} icon={<CloseOutlined />} onClick={onClose} />
        </div>
      </header>
      <div className="chat-sdk-side-panel-body">{children}</div>
    </section>
  );
}

/**
 * The icon has no text, so the label serves both as tooltip and as the name for screen readers.
 */
export function PanelButton({ label, icon, onClick }: { label: string; icon: ReactNode; onClick(): void }) {
  return (
    <button type="button" className="chat-sdk-icon-button" title={label} aria-label={label} onClick={onClick}>
      {icon}
    </button>
  );
}
