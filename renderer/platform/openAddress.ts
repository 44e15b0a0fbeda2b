import { PAGE_ORIGIN, resolveInternalRoute, withoutLogin } from '../../bridge/addresses';

let openElsewhere: ((address: string) => void) | undefined;

/** Where a page can open nothing itself, somebody else does. */
export function openAddressesWith(open: typeof openElsewhere): void {
  openElsewhere = open;
}

interface WindowSize {
  width: number;
  height: number;
}

const DOUBLE_CLICK_MS = 500;
let last = { address: '', at: -Infinity };

/** A double click wants one window. What counts is when the user clicked, however slow the page is. */
function openBeside(address: string, size?: WindowSize): void {
  const at = window.event?.timeStamp ?? performance.now();
  const isSecondClick = address === last.address && at - last.at < DOUBLE_CLICK_MS;
  last = { address, at };
  const features = size ? `noopener,width=${size.width},height=${size.height}` : 'noopener';
  if (!isSecondClick) window.open(address, '_blank', features);
}

/**
 * Opens an address that an author or a server wrote: pages of the web and of the client itself, and nothing else. The
 * target "_blank" is a new window, of that size where there is one, any other one this page.
 */
export function openAddress(address: string, target = '_blank', size?: WindowSize): void {
  const text = address.trim();
  if (openElsewhere) {
    openElsewhere(text);
    return;
  }
  if (!text || !URL.canParse(text, location.href)) return;
  const { href, protocol } = new URL(text, location.href);
  if (protocol !== 'http:' && protocol !== 'https:') return;
  const own = resolveInternalRoute(href, location.href);
  const route = own === undefined ? undefined : withoutLogin(own);
  // An outside page in place of the desktop client would leave its user without a way back.
  const isDesktop = location.origin === PAGE_ORIGIN;
  const isBeside = target === '_blank' || (route === undefined && isDesktop);
  // The desktop opens its windows by their route. In a browser a page of the client has it behind the "#".
  const shown = route === undefined || isDesktop ? href : new URL(`#${route}`, location.href).href;
  if (isBeside) openBeside(shown, size);
  else if (route === undefined) location.assign(href);
  else location.hash = route;
}

/** An address as people type it, often without "https://". In "oa.cn:8080" the colon comes before a port. */
export const webAddress = (typed: string): string =>
  /^([a-z][a-z\d+.-]*:(?!\d)|\/)/i.test(typed) ? typed : `https://${typed}`;
