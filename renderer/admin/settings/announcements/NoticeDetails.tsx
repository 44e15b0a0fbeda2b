import { useTranslation } from 'react-i18next';
import type { Notice } from '../../../services/notice';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { RichText } from '../../../shell/ui/richText/RichText';
import './notice.css';

interface NoticeDetailsProps {
  notice?: Pick<Notice, 'title' | 'content' | 'create_time'>;
  closeModal(): void;
}

/** Rich text of older servers begins with an element. A text that only mentions one keeps its lines and all its signs. */
const MARKUP = /^\s*<(p|div|section|span|strong|em|ul|ol|table|h\d|a|b|i|u|br|img)\b[^>]*>/i;

/** An announcement in full: a text as it was written, or rich text without what could run or load. */
export function NoticeDetails({ notice, closeModal }: NoticeDetailsProps) {
  const { t } = useTranslation('pages/notice');
  const { title, content = '', create_time } = notice ?? {};
  return (
    <BasicModal open={notice !== undefined} title={title} showFooter={false} maskClosable onCancel={closeModal}>
      <p className="yqt-notice-time">{t('fabuyu', { time: formatTime(create_time) })}</p>
      {MARKUP.test(content) ? <RichText value={content} /> : <p className="yqt-notice-text">{content}</p>}
    </BasicModal>
  );
}
