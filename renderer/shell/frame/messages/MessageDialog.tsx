/*
 * Shows one message in a dialog that is open as long as the caller passes a message; it keeps no
 * state, so closing means that the caller drops the message through onClose. Types listed in
 * PLACES also get a button to a page, provided that the reader has the permission for it.
 */
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { PermissionId } from '../../../contracts/permissions';
import { ownValue } from '../../../kernel/records';
import type { TextKey } from '../../../locales/texts';
import type { MessageRecord } from '../../../services/message';
import { useFeaturePermission } from '../../core/featurePermissions';
import { BasicModal } from '../../ui/dialog/BasicModal';
import { formatTime } from '../../ui/list/formatTime';
import type { MessageType } from './filters';

interface MessageDialogProps {
  message?: MessageRecord;
  onClose(): void;
}

/** Where the reader does what a message asks of him. */
const PLACES: Partial<Record<MessageType, { path: string; label: TextKey<'router'>; permission: PermissionId }>> = {
  publish: { path: '/dataspace/publish', label: 'fabuguanli', permission: 'm_publish' },
  approval: { path: '/workspace/form', label: 'wodebiaodan', permission: 'm_form' },
};

export function MessageDialog({ message, onClose }: MessageDialogProps) {
  const { t } = useTranslation('pages/message');
  const { t: nameOf } = useTranslation('router');
  const { hasFeature } = useFeaturePermission();
  const navigate = useNavigate();
  // The defaults let the hooks and this line run while no message is open. A missing type becomes
  // '', which is no key of PLACES, so no button appears.
  const { sender, create_time, type = '' } = message ?? {};
  // Empty parts are dropped before joining, so the dot stands only between a sender and a time
  // that are both there.
  const origin = [sender, formatTime(create_time)].filter(Boolean).join(' · ');
  const place = ownValue(PLACES, type);
  return (
    <BasicModal open={message !== undefined} title={message?.title} showFooter={false} maskClosable onCancel={onClose}>
      <p className="yqt-message-origin">{origin}</p>
      <p className="yqt-message-text">{message?.content}</p>
      {place && hasFeature(place.permission) && (
        <Button onClick={() => void navigate(place.path)}>{t('qianwang', { page: nameOf(place.label) })}</Button>
      )}
    </BasicModal>
  );
}
