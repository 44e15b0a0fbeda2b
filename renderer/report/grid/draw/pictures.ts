import type { Id } from '../../../contracts/widget';

interface Size {
  width: number;
  height: number;
}
interface Area extends Size {
  x: number;
  y: number;
}

/** A part of a picture, in its own pixels, and where it goes. */
export interface PicturePlace {
  from: Area;
  to: Area;
}

const [STRETCH, TILE, COVER, FIT] = [1, 2, 3, 4];

const whole = ({ width, height }: Size): Area => ({ x: 0, y: 0, width, height });

/** How a picture fills a box: stretched, at its own size again and again, cut to fit, or as a whole in the middle. */
export function placePicture(picture: Size, box: Area, display?: Id): PicturePlace[] {
  const mode = Number(display || STRETCH);
  const [pictureShape, boxShape] = [picture.width / picture.height, box.width / box.height];
  if (mode === STRETCH) return [{ from: whole(picture), to: box }];
  if (mode === TILE) {
    const places: PicturePlace[] = [];
    for (let y = 0; y < box.height; y += picture.height) {
      for (let x = 0; x < box.width; x += picture.width) {
        places.push({ from: whole(picture), to: { x: box.x + x, y: box.y + y, ...sizeOf(picture) } });
      }
    }
    return places;
  }
  if (mode === COVER) {
    const width = boxShape > pictureShape ? picture.width : picture.height * boxShape;
    const height = boxShape > pictureShape ? picture.width / boxShape : picture.height;
    const from = { x: (picture.width - width) / 2, y: (picture.height - height) / 2, width, height };
    return [{ from, to: box }];
  }
  if (mode === FIT) {
    const width = pictureShape >= boxShape ? box.width : box.height * pictureShape;
    const height = pictureShape >= boxShape ? box.width / pictureShape : box.height;
    const to = { x: box.x + (box.width - width) / 2, y: box.y + (box.height - height) / 2, width, height };
    return [{ from: whole(picture), to }];
  }
  return [];
}

const sizeOf = ({ width, height }: Size): Size => ({ width, height });

/** Draws one place of a picture; `scale`: pixels of the canvas for each of the place. */
export function drawPart(
  ctx: CanvasRenderingContext2D,
  image: CanvasImageSource,
  picture: Size,
  { from, to }: PicturePlace,
  scale = 1,
): void {
  const target = [to.x * scale, to.y * scale, to.width * scale, to.height * scale] as const;
  // A drawing without a size of its own has another one on each canvas, and can only be taken as a whole.
  if (from.width === picture.width && from.height === picture.height) ctx.drawImage(image, ...target);
  else ctx.drawImage(image, from.x, from.y, from.width, from.height, ...target);
}
