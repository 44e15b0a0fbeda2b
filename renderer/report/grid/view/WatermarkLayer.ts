/*
 * Draws a watermark as one SVG tile that CSS repeats over the background of a layer.
 * `generateWatermarkTile` turns settings into a data URL and its size; `WatermarkLayer` keeps that
 * tile and builds it anew only when `data.waterMask` is another object. `update` has to run before
 * `scrollTo` has an effect, since it sets the tile and the scale that `scrollTo` reads. Sizes and
 * distances stay in sheet pixels and take the scale only on their way into a style.
 */
import type { SheetWatermark } from '../../../contracts/sheet';
import { makeSVG } from '../../../platform/output/watermarkTile';
import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { present } from '../../engine/read/styles';
import { cssFont, textWidth } from '../draw/fonts';
import type { DataProxy } from '../model/DataProxy';

/**
 * Off by default: settings that leave out `open` give no tile.
 */
export const defaultWatermark: SheetWatermark = {
  open: 0,
  text: '',
  fontsize: 12,
  color: '#D8D8D8',
  offsetX: 200,
  offsetY: 100,
  rotate: -20,
  fontstyle: [],
};
const FAMILY = 'Source Sans 3';
/** Of the letters that a text may have, above and below its line together. */
const LETTER_HEIGHT = 1.16;

interface Tile {
  dataUrl: string;
  tileWidth: number;
  tileHeight: number;
}

/** One text with the room around it, which repeats over the sheet; nothing when the watermark is off. */
export function generateWatermarkTile(given: Partial<SheetWatermark> | undefined): Tile | null {
  const { open, text, color, fontstyle, ...lengths } = { ...defaultWatermark, ...present(given ?? {}) };
  // The string '0' would be truthy by itself; as a number it turns the watermark off.
  if (!Number(open) || !text) return null;
  const [size, offsetX, offsetY, angle] = [lengths.fontsize, lengths.offsetX, lengths.offsetY, lengths.rotate].map(
    Number,
  ) as [number, number, number, number];
  const has = (style: string) => fontstyle.includes(style);
  const font = cssFont({ name: FAMILY, size, bold: has('bold'), italic: has('italic') });
  const width = Math.ceil(textWidth(font, text)) + offsetX;
  const height = Math.ceil(size * LETTER_HEIGHT) + offsetY;
  const turn = (angle * Math.PI) / 180;
  // The tile is the box around the turned rectangle. A width of 300 and a height of 114 at -20
  // degrees give 281.9 + 39.0, so 321 across, and 102.6 + 107.1, so 210 down. Absolute values keep
  // both positive whichever way the text turns.
  const [sin, cos] = [Math.abs(Math.sin(turn)), Math.abs(Math.cos(turn))];
  const [tileWidth, tileHeight] = [Math.ceil(width * cos + height * sin), Math.ceil(width * sin + height * cos)];

  const svg = makeSVG('svg', { xmlns: 'http://www.w3.org/2000/svg', width: tileWidth, height: tileHeight });
  const content = makeSVG('text', {
    transform: `translate(${tileWidth / 2} ${tileHeight / 2}) rotate(${angle})`,
    fill: color,
    'text-anchor': 'middle',
    'dominant-baseline': 'central',
    'font-family': `${FAMILY}, sans-serif`,
    'font-size': size,
    'font-weight': has('bold') ? 'bold' : undefined,
    'font-style': has('italic') ? 'italic' : undefined,
    'text-decoration': has('underline') ? 'underline' : undefined,
  });
  content.textContent = text;
  svg.append(content);
  const markup = new XMLSerializer().serializeToString(svg);
  // The encoding also escapes `#` in a colour, which would start a fragment, and double quotes,
  // which would end the `url("…")` in `update`.
  return { dataUrl: `data:image/svg+xml;charset=utf-8,${encodeURIComponent(markup)}`, tileWidth, tileHeight };
}

/** The text that repeats over the cells, and moves with them. */
export class WatermarkLayer {
  readonly el = h('div', `${REPORT_PREFIX}-watermark`).hide();
  private settings: SheetWatermark | undefined;
  private tile: Tile | null = null;
  private scale = 1;

  update(data: DataProxy): void {
    if (data.waterMask !== this.settings) {
      this.settings = data.waterMask;
      this.tile = generateWatermarkTile(this.settings);
      this.el.css('backgroundImage', this.tile ? `url("${this.tile.dataUrl}")` : '');
    }
    this.el.is_show(this.tile);
    if (!this.tile) return;
    const { headers, sheetScale: scale, scroll } = data;
    const { tileWidth, tileHeight } = this.tile;
    this.scale = scale;
    this.el.css({
      left: `${headers.width * scale}px`,
      top: `${headers.height * scale}px`,
      backgroundSize: `${tileWidth * scale}px ${tileHeight * scale}px`,
    });
    this.scrollTo(scroll.x, scroll.y);
  }

  scrollTo(x: number, y: number): void {
    if (!this.tile) return;
    const { tileWidth, tileHeight } = this.tile;
    // Positions of a million rows are more than a style can say exactly.
    const place = (distance: number, length: number) => `${-(distance % length) * this.scale}px`;
    // The picture repeats, so the remainder is enough: a scroll of 1000 over a tile of 321 leaves
    // 37, which at scale 2 becomes -74px.
    this.el.css('backgroundPosition', `${place(x, tileWidth)} ${place(y, tileHeight)}`);
  }
}
