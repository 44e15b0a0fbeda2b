/*
 * Turns the HTML of a cell into runs of text that have one font each. The markup is sanitized,
 * then walked depth first: an element derives its font from that of its parent, and texts, line
 * breaks and ends of blocks go to one shared list. Neighbours with equal fonts become one run, and
 * line breaks at the end are cut off.
 */
import { readMarkup } from '../../../kernel/html/markup';
import { sanitizeHtml } from '../../grid/draw/html';
import { argbOf, POINTS_PER_PIXEL, type RunFont } from './styles';

export interface RichTextRun {
  text: string;
  font: RunFont;
}

const BOLD = new Set(['B', 'STRONG', 'TH', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6']);
const ITALIC = new Set(['I', 'EM']);
const STRUCK = new Set(['S', 'STRIKE', 'DEL']);
const BLOCKS = new Set(['P', 'DIV', 'LI', 'TR', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6', 'BLOCKQUOTE', 'PRE', 'TABLE']);

function fontOfElement({ tagName, style, ...element }: HTMLElement, font: RunFont): RunFont {
  // A copy, because siblings of the element still need the font of the parent as it was.
  const own = { ...font };
  if (BOLD.has(tagName)) own.bold = true;
  if (ITALIC.has(tagName)) own.italic = true;
  if (tagName === 'U') own.underline = true;
  if (STRUCK.has(tagName)) own.strike = true;
  own.color = argbOf(style.color || (element as { color?: string }).color) ?? own.color;
  const [, size, unit] = /^([\d.]+)(\w*)$/.exec(style.fontSize) ?? [];
  // Workbooks count in points: 16px becomes 16 * 0.75 = 12.
  if (size) own.size = Math.round(Number(size) * (unit === 'px' ? POINTS_PER_PIXEL : 1) * 100) / 100;
  if (style.fontWeight) own.bold = style.fontWeight === 'bold' || Number(style.fontWeight) >= 600;
  if (style.fontStyle) own.italic = style.fontStyle === 'italic';
  const line = style.textDecorationLine || style.textDecoration;
  if (line.includes('underline')) own.underline = true;
  if (line.includes('line-through')) own.strike = true;
  const [family] = style.fontFamily.split(',');
  if (family) own.name = family.replace(/["']/g, '').trim();
  return own;
}

/** Rich text of a cell as workbooks keep it: texts with a font each. Nothing of it runs or loads anything. */
export function htmlToExcelRichText(html: string, base: RunFont): RichTextRun[] {
  const runs: RichTextRun[] = [];
  const add = (text: string, font: RunFont) => {
    const last = runs.at(-1);
    // Comparing as JSON depends on the order of keys, which the copies in fontOfElement keep.
    if (last && JSON.stringify(last.font) === JSON.stringify(font)) last.text += text;
    else if (text) runs.push({ text, font });
  };
  const walk = (node: Node, font: RunFont) => {
    if (node instanceof Text) add(node.data.replace(/\s+/g, ' '), font);
    if (!(node instanceof HTMLElement)) return;
    if (node.tagName === 'BR') add('\n', font);
    const own = fontOfElement(node, font);
    for (const child of node.childNodes) walk(child, own);
    // Nested blocks that end together give one line break, not one each.
    if (BLOCKS.has(node.tagName) && !runs.at(-1)?.text.endsWith('\n')) add('\n', font);
  };
  readMarkup(sanitizeHtml(html), (content) => {
    for (const child of content.childNodes) walk(child, base);
  });
  // A run of nothing but line breaks disappears, and then the run before it is trimmed too.
  while (runs.at(-1)?.text.endsWith('\n')) {
    const last = runs.at(-1)!;
    last.text = last.text.replace(/\n+$/, '');
    if (!last.text) runs.pop();
  }
  return runs.length > 0 ? runs : [{ text: '', font: base }];
}
