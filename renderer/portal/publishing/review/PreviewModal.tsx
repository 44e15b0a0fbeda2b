/*
 * Shows one published item in a wide modal without a footer. Without a record the body stays
 * empty, and the view's key, made of item and page, mounts it afresh when either changes.
 */
import { useTranslation } from 'react-i18next';
import type { PublishRecord } from '../../../services/publishing';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { PublishedView } from '../../viewers/PublishedView';

interface PreviewModalProps {
  visible: boolean;
  onCancel(): void;
  record?: PublishRecord;
}

/** A published item, as its readers see it. */
export function PreviewModal({ visible, onCancel, record }: PreviewModalProps) {
  const { t } = useTranslation('pages/publishManage');
  // Set where a single page of an analysis was published; otherwise the view gets undefined.
  const page = record?.publish_info?.ad_hoc_page_id;
  return (
    <BasicModal
      open={visible}
      title={t('yulan')}
      width={1240}
      showFooter={false}
      maskClosable
      bodyStyle={{ paddingBottom: 25 }}
      onCancel={onCancel}
    >
      <div className="yqt-publish-preview">
        {record && (
          <PublishedView
            key={`${record.instance_id}:${page ?? ''}`}
            type={record.instance_type}
            id={record.instance_id}
            pageId={page}
          />
        )}
      </div>
    </BasicModal>
  );
}
