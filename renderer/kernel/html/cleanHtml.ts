import createPurifier from 'dompurify';
import { type CleanHtml, ownHtml } from './markup';
import { styleOlderLooks } from './olderLooks';

/** What may stay of markup that people or servers wrote. Everything else goes, and the texts in it stay. */
export interface AllowedHtml {
  tags: readonly string[];
  /** Inline styles, by their names in CSS. */
  styles?: readonly string[];
  /** Other attributes, each with the most characters that are kept of it. */
  attributes?: Readonly<Record<string, number>>;
  /** Whether an attribute may have this value; others go. */
  isSafe?(value: string): boolean;
}

/** Values that could load or run something. */
const UNSAFE_STYLE = /url|expression|behavior|@import|javascript/i;

const DEEPEST = 5000;
/** Elements that end by themselves: none stands in another of its kind. */
const FLAT = 'p|li|dt|dd|tr|td|th|option|br|hr|wbr|img|col|input|area|source|link|meta';
const TAGS = new RegExp(`<(/?)(?!(?:${FLAT})[\\s/>])([a-z][^\\s/>]*)`, 'g');

/** Markup up to where more elements stand within each other than anybody writes: the browser would read it for minutes. */
function withoutDepths(markup: string): string {
  if (markup.length < 3 * DEEPEST) return markup;
  const open = new Map<string, number>();
  let depth = 0;
  for (const { 1: end, 2: name = '', index } of markup.toLowerCase().matchAll(TAGS)) {
    const count = open.get(name) ?? 0;
    if (end && count === 0) continue;
    const step = end ? -1 : 1;
    open.set(name, count + step);
    depth += step;
    if (depth > DEEPEST) return markup.slice(0, index);
  }
  return markup;
}

/** A cleaner for one use of foreign markup. */
export function createHtmlCleaner({
  tags,
  styles = [],
  attributes = {},
  isSafe,
}: AllowedHtml): (markup: unknown) => CleanHtml {
  let purifier: ReturnType<typeof createPurifier> | undefined;
  const isKept = (tag: string, attribute?: string) =>
    tags.includes(tag) && (attribute === undefined || Object.hasOwn(attributes, attribute));

  const create = () => {
    const created = createPurifier(window);
    created.addHook('uponSanitizeAttribute', (element, attribute) => {
      const { attrName, attrValue } = attribute;
      if (attrName === 'style') {
        attribute.attrValue = safeStyles((element as HTMLElement).style, styles);
        attribute.keepAttr = attribute.attrValue !== '';
      } else if (Object.hasOwn(attributes, attrName)) {
        attribute.attrValue = attrValue.slice(0, attributes[attrName]);
        if (isSafe && !isSafe(attrValue)) attribute.keepAttr = false;
      }
    });
    return created;
  };

  return (given) => {
    if (typeof given !== 'string' || given.trim() === '') return ownHtml``;
    const markup = withoutDepths(given);
    purifier ??= create();
    return purifier.sanitize(styles.length > 0 ? styleOlderLooks(markup, isKept) : markup, {
      ALLOWED_TAGS: [...tags],
      ALLOWED_ATTR: ['style', ...Object.keys(attributes)],
      ALLOW_DATA_ATTR: false,
      ALLOW_ARIA_ATTR: false,
      FORCE_BODY: tags.includes('style'), // a sheet at the beginning would go with the head
    }) as CleanHtml;
  };
}

/** A page for the printer, in which a look of any kind may stay: only what runs, asks or styles other things goes. */
export const cleanPaper = (page: string): CleanHtml =>
  createPurifier(window).sanitize(page, { FORBID_TAGS: ['style', 'form'] }) as CleanHtml;

const safeStyles = (given: CSSStyleDeclaration, names: readonly string[]): string =>
  names
    .map((name) => [name, given.getPropertyValue(name)] as const)
    .filter(([, value]) => value && !UNSAFE_STYLE.test(value))
    .map(([name, value]) => `${name}: ${value}`)
    .join('; ');

const CHARACTERS: Readonly<Record<string, string>> = {
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
  '&nbsp;': ' ',
};

/** The text that a piece of markup without tags stands for. */
export const decodeHtml = (markup: string): string =>
  markup.replace(/&(amp|lt|gt|quot|#39|nbsp);/g, (entity) => CHARACTERS[entity]!);
