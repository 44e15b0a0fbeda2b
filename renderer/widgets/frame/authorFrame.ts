import './frame.css';
import { PAGE_ORIGIN } from '../../../bridge/addresses';
import { AUTHOR_PAGE } from '../../../bridge/pagePolicy';
import { openAddress } from '../../platform/openAddress';
import { listen } from '../base/events';
import { h } from '../base/h';
import {
  type Confinement,
  type FrameEnd,
  type FrameKey,
  type FrameMessage,
  type FrameUpdate,
  frameDocument,
  importMapOf,
  innerMarkup,
} from './frameDocument';

type Variables = Record<string, string>;

export interface AuthorFrameOptions {
  /** A whole page or a part of one. */
  html: string;
  /** Runs after each drawing, as the body of a function. */
  script?: string;
  /** Custom properties of the page's root, such as those of `themeVariables`. */
  variables?: Variables;
  /** What the page is, for those who can't see it, and in the log. */
  title?: string;
  /** A style sheet that the page may overrule. */
  style?: string;
  /** Shows a page that loads nothing but these files, and what its sites have. Without it the page is free. */
  confined?: Confinement;
  /** Hears what scripts in the page say (`insideFrame.ts`): ours as well as those of its author, so it believes none. */
  onMessage?: (message: unknown) => void;
  /** The page has tried to load something from this other site. */
  onBlocked?: (site: string) => void;
  /** A confined page has tried to go elsewhere. It is gone, and its place shows an error. */
  onLeft?: () => void;
  /** The user has clicked somewhere in the page. */
  onClick?: () => void;
  /** Opens a link that the user has clicked, with the text that it has. */
  onOpen?: (address: string, text: string) => void;
  /** The page is so many pixels high, now and after each change. */
  onHeight?: (height: number) => void;
}

/** Scroll bars like those around the frame, whose styles don't reach into it: grey, as its ground may be light or dark. */
const SCROLL_BARS = `::-webkit-scrollbar{width:8px;height:8px}
::-webkit-scrollbar-track,::-webkit-scrollbar-corner{background:transparent}
::-webkit-scrollbar-thumb{border:1px solid transparent;border-radius:4px;background:rgb(128 128 128/.35) content-box}
::-webkit-scrollbar-thumb:hover{background-color:rgb(128 128 128/.6)}`;

/** Transparent, since nothing has a ground of its own on a canvas. */
const PLAIN_STYLE = ':root{color-scheme:light}body{margin:0;background:transparent}';

const declarations = (variables: Variables): string =>
  Object.entries(variables)
    .filter(([name, value]) => /^--[\w-]+$/.test(name) && !/[<>{};]/.test(value))
    .map(([name, value]) => `${name}:${value}`)
    .join(';');

/**
 * Other browsers look a machine up, and greet it, before they ask a policy whether a page may speak to it, and its name alone
 * could say what the page shows. So there a confined page is still, unless its reader wants its scripts to run. Ours connects
 * to nobody ahead of a request (`main/platform/preferences.ts`).
 */
export const isOwnBrowser = location.origin === PAGE_ORIGIN;

/** Whether this is a page that stands in such a frame itself. */
const isConfined = location.protocol === 'about:';

/**
 * Whether the server of our pages has the empty page for authors' documents: its headers tell. One that has none also sends
 * no policy with our pages, so that a frame may get its document from here.
 */
const hasAuthorPage = (): Promise<boolean> => {
  authorPage ??= fetch(AUTHOR_PAGE.path).then(
    ({ headers }) => headers.get('content-security-policy') === AUTHOR_PAGE.policy,
    () => {
      authorPage = undefined; // the server is lost at the moment
      return false;
    },
  );
  return authorPage;
};
let authorPage = isOwnBrowser ? Promise.resolve(true) : undefined;

/** As a policy names it. Browsers have no hash for pages without encryption, but for those of this machine. */
async function hashOfImportMap(html: string): Promise<string | undefined> {
  const text = importMapOf(html);
  if (!text || !globalThis.crypto.subtle) return undefined;
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return `sha256-${btoa(String.fromCharCode(...new Uint8Array(hash)))}`;
}

/** That nobody can guess, also where a page without encryption lacks `randomUUID`. */
const randomText = () => crypto.getRandomValues(new Uint32Array(4)).join('-');

/**
 * Shows HTML that somebody else wrote, with its scripts. The frame has no origin: its page reaches neither the client's
 * own page, nor its storage, nor the host, and can't leave its place.
 */
export function authorFrame({
  html,
  script,
  variables = {},
  title = '',
  style = PLAIN_STYLE,
  confined,
  onMessage,
  onBlocked,
  onLeft,
  onClick,
  onOpen = (address) => openAddress(address),
  onHeight,
}: AuthorFrameOptions) {
  const element = h('iframe', 'lm-author-frame').attr({
    title,
    sandbox: 'allow-scripts',
    referrerpolicy: 'no-referrer',
  }).el;
  const key = randomText();
  let authorDocument = '';
  /** The empty page that is on its way has an address of its own, which nobody else knows. */
  let emptyPage: string | undefined;
  const loadEmptyPage = () => {
    emptyPage = `?${randomText()}`;
    element.src = AUTHOR_PAGE.path + emptyPage;
  };
  const documentOf = (page: string, own: Variables, importMap?: string) =>
    frameDocument({
      html: page,
      script,
      title,
      key,
      confined: confined && { ...confined, isStill: confined.isStill ?? !isOwnBrowser, importMap },
      style: `${SCROLL_BARS}${style}:root{${declarations(own)}}`,
    });
  /** Within a confined page none of our scripts runs in it, so that other HTML needs a new page, which may ask for no more than that one. */
  const showStill = (page: string, own: Variables) => {
    element.srcdoc = documentOf(innerMarkup(page), own);
  };
  if (isConfined) showStill(html, variables);
  else
    void Promise.all([hasAuthorPage(), confined?.sites && hashOfImportMap(html)]).then(([hasPage, importMap]) => {
      authorDocument = documentOf(html, variables, importMap);
      if (hasPage) loadEmptyPage();
      else element.srcdoc = authorDocument;
    });
  let isDrawn = false;
  let latest: FrameUpdate | null = null;
  /** To our scripts in a confined page. What was said before they could hear it waits. */
  let line: MessagePort | undefined;
  let unheard: [unknown, Transferable[]][] = [];

  /** A page that may not load everything stands in a frame within the frame. */
  const drawnWindow = () => (confined ? element.contentWindow?.[0] : element.contentWindow);
  const update = (next: FrameUpdate) => drawnWindow()?.postMessage(next, '*');
  /** Once for each document: later on its author's scripts can ask for the key, too. */
  const begin = () => {
    if (line) return;
    const { port1, port2 } = new MessageChannel();
    line = port1;
    port1.onmessage = ({ data }) => onMessage?.(data);
    drawnWindow()?.postMessage({ sandboxedKey: key } satisfies FrameKey, '*', [port2]);
    for (const message of unheard) port1.postMessage(...message);
    unheard = [];
  };
  const releases = [
    listen(
      window,
      'message',
      ({ source, data }: MessageEvent<FrameMessage | FrameEnd | { emptyPage: string } | null>) => {
        if (typeof data !== 'object' || !data) return;
        if ('leftBy' in data) {
          if (data.leftBy === key) onLeft?.();
          return;
        }
        if (!source) return;
        if ('emptyPage' in data) {
          if (source !== element.contentWindow) return;
          isDrawn = false;
          line = undefined;
          const isEmpty = emptyPage !== undefined && data.emptyPage === emptyPage;
          emptyPage = undefined;
          // Else it was loaded again, by the author's page or because somebody has moved the frame. Or that page asks itself:
          // the document has the key, and only an empty page may get it.
          if (isEmpty) element.contentWindow?.postMessage({ authorDocument }, '*');
          else if (element.src) loadEmptyPage();
          return;
        }
        const report = data.sandboxedHtml;
        if (!report || source !== drawnWindow()) return;
        if ('drawn' in report) {
          if (latest && !isDrawn) update(latest);
          isDrawn = true;
        } else if ('height' in report) onHeight?.(Number(report.height) || 0);
        else if ('error' in report) console.error(`[${title || 'author’s page'}]`, String(report.error));
        else if ('blocked' in report) onBlocked?.(String(report.blocked));
        else if ('waits' in report) begin();
        else if (data.key !== key) return;
        else if ('open' in report) onOpen(String(report.open), String(report.text));
        else onClick?.();
      },
    ),
  ];

  return {
    element,

    /** Draws other HTML in place of what is there, without a new page. Scripts in the HTML itself don't run then. */
    update(next: string, nextVariables: Variables = {}): void {
      if (isConfined) showStill(next, nextVariables);
      latest = { sandboxedUpdate: { html: next, variables: nextVariables } };
      if (isDrawn) update(latest);
    },

    /** Tells our scripts in the page something. */
    send(message: unknown, transfer: Transferable[] = []): void {
      if (line) line.postMessage(message, transfer);
      else unheard.push([message, transfer]);
    },

    /** Lets the keyboard work in the page. The frame's element would give the keys to the page around a confined one. */
    focus(): void {
      drawnWindow()?.focus();
    },

    destroy(): void {
      for (const release of releases) release();
      element.remove();
    },
  };
}

/** The custom properties of the theme that an element stands in, for a page that can't see it. */
export function themeVariables(element: Element): Variables {
  const variables: Variables = {};
  for (const [name, [value]] of element.computedStyleMap()) {
    if (name.startsWith('--lm-') && value) variables[name] = value.toString().trim();
  }
  return variables;
}
