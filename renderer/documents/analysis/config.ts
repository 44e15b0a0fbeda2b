import type { Json } from '../../contracts/widget';
import { readMarkup } from '../../kernel/html/markup';
import { recordsIn } from '../../kernel/records';

/** The markup of a document page. Older ones hold it in several parts. */
export function markupOf({ documentHtml, blocks }: Json): string {
  if (typeof documentHtml === 'string') return documentHtml;
  return recordsIn(blocks)
    .map(({ type, html }) => (type === 'html' && typeof html === 'string' ? html : ''))
    .join('');
}

export const withMarkup = (config: Json, documentHtml: string): Json => ({ ...config, blocks: [], documentHtml });

/** Whether a document shows a component page. */
export function documentReferencesComponent(config: Json, pageId: string): boolean {
  const markup = markupOf(config);
  if (!markup.includes('data-doc-component')) return false;
  return readMarkup(markup, (content) =>
    [...content.querySelectorAll('[data-doc-component]')].some(
      (component) => component.getAttribute('data-doc-component') === String(pageId),
    ),
  );
}
