/*
 * Picks an icon and a colour for a file by the extension of its name, from a table that is filled
 * once when the module loads.
 */
import {
  FileExcelFilled,
  FileFilled,
  FileImageFilled,
  FileMarkdownFilled,
  FilePdfFilled,
  FilePptFilled,
  FileTextFilled,
  FileWordFilled,
  FileZipFilled,
} from '@ant-design/icons';
import type { ComponentType, CSSProperties } from 'react';

interface FileIcon {
  icon: ComponentType<{ className?: string; style?: CSSProperties }>;
  color: string;
}

const GENERIC: FileIcon = { icon: FileFilled, color: '#607d8b' };

const byExtension = new Map<string, FileIcon>();
function add(extensions: string, icon: FileIcon['icon'], color: string): void {
  // Keys must be in lower case, as getFileIcon looks them up that way, and parted by single
  // spaces. An extension given twice takes the later icon.
  for (const extension of extensions.split(' ')) byExtension.set(extension, { icon, color });
}
add('xls xlsx xlsm csv tsv ods', FileExcelFilled, '#2e9e5b');
add('doc docx rtf odt', FileWordFilled, '#2b7cd3');
add('ppt pptx odp', FilePptFilled, '#e0623a');
add('pdf', FilePdfFilled, '#e5484d');
add('png jpg jpeg gif bmp webp svg ico tif tiff', FileImageFilled, '#8e63ce');
add('md markdown', FileMarkdownFilled, '#4a8fb8');
add('txt log ini conf toml yml yaml env', FileTextFilled, '#7a8794');
add(
  'json xml html htm css js mjs ts tsx jsx vue sql py ipynb java go rs c cpp h sh bat ps1',
  FileTextFilled,
  '#c08a1e',
);
add('zip rar 7z tar gz tgz bz2', FileZipFilled, '#a1793f');

export function getFileIcon(name: string) {
  // Only the last part counts: a.tar.GZ gives gz. Without a dot lastIndexOf is -1, so the whole
  // name is looked up, and README ends at the generic icon.
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  const { icon: Icon, color } = byExtension.get(extension) ?? GENERIC;
  return <Icon className="local-space-tree-file-icon" style={{ color }} />;
}
