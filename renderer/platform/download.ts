const OBJECT_URL_MS = 5000;

/** Saves a blob as a file. */
export const downloadBlob = (blob: Blob, filename = ''): void => save(blob, filename);

let save = saveByLink;

/** Where links save nothing, somebody else does. */
export function saveFilesWith(saver: typeof save): void {
  save = saver;
}

function saveByLink(blob: Blob, filename: string): void {
  const address = URL.createObjectURL(blob);
  const link = document.createElement('a');
  link.href = address;
  link.download = filename;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), OBJECT_URL_MS);
}

const LONGEST_NAME = 120;

/** The name without what systems refuse in file names, before its ending is added. */
export function sanitizeFileName(name: unknown, fallback = 'export'): string {
  const plain = [...String(name ?? '').replace(/[\\/:*?"<>|]/g, '')]
    .filter((sign) => sign >= ' ' && sign !== '\u007f')
    .slice(0, LONGEST_NAME)
    .join('')
    .replace(/^[ .]+|[ .]+$/g, '');
  return plain || fallback;
}
