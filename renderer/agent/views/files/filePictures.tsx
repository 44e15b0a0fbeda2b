/** Small pictures of file kinds: a sheet of paper with the kind on it. */
import type { CSSProperties } from 'react';

interface PictureProps {
  /** What the picture stands for, for those who can't see it. */
  alt?: string;
  style?: CSSProperties;
}

/**
 * Makes the component for one kind. It is called once per kind as the module loads; called during
 * rendering, it would give React a new component type each time. A kind without text gets drawn
 * lines instead of letters.
 */
function filePicture(name: string, tint: string, text = name.toUpperCase()) {
  // A caller can give another `alt` when kinds share one picture, as "xls" and "xlsx" may.
  return function FilePicture({ alt = name, style }: PictureProps) {
    return (
      <svg role="img" aria-label={alt} viewBox="0 0 24 24" width="20" height="20" style={style}>
        <path d="M5 1.5h9.5L20 7v14.5a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1v-19a1 1 0 0 1 1-1Z" fill={tint} opacity=".16" />
        <path d="M14.5 1.5 20 7h-4.5a1 1 0 0 1-1-1Z" fill={tint} opacity=".55" />
        {text ? (
          <text x="12" y="17" fill={tint} fontSize="6.5" fontWeight="700" textAnchor="middle" aria-hidden>
            {text}
          </text>
        ) : (
          <path d="M8 11.5h8M8 14.5h8M8 17.5h5" stroke={tint} strokeWidth="1.3" strokeLinecap="round" />
        )}
      </svg>
    );
  };
}

export const CsvIcon = filePicture('csv', '#13a38b');
export const TxtIcon = filePicture('txt', '#6b7a90');
export const JsonIcon = filePicture('json', '#b7791f', '{ }');
/**
 * The third argument changes only the letters on the paper; the spoken name stays "xlsx".
 */
export const XlsxIcon = filePicture('xlsx', '#2f9e44', 'XLS');
export const JpgIcon = filePicture('jpg', '#7c4ddb');
export const PngIcon = filePicture('png', '#b03fc4');
export const FileIcon = filePicture('file', '#7d8696', '');
