import { createHtmlCleaner } from '../../../kernel/html/cleanHtml';
import { innerHtml } from '../../../kernel/html/markup';
import { openLink } from '../../../shell/ui/richText/RichText';

/** Labels, hints and options that authors write with a few tags: formatting stays, everything else goes. */
export const cleanLabel = createHtmlCleaner({
  tags: [
    'b',
    'strong',
    'i',
    'em',
    'u',
    's',
    'small',
    'sub',
    'sup',
    'br',
    'span',
    'div',
    'p',
    'ul',
    'ol',
    'li',
    'code',
    'a',
    'img',
  ],
  styles: ['color', 'background-color', 'font-size', 'font-weight', 'font-style', 'text-decoration', 'text-align'],
  attributes: { href: 2000, target: 10, src: 100_000, alt: 200, width: 10, height: 10, title: 200 },
});

export function Markup({ html, className }: { html: string; className?: string }) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: links are pressed with the keyboard too
    <span className={className} onClick={openLink} dangerouslySetInnerHTML={innerHtml(cleanLabel(html))} />
  );
}
