import { chartLibraryUrl } from '../../../platform/chartLibrary';
import { isChartLibScriptUrl, scriptSource } from './chartLibrary';

/** Hosts of public script libraries that pages of an answer may load. */
export const TRUSTED_SCRIPT_DOMAINS: readonly string[] = [
  'cdn.jsdelivr.net',
  'unpkg.com',
  'cdnjs.cloudflare.com',
  'cdn.bootcdn.net',
  'cdn.staticfile.net',
  'cdn.staticfile.org',
  'lib.baomitu.com',
];

// Resolves nowhere, so that only an address of the page's own origin gets it.
const PLACEHOLDER = 'https://page.invalid/';
const SCRIPT = /<script\b[^>]*>[\s\S]*?<\/script\s*>/gi;

/** The client brings the chart library along: its pages draw without a network. */
function rewriteCdnUrl(address: string): string {
  return isChartLibScriptUrl(address) ? chartLibraryUrl : address;
}

function isTrusted(address: string): boolean {
  if (!URL.canParse(address, PLACEHOLDER)) return false;
  const { protocol, host } = new URL(address, PLACEHOLDER);
  if (protocol !== 'https:' && protocol !== 'http:') return false;
  if (host === new URL(PLACEHOLDER).host) return address.trimStart().startsWith('/');
  return TRUSTED_SCRIPT_DOMAINS.some((domain) => host === domain || host.endsWith(`.${domain}`));
}

export interface PageScripts {
  cleanHtml: string;
  /** Script files. */
  headScripts: string[];
  /** Scripts written in the page, in its order. */
  bodyScripts: string[];
}

/** Takes a page's scripts out of it. Script files of hosts that nobody vouches for are left out. */
export function extractScripts(html: string): PageScripts {
  const headScripts: string[] = [];
  const bodyScripts: string[] = [];
  const cleanHtml = html.replace(SCRIPT, (element) => {
    const source = scriptSource(element);
    if (source === undefined) {
      bodyScripts.push(element);
      return '';
    }
    const address = rewriteCdnUrl(source);
    if (isTrusted(address)) headScripts.push(address === source ? element : element.replace(source, () => address));
    return '';
  });
  return { cleanHtml, headScripts, bodyScripts };
}
