/*
 * Sets up the tooltip cleaner: text, list and table tags stay, and with no attributes listed,
 * looks survive only as the inline styles named here.
 */
import { createHtmlCleaner } from './cleanHtml';

const TEXT_STYLES = [
  'color',
  'background-color',
  'font-family',
  'font-size',
  'font-style',
  'font-weight',
  'text-decoration',
  'text-align',
  'line-height',
];

/** Cleans the markup of tooltips. */
export const cleanTooltip = createHtmlCleaner({
  tags: 'b br div em font h1 h2 h3 h4 h5 h6 hr i li ol p s small span strong sub sup table tbody td th thead tr u ul'.split(
    ' ',
  ),
  styles: [...TEXT_STYLES, 'margin', 'padding', 'display', 'width', 'border-radius'],
});
