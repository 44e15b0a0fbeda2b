import { type ButtonProps, Typography } from 'antd';
import type { ReactNode } from 'react';
import { feedback } from '../../core/feedback';
import { i18n } from '../../core/translations';

export interface ConfirmRequest {
  title: ReactNode;
  content?: ReactNode;
  okText?: ReactNode;
  cancelText?: ReactNode;
  okButtonProps?: ButtonProps;
  /** "error" is for what can't be taken back. */
  type?: 'warning' | 'error';
  onOk?(): unknown;
  onCancel?(): void;
}

/**
 * Asks before something happens. The dialog stays until `onOk` has settled; whoever fails there tells the user why. Returns
 * the function that closes it unanswered.
 */
export function showConfirm({
  title,
  content,
  okText,
  cancelText,
  okButtonProps,
  type = 'warning',
  onOk,
  onCancel,
}: ConfirmRequest): () => void {
  const dialog = feedback?.modal.confirm({
    title,
    content,
    okText: okText ?? i18n.t('common:queding'),
    cancelText: cancelText ?? i18n.t('common:quxiao'),
    okButtonProps: { danger: type === 'error', ...okButtonProps },
    focusable: { autoFocusButton: type === 'error' ? 'cancel' : 'ok' }, // a hasty Enter destroys nothing
    onCancel: () => onCancel?.(), // without a parameter: given one, the dialog waits to be closed by it
    async onOk() {
      try {
        await onOk?.();
      } catch (error) {
        console.error(error);
      }
    },
  });
  return () => dialog?.destroy();
}

export interface DeleteRequest {
  /** What is deleted, as the user knows it. */
  itemName?: ReactNode;
  title?: ReactNode;
  content?: ReactNode;
  onOk(): unknown;
}

export function showDeleteConfirm({ itemName, title, content, onOk }: DeleteRequest): void {
  showConfirm({
    title: title ?? i18n.t('common:querenshanchu'),
    content: content ?? (
      <>
        {i18n.t('common:shanchuhoubukehuifu')}
        {itemName && <Typography.Paragraph strong>{itemName}</Typography.Paragraph>}
      </>
    ),
    okText: i18n.t('common:shanchu'),
    type: 'error',
    onOk,
  });
}

export const useDeleteConfirm = () => ({ showDeleteConfirm });
