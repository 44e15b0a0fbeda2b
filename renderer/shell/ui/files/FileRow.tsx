import { DownloadOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { ReactNode } from 'react';
import { fileTypeIcon } from '../icons/fileTypes';
import { type AttachmentItem, downloadItem, formatFileSize } from './fileEntries';
import './files.css';

interface FileRowProps {
  item: AttachmentItem;
  /** The name of the button that saves it. */
  saveText: string;
  /** More buttons behind that one. */
  children?: ReactNode;
}

/** A file with its name, to save; for lists of the class "yqt-file-list". */
export function FileRow({ item, saveText, children }: FileRowProps) {
  const Icon = fileTypeIcon(`.${item.type}`);
  return (
    <li>
      <Icon width={20} height={20} />
      <span title={item.name}>{item.name}</span>
      <small>{formatFileSize(item.size)}</small>
      <Button
        type="text"
        size="small"
        icon={<DownloadOutlined />}
        aria-label={saveText}
        onClick={() => void downloadItem(item)}
      />
      {children}
    </li>
  );
}
