import { Tabs } from 'antd';
import { useTranslation } from 'react-i18next';
import type { KnowledgeBase } from '../../services/agent/knowledge';
import type { Id } from '../../services/agent/request';
import { DocumentsTab } from './documents/DocumentsTab';
import { SearchTab } from './search/SearchTab';
import { SegmentsTab } from './segments/SegmentsTab';

export interface BaseViewProps {
  kbId: Id;
  kbDetail?: KnowledgeBase;
  hasFailed: boolean;
  canEdit: boolean;
  canUpload: boolean;
  canDelete: boolean;
  /** Reads the base's own record again. */
  onRefresh(): void;
}

/** One knowledge base: its documents, their pieces, and what agents would find. */
export function BaseView(props: BaseViewProps) {
  const { t } = useTranslation('pages/knowledgeBase');
  return (
    <Tabs
      className="yqt-knowledge-tabs"
      items={[
        { key: 'documents', label: t('tabs.documents'), children: <DocumentsTab {...props} /> },
        {
          key: 'segments',
          label: t('tabs.segments'),
          // Read anew each time: documents may have come since.
          destroyOnHidden: true,
          children: <SegmentsTab kbId={props.kbId} canEdit={props.canEdit} />,
        },
        { key: 'search', label: t('tabs.search'), children: <SearchTab kbId={props.kbId} /> },
      ]}
    />
  );
}
