import type { MessageRecord } from '../../../services/message';
import { BasicModal } from '../../ui/dialog/BasicModal';
import { formatTime } from '../../ui/list/formatTime';

interface MessageDialogProps {
  message?: MessageRecord;
  onClose(): void;
}

export function MessageDialog({ message, onClose }: MessageDialogProps) {
  const { sender, create_time } = message ?? {};
  const origin = [sender, formatTime(create_time)].filter(Boolean).join(' · ');
  return (
    <BasicModal open={message !== undefined} title={message?.title} showFooter={false} maskClosable onCancel={onClose}>
      <p className="yqt-message-origin">{origin}</p>
      <p className="yqt-message-text">{message?.content}</p>
    </BasicModal>
  );
}
