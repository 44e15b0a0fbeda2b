/**
 * Watermarks: one text or picture, repeated over everything. They are drawings in the page, no backgrounds, so that they
 * also come to paper, where browsers leave backgrounds out.
 */

const SVG = 'http://www.w3.org/2000/svg';
const XLINK = 'http://www.w3.org/1999/xlink';

type Attributes = Readonly<Record<string, string | number | undefined>>;

export function makeSVG<Tag extends keyof SVGElementTagNameMap>(tag: Tag, attributes: Attributes = {}) {
  const element = document.createElementNS(SVG, tag);
  if (tag === 'svg') element.setAttributeNS('http://www.w3.org/2000/xmlns/', 'xmlns:xlink', XLINK);
  for (const [name, value] of Object.entries(attributes)) {
    if (value === undefined) continue;
    if (name === 'xlink:href') element.setAttributeNS(XLINK, name, String(value));
    else element.setAttribute(name, String(value));
  }
  return element;
}

export interface WatermarkTile {
  /** The room that one text or picture has. */
  width: number;
  height: number;
  /** Degrees by which it is turned, clockwise. */
  angle: number;
  /** From 0 to 1. */
  opacity: number;
  text?: string;
  /** How the text looks, as attributes of an SVG text. */
  textStyle?: Attributes;
  image?: string;
  /** Percent of the picture's own size. */
  imageSize?: number;
}

let lastNumber = 0;

/** A layer that covers the element into which it is put, and takes no clicks. */
export function watermarkLayer(tile: WatermarkTile): SVGSVGElement {
  const { width, height, opacity } = tile;
  lastNumber += 1;
  const id = `watermark-${lastNumber}`;
  const pattern = makeSVG('pattern', { id, width, height, patternUnits: 'userSpaceOnUse' });
  pattern.append(drawTile(tile));
  const layer = makeSVG('svg', { width: '100%', height: '100%', 'aria-hidden': 'true', opacity });
  layer.style.cssText = 'position:absolute;inset:0;pointer-events:none';
  layer.append(pattern, makeSVG('rect', { width: '100%', height: '100%', fill: `url(#${id})` }));
  return layer;
}

const LINE_HEIGHT = 1.4;

/** The content of one tile, in its middle. */
function drawTile({ width, height, angle, text, textStyle, image, imageSize = 100 }: WatermarkTile): SVGGElement {
  const content = makeSVG('g', { transform: `translate(${width / 2} ${height / 2}) rotate(${angle})` });
  if (image) content.append(drawPicture(image, imageSize / 100, { width, height }));
  if (text) {
    const lines = text.split('\n');
    const element = makeSVG('text', { 'text-anchor': 'middle', 'dominant-baseline': 'central', ...textStyle });
    for (const [place, line] of lines.entries()) {
      const dy = place ? LINE_HEIGHT : (-(lines.length - 1) * LINE_HEIGHT) / 2;
      const part = makeSVG('tspan', { x: 0, dy: `${dy}em` });
      part.textContent = line;
      element.append(part);
    }
    content.append(element);
  }
  return content;
}

/** Until the picture has come, nobody knows its size. */
function drawPicture(address: string, scale: number, tile: { width: number; height: number }): SVGImageElement {
  const element = makeSVG('image');
  const picture = new Image();
  picture.onload = () => {
    const width = (picture.naturalWidth || tile.width) * scale;
    const height = (picture.naturalHeight || tile.height) * scale;
    const size = { x: -width / 2, y: -height / 2, width, height };
    for (const [name, value] of Object.entries(size)) element.setAttribute(name, String(value));
    element.setAttributeNS(XLINK, 'xlink:href', address);
  };
  picture.src = address;
  return element;
}

/** What a text may say of its reader, in the order in which it is filled in. */
const PLACES = { username: 'username', realName: 'realname', email: 'email', phone: 'mobile' } as const;

export type WatermarkReader = Partial<Record<(typeof PLACES)[keyof typeof PLACES], unknown>>;

/** A watermark's text with the names of its reader: "${realName}" and the like. What is not known leaves nothing. */
export function replacePlaceholders(text: string, reader: WatermarkReader | null | undefined): string {
  return Object.entries(PLACES).reduce(
    (filled, [name, field]) => filled.replaceAll(`\${${name}}`, () => String(reader?.[field] ?? '')),
    text,
  );
}
