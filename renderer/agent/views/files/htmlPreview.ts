const OPENING_SCRIPT = /<script\b[^>]*>/gi;
const INLINE_SCRIPT = /<script\b((?:(?!\ssrc\s*=)[^>])*)>([\s\S]*?)<\/script\s*>/gi;
const TYPE = /\btype\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]+))/i;

/**
 * Lets a page's script files load in order without holding up the page. Its own scripts then wait for them, because they use
 * what the files bring.
 */
export function prepareHtmlPreview(html: string): string {
  if (typeof html !== 'string' || !html) return html;
  const deferred = html.replace(OPENING_SCRIPT, (tag) => {
    const blocks =
      /\ssrc\s*=/i.test(tag) && !/\btype\s*=\s*["']module["']/i.test(tag) && !/\s(async|defer)\b/i.test(tag);
    return blocks ? tag.replace(/\s*(\/?)>$/, ' defer$1>') : tag;
  });
  if (deferred === html) return html;
  return deferred.replace(INLINE_SCRIPT, (element, attributes: string, code: string) => {
    const [, ...types] = TYPE.exec(attributes) ?? [];
    const type = (types.find((value) => value !== undefined) ?? '').toLowerCase();
    if (!['', 'text/javascript', 'application/javascript'].includes(type)) return element;
    const text = JSON.stringify(code).replace(/<\/script/gi, '<\\/script');
    return `<script${attributes}>document.addEventListener("DOMContentLoaded",function(){var s=document.createElement("script");s.text=${text};document.body.appendChild(s)})</script>`;
  });
}
