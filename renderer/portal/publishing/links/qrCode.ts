import { createCode } from '../../../platform/codes';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';

/** The address as a picture that a phone can read, also on a dark page. */
export async function qrCodeOf(address: string): Promise<string> {
  const svg = await createCode('qrcode', address, { color: '#000000', background: '#ffffff' });
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
}

const SIZE = 640;
/** Readers need an empty border. */
const BORDER = 64;

export async function saveQrCode(picture: string, name: string): Promise<void> {
  const image = new Image(SIZE, SIZE);
  image.src = picture;
  await image.decode();
  const canvas = new OffscreenCanvas(SIZE, SIZE);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, SIZE, SIZE);
  context.imageSmoothingEnabled = false;
  context.drawImage(image, BORDER, BORDER, SIZE - 2 * BORDER, SIZE - 2 * BORDER);
  downloadBlob(await canvas.convertToBlob(), `${sanitizeFileName(name)}.png`);
}
