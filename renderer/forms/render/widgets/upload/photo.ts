/** What happens to photos before they are sent. */
import { isRecord } from '../../../../kernel/records';
import { getUserDisplayName } from '../../../../shell/ui/userName';

export type WatermarkItem = 'time' | 'latlng' | 'location' | 'submitter';

export interface PhotoSettings {
  watermark?: boolean;
  watermarkItems?: WatermarkItem[];
  /** The name in the watermark; the user's own by default. */
  submitter?: string;
  compress?: boolean;
  /** In percent. */
  quality?: number;
}

const USUAL_QUALITY = 80;
const POSITION_MS = 5000;
/** Smaller photos aren't worth it. */
const LEAST_COMPRESSED = 200 * 1024;
const DAY = { year: 'numeric', month: '2-digit', day: '2-digit' } as const;
const TIME = { hour: '2-digit', minute: '2-digit', second: '2-digit', hour12: false } as const;

async function loadImage(file: File): Promise<HTMLImageElement> {
  const address = URL.createObjectURL(file);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    return image;
  } catch {
    throw new Error('Failed to load image');
  } finally {
    URL.revokeObjectURL(address);
  }
}

function draw(image: HTMLImageElement) {
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Canvas not supported');
  context.drawImage(image, 0, 0);
  return { canvas, context };
}

const encode = (canvas: HTMLCanvasElement, type: string, quality?: number) =>
  new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));

/** Nothing when the device doesn't tell it, or not in time. */
function askPosition(): Promise<GeolocationCoordinates | undefined> {
  return new Promise((resolve) => {
    // The device counts its own limit only once the user has answered.
    setTimeout(() => resolve(undefined), POSITION_MS);
    navigator.geolocation?.getCurrentPosition(
      ({ coords }) => resolve(coords),
      () => resolve(undefined),
      { timeout: POSITION_MS, maximumAge: 60_000 },
    );
  });
}

async function linesOf(items: readonly WatermarkItem[], submitter: string): Promise<string[]> {
  const wantsPosition = items.includes('latlng') || items.includes('location');
  const position = wantsPosition ? await askPosition() : undefined;
  const lines = {
    time: () => new Date().toLocaleString('zh-CN', { ...DAY, ...TIME }),
    latlng: () => position && `${position.latitude.toFixed(6)}, ${position.longitude.toFixed(6)}`,
    location: () => position && '当前位置',
    submitter: () => submitter,
  };
  return Object.entries(lines).flatMap(([item, text]) => (items.includes(item as WatermarkItem) && text()) || []);
}

/** Where the lines stand on a photo of this size: their font, and the baseline of each. */
export function watermarkPlaces(width: number, height: number, count: number): { font: number; baselines: number[] } {
  const font = Math.max(16, Math.floor(width / 40));
  const first = height - (count * (font + 8) + 10);
  return { font, baselines: Array.from({ length: count }, (_, line) => first + line * (font + 8)) };
}

/** Writes when, where and by whom into the photo. */
export async function stampPhotoWatermark(file: File, items: readonly WatermarkItem[], submitter = ''): Promise<File> {
  const image = await loadImage(file);
  const { canvas, context } = draw(image);
  const lines = await linesOf(items, submitter);
  const { font, baselines } = watermarkPlaces(canvas.width, canvas.height, lines.length);
  context.font = `${font}px Arial`;
  context.fillStyle = 'rgba(255, 255, 255, 0.8)';
  context.strokeStyle = 'rgba(0, 0, 0, 0.5)';
  context.lineWidth = 2;
  for (const [place, line] of lines.entries()) {
    context.strokeText(line, 10, baselines[place]!);
    context.fillText(line, 10, baselines[place]!);
  }
  const blob = await encode(canvas, file.type);
  if (!blob) throw new Error('Failed to create blob');
  return new File([blob], file.name, { type: blob.type });
}

/** Encodes a photo anew at this quality in percent, if that makes it smaller. Never fails. */
export async function compressImage(file: File, quality: number): Promise<{ file: File; compressed: boolean }> {
  const unchanged = { file, compressed: false };
  if (!file.type.startsWith('image/') || file.size < LEAST_COMPRESSED) return unchanged;
  try {
    const { canvas } = draw(await loadImage(file));
    const blob = await encode(canvas, file.type, Math.min(100, Math.max(1, quality)) / 100);
    // A type that can't be written comes out as another one.
    if (!blob || blob.type !== file.type || blob.size >= file.size) return unchanged;
    return { file: new File([blob], file.name, { type: file.type }), compressed: true };
  } catch {
    return unchanged;
  }
}

/** A photo as the field wants it: with its watermark, and smaller. */
export async function preparePhoto(picked: File, settings: PhotoSettings, user: unknown) {
  const { watermark, watermarkItems = [], submitter, compress, quality } = settings;
  const name = submitter || (isRecord(user) ? getUserDisplayName(user) : undefined);
  const file = watermark && watermarkItems.length ? await stampPhotoWatermark(picked, watermarkItems, name) : picked;
  return compress ? compressImage(file, Number(quality) || USUAL_QUALITY) : { file, compressed: false };
}
