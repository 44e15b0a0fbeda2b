import { createHtmlCleaner } from '../../../kernel/html/cleanHtml';
import { type CleanHtml, changeMarkup } from '../../../kernel/html/markup';
import { serverAddress } from '../../core/serverAddress';

const ADDRESS = 2_000;
/** A pasted picture is part of the text. */
const PICTURE = 20_000_000;
const SHORT = 60;

/** Texts that people write with the editor, or have pasted into it: what it can show and write, and nothing else. */
export const cleanRichText = createHtmlCleaner({
  tags: [
    ...['p', 'div', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'blockquote', 'pre', 'hr', 'br', 'ul', 'ol', 'li'],
    ...['table', 'caption', 'colgroup', 'col', 'thead', 'tbody', 'tfoot', 'tr', 'th', 'td', 'img', 'a', 'span'],
    ...['strong', 'b', 'em', 'i', 'u', 's', 'del', 'strike', 'sub', 'sup', 'code'],
  ],
  styles: [
    ...['color', 'background-color', 'font-family', 'font-size', 'font-style', 'font-weight', 'text-decoration'],
    ...['text-align', 'text-indent', 'line-height', 'vertical-align', 'width', 'height', 'border', 'border-collapse'],
    ...['padding', 'margin-left', 'list-style-type'],
  ],
  attributes: {
    href: ADDRESS,
    src: PICTURE,
    target: SHORT,
    rel: SHORT,
    title: 500,
    alt: 500,
    width: SHORT,
    height: SHORT,
    colspan: SHORT,
    rowspan: SHORT,
    start: SHORT,
    border: SHORT,
  },
});

const LOCAL_HOSTS = ['localhost', '127.0.0.1', '[::1]'];

/**
 * Files that were stored while the server ran on the writer's own machine carry that machine's address. Every server has
 * them below "/media/".
 */
export function normalizeLocalMediaUrl(address: string): string {
  if (!/^https?:/i.test(address) || !URL.canParse(address)) return address;
  const { hostname, pathname, search, hash } = new URL(address);
  return LOCAL_HOSTS.includes(hostname) && pathname.startsWith('/media/') ? pathname + search + hash : address;
}

/** Markup that may go into the page as it is, with pictures that the page can load. */
export function sanitizeRichTextHtml(value: unknown): CleanHtml {
  const clean = cleanRichText(value);
  if (!/<(img|a)\b/i.test(clean)) return clean;
  return changeMarkup(clean, (content) => {
    for (const image of content.querySelectorAll('img')) {
      const source = image.getAttribute('src');
      if (source) image.setAttribute('src', serverAddress(normalizeLocalMediaUrl(source)));
      image.setAttribute('loading', 'lazy');
      image.setAttribute('decoding', 'async');
      if (!image.hasAttribute('alt')) image.setAttribute('alt', '');
    }
    for (const link of content.querySelectorAll('a[target="_blank"]')) link.setAttribute('rel', 'noopener noreferrer');
  });
}
