/** How the paragraphs and words of a word-processor file look. */

/** Properties of an element's style, set one by one: a value that isn't one changes nothing. */
export type Look = { [property: string]: string | undefined };

/**
 * Takes the first direct child and goes by the local name, whatever the namespace prefix.
 * Undefined in gives undefined out, so lookups can be nested without a check at each step.
 */
export const childOf = (element: Element | undefined, name: string): Element | undefined =>
  element && Array.from(element.children).find((child) => child.localName === name);
/**
 * The attribute is read in the element's own namespace, and a missing one comes back as undefined,
 * on which the fallbacks with ?? rely.
 */
export const attributeOf = (element: Element | undefined, name = 'val') =>
  element?.getAttributeNS(element.namespaceURI, name) ?? undefined;
/** The value of a property: `<w:jc w:val="center"/>`. */
export const propertyOf = (element: Element | undefined, name: string) => attributeOf(childOf(element, name));

const isOff = (value: string | undefined) => ['0', 'false', 'off', 'none'].includes(value ?? '');
/** A property that is there without a value is on. */
export const isOn = (property: Element | undefined) => Boolean(property) && !isOff(attributeOf(property));
/**
 * 240 gives 12pt. Text that is no number gives "NaNpt", which the browser ignores.
 */
const points = (twentieths: string | undefined) => `${Number(twentieths) / 20}pt`;
export const colourOf = (value: string | undefined) => (/^[0-9a-f]{6}$/i.test(value ?? '') ? `#${value}` : '');
/** Named colours are those of the page but one. */
const highlightOf = (name = '') => (name === 'darkYellow' ? 'olive' : name.toLowerCase());

const RUN_LOOKS: Record<string, (value: string | undefined, property: Element) => Look> = {
  // Off has to be said outright: an empty look would leave the bold of an inherited style in
  // place.
  b: (value) => ({ fontWeight: isOff(value) ? '400' : '700' }),
  i: (value) => ({ fontStyle: isOff(value) ? 'normal' : 'italic' }),
  // Underline and strike share one CSS property, and runLook keeps the later of two values, so
  // this one reads the strike beside it too.
  u: (value, property) => ({
    textDecoration: `${isOff(value) ? '' : 'underline'} ${isOn(childOf(property.parentElement!, 'strike')) ? 'line-through' : ''}`,
  }),
  strike: (value) => (isOff(value) ? {} : { textDecoration: 'line-through' }),
  caps: (value) => ({ textTransform: isOff(value) ? 'none' : 'uppercase' }),
  em: (value) => ({ textEmphasis: isOff(value) ? 'none' : 'dot', textEmphasisPosition: 'under right' }),
  color: (value) => ({ color: colourOf(value) }),
  highlight: (value) => ({ backgroundColor: highlightOf(value) }),
  shd: (_value, property) => ({ backgroundColor: colourOf(attributeOf(property, 'fill')) }),
  // Sizes are in half points: 21 gives 10.5pt.
  sz: (value) => ({ fontSize: `${Number(value) / 2}pt` }),
  vanish: (value) => (isOff(value) ? {} : { display: 'none' }),
  vertAlign: (value) => (/^su(b|per)script$/.test(value ?? '') ? { verticalAlign: value!.replace('script', '') } : {}),
  rFonts(_value, property) {
    // Quotes and backslashes are taken out so that a name can't end the quoted string that it is
    // put into below.
    const names = ['ascii', 'eastAsia'].map((kind) => attributeOf(property, kind)?.replace(/["\\]/g, ''));
    const known = [...new Set(names)].filter(Boolean).map((name) => `"${name}"`);
    return known.length ? { fontFamily: [...known, 'sans-serif'].join() } : {};
  },
};

export function runLook(properties: Element | undefined): Look {
  const looks = Array.from(properties?.children ?? [], (property) =>
    RUN_LOOKS[property.localName]?.(attributeOf(property), property),
  );
  // Properties without an entry in RUN_LOOKS give undefined, which Object.assign passes over.
  return Object.assign({}, ...looks);
}

const ALIGNMENTS: Record<string, string> = { center: 'center', right: 'right', end: 'right', both: 'justify' };
/** Single spacing, for Chinese fonts. */
const LINE_HEIGHT = 1.4;

export function paragraphLook(properties: Element | undefined): Look {
  const look: Look = {};
  const alignment = propertyOf(properties, 'jc');
  if (alignment) look.textAlign = ALIGNMENTS[alignment] ?? 'left';
  const fill = colourOf(attributeOf(childOf(properties, 'shd'), 'fill'));
  if (fill) look.backgroundColor = fill;

  const indent = childOf(properties, 'ind');
  const left = attributeOf(indent, 'left') ?? attributeOf(indent, 'start');
  const right = attributeOf(indent, 'right') ?? attributeOf(indent, 'end');
  const [hanging, first, letters] = ['hanging', 'firstLine', 'firstLineChars'].map((name) => attributeOf(indent, name));
  if (left) look.marginLeft = points(left);
  if (right) look.marginRight = points(right);
  // Indents in letters go first, and hanging goes before firstLine. A firstLineChars of 200 gives
  // 2em, a hanging of 420 gives "-21pt"; WordPage reads that leading minus to size a list mark.
  if (Number(letters)) look.textIndent = `${Number(letters) / 100}em`;
  else if (hanging) look.textIndent = `-${points(hanging)}`;
  else if (first) look.textIndent = points(first);

  const spacing = childOf(properties, 'spacing');
  const [before, after, line] = ['before', 'after', 'line'].map((name) => attributeOf(spacing, name));
  if (before) look.marginTop = points(before);
  if (after) look.marginBottom = points(after);
  if (line) {
    const isRelative = (attributeOf(spacing, 'lineRule') ?? 'auto') === 'auto';
    // A relative line is in 240ths of single spacing: 360 gives about 2.1. Otherwise it is a
    // length, and 400 gives 20pt.
    look.lineHeight = isRelative ? String((Number(line) / 240) * LINE_HEIGHT) : points(line);
  }
  return look;
}

export interface ParagraphStyle {
  look: Look;
  /** 0 for the highest heading. */
  level?: number;
  numbering?: Element;
  /** Stands close to others of its style. */
  isClose: boolean;
}

/** The named styles of a file, each with what it inherits. */
export class WordStyles {
  readonly #styles = new Map<string, Element>();
  /**
   * Filled on demand by the paragraph method. The same object goes to each paragraph of a style,
   * so callers must not change it.
   */
  readonly #paragraphs = new Map<string, ParagraphStyle>();
  /** The style of paragraphs that name none. */
  readonly standard: string;
  readonly standardTable: string;
  /** Holds for the whole text. */
  readonly base: Look;
  /** Holds for each paragraph. */
  readonly paragraphBase: Look;

  constructor(root: Element | undefined) {
    const styles = Array.from(root?.children ?? []).filter(({ localName }) => localName === 'style');
    // When an id occurs twice, the later style replaces the earlier one.
    for (const style of styles) this.#styles.set(attributeOf(style, 'styleId') ?? '', style);
    const standard = (type: string) => {
      const isStandard = (style: Element) =>
        attributeOf(style, 'type') === type && ['1', 'true'].includes(attributeOf(style, 'default') ?? '');
      return attributeOf(styles.find(isStandard), 'styleId') ?? '';
    };
    this.standard = standard('paragraph');
    this.standardTable = standard('table');
    const base = childOf(root, 'docDefaults');
    this.base = runLook(childOf(childOf(base, 'rPrDefault'), 'rPr'));
    this.paragraphBase = paragraphLook(childOf(childOf(base, 'pPrDefault'), 'pPr'));
  }

  /** From the most general one to the named one. */
  chain(id: string | undefined): Element[] {
    const chain: Element[] = [];
    // Follows basedOn upwards and puts each ancestor in front, so that A based on B gives B, A and
    // later looks override earlier ones. An unknown id ends the walk, and so does a style that was
    // met before; without that check a circle would never end.
    for (let style = this.#styles.get(id ?? ''); style && !chain.includes(style); ) {
      chain.unshift(style);
      style = this.#styles.get(propertyOf(style, 'basedOn') ?? '');
    }
    return chain;
  }

  run(id: string | undefined): Look {
    return Object.assign({}, ...this.chain(id).map((style) => runLook(childOf(style, 'rPr'))));
  }

  paragraph(id = this.standard): ParagraphStyle {
    const known = this.#paragraphs.get(id);
    if (known) return known;
    const chain = this.chain(id);
    // Run properties of a paragraph style go on the paragraph's element, and its text inherits
    // them.
    const looks = chain.map((style) => ({
      ...runLook(childOf(style, 'rPr')),
      ...paragraphLook(childOf(style, 'pPr')),
    }));
    const style: ParagraphStyle = {
      look: Object.assign({}, ...looks),
      level: chain.map(levelOf).findLast((level) => level !== undefined),
      numbering: chain.map((entry) => childOf(childOf(entry, 'pPr'), 'numPr')).findLast(Boolean),
      isClose: isOn(chain.map((entry) => childOf(childOf(entry, 'pPr'), 'contextualSpacing')).findLast(Boolean)),
    };
    this.#paragraphs.set(id, style);
    return style;
  }
}

/**
 * The name goes before the outline level: "heading 3" gives 2 and "title" gives 0, whatever
 * outlineLvl says.
 */
function levelOf(style: Element): number | undefined {
  const name = propertyOf(style, 'name') ?? '';
  const heading = /^heading ([1-9])$/i.exec(name)?.[1];
  if (heading) return Number(heading) - 1;
  return /^title$/i.test(name) ? 0 : outlineLevel(childOf(style, 'pPr'));
}

/** 9 is plain text. */
export function outlineLevel(properties: Element | undefined): number | undefined {
  const level = propertyOf(properties, 'outlineLvl');
  // Undefined means that nothing is said, so the caller goes on to the style; a stated 9 ends that
  // search.
  return level === undefined ? undefined : Number(level);
}
