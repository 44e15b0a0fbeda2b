/*
 * Cleans a text with markup, puts it into the page as HTML and takes over the clicks on its links.
 */
import { type MouseEvent, useMemo } from 'react';
import { createHtmlCleaner } from '../../../kernel/html/cleanHtml';
import { innerHtml } from '../../../kernel/html/markup';
import { openAddress } from '../../../platform/openAddress';

const clean = createHtmlCleaner({
  tags: 'a b strong i em u s code pre p br hr ul ol li h1 h2 h3 h4 h5 h6 blockquote span div img table thead tbody tr th td'.split(
    ' ',
  ),
  styles: ['color', 'font-weight', 'font-style', 'text-decoration', 'text-align'],
  attributes: { href: 2000, src: 200_000, alt: 500, title: 500, colspan: 3, rowspan: 3 },
  // Case and leading spaces don't matter: `data:image/png` passes, `data:text/html` doesn't.
  isSafe: (value) => !/^\s*(javascript|vbscript|data:(?!image\/))/i.test(value),
});

/** A text with markup that the server sent. Its links open in the system's browser. */
export function Markup({ text, className = '' }: { text: string; className?: string }) {
  const html = useMemo(() => clean(text), [text]);
  const open = (event: MouseEvent) => {
    // The click may land on an element within the link, such as bold text or an image.
    const link = (event.target as Element).closest('a[href]');
    if (!link) return;
    // Keeps the window from following the link itself. Stopping the event also keeps a surrounding
    // button, as in a label row, from reacting to the same click.
    event.preventDefault();
    event.stopPropagation();
    openAddress(link.getAttribute('href') ?? '');
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the links inside are reached by keyboard
    <span className={`yqt-flow-markup ${className}`} onClick={open} dangerouslySetInnerHTML={innerHtml(html)} />
  );
}
