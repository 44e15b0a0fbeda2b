/*
 * Ties the WebPage widget to its one entry, which takes no dimensions or measures and names "dom"
 * as renderer.
 */
import type { TypeRecord } from '../TypeRecord';
import { WebPage } from './WebPage';

export const webPage: TypeRecord = {
  widget: WebPage,
  entries: [
    {
      type: 'WebPage',
      category: 'display',
      displayName: '网页',
      displayNameEn: 'Web page',
      tags: ['iframe', 'url'],
      dimensions: 0,
      measures: 0,
      renderer: 'dom',
    },
  ],
};
