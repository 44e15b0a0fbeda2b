/** The document that a sandboxed frame shows: the author's page with a small script of ours before it. */

/** What the page inside a frame tells the view around it. */
export type FrameMessage = { sandboxedHtml: { height: number } | { open: string } };

/**
 * Runs inside the frame, as text, so it must stand alone. Tells how high the page is, and hands links over: without an
 * origin of its own the frame can't open them.
 */
function connectFrame(): void {
  const send = (message: FrameMessage['sandboxedHtml']) => parent.postMessage({ sandboxedHtml: message }, '*');

  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find((part) => part instanceof Element && part.matches('a, area')) as Element;
    const target = link?.getAttribute('href') ?? link?.getAttribute('xlink:href');
    if (event.defaultPrevented || event.button > 1 || !target || target.startsWith('javascript:')) return;
    event.preventDefault();
    const base = document.querySelector('base')?.href;
    if (target.startsWith('#')) document.getElementById(decodeURIComponent(target.slice(1)))?.scrollIntoView();
    else send({ open: base && URL.canParse(target, base) ? new URL(target, base).href : target });
  };
  addEventListener('click', followLink);
  addEventListener('auxclick', followLink);

  addEventListener('DOMContentLoaded', () => {
    const { body, documentElement } = document;
    // The element around the body also holds the margins at its ends.
    const tell = () => send({ height: Math.max(documentElement.offsetHeight, body.scrollHeight) });
    new ResizeObserver(tell).observe(body);
    new MutationObserver(tell).observe(body, { childList: true, subtree: true });
    addEventListener('load', tell);
    tell();
  });
}

/** Scroll bars look like those around the frame, whose styles don't reach into it. */
const BASE_STYLE = `:root{color-scheme:light}
body{font:14px/1.6 system-ui,"PingFang SC","Microsoft YaHei","Noto Sans CJK SC",sans-serif;color:#1a1a1a;background:#fff}
::-webkit-scrollbar{width:8px;height:8px}
::-webkit-scrollbar-thumb{border:1px solid transparent;border-radius:4px;background:rgba(0,0,0,.15) content-box}`;

/** Our script and the plain look come first, so that the page can change the look but never runs before the script. */
export function frameDocument(html: string): string {
  const head = `<meta charset="utf-8"><style>${BASE_STYLE}</style><script>(${connectFrame})()</script>`;
  const doctype = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '<!doctype html>';
  const page = html.replace(/^\s*<!doctype[^>]*>/i, '');
  const opening = /^(?:\s|<!--[\s\S]*?-->)*<html\b[^>]*>\s*(?:<head\b[^>]*>)?/i.exec(page)?.[0] ?? '';
  return doctype + opening + head + page.slice(opening.length);
}
