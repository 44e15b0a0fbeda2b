import { Modal, type ModalProps } from 'antd';
import { type CSSProperties, type ReactNode, Suspense } from 'react';
import { useSingleRun } from '../hooks/useSingleRun';
import { HeldFields } from '../saving/HeldFields';
import './dialog.css';

type LibraryProps = Pick<
  ModalProps,
  'open' | 'title' | 'width' | 'okText' | 'cancelText' | 'okButtonProps' | 'afterClose' | 'zIndex' | 'keyboard'
>;

export interface BasicModalProps extends LibraryProps {
  /** While what it returns is under way, the OK button is busy, and nothing in the dialog can be changed. */
  onOk?(): unknown;
  /** Off where the content sees to that itself. */
  holdsFields?: boolean;
  onCancel?(): void;
  /** Whether a click beside the dialog closes it; off, because that would lose what was typed. */
  maskClosable?: boolean;
  showFooter?: boolean;
  /** Replaces the two buttons. */
  footer?: ReactNode;
  className?: string;
  modalStyle?: CSSProperties;
  bodyStyle?: CSSProperties;
  footerStyle?: CSSProperties;
  children?: ReactNode;
}

/**
 * The dialog of all pages. Its content starts afresh with every opening, and scrolls when it is higher than the window.
 * For a form take `FormModal`: one that the page keeps here would carry what was typed for one record into the next.
 */
export function BasicModal({
  onOk,
  holdsFields = true,
  onCancel,
  maskClosable = false,
  showFooter = true,
  footer,
  className = '',
  modalStyle,
  bodyStyle,
  footerStyle,
  children,
  ...modal
}: BasicModalProps) {
  const [busy, confirm] = useSingleRun(() => onOk?.());
  return (
    <Modal
      width={520}
      destroyOnHidden
      {...modal}
      mask={{ closable: maskClosable }}
      className={`yqt-modal ${className}`}
      centered={modalStyle?.top === undefined}
      style={modalStyle}
      styles={{ body: bodyStyle, footer: footerStyle }}
      confirmLoading={busy}
      footer={showFooter ? footer : null}
      onOk={() => void confirm()}
      onCancel={() => onCancel?.()}
    >
      {/* Content whose texts are still on their way hides itself, and not the page with the dialog. */}
      <HeldFields isHeld={busy && holdsFields}>
        <Suspense>{children}</Suspense>
      </HeldFields>
    </Modal>
  );
}
