/*
 * Turns an SVG drawing into a decoded image of page size. coverOf changes only a copy, fetches
 * linked pictures one by one through asData to embed them, then serialises the copy and waits for
 * decoding, so the result can be drawn at once.
 */
import type { RunPaper } from './pagePictures';

async function asData(address: string): Promise<string> {
  const file = await (await fetch(address)).blob();
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

/** A drawing that lies over the report, as large as a page. */
export async function coverOf(drawing: Element, { owidth, oheight }: RunPaper): Promise<HTMLImageElement> {
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  // An inline style would override the width and height attributes set below.
  copy.removeAttribute('style');
  copy.setAttribute('width', String(owidth));
  copy.setAttribute('height', String(oheight));
  // A picture loads nothing from elsewhere.
  for (const picture of copy.querySelectorAll('image')) {
    const address = picture.href.baseVal;
    if (address && !address.startsWith('data:')) picture.setAttribute('href', await asData(address));
  }
  const image = new Image(owidth, oheight);
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(new XMLSerializer().serializeToString(copy))}`;
  await image.decode();
  return image;
}
