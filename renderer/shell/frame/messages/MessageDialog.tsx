import dayjs from 'dayjs';
import type { MessageRecord } from '../../../services/message';
import { BasicModal } from '../../ui/dialog/BasicModal';

interface MessageDialogProps {
  message?: MessageRecord;
  onClose(): void;
}

export function MessageDialog({ message, onClose }: MessageDialogProps) {
  return (
    <BasicModal open={message !== undefined} title={message?.title} showFooter={false} maskClosable onCancel={onClose}>
      <p className="yqt-message-origin">
        {message?.sender} · {dayjs(message?.create_time).format('YYYY-MM-DD HH:mm')}
      </p>
      <p className="yqt-message-text">{message?.content}</p>
    </BasicModal>
  );
}
