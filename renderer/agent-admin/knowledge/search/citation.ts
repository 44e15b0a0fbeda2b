/*
 * Turns the place that a citation gives into one short text, or an empty one if there is none.
 */
import type { Say } from '../../../locales/texts';
import type { Citation } from '../../../services/agent/knowledge';

type Translate = Say<'pages/knowledgeBase'>;

/** Where in its document a passage stands. */
export function citationLocation(citation: Citation | null | undefined, t: Translate): string {
  const { page_number: page, slide_number: slide, sheet_name: sheet, heading_path: path } = citation ?? {};
  // The order decides: page 3 together with slide 2 is told as page 3.
  if (page) return t('citationPage', { page });
  if (slide) return t('citationSlide', { slide });
  if (sheet) return t('citationSheet', { sheet });
  return path?.length ? path.join(' / ') : '';
}
