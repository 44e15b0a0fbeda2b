const OBJECT_URL_MS = 5000;

/** Saves a blob as a file. */
export function downloadBlob(blob: Blob, filename = ''): void {
  const address = URL.createObjectURL(blob);
  const link = document.createElement('a');
  link.href = address;
  link.download = filename;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), OBJECT_URL_MS);
}
