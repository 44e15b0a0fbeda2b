import type { LatePicture } from './LatePictures';

function load(address: string, crossOrigin: HTMLImageElement['crossOrigin']): Promise<HTMLImageElement> {
  const image = new Image();
  image.crossOrigin = crossOrigin;
  image.src = address;
  return image.decode().then(() => image);
}

const sized = (image: HTMLImageElement, isForeign = false): LatePicture => ({
  image,
  width: image.naturalWidth,
  height: image.naturalHeight,
  isForeign,
});

/** `serverAddress` makes an address of the active server loadable, and leaves others as they are. */
export async function loadPicture(address: string, serverAddress?: (address: string) => string): Promise<LatePicture> {
  const source = serverAddress?.(address) ?? address;
  const isOwn = /^(data|blob):/i.test(source) || new URL(source, location.href).origin === location.origin;
  if (isOwn) return sized(await load(source, null));
  try {
    return sized(await load(source, 'anonymous'));
  } catch {
    // Its server lets other pages show the picture, but not read it.
    return sized(await load(source, null), true);
  }
}
