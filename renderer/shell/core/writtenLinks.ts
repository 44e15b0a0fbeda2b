/**
 * Links whose writer may know what the user may read: an agent, or the scripts of a live page. Their address could carry
 * it away, so whoever leaves for another site sees first where that leads:
 *
 *   openFromPage(address)           → asks for every other site, since scripts choose the address at the click
 *   openFromAnswer(address, text)   → asks where the address has room for more, or its text names another place
 */
import { openAddress } from '../../platform/openAddress';
import { feedback } from './feedback';
import { getPageServer, originalAddress } from './serverAddress';
import { i18n } from './translations';

export function openFromPage(address: string): void {
  open(address, () => i18n.t('common:leavesFor'));
}

export function openFromAnswer(address: string, text: string): void {
  // The mail program shows what it would send.
  if (/^\s*mailto:/i.test(address)) location.assign(address);
  else open(address, (target) => doubtOf(target, text));
}

/** Opens it at once where there is no doubt, and in any case what belongs to the platform. */
function open(address: string, doubt: (target: URL) => string | undefined): void {
  const written = originalAddress(address);
  if (!URL.canParse(written, location.href)) return;
  const target = new URL(written, location.href);
  const { href, origin, protocol } = target;
  if (!['http:', 'https:'].includes(protocol)) return;
  const own = [location.origin, getPageServer()?.url].map((one) => one && URL.canParse(one) && new URL(one).origin);
  const title = own.includes(origin) ? undefined : doubt(target);
  if (title === undefined) openAddress(href);
  else feedback?.modal.confirm({ title, content: href, onOk: () => openAddress(href) });
}

/** Characters of site, path and place in the page. Names of sites count, as their owner hears them too. */
const SHORT = 50;

function doubtOf({ host, hostname, pathname, search, hash, username, password }: URL, text: string) {
  if (sitesIn(text).some((site) => !belongsTo(hostname, site))) return i18n.t('common:leadsElsewhere');
  const isPlain = !search && !username && !password && (host + pathname + hash).length <= SHORT;
  return isPlain ? undefined : i18n.t('common:leavesFor');
}

const withoutWww = (site: string) => site.replace(/^www\./, '');
const belongsTo = (hostname: string, site: string) => `.${withoutWww(hostname)}`.endsWith(`.${withoutWww(site)}`);

/** With "https://" any name is one of a site, without it "oa.cn" is. What follows up to the next blank is its path. */
const SITE = /(?:https?:\/\/([\p{L}\d-]+(?:\.[\p{L}\d-]+)*)|((?:[a-z\d-]+\.)+[a-z]{2,}))[!-~]*/giu;
/** "Node.js" and "report.pdf" are no sites. */
const FILE = /\.(?:js|ts|json|html?|xml|css|pdf|docx?|xlsx?|pptx?|csv|txt|png|jpe?g|gif)$/i;
const MOST_TEXT = 2000;

/** The sites that a text names, as its reader sees it. */
function sitesIn(text: string): string[] {
  const seen = text
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .slice(0, MOST_TEXT);
  return Array.from(seen.matchAll(SITE), ([, full, bare = '']) => full ?? (FILE.test(bare) ? '' : bare))
    .filter(Boolean)
    .map((site) => URL.parse(`https://${site}`)?.hostname ?? site);
}
