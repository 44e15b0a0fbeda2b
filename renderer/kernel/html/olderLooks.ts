import { changeMarkup } from './markup';

/*
 * Older markup says with elements and attributes of their own what styles say today. Cleaners keep the styles, and so the look.
 */

type Styles = Readonly<Record<string, string>>;

/** What stands for an element of old. */
const ELEMENTS: Readonly<Record<string, readonly [tag: string, styles?: Styles]>> = {
  font: ['span'],
  big: ['span', { 'font-size': 'larger' }],
  small: ['span', { 'font-size': 'smaller' }],
  mark: ['span', { 'background-color': 'yellow', color: 'black' }],
  ins: ['u'],
  center: ['div', { 'text-align': 'center' }],
  address: ['div', { 'font-style': 'italic' }],
  dt: ['div'],
  dd: ['div', { 'margin-left': '40px' }],
};

const FONT_SIZES = ['10px', '13px', '16px', '18px', '24px', '32px', '48px'];
const USUAL_SIZE = 3;

/** One of seven, or so many steps from the usual one. */
function fontSize(value: string): string {
  const steps = Number.parseInt(value, 10) || 0;
  const size = /^\s*[+-]/.test(value) ? USUAL_SIZE + steps : steps || USUAL_SIZE;
  return FONT_SIZES[Math.min(Math.max(size, 1), FONT_SIZES.length) - 1]!;
}

/** Six digits were a colour without their sign, too. */
const colour = (value: string): string => (/^\s*[\da-f]{6}\s*$/i.test(value) ? `#${value.trim()}` : value);

const COUNTS: Styles = { 1: 'decimal', a: 'lower-alpha', A: 'upper-alpha', i: 'lower-roman', I: 'upper-roman' };

/** Attributes, each with the elements that it dresses, and the styles that say the same. */
const ATTRIBUTES: readonly [name: string, elements: string, read: (value: string) => Styles][] = [
  ['color', 'font', (value) => ({ color: colour(value) })],
  ['face', 'font', (value) => ({ 'font-family': value })],
  ['size', 'font', (value) => ({ 'font-size': fontSize(value) })],
  ['bgcolor', 'table, thead, tbody, tfoot, tr, td, th', (value) => ({ 'background-color': colour(value) })],
  ['valign', 'td, th', (value) => ({ 'vertical-align': value })],
  ['align', 'img', (value) => ({ 'vertical-align': value })],
  ['align', 'table', (value): Styles => (value === 'center' ? { 'margin-left': 'auto', 'margin-right': 'auto' } : {})],
  [
    'align',
    'div, p, h1, h2, h3, h4, h5, h6, caption, td, th',
    (value) => ({ 'text-align': value === 'middle' ? 'center' : value }),
  ],
  ['type', 'ol, ul, li', (value) => ({ 'list-style-type': COUNTS[value] ?? value.toLowerCase() })],
];

const HAS_OLDER = new RegExp(
  `<(?:${Object.keys(ELEMENTS).join('|')})\\b|\\s(?:${ATTRIBUTES.map(([name]) => name).join('|')})\\s*=`,
  'i',
);

/** What an element says itself stands. Values that no style has are left out by the browser. */
function dress({ style }: HTMLElement, styles: Styles = {}): void {
  for (const [name, value] of Object.entries(styles)) {
    if (!style.getPropertyValue(name)) style.setProperty(name, value);
  }
}

/** Rows, and groups of them, say how their cells stand. */
function passToCells(content: DocumentFragment): void {
  for (const name of ['align', 'valign']) {
    for (const rows of content.querySelectorAll(`tr[${name}], tbody[${name}], thead[${name}], tfoot[${name}]`)) {
      for (const cell of rows.querySelectorAll(`:is(td, th):not([${name}])`)) {
        if (cell.closest(`[${name}]`) === rows) cell.setAttribute(name, rows.getAttribute(name)!);
      }
    }
  }
}

/** The same markup with styles in place of all that `isKept` doesn't know. */
export function styleOlderLooks(markup: string, isKept: (tag: string, attribute?: string) => boolean): string {
  if (!HAS_OLDER.test(markup)) return markup;
  return changeMarkup(markup, (content) => {
    passToCells(content);
    for (const [name, elements, read] of ATTRIBUTES) {
      for (const element of content.querySelectorAll<HTMLElement>(`:is(${elements})[${name}]`)) {
        if (!isKept(element.localName, name)) dress(element, read(element.getAttribute(name)!));
      }
    }
    for (const [name, [tag, styles]] of Object.entries(ELEMENTS)) {
      if (isKept(name) || !isKept(tag)) continue;
      for (const element of content.querySelectorAll<HTMLElement>(name)) {
        dress(element, styles);
        const own = element.ownerDocument.createElement(tag);
        for (const attribute of element.attributes) own.setAttribute(attribute.name, attribute.value);
        own.append(...element.childNodes);
        element.replaceWith(own);
      }
    }
  });
}
