import type { PictureWatermark } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { loadPicture } from '../../grid/cells/loadPicture';
import { boxAround, paintOverCell, readOverPicture } from '../../grid/cells/overPictures';
import { drawPart, placePicture } from '../../grid/draw/pictures';

/** A picture on its way into a file: what it shows, and how many pixels its cell leaves it. */
export interface CellImage {
  address: string;
  row: number;
  column: number;
  width: number;
  height: number;
  scaleType?: Id;
}

export interface FileImage {
  data: Uint8Array;
  extension: 'png' | 'jpeg' | 'gif';
  /** In pixels, from the corner of the cell on. */
  x: number;
  y: number;
  width: number;
  height: number;
}

const SIGNATURES: readonly [extension: FileImage['extension'], bytes: readonly number[]][] = [
  ['png', [0x89, 0x50, 0x4e, 0x47]],
  ['jpeg', [0xff, 0xd8, 0xff]],
  ['gif', [0x47, 0x49, 0x46, 0x38]],
];

/** Drawings are as sharp as on paper. */
const SHARPNESS = 2;

type ServerAddress = ((address: string) => string) | undefined;

/** The file of a picture, where workbooks know its kind. Addresses say nothing of it, its first bytes do. */
async function knownFile(address: string, serverAddress: ServerAddress) {
  const response = await fetch(serverAddress?.(address) ?? address);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const data = new Uint8Array(await response.arrayBuffer());
  const kind = SIGNATURES.find(([, bytes]) => bytes.every((byte, place) => data[place] === byte));
  return kind && { data, extension: kind[0] };
}

async function pngOf(width: number, height: number, paint: (ctx: CanvasRenderingContext2D) => void) {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * SHARPNESS));
  canvas.height = Math.max(1, Math.round(height * SHARPNESS));
  const ctx = canvas.getContext('2d')!;
  ctx.scale(SHARPNESS, SHARPNESS);
  paint(ctx);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  if (!blob) throw new Error('The picture is too large');
  return { data: new Uint8Array(await blob.arrayBuffer()), extension: 'png' as const };
}

/** A picture as it fills its cell on the screen. */
export async function imageOfCell(
  { address, width, height, scaleType }: CellImage,
  serverAddress: ServerAddress,
): Promise<FileImage> {
  const { image, ...size } = await loadPicture(address, serverAddress);
  const [place, ...others] = placePicture(size, { x: 0, y: 0, width, height }, scaleType);
  if (!place) throw new Error('Nothing to place');
  const isWhole = others.length === 0 && place.from.width === size.width && place.from.height === size.height;
  const file = isWhole ? await knownFile(address, serverAddress).catch(() => undefined) : undefined;
  if (file) return { ...file, ...place.to };
  const drawn = await pngOf(width, height, (ctx) => {
    for (const one of [place, ...others]) drawPart(ctx, image, size, one);
  });
  return { ...drawn, x: 0, y: 0, width, height };
}

/** A picture that its author has laid over a cell. */
export async function imageOfWatermark(
  stored: PictureWatermark,
  cell: { width: number; height: number },
  serverAddress: ServerAddress,
): Promise<FileImage> {
  const picture = readOverPicture(stored);
  const late = await loadPicture(picture.url, serverAddress);
  const { left, top, width, height } = boxAround(picture);
  const area = picture.isInCell
    ? { x: 0, y: 0, width: cell.width, height: cell.height }
    : { x: Math.max(left, 0), y: Math.max(top, 0), width, height };
  const drawn = await pngOf(area.width, area.height, (ctx) => {
    ctx.translate(picture.isInCell ? 0 : -left, picture.isInCell ? 0 : -top);
    paintOverCell(ctx, late, picture);
  });
  return { ...drawn, ...area };
}
