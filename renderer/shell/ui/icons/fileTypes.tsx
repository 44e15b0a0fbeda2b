/** Pictures of file types, chosen by a file's extension. */
import type { ReactNode } from 'react';
import { type IconProps, svgIcon } from './frame';

/**
 * The sign comes last because later shapes cover earlier ones. The sheet spans x 6 to 27 of the 32
 * grid, with its folded corner at the top right.
 */
const page = (color: string, sign: ReactNode) =>
  svgIcon(
    32,
    <>
      <path d="M6 4.5A2.5 2.5 0 0 1 8.5 2H20l7 7v18.5a2.5 2.5 0 0 1-2.5 2.5h-16A2.5 2.5 0 0 1 6 27.5z" fill={color} />
      <path d="M20 2v4.5A2.5 2.5 0 0 0 22.5 9H27z" fill="#fff" fillOpacity=".45" />
      {sign}
    </>,
  );

/**
 * 16.5 is the middle of the sheet, (6 + 27) / 2, and the text is anchored there by its own middle.
 */
const lettered = (color: string, letters: string) =>
  page(
    color,
    <text x="16.5" y="23" textAnchor="middle" fontSize="8" fontWeight="700" fontFamily="sans-serif" fill="#fff">
      {letters}
    </text>,
  );

const picture = (color: string) =>
  page(
    color,
    <>
      <circle cx="12.5" cy="15" r="2" fill="#fff" />
      <path d="m9.5 25 5-6 3 3.5 2.5-2.5 4 5z" fill="#fff" />
    </>,
  );

export const XlsxIcon = lettered('#2E9E5B', 'XLS');
export const CsvIcon = lettered('#3FAE8A', 'CSV');
export const JsonIcon = lettered('#C08A1E', '{ }');
export const TxtIcon = lettered('#7A8794', 'TXT');
export const PngIcon = picture('#8E63CE');
export const JpgIcon = picture('#B05FB8');
export const FileIcon = page('#9AA5B1', null);

/**
 * Keys have to be in lower case, as the lookup lowers the extension first.
 */
const byExtension: Record<string, (props: IconProps) => ReactNode> = {
  xlsx: XlsxIcon,
  xls: XlsxIcon,
  csv: CsvIcon,
  json: JsonIcon,
  txt: TxtIcon,
  png: PngIcon,
  jpg: JpgIcon,
  jpeg: JpgIcon,
};

export function fileTypeIcon(fileName: string): (props: IconProps) => ReactNode {
  // "Report.XLSX" gives "xlsx". Without a dot lastIndexOf answers -1, so the slice starts at 0 and
  // the whole name counts as the extension.
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return byExtension[extension] ?? FileIcon;
}
