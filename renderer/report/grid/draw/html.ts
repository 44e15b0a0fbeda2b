import type { CellStyle } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { createHtmlCleaner } from '../../../kernel/html/cleanHtml';
import { type CleanHtml, changeMarkup } from '../../../kernel/html/markup';
import { h } from '../../../widgets/base/h';
import { isWrapped } from './Draw';
import { familyOf, inPixels } from './fonts';

const TAGS = [
  ...['p', 'div', 'span', 'br', 'hr', 'b', 'strong', 'i', 'em', 'u', 's', 'del', 'ins', 'sub', 'sup', 'small', 'mark'],
  ...['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'ul', 'ol', 'li', 'blockquote', 'pre', 'code', 'font', 'a', 'img'],
  ...['table', 'thead', 'tbody', 'tfoot', 'tr', 'td', 'th', 'caption'],
];
const STYLES = [
  ...['color', 'background-color', 'font', 'font-family', 'font-size', 'font-weight', 'font-style', 'line-height'],
  ...['text-align', 'text-decoration', 'text-indent', 'letter-spacing', 'vertical-align', 'white-space', 'display'],
  ...['width', 'height', 'margin', 'padding', 'border', 'border-collapse', 'border-radius', 'list-style-type'],
];
const LONG = 2_000_000;

/** What may stay of the rich text in a cell. Nothing in it runs or loads anything. */
const clean = createHtmlCleaner({
  tags: TAGS,
  styles: STYLES,
  attributes: { color: 40, face: 100, size: 4, align: 10, colspan: 4, rowspan: 4, width: 8, height: 8, src: LONG },
});

/** Cleaned markup. Of pictures only those stay that the text itself holds. */
export const sanitizeHtml = (html: string): CleanHtml =>
  changeMarkup(clean(html), (content) => {
    for (const picture of content.querySelectorAll('[src]')) {
      if (!/^data:image\//i.test(picture.getAttribute('src')!)) picture.remove();
    }
  });

const FIRST_TAG = /^\s*<[a-z][^<>]*>/i;
const LAST_TAG = /<\/?[a-z][^<>]*>\s*$/i;
const KNOWN_TAG = new RegExp(`<(?:${TAGS.join('|')})\\b`, 'i');

/** Rich text begins and ends with a tag: "a < b" is plain. */
export const isHtml = (text: string): boolean =>
  text.includes('<') && FIRST_TAG.test(text) && LAST_TAG.test(text) && KNOWN_TAG.test(text);

export interface HtmlLook {
  /** Of the room for text, in sheet pixels. */
  width: number;
  style: CellStyle;
  wrapType?: Id;
}

/** Equal keys: one measure and one picture. */
export const htmlKey = (html: string, { width, style, wrapType }: HtmlLook): string =>
  [
    'html',
    Math.round(width),
    JSON.stringify(style.font),
    style.color,
    style.align,
    style.textwrap,
    wrapType,
    html,
  ].join('|');

function createNode(html: string, { width, style, wrapType }: HtmlLook): HTMLElement {
  const { font, color, align, textwrap } = style;
  const node = h('div').html(sanitizeHtml(html)).el;
  node.setAttribute('xmlns', 'http://www.w3.org/1999/xhtml');
  // In a picture it has no page to take it from, and without one the browser may choose fonts that lack letters.
  node.lang = document.documentElement.lang || 'zh';
  const wraps = textwrap || isWrapped(wrapType);
  Object.assign(node.style, {
    boxSizing: 'border-box',
    display: 'block',
    width: `${Math.max(1, Math.floor(width))}px`,
    margin: '0',
    padding: '0',
    border: '0',
    background: 'transparent',
    color: color || '#000000',
    fontFamily: familyOf(font?.name),
    fontSize: `${inPixels(font).size}px`,
    fontWeight: font?.bold ? 'bold' : 'normal',
    fontStyle: font?.italic ? 'italic' : 'normal',
    lineHeight: '1.2',
    textAlign: align || 'left',
    whiteSpace: wraps ? 'normal' : 'nowrap',
    overflowWrap: wraps ? 'anywhere' : 'normal',
    overflow: 'hidden',
  });
  return node;
}

/** Out of sight, and out of reach of the page's own styles: the picture has none of them either. */
function measure(node: HTMLElement): number {
  const host = document.createElement('div');
  host.style.cssText =
    'all: initial; position: fixed; left: -100000px; top: 0; visibility: hidden; contain: layout style';
  host.attachShadow({ mode: 'open' }).append(node);
  document.body.append(host);
  const height = Math.ceil(Math.max(node.scrollHeight, node.getBoundingClientRect().height, 1));
  host.remove();
  return height;
}

const heights = new Map<string, number>();
const MOST_HEIGHTS = 5000;

/** The height of rich text, in sheet pixels. */
export function htmlHeight(html: string, look: HtmlLook): number {
  const key = htmlKey(html, look);
  let height = heights.get(key);
  if (height === undefined) {
    if (heights.size >= MOST_HEIGHTS) heights.clear();
    height = measure(createNode(html, look));
    heights.set(key, height);
  }
  return height;
}

/** Rich text as a picture, which is sharp at every zoom. */
export async function htmlPicture(
  html: string,
  look: HtmlLook,
): Promise<{ image: HTMLImageElement; width: number; height: number }> {
  const width = Math.max(1, Math.floor(look.width));
  const height = htmlHeight(html, look);
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  const frame = document.createElementNS('http://www.w3.org/2000/svg', 'foreignObject');
  for (const element of [svg, frame]) {
    element.setAttribute('width', element === svg ? String(width) : '100%');
    element.setAttribute('height', element === svg ? String(height) : '100%');
  }
  svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
  frame.append(createNode(html, look));
  svg.append(frame);
  const image = new Image(width, height);
  // From any other kind of address the picture would make the canvas unreadable, and nothing could be printed.
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(new XMLSerializer().serializeToString(svg))}`;
  await image.decode();
  return { image, width, height };
}
