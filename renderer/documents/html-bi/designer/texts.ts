/*
 * Maps each text that an author can edit to a part of the document, and back. A place is split
 * into a component id and a text name; an empty id leads to the table for the page, any other to
 * the one for components. Each entry pairs a read, which gives the text to show, with a write,
 * which gives a changed copy of its holder. withText brings the whole document into shape again
 * after a write.
 */
import { recordOf } from '../../../kernel/records';
import { readDocument } from '../readDocument';
import type { HtmlBiComponent, HtmlBiReportDocument } from '../types';
import { withComponent, withFormat } from './editComponent';
import { parseJson } from './parseJson';

/*
 * What authors write by hand, each text by its place: "sales/query" is that of a component. Those of the page itself have no
 * component.
 */

/** `label` tells an author which text is no good. */
interface OwnText<Holder> {
  read(holder: Holder): string;
  /**
   * Gives a new holder and leaves the old one alone, so a text that throws changes nothing.
   */
  write(holder: Holder, text: string, label: () => string): Holder;
}

const json = (value: unknown): string => JSON.stringify(value ?? {}, null, 2);

/**
 * Takes any text as it is: markup and styles are not parsed here, so this write never refuses one.
 */
const code = (name: 'body_html' | 'css'): OwnText<HtmlBiReportDocument> => ({
  read: ({ page }) => page[name] ?? '',
  write: (document, text) => ({ ...document, page: { ...document.page, [name]: text } }),
});

const ofPage = {
  body_html: code('body_html'),
  css: code('css'),
  interactions: {
    read: ({ interactions }) => json(interactions),
    write: (document, text, label) => ({ ...document, interactions: parseJson(text, label()) as never }),
  },
} satisfies Record<string, OwnText<HtmlBiReportDocument>>;

const inView = (name: 'props' | 'option'): OwnText<HtmlBiComponent> => ({
  read: ({ view }) => json(view[name]),
  write: (component, text, label) => ({
    ...component,
    view: { ...component.view, [name]: parseJson(text, label()) },
  }),
});

const ofComponent = {
  props: inView('props'),
  option: inView('option'),
  view: {
    // Stringifying leaves out keys that are undefined, so the two parts with texts of their own
    // don't show up here.
    read: ({ view }) => json({ ...view, props: undefined, option: undefined }),
    write(component, text, label) {
      const { props, option } = component.view;
      // Puts back what read left out. The spreads come last, so props typed into this text lose to
      // those the component has.
      const view = { ...parseJson(text, label()), ...(props && { props }), ...(option && { option }) };
      return { ...component, view: view as HtmlBiComponent['view'] };
    },
  },
  query: {
    read: ({ query }) => json(query),
    write: (component, text, label) => ({ ...component, query: parseJson(text, label()) as never }),
  },
  prefix: {
    read: ({ view }) => String(recordOf(view.props?.format).prefix ?? ''),
    write: (component, text) => withFormat(component, 'prefix', text),
  },
} satisfies Record<string, OwnText<HtmlBiComponent>>;

export type TextName = keyof typeof ofPage | keyof typeof ofComponent;
export type Place = `${string}/${TextName}`;

/**
 * Cuts at the first slash: "sales/query" gives "sales", and "/css" gives an empty id, which stands
 * for the page.
 */
export const componentOf = (place: Place): string => place.slice(0, place.indexOf('/'));
export const nameOf = (place: Place) => place.slice(place.indexOf('/') + 1) as TextName;

/** Nothing for one whose component is gone. */
export function textAt(document: HtmlBiReportDocument, place: Place): string | undefined {
  const [id, name] = [componentOf(place), nameOf(place)];
  if (!id) return ofPage[name as keyof typeof ofPage].read(document);
  // An id from an old draft may be gone by now, and own keys alone count.
  const component = Object.hasOwn(document.components, id) ? document.components[id] : undefined;
  return component && ofComponent[name as keyof typeof ofComponent].read(component);
}

/** Fails with what is wrong in the text. What is written by hand may lack some lists. */
export function withText(
  document: HtmlBiReportDocument,
  place: Place,
  text: string,
  label: () => string,
): HtmlBiReportDocument {
  // A component named here has to exist; textAt tells beforehand, by giving undefined if it
  // doesn't.
  const [id, name] = [componentOf(place), nameOf(place)];
  const next = id
    ? withComponent(
        document,
        id,
        ofComponent[name as keyof typeof ofComponent].write(document.components[id]!, text, label),
      )
    : ofPage[name as keyof typeof ofPage].write(document, text, label);
  return readDocument(next)!;
}
