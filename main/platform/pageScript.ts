import { PAGE_ORIGIN } from '../../bridge/addresses';
import { type BridgeTransport, type BridgeValues, bridgeScript } from '../../bridge/desktopBridge';
import { readWindowFeatures } from '../../bridge/windowFeatures';
import { BODY_ORIGIN } from './loopbackServer';

/** The function by which a page calls the host. The browser puts it there; the script takes it away at once. */
export const TO_HOST = '__toHost';
/** The function by which the host calls a page. */
export const FROM_HOST = '__fromHost';
/** Longer messages travel by way of the loopback server, which is faster for them. */
export const LARGE_MESSAGE = 1_000_000;

/** What a page says to the host. */
export type PageMessage =
  /** `args` has its length in it, so that arguments left out stay undefined. */
  | { id: number; channel: string; args: ArrayLike<unknown> }
  /** The page wants the user to be asked before it is left: work in it is not saved. */
  | { pageObjects: true }
  | { clickedNotice: string };

/** A message too long for the direct way waits at the loopback server under this name. */
export interface LargeMessage {
  largeMessage: string;
  /** What waits there is no message but the text that answers this call. */
  answerTo?: number;
}

/** What the host says to a page: an answer, a message for subscribers, or a desktop notification to show. */
export type HostMessage =
  | { id: number; result?: unknown; error?: string }
  | { channel: string; payload?: unknown }
  | { notice: string; title: string; body: string };

interface PageSettings {
  origin: string;
  bodyOrigin: string;
  toHost: string;
  fromHost: string;
  largeMessage: number;
}

/**
 * Runs in every frame of a window before its first script, as text, so it must stand alone. Gives the client's own top page
 * its connection with the host, and every other frame nothing.
 */
function connectPage(settings: PageSettings): BridgeTransport | undefined {
  const globals = window as unknown as Record<string, unknown>;
  const sendText = globals[settings.toHost] as (text: string) => void;
  delete globals[settings.toHost];
  // `location.origin` would be "null" in a window that began as an empty page.
  if (window.top !== window || self.origin !== settings.origin || window.DesktopBridge) return undefined;

  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const subscribers = new Map<string, Set<(payload: unknown) => void>>();
  let lastId = 0;
  let received: Promise<void> = Promise.resolve();

  async function send(message: PageMessage): Promise<void> {
    const text = JSON.stringify(message);
    if (text.length < settings.largeMessage) return sendText(text);
    const name = crypto.randomUUID();
    await fetch(`${settings.bodyOrigin}/${name}`, { method: 'POST', body: text, credentials: 'include' });
    sendText(JSON.stringify({ largeMessage: name }));
  }

  function receive(message: HostMessage): void {
    if ('id' in message) {
      const call = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.error === undefined) call?.resolve(message.result);
      else call?.reject(new Error(message.error));
    } else if ('notice' in message) {
      const notification = new Notification(message.title, { body: message.body });
      notification.onclick = () => void send({ clickedNotice: message.notice });
    } else if ('channel' in message) {
      for (const subscriber of [...(subscribers.get(message.channel) ?? [])]) {
        try {
          subscriber(message.payload);
        } catch (error) {
          reportError(error);
        }
      }
    }
  }

  async function fetchLarge({ largeMessage, answerTo }: LargeMessage): Promise<HostMessage> {
    const bytes = await fetchBytes(`${settings.bodyOrigin}/${largeMessage}`);
    const text = new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);
    return answerTo === undefined ? JSON.parse(text) : { id: answerTo, result: text };
  }

  /** The old way to ask, as it takes a third less time for such bodies than `fetch`. */
  function fetchBytes(address: string): Promise<ArrayBuffer> {
    return new Promise((resolve, reject) => {
      const request = new XMLHttpRequest();
      request.open('GET', address);
      request.withCredentials = true;
      request.responseType = 'arraybuffer';
      request.onload = () => resolve(request.response);
      request.onerror = () => reject(new Error('The message has got lost'));
      request.send();
    });
  }

  Object.defineProperty(window, settings.fromHost, {
    value: (text: string) => {
      const message = JSON.parse(text) as HostMessage | LargeMessage;
      // Messages arrive in the order in which they were sent, however large they are.
      received = received
        .then(async () => receive('largeMessage' in message ? await fetchLarge(message) : message))
        .catch(reportError);
    },
  });

  // Because a listener objects, the browser asks the host before it closes the window or leaves the page. Should a listener
  // of the page object too, the host has to know.
  addEventListener('beforeunload', (event) => {
    event.preventDefault();
    const pageObjects = () => void send({ pageObjects: true });
    Object.defineProperties(event, { preventDefault: { value: pageObjects }, returnValue: { set: pageObjects } });
  });

  return {
    invoke(channel, args) {
      lastId += 1;
      const id = lastId;
      return new Promise((resolve, reject) => {
        waiting.set(id, { resolve, reject });
        send({ id, channel, args: { ...args, length: args.length } }).catch(reject);
      });
    },
    on(channel, callback) {
      const list = subscribers.get(channel) ?? new Set();
      subscribers.set(channel, list.add(callback));
      return () => list.delete(callback);
    },
  };
}

/**
 * Runs in the client's own top pages, as text too. New windows are the host's business: it opens the client's routes and
 * "blob:" pages in windows of its own and other sites outside. Only a popup of another site opens natively, so that the page
 * and the site know each other, as a login there needs it.
 */
function openThroughHost(
  transport: BridgeTransport,
  readFeatures: typeof readWindowFeatures,
  settings: PageSettings,
): void {
  const openNatively = window.open.bind(window);

  async function open(address: string, features: string): Promise<void> {
    if (address.startsWith('blob:')) {
      // Only this page can read it, and perhaps not for long.
      const body = await (await fetch(address)).blob();
      const name = address.slice(address.lastIndexOf('/') + 1);
      await fetch(`${settings.bodyOrigin}/${name}`, { method: 'POST', body, credentials: 'include' });
    }
    await transport.invoke('window:open', [address, features]);
  }

  function opensWindow(target: string): boolean {
    const inside = ['', '_self', '_parent', '_top'].includes(target.toLowerCase());
    return !inside && !document.querySelector(`iframe[name="${CSS.escape(target)}"]`);
  }

  window.open = (address = '', target = '_blank', features = '') => {
    const url = new URL(address || 'about:blank', document.baseURI);
    const otherSite = /^https?:$/.test(url.protocol) && url.origin !== settings.origin;
    const native = !opensWindow(target || '_blank') || (otherSite && readFeatures(features).popup);
    if (native) return openNatively(address, target, features);
    open(url.href, features).catch(reportError);
    return null;
  };

  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find((part) => part instanceof HTMLAnchorElement);
    if (event.defaultPrevented || event.button > 1 || event.altKey || !link?.href || link.hasAttribute('download'))
      return;
    const target = link.target || document.querySelector('base')?.target || '';
    const besides = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (link.protocol === 'javascript:' || !(besides || opensWindow(target))) return;
    event.preventDefault();
    open(link.href, '').catch(reportError);
  };
  addEventListener('click', followLink);
  addEventListener('auxclick', followLink);

  // The browser's own windows have no place in the client: new tabs, history, downloads, bookmarks, saved pages.
  addEventListener('keydown', (event) => {
    if ((event.ctrlKey || event.metaKey) && /^[hjnost]$/i.test(event.key)) event.preventDefault();
  });
}

/** The script that the browser runs at the start of each document of a window. */
export function pageScript(values: BridgeValues): string {
  const settings: PageSettings = {
    origin: PAGE_ORIGIN,
    bodyOrigin: BODY_ORIGIN,
    toHost: TO_HOST,
    fromHost: FROM_HOST,
    largeMessage: LARGE_MESSAGE,
  };
  return `(() => {
    const settings = ${JSON.stringify(settings)};
    const transport = (${connectPage})(settings);
    if (!transport) return;
    ${bridgeScript('transport', values)}
    (${openThroughHost})(transport, ${readWindowFeatures}, settings);
  })()`;
}
