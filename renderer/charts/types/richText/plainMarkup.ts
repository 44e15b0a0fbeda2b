import { createHtmlCleaner } from '../../../kernel/html/cleanHtml';
import { type CleanHtml, readMarkup } from '../../../kernel/html/markup';

const words = (text: string) => text.split(' ');

/** What a text of an author may have in the page itself: nothing that runs, sends or leaves its place. */
const clean = createHtmlCleaner({
  tags: [
    ...words(
      'a abbr b blockquote br caption center code col colgroup dd del div dl dt em figcaption figure font h1 h2 h3',
    ),
    ...words(
      'h4 h5 h6 hr i img ins li mark ol p pre s section small span strike strong sub sup table tbody td tfoot th',
    ),
    ...words('thead tr u ul style'),
  ],
  styles: [
    ...words('color background background-color background-image font font-family font-size font-style font-weight'),
    ...words(
      'text-align text-decoration text-indent text-transform text-shadow line-height letter-spacing word-spacing',
    ),
    ...words('vertical-align white-space word-break overflow-wrap opacity display visibility overflow box-sizing'),
    ...words('width min-width max-width height min-height max-height margin margin-top margin-right margin-bottom'),
    ...words(
      'margin-left padding padding-top padding-right padding-bottom padding-left border border-top border-right',
    ),
    ...words('border-bottom border-left border-color border-style border-width border-radius border-collapse'),
    ...words(
      'border-spacing box-shadow list-style list-style-type float clear flex flex-direction flex-wrap flex-grow',
    ),
    ...words('flex-shrink flex-basis justify-content align-items align-self align-content gap order'),
  ],
  attributes: Object.fromEntries([
    ...words(
      'class title align valign color face size colspan rowspan width height border cellpadding cellspacing',
    ).map((name) => [name, 500]),
    ...words('alt target rel').map((name) => [name, 500]),
    ...['href', 'src'].map((name) => [name, Number.POSITIVE_INFINITY]),
  ]),
});

/** One and the same text for markup that means the same: styles are written in many ways. */
function meaningOf(html: string): string {
  return readMarkup(html, (content) => {
    for (const element of content.querySelectorAll<HTMLElement>('*')) {
      const attributes = [...element.attributes].sort((one, other) => (one.name < other.name ? -1 : 1));
      for (const { name } of attributes) element.removeAttribute(name);
      for (const { name, value } of attributes) {
        const text = name === 'style' ? styleText(value) : value;
        if (text !== '' || name !== 'style') element.setAttribute(name, text);
      }
    }
    return new XMLSerializer().serializeToString(content);
  });
}

function styleText(css: string): string {
  const { style } = document.createElement('i');
  style.cssText = css;
  return [...style]
    .map((name) => `${name}:${style.getPropertyValue(name)}${style.getPropertyPriority(name)}`)
    .sort()
    .join(';');
}

/**
 * The markup of an author as the page may hold it; null when something of it would be lost in this way. Its style sheets
 * are confined already.
 */
export function plainMarkup(markup: string): CleanHtml | null {
  const cleaned = clean(markup);
  return meaningOf(markup) === meaningOf(cleaned) ? cleaned : null;
}
