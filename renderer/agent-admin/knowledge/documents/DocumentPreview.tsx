import { Drawer, Result, Spin } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FileView } from '../../../agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { failureText } from '../../../shell/core/failures';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import type { DocumentRow } from './documents';

interface DocumentPreviewProps {
  /** The drawer is open while there is one. */
  document?: DocumentRow;
  onClose(): void;
}

export function DocumentPreview({ document, onClose }: DocumentPreviewProps) {
  return (
    <Drawer open={document !== undefined} size={860} destroyOnHidden title={document?.name} onClose={onClose}>
      {document && <Content key={document.id} document={document} />}
    </Drawer>
  );
}

function Content({ document }: { document: DocumentRow }) {
  const { t } = useTranslation('pages/knowledgeBase');
  const [file, setFile] = useState<{ address: string; filename: string }>();
  const [failure, setFailure] = useState<string>();
  useEffect(() => {
    let address: string | undefined;
    let isShown = true;
    quietAgentApi.getDocumentContent(document.id).then(
      (content) => {
        if (!isShown) return;
        address = URL.createObjectURL(content);
        // Servers show some kinds of documents as pages.
        const isPages = content.type === 'application/pdf' && !/\.pdf$/i.test(document.name);
        setFile({ address, filename: isPages ? `${document.name}.pdf` : document.name });
      },
      async (error) => {
        const text = await failureText(error);
        if (isShown) setFailure(text);
      },
    );
    return () => {
      isShown = false;
      if (address) URL.revokeObjectURL(address);
    };
  }, [document]);
  if (failure) return <LoadFailed title={failure} />;
  if (!file) return <Spin className="yqt-knowledge-spin" />;
  return (
    <div className="chat-sdk-root yqt-knowledge-preview">
      <FileView {...file} fallback={<Result title={t('noPreview')} />} />
    </div>
  );
}
