/** The document that a sandboxed frame shows: the author's page with a small script of ours before it. */

/** What the page inside a frame tells the page around it. */
export type FrameReport =
  | { drawn: true }
  | { height: number }
  | { open: string; text: string }
  | { click: true }
  | { error: string }
  | { blocked: string }
  | { waits: true };
export interface FrameMessage {
  sandboxedHtml: FrameReport;
  /** Shows that the user has just clicked there. */
  key?: string;
}

/** The page with this key is gone. By the time that it is heard, no window has sent it. */
export interface FrameEnd {
  leftBy: string;
}

/** What the page around a frame tells the one inside: another content, after which the author's script runs again. */
export interface FrameUpdate {
  sandboxedUpdate: { html: string; variables: Record<string, string> };
}

/** With it, and with a line to the client, our scripts in a confined frame begin. */
export interface FrameKey {
  sandboxedKey: string;
}

/**
 * Runs inside the frame, as text, so it must stand alone. Tells how high the page is, hands clicks and links over, since
 * without an origin of its own the frame can't open them, and runs the author's script after each drawing.
 *
 * The key stays in here: the author's scripts can send messages too, but none that opens or clicks anything. So it is out
 * of the document before they run, and goes only where they have changed nothing.
 */
export function connectFrame(script: string, key: string, isConfined: boolean): void {
  document.currentScript?.remove();
  const client = isConfined ? parent.parent : parent;
  const post = client.postMessage.bind(client) as (message: FrameMessage | FrameEnd, target: string) => void;
  const send = (report: FrameReport) => post({ sandboxedHtml: report }, '*');
  const sendClick = (event: MouseEvent, report: FrameReport) => {
    if (event.isTrusted) post({ sandboxedHtml: report, key }, '*');
  };

  addEventListener('securitypolicyviolation', ({ blockedURI }) => {
    if (/^https?:/.test(blockedURI)) send({ blocked: new URL(blockedURI).origin });
  });

  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find((part) => part instanceof Element && part.matches('a, area')) as Element;
    const target = link?.getAttribute('href') ?? link?.getAttribute('xlink:href');
    if (event.defaultPrevented || event.button > 1 || !target || target.startsWith('javascript:')) return;
    event.preventDefault();
    const base = document.querySelector('base')?.href;
    if (target.startsWith('#')) document.getElementById(decodeURIComponent(target.slice(1)))?.scrollIntoView();
    else {
      const open = base && URL.canParse(target, base) ? new URL(target, base).href : target;
      sendClick(event, { open, text: link.textContent });
    }
  };
  addEventListener('click', followLink);
  addEventListener('auxclick', followLink);
  // With a key or the middle button a browser opens links past the sandbox, also those that the page hides from us.
  const holdBack = (event: MouseEvent) => {
    if (!event.button && !event.ctrlKey && !event.metaKey && !event.shiftKey && !event.altKey) return;
    followLink(event);
    event.preventDefault();
  };
  if (isConfined) for (const type of ['click', 'auxclick'] as const) addEventListener(type, holdBack, true);
  // What a widget of ours keeps to itself is a click of the user, too.
  addEventListener('click', (event) => sendClick(event, { click: true }), isConfined);
  addEventListener('error', ({ message }) => send({ error: message }));
  addEventListener('pagehide', ({ isTrusted }) => {
    if (isTrusted) post({ leftBy: key }, '*');
  });

  const run = () => {
    if (!script) return;
    const element = document.createElement('script');
    element.textContent = `(function () {${script}\n})()`;
    document.documentElement.append(element);
    element.remove();
  };
  addEventListener('message', ({ source, data }: MessageEvent<FrameUpdate | undefined>) => {
    const update = data?.sandboxedUpdate;
    if (!update || source !== client) return;
    for (const [name, value] of Object.entries(update.variables)) {
      document.documentElement.style.setProperty(name, value);
    }
    document.body.innerHTML = update.html;
    run();
  });

  const begin = () => {
    const { body, documentElement } = document;
    // The element around the body also holds the margins at its ends.
    const tell = () => send({ height: Math.max(documentElement.offsetHeight, body.scrollHeight) });
    new ResizeObserver(tell).observe(body);
    new MutationObserver(tell).observe(body, { childList: true, subtree: true });
    addEventListener('load', tell);
    tell();
    run();
    send({ drawn: true });
  };
  if (document.readyState === 'loading') addEventListener('DOMContentLoaded', begin);
  else begin();
}

/** A text inside a script element. */
const scriptText = (value: string) => JSON.stringify(value).replaceAll('<', '\\u003C');

interface FrameContent {
  html: string;
  title?: string;
  script?: string;
  /** A style sheet that the page may overrule. */
  style: string;
  /** What only the frame's own script may know. */
  key: string;
  confined?: Confinement;
}

/** A page that can't speak to whom it wants. Its scripts are run by ours. */
export interface Confinement {
  /**
   * A script that begins with `insideFrame.ts`, and its style sheet, as the build makes them of an entry "…?frame". With
   * `sites` the script of `openPage.ts`, and those that the page needs.
   */
  files: readonly string[];
  /** The only other sites from which the page may load anything. Without a list it sees what nobody else may know. */
  sites?: readonly string[];
  /** The hash of the page's import map, without which its modules don't find each other. */
  importMap?: string;
  /** Nothing runs but the files, and the page's markup asks nobody for anything that no policy knows. */
  isStill?: boolean;
}

/** The text of the map by which a page's modules find each other. It can't be run: as a script it would be an error. */
export function importMapOf(html: string): string | undefined {
  const opening = /<script(?=[^<>]*\stype\s*=\s*["']?importmap\b)[^<>]*>/i.exec(html);
  const start = opening ? opening.index + opening[0].length : 0;
  const end = html.indexOf('</script', start);
  if (!opening || end < 0) return undefined;
  const text = html.slice(start, end).replace(/\r\n?/g, '\n');
  try {
    return typeof JSON.parse(text) === 'object' ? text : undefined;
  } catch {
    return undefined;
  }
}

/** Of our first script in a page: its key, where it has `sites`, and that its own scripts don't run. */
export const KEY_ATTRIBUTE = 'data-key';
export const STILL_ATTRIBUTE = 'data-still';

/** The page names it, and would write a policy of its own. */
const SITE = /^https?:\/\/[\w.-]+(:\d+)?$/;

/** Of the comments and blanks before the first element. Looked for with a pattern, many of them could take for ever. */
function lengthOfComments(page: string): number {
  for (let end = 0; ; ) {
    const start = end + page.slice(end).search(/\S|$/);
    end = page.startsWith('<!--', start) ? page.indexOf('-->', start) + '-->'.length : 0;
    if (end < '-->'.length + start) return start;
  }
}

/** Our script and the plain look come first, so that the page can change the look but never runs before the script. */
export function frameDocument({ html, script = '', title = '', style, key, confined }: FrameContent): string {
  if (confined) {
    const { sites, isStill } = confined;
    const attributes = (sites ? ` ${KEY_ATTRIBUTE}="${key}"` : '') + (isStill ? ` ${STILL_ATTRIBUTE}` : '');
    const files = filesIn(confined).replace('<script', `<script${attributes}`);
    const page = isStill ? stillMarkup(html) : restRefreshes(restScripts(html));
    return confine(withHead(page, `<style>${style}</style>${files}`), title, policyOf(confined));
  }
  // In strict code no function of the author's sees who has called it, and with what.
  const connect = `'use strict';(${connectFrame})(${scriptText(script)},${scriptText(key)},false)`;
  return withHead(html, `<style>${style}</style><script>${connect}</script>`);
}

/** What the browser runs by no policy, and complains of. Our scripts run it under its own type. */
export const RESTING = { type: 'page/script', ownType: 'data-type' };

/** Without quotes, since such an element may also stand in a text of a script. */
const restScripts = (html: string): string =>
  html.replace(/<script(?=[\s>])(?![^<>]*\ssrc\s*=)([^<>]*)>/gi, (element, attributes: string) => {
    const own = /\stype\s*=\s*["']?([\w/-]*)/i.exec(attributes)?.[1] ?? '';
    if (!RUNS.test(own)) return element;
    return `<script type=${RESTING.type} ${RESTING.ownType}=${own || 'text/javascript'}${attributes}>`;
  });

/**
 * A confined page can go nowhere: one that loads itself again each minute would be gone after the first. The first value
 * of an attribute counts, and this one too has no quotes.
 */
const restRefreshes = (html: string): string =>
  html.replace(/<meta(?=\s[^<>]*http-equiv\s*=\s*["']?\s*refresh\b)/gi, '$& http-equiv=none');

/**
 * The same page, but none of its scripts runs, and nothing in it has a browser greet a machine, whose name could say what the
 * page shows. This holds wherever such an element may begin, also within texts: who reads markup otherwise than browsers do
 * overlooks some. Links and the like become an element that does nothing and needs no end either: to load things early,
 * browsers look at the last value of an attribute, too. What the reader could click leads to a window, which the page may not
 * open: our script asks him before.
 */
export const stillMarkup = (html: string): string =>
  html
    .replace(/<(?:link|meta|frame)(?=[\s/>])/gi, '<basefont')
    .replace(/<script(?=[\s/>])/gi, '$& type=none ')
    .replace(/<iframe(?=[\s/>])/gi, '$& srcdoc=&#32; ')
    .replace(/<(?:a|area)(?=[\s/>])/gi, '$& target=_blank ');

/** For a frame within such a page. None of our scripts runs there to ask the reader, so that it has no links. */
export const innerMarkup = (html: string): string => stillMarkup(html).replace(/<(\/?)(?:a|area)(?=[\s/>])/gi, '<$1g');

/** The types of scripts that browsers run. */
const RUNS = /^(?:module|(?:(?:text|application)\/(?:x-)?(?:java|ecma)script)?)$/i;

/** Some browsers look up the machines of all links ahead of a click, and a link may have a figure in its name. */
const START = '<meta charset="utf-8"><meta http-equiv="x-dns-prefetch-control" content="off">';

function withHead(html: string, head: string): string {
  const doctype = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '<!doctype html>';
  const page = html.replace(/^\s*<!doctype[^>]*>/i, '');
  const start = lengthOfComments(page);
  const opening = page.slice(0, start) + (/^<html\b[^>]*>\s*(?:<head\b[^>]*>)?/i.exec(page.slice(start))?.[0] ?? '');
  return `${doctype}${opening}${START}${head}${page.slice(opening.length)}`;
}

const isStyleSheet = (file: string) => file.endsWith('.css');

const filesIn = ({ files }: Confinement): string =>
  files
    .map((file) => (isStyleSheet(file) ? `<link rel="stylesheet" href="${file}">` : `<script src="${file}"></script>`))
    .join('');

/**
 * No script runs by itself but ours, also not in frames that the page adds: there an author's could send what it sees in
 * ways that no policy knows. Nor does a nonce let any in: who breaks the policy is told all of it. The pictures of a page
 * without `sites` come from anywhere, as long as it knows nothing (`insideFrame.ts`).
 */
function policyOf({ files, sites, importMap }: Confinement): string {
  const addresses = (isWanted: (file: string) => boolean) =>
    files.filter(isWanted).map((file) => new URL(file, location.href).href);
  if (sites) {
    const allowed = sites.filter((site) => SITE.test(site)).join(' ');
    return [
      `default-src ${location.origin} data: blob: 'unsafe-inline' ${allowed}`,
      `script-src ${addresses((file) => !isStyleSheet(file)).join(' ')} 'unsafe-eval' ${importMap ? `'${importMap}'` : ''} ${allowed}`,
      // A file of our own origin may be anybody's, and would have scripts and no policy.
      `frame-src data: blob: ${allowed}; object-src 'none'; worker-src data: blob:`,
    ].join('; ');
  }
  return [
    "default-src 'none'; frame-src 'none'; base-uri 'none'; form-action 'none'; font-src data:; media-src data: blob:",
    'img-src data: blob: http: https:',
    `script-src ${addresses((file) => !isStyleSheet(file)).join(' ')} 'unsafe-eval'`,
    `style-src ${addresses(isStyleSheet).join(' ')} 'unsafe-inline'`,
  ].join('; ');
}

/** The page stands in a frame of its own, since only the page around a frame can say where it may go. */
function confine(page: string, title: string, policy: string): string {
  const style = 'html,body,iframe{display:block;width:100%;height:100%;margin:0;border:0;color-scheme:light}';
  const attribute = (text: string) => `"${text.replaceAll('&', '&amp;').replaceAll('"', '&quot;')}"`;
  const frame = `<iframe sandbox="allow-scripts" title=${attribute(title)} srcdoc=${attribute(page)}></iframe>`;
  return `<!doctype html><meta http-equiv="Content-Security-Policy" content="${policy}"><style>${style}</style>${frame}`;
}
