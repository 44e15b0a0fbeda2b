import type { CleanHtml } from '../../../kernel/html/markup';
import { lines, NEXT_SVG, PREVIOUS_SVG, SEARCH_OUTLINED_SVG } from '../../../widgets/base/icons';

/** The icons that buttons of the preview toolbar may have beside those of the icon font. */
export const toolbarIconsArray: readonly { name: string; svg: CleanHtml }[] = [
  { name: 'first', svg: lines('M10.6 2.8 5.3 8l5.3 5.2', 'M3.4 2.8v10.4') },
  { name: 'previous', svg: PREVIOUS_SVG },
  { name: 'page', svg: lines('M4 2h5l3 3v9H4Z', 'M9 2v3h3') },
  { name: 'next', svg: NEXT_SVG },
  { name: 'last', svg: lines('m5.4 2.8 5.3 5.2-5.3 5.2', 'M12.6 2.8v10.4') },
  { name: 'print', svg: lines('M4.4 5.6V2.2h7.2v3.4', 'M4.4 11.4H2.2V5.6h11.6v5.8h-2.2', 'M4.4 9.2h7.2v4.6H4.4Z') },
  { name: 'export', svg: lines('M8 2.4v7.4', 'm4.9 6.9 3.1 3 3.1-3', 'M2.6 11v2.6h10.8V11') },
  { name: 'query', svg: SEARCH_OUTLINED_SVG },
  { name: 'refresh', svg: lines('M13 8a5 5 0 1 1-1.5-3.5L13 6', 'M13 2v4H9') },
  { name: 'edit', svg: lines('m10 3 3 3-7 7H3v-3Z') },
];
