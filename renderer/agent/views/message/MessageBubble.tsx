/*
 * Draws a user's message with chips for the data and files sent along, the text, and the actions
 * on it. parseAttachments separates the text from the attachments, and dataOf gathers the names of
 * the sheets from the metadata and the content. Long text folds locally, while deleting is handed
 * to the list through onEditHistory. A file chip opens the preview when the attachment has an id
 * and the list has a handler.
 */
import { CopyOutlined, DeleteOutlined, ScissorOutlined, TableOutlined } from '@ant-design/icons';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getDatasheetsFromMetadata } from '../../composer/dataSelection';
import type { Message, MessageAttachment } from '../../core/types';
import { useCopy } from '../answer/useCopy';
import { getFileIcon } from '../files/fileIcons';
import { getFileExt } from '../files/fileKinds';
import { useListContext } from '../listContext';
import { PanelButton } from '../SidePanel';
import { FOLDED_LINES, isFoldable, parseAttachments, parseDatasheetIds } from './userText';

/** What the user has written, with the data and files sent along. */
export function MessageBubble({ message }: { message: Message }) {
  const { t } = useTranslation('components/agentChat');
  const { onEditHistory } = useListContext();
  const copy = useCopy();
  const { metadata, content, turn_id } = message;
  // The bubble shows and copies the parsed text, not the raw content, so what is copied matches
  // what is seen.
  const { text, attachments } = useMemo(() => parseAttachments(content, metadata), [content, metadata]);
  const data = useMemo(() => dataOf(message), [message]);
  // The comparison is with undefined, so a turn_id of 0 still allows editing. Both removing the
  // turn and cutting the conversation from here depend on it.
  const canEdit = onEditHistory && turn_id !== undefined;
  return (
    <div className="chat-sdk-user">
      {(attachments.length > 0 || data.length > 0) && (
        <ul className="chat-sdk-chips">
          {data.map((name, index) => (
            <li key={`data-${index}`} className="chat-sdk-chip">
              <TableOutlined aria-hidden />
              <span>{name}</span>
            </li>
          ))}
          {attachments.map((attachment) => (
            <li key={`${attachment.id}-${attachment.name}`}>
              <Attachment attachment={attachment} />
            </li>
          ))}
        </ul>
      )}
      {text && <UserText text={text} />}
      <div className="chat-sdk-message-actions">
        <PanelButton label={t('common:fuzhi')} icon={<CopyOutlined />} onClick={() => void copy(text)} />
        {canEdit && (
          <>
            <PanelButton
              label={t('shanchuzheyilun')}
              icon={<DeleteOutlined />}
              onClick={() => onEditHistory(message, 'delete_turn')}
            />
            <PanelButton
              label={t('shanchucicijihou')}
              icon={<ScissorOutlined />}
              onClick={() => onEditHistory(message, 'truncate')}
            />
          </>
        )}
      </div>
    </div>
  );
}

function UserText({ text }: { text: string }) {
  const { t } = useTranslation('components/agentChat');
  // Foldable text starts folded, and the choice lasts while the bubble stays mounted.
  const [isOpen, setOpen] = useState(false);
  const canFold = useMemo(() => isFoldable(text), [text]);
  if (!canFold) return <div className="chat-sdk-user-text">{text}</div>;
  // The unit lh is the element's line height, so the limit is a number of lines at whatever font
  // size. The whole text is in the page in both states; opening merely lifts the limit.
  return (
    <div className="chat-sdk-user-text">
      <div style={isOpen ? undefined : { maxHeight: `${FOLDED_LINES}lh` }}>{text}</div>
      <button type="button" className="chat-sdk-quiet-toggle" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {t(isOpen ? 'shouqi' : 'zhankai')}
        <span aria-hidden>{isOpen ? '▾' : '▸'}</span>
      </button>
    </div>
  );
}

/** The names of the data sheets and forms sent along, each once. */
function dataOf({ content, metadata }: Message): string[] {
  const { nodes } = getDatasheetsFromMetadata(metadata);
  // Ids found in the content fill in for sheets the metadata does not name. With a node 'a' titled
  // 'Sales' and the ids 'a' and 'b' in the content, the result is 'Sales' and 'b'.
  const named = new Set(nodes.map(({ id }) => id));
  return [...nodes.map(({ title }) => title), ...parseDatasheetIds(content).filter((id) => !named.has(id))];
}

function Attachment({ attachment }: { attachment: MessageAttachment }) {
  const { onPreviewFile, renderAttachmentOverride } = useListContext();
  const { id, name } = attachment;
  // When no extension is found, the whole name in lower case takes its place, as 'makefile' for
  // 'Makefile', so the icon lookup still has something to go by.
  const ext = getFileExt(name) || name.toLowerCase();
  // An override replaces the whole chip and comes before the test of the id, so it also has to
  // cope with attachments that have none.
  if (renderAttachmentOverride) return renderAttachmentOverride({ name, ext, url: '#', id });
  const face = (
    <>
      {getFileIcon(ext)}
      <span>{name}</span>
    </>
  );
  // Without an id no address can be built, and without a handler nothing could open it; the chip
  // is then plain text instead of a button.
  if (!id || !onPreviewFile) return <span className="chat-sdk-chip">{face}</span>;
  // The id is encoded here, so a character such as & inside it stays part of the one value in both
  // addresses.
  const query = new URLSearchParams({ id: String(id) });
  const file = {
    filename: name,
    mime_type: null,
    size: null,
    download_url: `/uploaded-files/download/?${query}`,
    preview_url: `/uploaded-files/preview/?${query}`,
  };
  return (
    <button type="button" className="chat-sdk-chip chat-sdk-attachment-clickable" onClick={() => onPreviewFile(file)}>
      {face}
    </button>
  );
}
