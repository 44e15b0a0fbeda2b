import { type DOMOutputSpec, type NodeSpec, Schema, type TagParseRule } from 'prosemirror-model';
import { schema as richText } from '../../shell/ui/richText/schema';
import { isDocumentLink } from './cleanDocument';
import { type ComponentSize, SIZES } from './components/size';
import { storedAttributes, type TokenAttributes } from './fields/token';

/*
 * What an analysis document can hold: all that rich texts can, with fields, components, attachments and checklists. Stored
 * markup comes out as it went in.
 */

/** Marks a list of things that can be checked off. */
export const CHECK_LIST = 'document-check-list';
/** Stands for the id of an element, which would be one of the whole page. */
export const PLACE = 'data-place';

/**
 * An ordered map; where several parse rules of equal priority could match, and where a default
 * block is needed, its order decides.
 */
const usual = richText.spec.nodes;

type Written = [tag: string, attributes: object, ...rest: unknown[]];

/** A node that keeps more attributes of its element. */
function keeping(name: string, attributes: readonly string[], more: TagParseRule[] = []): NodeSpec {
  // The name has to exist in the rich text schema, for the result is used unchecked.
  const spec = usual.get(name)!;
  const { parseDOM = [], toDOM, attrs } = spec;
  const rules = [...parseDOM, ...more] as TagParseRule[];
  return {
    ...spec,
    attrs: { ...attrs, ...Object.fromEntries(attributes.map((one) => [one, { default: null }])) },
    parseDOM: rules.map((rule) => ({
      ...rule,
      // Wraps each rule so that the extra attributes are read whichever rule matches. A `false`
      // from the original rule means no match and has to be handed on; spreading it would give an
      // empty object and turn the refusal into a match.
      getAttrs(element: HTMLElement) {
        const given = rule.getAttrs ? rule.getAttrs(element) : rule.attrs;
        if (given === false) return false;
        return { ...given, ...Object.fromEntries(attributes.map((one) => [one, element.getAttribute(one)])) };
      },
    })),
    // Extra attributes that the element lacked are null, and ProseMirror writes no attribute for
    // null, so nothing new shows up in the markup.
    toDOM(node) {
      const [tag, first, ...rest] = toDOM!(node) as unknown as Written;
      const more = Object.fromEntries(attributes.map((one) => [one, node.attrs[one]]));
      return [tag, { ...first, ...more }, ...rest] as unknown as DOMOutputSpec;
    },
  };
}

/** An element that stands for a single node, before the rules of texts take it apart. */
const whole = (tag: string, getAttrs: TagParseRule['getAttrs']): TagParseRule[] => [{ tag, getAttrs, priority: 60 }];

/**
 * Copies every attribute as it stands, so that a field also keeps those that this code does not
 * know.
 */
const attributesOf = (element: HTMLElement): TokenAttributes =>
  Object.fromEntries([...element.attributes].map(({ name, value }) => [name, value]));

/**
 * All that is stored of a component. The node is an atom, so whatever is drawn inside its section
 * is not read back, apart from the title.
 */
export interface ComponentAttrs {
  /** The component page that it shows. */
  page: string;
  size: ComponentSize;
  /** In pixels, where its author has chosen it. */
  height: number | null;
  title: string;
  /**
   * The style attribute of the title word for word, or null where it has none.
   */
  titleStyle: string | null;
  isTitleHidden: boolean;
}

const own: Record<string, NodeSpec> = {
  field: {
    group: 'inline',
    inline: true,
    atom: true,
    draggable: true,
    attrs: { attributes: {} },
    parseDOM: whole('span[data-doc-field]', (element) => {
      // The status belongs to the loading of the value and not to the document, so it is dropped
      // on reading. The text inside the span is ignored as well.
      const { 'data-doc-field-status': _, ...attributes } = attributesOf(element);
      return { attributes };
    }),
    // `storedAttributes` fills in the aggregate and a title on writing, so a field from older
    // markup is completed when it is next saved. The text is the field's name and never its value.
    toDOM({ attrs }) {
      const { attributes } = attrs as { attributes: TokenAttributes };
      return ['span', storedAttributes(attributes), attributes['data-doc-field-name'] || attributes['data-doc-field']!];
    },
    // Lets a field count as its name where the document is read as plain text; a leaf would
    // otherwise contribute nothing.
    leafText: ({ attrs }) => attrs.attributes['data-doc-field-name'] || attrs.attributes['data-doc-field'],
  },
  component: {
    group: 'block',
    atom: true,
    draggable: true,
    attrs: {
      page: {},
      size: { default: 'medium' },
      height: { default: null },
      title: { default: '' },
      titleStyle: { default: null },
      isTitleHidden: { default: false },
    },
    parseDOM: whole('section[data-doc-component]', (element): ComponentAttrs => {
      const { docComponent = '', componentSize = '', titleHidden } = element.dataset;
      const title = element.querySelector('[data-component-title]');
      // '300px' gives 300, and a missing height gives NaN, which the tests below treat like 0.
      const height = Number.parseFloat(element.style.height);
      // `hasOwn` keeps names that every object inherits, such as 'toString', from passing as a
      // size.
      const size = Object.hasOwn(SIZES, componentSize) ? (componentSize as ComponentSize) : 'medium';
      return {
        page: docComponent,
        size: size === 'custom' && !height ? 'medium' : size,
        height: size === 'custom' && height ? height : null,
        title: title?.textContent ?? '',
        titleStyle: title?.getAttribute('style') ?? null,
        isTitleHidden: titleHidden === 'true',
      };
    }),
    // A height exists just for the size 'custom': reading turns 'custom' without a height into
    // 'medium' and drops the height of other sizes. The preview is written as an empty mount, so
    // no drawn chart gets into the stored markup.
    toDOM({ attrs }) {
      const { page, size, height, title, titleStyle, isTitleHidden } = attrs as ComponentAttrs;
      return [
        'section',
        {
          contenteditable: 'false',
          'data-doc-component': page,
          'data-component-size': size,
          'data-title-hidden': isTitleHidden ? 'true' : null,
          style: height && `height: ${height}px; min-height: ${height}px`,
        },
        ['header', { draggable: 'true' }, ['span', { 'data-component-title': '', style: titleStyle }, title]],
        ['div', { 'data-component-preview': '' }, ['div', { 'data-component-chart-mount': '' }]],
      ];
    },
  },
  attachment: {
    group: 'block',
    atom: true,
    draggable: true,
    attrs: { address: {}, name: {} },
    parseDOM: whole('[data-doc-attachment]', (element) => {
      // The mark may sit on the link itself or on a box around it.
      const link = element.matches('a') ? element : element.querySelector('a[href]');
      // The visible text comes first, then the `download` attribute; without a link the address is
      // empty.
      const name = element.textContent?.trim() || link?.getAttribute('download') || '';
      return { address: link?.getAttribute('href') ?? '', name };
    }),
    toDOM: ({ attrs: { address, name } }) => [
      'div',
      { contenteditable: 'false', 'data-doc-attachment': '' },
      ['a', { href: address, download: name }, name],
    ],
  },
  /** A picture, perhaps with a text below it. */
  media: {
    group: 'block',
    content: 'block+',
    defining: true,
    isolating: true,
    attrs: { style: { default: null } },
    parseDOM: [{ tag: 'figure', getAttrs: (element) => ({ style: element.getAttribute('style') }) }],
    // The 0 is where the picture and its text go. The mark is written on each figure, also on one
    // that came without it.
    toDOM: ({ attrs: { style } }) => ['figure', { 'data-doc-media': '', style }, 0],
  },
};

/** Those of rich texts that keep more here. They keep their places: the first one is what new blocks become. */
const kept: Record<string, NodeSpec> = {
  paragraph: keeping(
    'paragraph',
    [PLACE],
    [{ tag: 'figcaption', getAttrs: (element) => ({ tag: 'figcaption', style: element.getAttribute('style') }) }],
  ),
  heading: keeping('heading', [PLACE]),
  division: keeping('division', [PLACE, 'data-doc-table-block']),
  table: keeping('table', ['data-doc-table']),
  list_item: keeping('list_item', ['data-checked']),
  bullet_list: {
    ...usual.get('bullet_list'),
    attrs: { style: { default: null }, isChecklist: { default: false } },
    parseDOM: [
      {
        tag: 'ul',
        // Reads just the one class that matters; other classes of the list are not kept.
        getAttrs: (element) => ({
          style: element.getAttribute('style'),
          isChecklist: element.classList.contains(CHECK_LIST),
        }),
      },
    ],
    toDOM: ({ attrs: { style, isChecklist } }) => ['ul', { class: isChecklist ? CHECK_LIST : null, style }, 0],
  },
};

/**
 * Kept aside so that the changed mark below can still call the original rule for its attributes.
 */
const link = richText.spec.marks.get('link')!;

/**
 * `update` replaces a node in its place, while `append` puts the new ones last. Fields and
 * components are still recognised before the general rules, because `whole` gives their rules a
 * higher priority than the usual 50.
 */
export const documentSchema = new Schema({
  nodes: Object.entries(kept)
    .reduce((nodes, [name, spec]) => nodes.update(name, spec), usual)
    .append(own),
  marks: richText.spec.marks.update('link', {
    ...link,
    parseDOM: [
      {
        tag: 'a[href]',
        // An address that `isDocumentLink` refuses yields `false`, so this rule does not match and
        // the text stays without a link. For an accepted one the original rule supplies the
        // attributes.
        getAttrs: (element) =>
          isDocumentLink(element.getAttribute('href')!) &&
          ((link.parseDOM![0] as TagParseRule).getAttrs!(element) ?? null),
      },
    ],
  }),
});
