/** What a new web page widget has. */
export const DEFAULT_WEB_CONFIG = {
  url: '',
  /** "embed" shows the page in the widget, "window" opens it in a window of its own. */
  openMode: 'embed',
  scrolling: 'auto',
  /** "safe" lets the page run scripts and send forms; "open" also gives it windows, downloads and its own storage. */
  sandboxMode: 'safe',
};

export const WEB_URL_PROTOCOLS: readonly string[] = ['http:', 'https:'];

/** The whole address of a page of the web; empty for everything else. */
export function getWebUrl(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : '';
  if (!text || !URL.canParse(text, location.href)) return '';
  const { protocol, href } = new URL(text, location.href);
  return WEB_URL_PROTOCOLS.includes(protocol) ? href : '';
}

/**
 * What the page may do. Without an origin of its own it has no storage and no login, so that a page of the client or of
 * its server reaches neither.
 */
export function sandboxOf(mode: string, address: string, ownAddresses: readonly (string | undefined)[]): string {
  const rights = ['allow-scripts', 'allow-forms'];
  if (mode !== 'open') return rights.join(' ');
  rights.push('allow-popups', 'allow-downloads');
  const hostOf = (url: string) => (URL.canParse(url, location.href) ? new URL(url, location.href).hostname : '');
  const host = hostOf(address);
  const isOwn = [location.href, ...ownAddresses].some((own) => {
    const known = own ? hostOf(own) : '';
    return known !== '' && (host === known || host.endsWith(`.${known}`));
  });
  return (isOwn ? rights : [...rights, 'allow-same-origin']).join(' ');
}
