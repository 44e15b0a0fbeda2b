/*
 * Turns an image element of the page into bytes with a size for the Word file. The picture is
 * measured on the screen, its source is read again, and a type missing from the table below is
 * drawn anew on a canvas. A failure while reading or drawing ends as undefined, so a caller gets a
 * whole picture or none.
 */
import { dataUrlToBytes } from '../../../kernel/dataUrl';
import { encodePicture } from '../../../platform/encodePicture';
import type { WordPicture } from '../../../platform/wordFile';
import { isOwnServer } from '../../../shell/core/serverAddress';
import { storage } from '../../../shell/core/storage';
import { displayText } from '../../../widgets/base/texts';

const TYPES: Readonly<Record<string, WordPicture['type']>> = {
  ...{ 'image/png': 'png', 'image/jpeg': 'jpg', 'image/jpg': 'jpg', 'image/gif': 'gif', 'image/bmp': 'bmp' },
};
const SHARP = 2;
const LONGEST_WAIT = 20_000;

/** The user's login goes to the server of the page alone. */
async function fetchPicture(address: string): Promise<Blob> {
  const bytes = dataUrlToBytes(address);
  // The type is what stands before the first ";" or ",": "data:image/png;base64,…" gives
  // "image/png".
  if (bytes) return new Blob([bytes], { type: address.slice('data:'.length).split(/[;,]/)[0] });
  const isOwn = isOwnServer(address);
  const token = isOwn ? storage.get('token') : undefined;
  const response = await fetch(address, {
    signal: AbortSignal.timeout(LONGEST_WAIT),
    credentials: isOwn ? 'same-origin' : 'omit',
    ...(token && { headers: { Authorization: `token ${token}` } }),
  });
  if (!response.ok) throw new Error(`No picture: ${response.status}`);
  return response.blob();
}

/** Pictures that word processors don't know are drawn. */
async function redraw(blob: Blob, width: number, height: number): Promise<Blob> {
  const address = URL.createObjectURL(blob);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    // A very flat picture can round to a height of 0, and a canvas without area has no bitmap to
    // give.
    const canvas = new OffscreenCanvas(Math.max(1, width * SHARP), Math.max(1, height * SHARP));
    canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height);
    return await encodePicture(canvas.transferToImageBitmap());
  } finally {
    // The address keeps the blob in memory until it is revoked, also when decoding fails.
    URL.revokeObjectURL(address);
  }
}

/** The picture of an element for the file; nothing when it can't be had. */
export async function readPicture(image: HTMLImageElement, room: number): Promise<WordPicture | undefined> {
  const { width, height } = image.getBoundingClientRect();
  if (!image.complete || width === 0 || height === 0) return undefined;
  // Pictures only shrink: 1200 × 600 with room for 600 becomes 600 × 300, while 300 × 200 stays as
  // it is.
  const scale = Math.min(1, room / width);
  const size = { width: Math.round(width * scale), height: Math.round(height * scale) };
  try {
    const blob = await fetchPicture(image.src);
    const type = TYPES[blob.type];
    const known = type ? blob : await redraw(blob, size.width, size.height);
    return { ...size, bytes: await bytesOf(known), type: type ?? 'png', alt: image.alt || displayText('文档图片') };
  } catch {
    return undefined;
  }
}

export const bytesOf = async (blob: Blob): Promise<Uint8Array> => new Uint8Array(await blob.arrayBuffer());
