import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ClientWindow } from './types';

/** A square picture; each point is four bytes: alpha, red, green and blue. */
export interface Pixels {
  size: number;
  data: Buffer;
}

const SIZE = 16;
const ATTEMPTS = 20;
const NEXT_ATTEMPT_MS = 250;
const TYPES: Record<string, string> = { '.svg': 'image/svg+xml', '.ico': 'image/x-icon', '.png': 'image/png' };

/** The first of the image files that can be read, drawn by a page, as the browser knows all their kinds. */
export async function drawTrayIcon(files: string[], getWindows: () => ClientWindow[]): Promise<Pixels | undefined> {
  for (const file of files) {
    const content = await readFile(file, 'base64').catch(() => '');
    const address = `data:${TYPES[extname(file)] ?? 'image/png'};base64,${content}`;
    const drawn = content && (await draw(address, getWindows));
    if (drawn) return { size: SIZE, data: toAlphaFirst(Buffer.from(drawn, 'base64')) };
  }
  return undefined;
}

async function draw(address: string, getWindows: () => ClientWindow[]): Promise<string | undefined> {
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    try {
      const drawn = await getWindows()[0]?.run(`(${drawInPage})(${JSON.stringify(address)}, ${SIZE})`);
      if (typeof drawn === 'string') return drawn;
    } catch {
      // the page is just being left for another one
    }
    await sleep(NEXT_ATTEMPT_MS);
  }
  return undefined;
}

/** Runs in a page as text, so it must stand alone. Gives an empty text for a file that is no image. */
async function drawInPage(address: string, size: number): Promise<string> {
  const image = new Image();
  image.src = address;
  try {
    await image.decode();
  } catch {
    return '';
  }
  const context = new OffscreenCanvas(size, size).getContext('2d')!;
  context.drawImage(image, 0, 0, size, size);
  return btoa(String.fromCharCode(...context.getImageData(0, 0, size, size).data));
}

function toAlphaFirst(points: Buffer): Buffer {
  const data = Buffer.alloc(points.length);
  for (let at = 0; at < points.length; at += 4) {
    points.copy(data, at + 1, at, at + 3);
    data[at] = points[at + 3]!;
  }
  return data;
}
