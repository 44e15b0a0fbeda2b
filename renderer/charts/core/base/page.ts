const decode = (text: string): string => {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
};

/** Values that stay with the browser, under a name. */
export class CookieManager {
  setCookie(name: string, value: unknown): void {
    // biome-ignore lint/suspicious/noDocumentCookie: the newer way is not there in pages without a secure address.
    document.cookie = `${name}=${encodeURIComponent(JSON.stringify(value))};path=/`;
  }

  deleteCookie(name: string): void {
    this.setCookie(name, '');
  }

  /** Null when there is none, or one that somebody else wrote in another form. */
  getCookie(name: string): unknown {
    const cookie = document.cookie.split('; ').find((entry) => entry.split('=')[0] === name);
    try {
      return JSON.parse(decode(cookie?.split('=')[1] ?? ''));
    } catch {
      return null;
    }
  }
}

export const cookieManager = new CookieManager();

/** The parameters of the page's address. */
export function get_urlParams(search = location.search): Record<string, string> {
  const query = search.replace(/^\?/, '');
  if (!query) return {};
  return Object.fromEntries(
    query.split('&').map((part) => {
      const [name = '', value = ''] = part.split('=');
      return [decode(name), decode(value)];
    }),
  );
}

let onFullScreenEnd: (() => void) | null = null;

/**
 * Shows an element on the full screen, and calls back when that ends. The page may not be allowed to, as in a frame: then
 * it stays as it is, and the answer is false.
 */
export async function enterFullScreen(element: HTMLElement, whenEnded: (() => void) | null = null): Promise<boolean> {
  try {
    await element.requestFullscreen();
  } catch {
    return false;
  }
  onFullScreenEnd = whenEnded;
  document.addEventListener('fullscreenchange', endFullScreen);
  return true;
}

function endFullScreen(): void {
  if (document.fullscreenElement) return;
  document.removeEventListener('fullscreenchange', endFullScreen);
  onFullScreenEnd?.();
  onFullScreenEnd = null;
}

/** The value without the text at its start. */
export const trimStart = <Value>(value: Value, text: string): Value | string =>
  typeof value === 'string' && text && value.startsWith(text) ? value.slice(text.length) : value;

/** The value without the text at its end. */
export const trimEnd = <Value>(value: Value, text: string): Value | string =>
  typeof value === 'string' && text && value.endsWith(text) ? value.slice(0, -text.length) : value;
