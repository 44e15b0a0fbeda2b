/*
 * Lists the files of an answer, each with its icon, name, kind and size, and with buttons to save
 * it or find it on the device. The links are deduplicated first, and nothing is drawn when none
 * remain. Saving goes through the chat's config and current conversation, while a click on the
 * file itself is handed to the caller.
 */
import { DownloadOutlined, FolderOpenOutlined } from '@ant-design/icons';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { shownFileName } from '../../../kernel/hiddenCharacters';
import { formatFileSize } from '../../../shell/ui/files/fileEntries';
import { useChatContext } from '../../core/ChatProvider';
import { deduplicateFileLinks } from '../../core/fileLinks';
import type { FileLink } from '../../core/types';
import { PanelButton } from '../SidePanel';
import { getFileIcon } from './fileIcons';
import { getFileExt } from './fileKinds';
import { isLocalFile } from './loadFile';
import { saveFile, showLocalFile } from './saveFile';
import { fileLinkPath, getServerResourceRequest } from './serverResource';
import './FileDownloadCard.css';

interface FileDownloadCardProps {
  links: readonly FileLink[];
  /**
   * Without it the file's name is plain text instead of a button.
   */
  onPreviewFile?(file: FileLink): void;
}

/** The files of an answer. */
export function FileDownloadCard({ links, onPreviewFile }: FileDownloadCardProps) {
  const { t } = useTranslation('components/agentChat');
  const { config, manager } = useChatContext();
  const files = useMemo(() => deduplicateFileLinks(links), [links]);
  if (!files.length) return null;

  function save(file: FileLink) {
    // The conversation is looked up at the click, not when the card is drawn. A file without a
    // path is saved without a server request.
    const path = fileLinkPath(file, manager.getSnapshot().conversationId);
    void saveFile(file, path ? getServerResourceRequest(config, path) : undefined);
  }

  return (
    <ul className="chat-sdk-files" aria-label={t('wenjian')}>
      {files.map((file, index) => {
        // A blank name falls through as well as a missing one: "out/report.pdf" gives
        // "report.pdf", and a path that ends in "/" gives the general word for a file.
        const name = file.filename?.trim() || file.relative_path?.split('/').at(-1) || t('wenjian');
        const extension = getFileExt(name);
        // Empty parts are dropped before joining, so a file without an extension shows its size
        // with no dot before it.
        const note = [extension.toUpperCase(), formatFileSize(file.size)].filter(Boolean).join(' · ');
        const face = (
          <>
            <span className="chat-sdk-file-icon">{getFileIcon(extension)}</span>
            <span className="chat-sdk-file-name">
              <span title={shownFileName(name)}>{shownFileName(name)}</span>
              <small>{note}</small>
            </span>
          </>
        );
        return (
          <li key={`${name}-${index}`}>
            {onPreviewFile ? (
              <button type="button" className="chat-sdk-file" onClick={() => onPreviewFile(file)}>
                {face}
              </button>
            ) : (
              <span className="chat-sdk-file">{face}</span>
            )}
            {isLocalFile(file) && (
              <PanelButton
                label={t('zaiwenjianjiazhongxianshi')}
                icon={<FolderOpenOutlined />}
                onClick={() => void showLocalFile(file)}
              />
            )}
            <PanelButton label={t('baocunwenjian')} icon={<DownloadOutlined />} onClick={() => save(file)} />
          </li>
        );
      })}
    </ul>
  );
}
