import { createHtmlCleaner } from '../../../kernel/html/cleanHtml';
import { readMarkup } from '../../../kernel/html/markup';

/** Marks a piece of a title that shows the value chosen in a field of another widget. */
export const TITLE_FIELD = 'data-component-title-field';
/** That widget, and the id of the field. */
export const TITLE_FIELD_SOURCE = 'data-component-title-source';
export const TITLE_FIELD_ID = 'data-component-title-field-id';

/** Cleans the markup of titles. */
export const sanitizeTitleRichText = createHtmlCleaner({
  tags: ['b', 'br', 'div', 'em', 'font', 'i', 'p', 's', 'span', 'strong', 'sub', 'sup', 'u'],
  styles: [
    'color',
    'background-color',
    'font-family',
    'font-size',
    'font-style',
    'font-weight',
    'letter-spacing',
    'line-height',
    'text-align',
    'text-decoration',
  ],
  attributes: { [TITLE_FIELD]: 200, [TITLE_FIELD_SOURCE]: 120, [TITLE_FIELD_ID]: 200 },
});

/** A title without its markup; the fallback when nothing is left. */
export function titleRichTextToPlainText(markup: unknown, fallback = ''): string {
  const text = readMarkup(sanitizeTitleRichText(markup), (content) => {
    for (const lineBreak of content.querySelectorAll('br')) lineBreak.replaceWith('\n');
    for (const block of content.querySelectorAll('div, p')) block.append('\n');
    return content.textContent;
  });
  return text || fallback;
}
