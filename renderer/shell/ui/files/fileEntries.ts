/** What forms store of files: a list of entries, one entry, an address, or any of these as JSON text. */
import { shownFileName } from '../../../kernel/hiddenCharacters';
import { isRecord, listOf } from '../../../kernel/records';
import { openAddress } from '../../../platform/openAddress';
import { serverAddress } from '../../core/serverAddress';
import { downloadFile } from './downloadFile';

export interface AttachmentItem {
  /** As a page can load it. */
  url: string;
  name: string;
  /** The extension, such as "pdf"; empty when nothing tells it. */
  type: string;
  size?: number;
  isImage: boolean;
}

const IMAGE_TYPES = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'svg', 'bmp', 'avif', 'ico', 'tif', 'tiff'];

const lastSegment = (address: string) =>
  address
    .replace(/[?#].*$/s, '')
    .split('/')
    .at(-1) ?? '';
const extensionOf = (name: string) => /\.([a-z0-9]{1,8})$/i.exec(name)?.[1]?.toLowerCase() ?? '';

/** By the name, the type that came along ("image/png", "png", ".png"), or the address, whichever tells it first. */
export function fileTypeOf(name: unknown, type: unknown, address = ''): string {
  const own = extensionOf(String(name ?? ''));
  if (own) return own;
  const known = String(type ?? '').toLowerCase();
  const [, family, kind] = /^([a-z]+)\/([a-z0-9]+)/.exec(known) ?? [];
  if (family)
    return family === 'image' || kind === 'pdf' ? (kind ?? '') : extensionOf(lastSegment(address)) || kind || '';
  const data = /^data:[a-z]+\/([a-z0-9]+)/i.exec(address)?.[1]?.toLowerCase();
  return known.replace(/^\./, '') || data || extensionOf(lastSegment(address));
}

function nameIn(address: string, place: number): string {
  const segment = address.startsWith('data:') ? '' : lastSegment(address);
  try {
    return decodeURIComponent(segment) || `file-${place + 1}`;
  } catch {
    return segment;
  }
}

export function parseRawValue(value: unknown): unknown[] {
  if (Array.isArray(value)) return value;
  if (isRecord(value)) return [value];
  const text = typeof value === 'string' ? value.trim() : '';
  if (!text) return [];
  if (/^(\[.*\]|\{.*\})$/s.test(text)) {
    try {
      return listOf(JSON.parse(text));
    } catch {
      // an address after all
    }
  }
  return [text];
}

/** The files of a stored value, each address once. */
export function normalizeFileItems(value: unknown, { imagesOnly = false } = {}): AttachmentItem[] {
  const items = new Map<string, AttachmentItem>();
  for (const [place, entry] of parseRawValue(value).entries()) {
    const record = isRecord(entry) ? entry : { url: entry };
    const raw = [record.url, record.file, record.path].find((one) => typeof one === 'string' && one.trim());
    if (typeof raw !== 'string') continue;
    const url = serverAddress(raw.trim());
    const type = fileTypeOf(record.name, record.type || record.mime || record.mimeType || record.content_type, raw);
    const isImage = IMAGE_TYPES.includes(type);
    if (items.has(url) || (imagesOnly && !isImage)) continue;
    const size = Number(record.size);
    items.set(url, {
      url,
      name: shownFileName(typeof record.name === 'string' && record.name ? record.name : nameIn(raw.trim(), place)),
      type,
      ...(Number.isFinite(size) && size > 0 ? { size } : {}),
      isImage,
    });
  }
  return [...items.values()];
}

/** Saves a file; one that can't be fetched opens beside the page instead. */
export async function downloadItem({ url, name }: Pick<AttachmentItem, 'url' | 'name'>): Promise<void> {
  try {
    await downloadFile(url, name || 'download');
  } catch {
    openAddress(url);
  }
}

/** "1.4 MB"; empty for an unknown size. */
export function formatFileSize(bytes: number | null | undefined): string {
  if (!bytes || bytes <= 0) return '';
  if (bytes < 1024) return `${bytes} B`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`;
}
