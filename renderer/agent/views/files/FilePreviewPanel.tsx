import { Button } from 'antd';
import { startTransition, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatFileSize } from '../../../shell/ui/files/fileEntries';
import { useOptionalChatContext } from '../../core/ChatProvider';
import type { FileLink } from '../../core/types';
import { SidePanel } from '../SidePanel';
import { FileContent, type FilePlace } from './FileContent';
import { FileFailure, FileLoading } from './FileNotices';
import { getFileIcon } from './fileIcons';
import { getFileExt } from './fileKinds';
import { isLocalFile, type LoadedFile, loadFile } from './loadFile';
import { saveFile } from './saveFile';
import { defaultResourceConfig, fileLinkPath, getServerResourceRequest } from './serverResource';
import './files.css';

interface FilePreviewPanelProps {
  file: FileLink;
  /** What the user wants to see of it. */
  place?: FilePlace;
  onClose(): void;
  isMaximized?: boolean;
  /** Without it the panel keeps its size. */
  onToggleMaximize?(): void;
}

/** A file of a conversation beside it. Works outside a chat too. */
export function FilePreviewPanel({ file, place, onClose, isMaximized, onToggleMaximize }: FilePreviewPanelProps) {
  const { t } = useTranslation('components/agentChat');
  const chat = useOptionalChatContext();
  const conversationId = chat?.manager.getSnapshot().conversationId;
  const requestOf = useMemo(
    () => (path: string | undefined) =>
      path ? getServerResourceRequest(chat?.config ?? defaultResourceConfig(), path) : undefined,
    [chat?.config],
  );
  const download = requestOf(fileLinkPath(file, conversationId));
  const [loaded, setLoaded] = useState<LoadedFile>();
  const [failure, setFailure] = useState('');
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    const left = new AbortController();
    setLoaded(undefined);
    setFailure('');
    loadFile(file, requestOf(file.preview_url || fileLinkPath(file, conversationId)), left.signal).then(
      // Drawing a long text takes a while, in which the page goes on.
      (result) => startTransition(() => setLoaded(result)),
      (error: Error) => {
        // The host says why in words for the user, the browser doesn't.
        if (!left.signal.aborted) setFailure(isLocalFile(file) ? error.message : t('wenjianjiazaishibai'));
      },
    );
    return () => left.abort();
  }, [file, requestOf, conversationId, attempt, t]);

  return (
    <SidePanel
      icon={getFileIcon(getFileExt(file.filename))}
      title={file.filename ?? ''}
      note={formatFileSize(file.size ?? loaded?.blob?.size)}
      // A preview of the server's own making is not the file.
      onDownload={() => saveFile(file, download, file.preview_url && download ? undefined : loaded)}
      isMaximized={isMaximized}
      onToggleMaximize={onToggleMaximize}
      onClose={onClose}
    >
      {failure ? (
        <FileFailure reason={failure}>
          <Button onClick={() => setAttempt(attempt + 1)}>{t('common:chongshi')}</Button>
        </FileFailure>
      ) : loaded ? (
        <FileContent file={loaded} place={place} />
      ) : (
        <FileLoading />
      )}
    </SidePanel>
  );
}
