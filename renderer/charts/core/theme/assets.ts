/** A picture in CSS, whatever its address holds. */
export const cssUrl = (address: string): string => `url("${address.replace(/["\\\n]/g, encodeURIComponent)}")`;

/** Where a picture of a theme lies for the current page. Pages below "/chart/" find the assets under "/bi/". */
export function resolveThemeAssetUri(path: unknown, page = location.pathname): string {
  const trimmed = typeof path === 'string' ? path.trim() : '';
  if (!trimmed) return '';
  if (!page.toLowerCase().includes('/chart/')) return trimmed.startsWith('/bi/') ? trimmed.slice(3) : trimmed;
  if (trimmed.startsWith('/bi/')) return trimmed;
  return trimmed.startsWith('/') ? `/bi${trimmed}` : `/bi/${trimmed}`;
}
