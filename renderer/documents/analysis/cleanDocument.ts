import { createHtmlCleaner } from '../../kernel/html/cleanHtml';
import { type CleanHtml, changeMarkup } from '../../kernel/html/markup';

const ADDRESS = 2_000;
/** A pasted picture is part of the text until it has been stored. */
const PICTURE = 20_000_000;
const NAME = 500;
const SHORT = 60;

/** What an analysis document can hold, whoever wrote it and wherever it was copied. */
export const cleanDocument = createHtmlCleaner({
  tags: [
    ...['p', 'div', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'blockquote', 'pre', 'hr', 'br', 'ul', 'ol', 'li'],
    ...['section', 'header', 'figure', 'figcaption', 'img', 'a', 'span'],
    ...['table', 'caption', 'colgroup', 'col', 'thead', 'tbody', 'tfoot', 'tr', 'th', 'td'],
    ...['strong', 'b', 'em', 'i', 'u', 's', 'del', 'strike', 'sub', 'sup', 'code'],
  ],
  styles: [
    ...['color', 'background-color', 'font-family', 'font-size', 'font-style', 'font-weight', 'text-decoration'],
    ...['text-align', 'text-indent', 'line-height', 'vertical-align', 'width', 'height', 'min-height'],
    ...['border', 'padding', 'margin-left', 'margin-right', 'list-style-type'],
  ],
  attributes: {
    href: ADDRESS,
    src: PICTURE,
    ...Object.fromEntries(['title', 'alt', 'id', 'class', 'download'].map((name) => [name, NAME])),
    ...Object.fromEntries(
      ['target', 'rel', 'width', 'height', 'colspan', 'rowspan', 'start'].map((name) => [name, SHORT]),
    ),
    ...Object.fromEntries(['contenteditable', 'draggable', 'data-checked'].map((name) => [name, SHORT])),
    // Fields, with what is shown of them.
    ...Object.fromEntries(
      ['field', 'dataset', 'field-name', 'field-type', 'field-aggregate', 'field-decimals', 'field-grouping']
        .concat('field-prefix', 'field-suffix')
        .map((name) => [`data-doc-${name}`, NAME]),
    ),
    'data-doc-field-format': ADDRESS,
    // Components, with their parts.
    'data-doc-component': NAME,
    ...Object.fromEntries(
      ['component-size', 'component-title', 'component-preview', 'component-chart-mount', 'title-hidden'].map(
        (name) => [`data-${name}`, SHORT],
      ),
    ),
    ...Object.fromEntries(
      ['table', 'table-block', 'row', 'column', 'attachment', 'media'].map((name) => [`data-doc-${name}`, NAME]),
    ),
  },
});

const SIZED = 'img, table, col, tr, td, th, section, figure';

/** The same for what comes from elsewhere: texts of other pages were as wide as these. */
export const cleanPasted = (markup: string): CleanHtml =>
  changeMarkup(cleanDocument(markup), (content) => {
    for (const { style } of content.querySelectorAll<HTMLElement>(`[style]:not(${SIZED})`)) {
      for (const size of ['width', 'height', 'min-height']) style.removeProperty(size);
    }
  });

/** Where links of a document may lead: to other pages, to a mail, or to a place in the document. */
export const isDocumentLink = (address: string): boolean => /^(https?:|mailto:|#)/i.test(address.trim());
