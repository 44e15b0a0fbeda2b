/*
 * Chooses an icon for a file extension and for the place it appears in. Messages look it up in
 * GLYPHS, which gives a tinted glyph; composers and panels look it up in PICTURES, which gives a
 * small drawing with a label. An extension that neither table knows gets the general FileIcon.
 */
import {
  FileExcelFilled,
  FileImageFilled,
  FilePdfFilled,
  FilePptFilled,
  FileTextFilled,
  FileWordFilled,
  FileZipFilled,
} from '@ant-design/icons';
import type { ComponentType, CSSProperties, ReactNode } from 'react';
import { CsvIcon, FileIcon, JpgIcon, JsonIcon, PngIcon, TxtIcon, XlsxIcon } from '../../../shell/ui/icons/fileTypes';

type Glyph = ComponentType<{ style?: CSSProperties; 'aria-label'?: string }>;

/**
 * The extensions of a row are separated by spaces and compared as whole words, so "xls" is not
 * found inside "xlsx".
 */
const GLYPHS: [extensions: string, glyph: Glyph, tint: string][] = [
  ['docx doc', FileWordFilled, 'var(--chat-primary, #1890ff)'],
  ['pptx ppt', FilePptFilled, 'var(--chat-ppt-orange, #fa8c16)'],
  ['xlsx xls csv', FileExcelFilled, 'var(--chat-agent-green, #52c41a)'],
  ['pdf', FilePdfFilled, 'var(--chat-error-red, #ff4d4f)'],
  ['zip rar 7z tar gz tgz', FileZipFilled, 'var(--chat-system-amber, #faad14)'],
  ['png jpg jpeg gif webp svg bmp', FileImageFilled, '#722ed1'],
  [
    'txt json md log xml yml yaml html css js ts jsx tsx py java c cpp go rs sh sql',
    FileTextFilled,
    'var(--chat-text-muted, #8c8c8c)',
  ],
];

const PICTURES: Record<string, typeof FileIcon> = {
  csv: CsvIcon,
  txt: TxtIcon,
  json: JsonIcon,
  xlsx: XlsxIcon,
  xls: XlsxIcon,
  jpg: JpgIcon,
  jpeg: JpgIcon,
  png: PngIcon,
};

const named = (label: string) =>
  ({
    role: 'img',
    'aria-label': label,
    'aria-hidden': undefined,
    style: { width: 20, height: 20, flex: 'none' },
  }) as const;

/**
 * The icon of a file by its extension. Messages show glyphs, composers pictures; the chat's composer also has its own for
 * word-processor files and slides, the designers' panels don't.
 */
export function getFileIcon(extension: string, place: 'message' | 'composer' | 'panel' = 'message'): ReactNode {
  // Both tables are in lower case, so "PDF" has to be lowered to be found.
  const kind = extension.toLowerCase();
  if (place === 'message') {
    // The empty array stands in when no row matches, which leaves Glyph undefined.
    const [, Glyph, color] = GLYPHS.find(([extensions]) => extensions.split(' ').includes(kind)) ?? [];
    return Glyph ? <Glyph style={{ color }} /> : <FileIcon {...named('file')} />;
  }
  if (place === 'composer' && kind === 'docx') return <XlsxIcon {...named('docx')} />;
  // Only for the composer: in a panel "pptx" is not among PICTURES and gets FileIcon.
  if (place === 'composer' && kind === 'pptx') {
    return <FilePptFilled style={{ color: 'var(--ant-color-warning)', fontSize: 16 }} aria-label="pptx" />;
  }
  // The extension comes from a file name, and one such as "constructor" would otherwise find a
  // member that every object inherits.
  const Picture = Object.hasOwn(PICTURES, kind) ? PICTURES[kind]! : FileIcon;
  return <Picture {...named(labelOf(kind))} />;
}

/**
 * The label follows the picture drawn, and "xls" and "jpeg" share theirs with "xlsx" and "jpg".
 */
function labelOf(kind: string): string {
  if (kind === 'xls') return 'xlsx';
  if (kind === 'jpeg') return 'jpg';
  return Object.hasOwn(PICTURES, kind) ? kind : 'file';
}
