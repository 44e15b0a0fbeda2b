/** The embed guide as a document: the drawer shows it, and files are written of it. */
import type { DigitalEmployee } from '../../services/agent/people';
import {
  buildEmbedAutoRefreshSnippet,
  buildEmbedSnippet,
  buildEmbedTokenRequest,
  buildEmbedTokenStatusRequest,
  buildServerExchangeExample,
  PORTAL_ORIGIN,
} from './snippets';

/**
 * One piece of a section, told apart by its type. The Markdown and the HTML renderer each switch
 * on that type and return an empty string for one they don't know, so a new kind needs a case in
 * both or it vanishes from the files without an error.
 */
export type GuideBlock =
  | { type: 'orderedList' | 'checklist'; items: string[] }
  | { type: 'definitions'; label?: string; items: { label: string; value: string }[] }
  | { type: 'callout'; title: string; body: string }
  | { type: 'code'; label: string; code: string; language: string }
  | { type: 'note'; body: string };

/**
 * Holds plain text and code, not markup: escaping and quoting are left to whoever renders it. The
 * order of the sections counts, as the files number them from 1 by their position.
 */
export interface EmbedGuideDocument {
  title: string;
  subtitle: string;
  estimatedTime: string;
  security: { title: string; body: string };
  sections: { title: string; lead: string; blocks: GuideBlock[] }[];
}

/**
 * The language does not affect the document itself; the HTML file puts it into its lang attribute.
 * Keys reach t with "guide." in front.
 */
export interface GuideOptions {
  baseUrl?: string;
  employee?: Partial<DigitalEmployee>;
  t(key: string): string;
  language?: string;
}

/**
 * Builds the guide afresh from its options and holds no state. The address goes to the snippet
 * builders as given, and they cut a trailing slash themselves. The definitions show a nickname
 * before a name, and "-" when both are missing or empty.
 */
export function buildEmbedGuideDocument({ baseUrl, employee, t }: GuideOptions): EmbedGuideDocument {
  const text = (key: string) => t(`guide.${key}`);
  // The name is the stem of the translation keys: 'prepare' reads guide.prepare.title and
  // guide.prepare.lead, so a new section needs both texts.
  const section = (name: string, blocks: GuideBlock[]) => ({
    title: text(`${name}.title`),
    lead: text(`${name}.lead`),
    blocks,
  });
  // Array.map also passes an index and the array, but text takes one parameter and ignores them.
  const items = (...keys: string[]) => keys.map(text);
  return {
    title: text('title'),
    subtitle: text('subtitle'),
    estimatedTime: text('estimatedTime'),
    security: { title: text('security.title'), body: text('security.body') },
    sections: [
      section('prepare', [
        { type: 'checklist', items: items('prepare.app', 'prepare.secret', 'prepare.origin') },
        {
          type: 'definitions',
          label: text('prepare.values'),
          items: [
            { label: text('prepare.employee'), value: employee?.nickname || employee?.name || '-' },
            { label: text('prepare.server'), value: baseUrl || '-' },
            { label: text('prepare.portal'), value: PORTAL_ORIGIN },
          ],
        },
      ]),
      section('exchange', [
        { type: 'code', label: text('exchange.request'), language: 'http', code: buildEmbedTokenRequest({ baseUrl }) },
        {
          type: 'definitions',
          items: [
            { label: 'access_token', value: text('exchange.token') },
            { label: 'expires_in', value: text('exchange.expires') },
            { label: 'employee', value: text('exchange.employee') },
          ],
        },
        {
          type: 'code',
          label: text('exchange.server'),
          language: 'javascript',
          code: buildServerExchangeExample(baseUrl),
        },
      ]),
      section('mount', [
        { type: 'code', label: text('mount.page'), language: 'html', code: buildEmbedSnippet({ baseUrl, employee }) },
        { type: 'note', body: text('mount.note') },
      ]),
      section('renew', [
        {
          type: 'code',
          label: text('renew.page'),
          language: 'javascript',
          code: buildEmbedAutoRefreshSnippet({ baseUrl }),
        },
      ]),
      section('check', [
        { type: 'orderedList', items: items('check.open', 'check.ask', 'check.wait') },
        {
          type: 'code',
          label: text('check.status'),
          language: 'http',
          code: buildEmbedTokenStatusRequest({ baseUrl }),
        },
        { type: 'callout', title: text('check.failed'), body: text('check.reasons') },
      ]),
    ],
  };
}
