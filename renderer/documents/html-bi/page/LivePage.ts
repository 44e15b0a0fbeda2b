import { throttle } from 'lodash';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { encodePicture } from '../../../platform/encodePicture';
import { openFromPage } from '../../../shell/core/writtenLinks';
import { listen } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { authorFrame, isOwnBrowser } from '../../../widgets/frame/authorFrame';
import { type FromFrame, isLent } from '../types';
import { componentOf } from './interactions';
import { PageRuntime, type PageRuntimeOptions } from './PageRuntime';
import { withServerPictures } from './pictures';

export interface LivePageOptions extends Omit<PageRuntimeOptions, 'send'> {
  title: string;
  language: 'zh' | 'en';
  /** How far down its reader was in the page that it takes the place of. */
  top?: number;
  /** Its own scripts don't run. */
  isStill?: boolean;
  /** The page stands, though its rows may still be on their way. */
  onReady(): void;
  /** It can't be shown: it could not be loaded, or it has tried to go elsewhere. */
  onLost(reason: 'failed' | 'left'): void;
  /** Its reader has pressed Escape in it. */
  onEscape?(): void;
}

const CAPTURE_MS = 30_000;
const LEFT_MS = 500;
const CLICK_MS = 1000;
/** Its scripts are large, and the line may be slow. */
const START_MS = 90_000;
/** What scripts of pages find there beside charts, by its names. */
const GLOBALS = /\b(lm(Sort|Topic|Dom|Util|Hash)Lib|lmNewUuid|lmPlacePopup)\b|[^\w$](\$\(|_\.)/;

type Shown = Pick<LivePageOptions, 'document' | 'resource'>;

/**
 * Whether the scripts of a page stay out, as they could tell others its figures (`isOwnBrowser`). Without components it has only
 * those that its author has written into it; an agent may have read them, and the scripts somewhere else.
 */
const staysStill = ({ document, resource }: Shown) =>
  !isOwnBrowser && (resource.type === 'artifact' || Object.keys(document.components).length > 0);

/** Whether its reader misses what scripts of the page would do. */
export const lacksScripts = (shown: Shown): boolean =>
  staysStill(shown) && /<script[\s>]|\son\w+\s*=/i.test(shown.document.page.body_html);

/** A live page in its frame, with the side of it that asks the server. */
export class LivePage {
  readonly element = h('div', 'yqt-html-bi-page').attr('data-coming', '').el;
  /** How far its reader has scrolled. */
  top: number;
  readonly #options: LivePageOptions;
  readonly #runtime: PageRuntime;
  #frame?: ReturnType<typeof authorFrame>;
  /** Moves that are heard out here are none over the page, which isn't always told that the pointer has left it. */
  readonly #tellLeft = throttle(() => this.#frame?.send({ type: 'left' }), LEFT_MS);
  readonly #stopWatching = listen(document, 'mousemove', ({ target }) => {
    if (target !== this.#frame?.element) this.#tellLeft();
  });
  /** The page has the focus a moment before it has the keys. */
  readonly #stopHearing = listen(window, 'keydown', ({ key }) => {
    if (key === 'Escape') this.#escape();
  });
  #isEnded = false;
  /** A click gives the page one file to save. */
  #maySave = false;
  #clicked = Number.NEGATIVE_INFINITY;
  #link?: { address: string; pressed: number };
  #captured?: (picture: unknown) => void;
  #late?: ReturnType<typeof setTimeout>;

  constructor(options: LivePageOptions) {
    this.#options = options;
    this.top = options.top ?? 0;
    this.#runtime = new PageRuntime({ ...options, send: (message) => this.#frame?.send(message) });
    this.#load().catch((error) => {
      console.error('[html-bi]', error);
      if (!this.#isEnded) options.onLost('failed');
    });
  }

  async #load(): Promise<void> {
    const { document: page, title, language, isStill = staysStill(this.#options), onLost } = this.#options;
    // Only scripts use what is looked for in it.
    const scripted = isStill ? '' : page.page.body_html;
    const [{ default: files }, globals, tables, { body_html, css }] = await Promise.all([
      import('../frame/index.ts?frame'),
      GLOBALS.test(scripted) ? import('../globals/index.ts?frame') : undefined,
      // Few pages have such tables, and these are as large as all the rest.
      scripted.includes('lmtable') ? import('../../../report/olderTables/frame.ts?frame') : undefined,
      withServerPictures(page.page),
    ]);
    if (this.#isEnded) return;
    const html = `<html lang="${language}"><head><style>${css}</style></head><body class="html-bi-runtime-root">${body_html}</body></html>`;
    const onMessage = (message: unknown) => {
      if (typeof message === 'object' && message !== null) this.#hear(message as FromFrame);
    };
    this.#frame = authorFrame({
      html,
      title,
      confined: { files: [...files, ...(globals?.default ?? []), ...(tables?.default ?? [])], isStill },
      onMessage,
      onClick: () => {
        this.#maySave = true;
        this.#clicked = performance.now();
        this.#follow();
      },
      onOpen: openFromPage,
      onLeft: () => {
        clearTimeout(this.#late);
        onLost('left');
      },
    });
    this.element.append(this.#frame.element);
    this.#late = setTimeout(() => onLost('failed'), START_MS);
  }

  /** Shows it, in place of an earlier one. */
  reveal(): void {
    this.element.removeAttribute('data-coming');
  }

  has(component: string): boolean {
    return componentOf(this.#options.document, component) !== undefined;
  }

  /** Frames a component for the page's designer, and scrolls to one that he has just chosen. */
  mark(component: string | undefined, isChosen: boolean): void {
    this.#frame?.send({ type: 'mark', component, isChosen });
  }

  /** The page's own scripts may have said it. */
  #hear(message: FromFrame): void {
    const { language, onReady } = this.#options;
    if (message.type === 'ready') {
      clearTimeout(this.#late);
      void this.#runtime.open(language, this.top).then((isOpen) => isOpen && onReady());
    } else if (message.type === 'scrolled') this.top = Number(message.top) || 0;
    else if (message.type === 'escaped') this.#escape();
    else if (message.type === 'picked') this.#runtime.pick(String(message.component), message.value);
    else if (message.type === 'retry') this.#runtime.retry(String(message.component));
    else if (message.type === 'file') void this.#lend(String(message.path));
    else if (message.type === 'captured') this.#captured?.(message.picture);
    else if (message.type === 'link') {
      this.#link = { address: String(message.address), pressed: performance.now() };
      this.#follow();
    } else if (message.type === 'save') void this.#save(message.file, message.name);
  }

  #escape(): void {
    if (this.isEntered) this.#options.onEscape?.();
  }

  async #lend(path: string): Promise<void> {
    this.#frame?.send({ type: 'file', path, content: await staticFile(path) });
  }

  /** Only what comes with a click, before it or behind it, was wanted by the reader. */
  #follow(): void {
    const { address, pressed } = this.#link ?? {};
    if (address === undefined || Math.abs(pressed! - this.#clicked) > CLICK_MS) return;
    this.#link = undefined;
    openFromPage(address);
  }

  /** PDF files only: the page's scripts could hand over anything. */
  async #save(file: unknown, name: unknown): Promise<void> {
    if (!this.#maySave || !(file instanceof Blob) || (await file.slice(0, 5).text()) !== '%PDF-') return;
    this.#maySave = false;
    downloadBlob(
      file.slice(0, file.size, 'application/pdf'),
      `${sanitizeFileName(String(name).replace(/\.pdf$/i, ''))}.pdf`,
    );
  }

  get isEntered(): boolean {
    return this.#frame !== undefined && document.activeElement === this.#frame.element;
  }

  /** Lets the keyboard work in it. */
  enter(): void {
    this.#frame?.focus();
  }

  refresh(): void {
    this.#runtime.refresh();
  }

  /** A picture of the page as it is. */
  async capture(format: 'png' | 'jpeg'): Promise<{ file: Blob; width: number; height: number }> {
    const picture = await new Promise((resolve) => {
      this.#captured = resolve;
      setTimeout(resolve, CAPTURE_MS);
      this.#frame?.send({ type: 'capture' });
    });
    if (!(picture instanceof ImageBitmap)) throw new Error('The page gives no picture');
    const { width, height } = picture;
    return { file: await encodePicture(picture, format), width, height };
  }

  destroy(): void {
    this.#isEnded = true;
    clearTimeout(this.#late);
    this.#stopWatching();
    this.#stopHearing();
    this.#tellLeft.cancel();
    this.#runtime.destroy();
    this.#frame?.destroy();
    this.element.remove();
  }
}

/** A page gets nothing else from here. */
async function staticFile(path: string): Promise<string | null | undefined> {
  const address = URL.canParse(path, location.origin) ? new URL(path, location.origin) : undefined;
  if (address?.origin !== location.origin || !isLent(address.pathname)) return null;
  const answer = await fetch(address.pathname).catch(() => undefined);
  if (answer?.ok) return answer.text().catch(() => undefined);
  return answer?.status === 404 ? null : undefined;
}
