import {
  PAGE_ORIGIN,
  resolveInternalRoute,
  resolvePackagedServerResourceUrl,
  splitServerPath,
  withoutLogin,
} from '../../bridge/addresses';
import { readWindowFeatures } from '../../bridge/windowFeatures';
import { CHILD_WINDOW_SIZE } from '../limits';
import type { ClientWindow, OpenRequest, Platform } from '../platform/types';
import { maskValues } from './maskValues';
import { connectPageWindow, loadAppRoute } from './pageWindow';
import type { ServerManager } from './ServerManager';

/**
 * A record has one preview and one designer, which look for news when they get the focus. Further ones would show an older
 * state, and ask about the author's own work when he saves. A preview that brings values along, as from a click on a chart,
 * is a question of its own each time: in an open window its reader may have asked for something else since.
 */
const SHARED_ROUTE = /^\/(?:report-preview\?id=[^&]*$|(?:[a-z-]+-designer|datasheet-editor)\?(?:.*&)?id=)/;

/** The windows that pages open for their designers and viewers, and the rule for what may open at all. */
export class ChildWindows {
  private readonly childWindows = new Set<ClientWindow>();
  private readonly sharedWindows = new Map<string, ClientWindow>();

  constructor(
    private readonly platform: Pick<Platform, 'createWindow' | 'openExternal'>,
    private readonly servers: Pick<ServerManager, 'getActive' | 'getList'>,
    private readonly onClosed: () => void = () => {},
  ) {}

  isChildWindow(window: ClientWindow): boolean {
    return this.childWindows.has(window);
  }

  async closeAll(): Promise<void> {
    await Promise.all([...this.childWindows].map((window) => window.destroy()));
  }

  /** Decides on every request of a page to open a new window. Only "popup" lets the browser open it by itself. */
  decideOpen({ opener, address, features }: OpenRequest): 'popup' | 'deny' {
    const from = opener?.getAddress() ?? '';
    const isWeb = /^https?:/i.test(address);
    const isOwn = isOwnPage(address);
    if (isWeb && !isOwn && readWindowFeatures(features).popup) {
      console.log(`[Window] allow oauth popup: ${maskValues(address)}`);
      return 'popup';
    }
    // A page of another site must not choose what the client opens with the user's rights.
    if (isOwnPage(from)) {
      const route = resolveInternalRoute(address, from, PAGE_ORIGIN, [this.servers.getActive()?.url ?? '']);
      if (route !== undefined || address.startsWith('blob:')) {
        if (route === undefined) this.createAppChildWindow(address, false, features);
        else this.openRoute(withoutLogin(route), features);
        return 'deny';
      }
    }
    const outside = this.outsideAddress(address);
    if (outside) {
      console.log(`[Window] open external: ${maskValues(outside)}`);
      const fail = (error: Error) => console.error(`[Window] open external failed: ${maskValues(error.message)}`);
      this.platform.openExternal(outside).catch(fail);
    } else {
      console.log(`[Window] deny open: ${maskValues(address)}`);
    }
    return 'deny';
  }

  /** A popup that was let through. */
  register(window: ClientWindow): void {
    this.childWindows.add(window);
    window.on('closed', () => {
      this.childWindows.delete(window);
      this.onClosed();
    });
  }

  private openRoute(route: string, features: string): void {
    const known = this.sharedWindows.get(route);
    // Its page may have gone elsewhere since.
    if (known && !known.isDestroyed() && known.getAddress().endsWith(route)) {
      void known.show();
      return;
    }
    const window = this.createAppChildWindow(route, true, features);
    if (!SHARED_ROUTE.test(route)) return;
    this.sharedWindows.set(route, window);
    window.on('closed', () => {
      if (this.sharedWindows.get(route) === window) this.sharedWindows.delete(route);
    });
  }

  createAppChildWindow(target: string, isInternalRoute: boolean, features = ''): ClientWindow {
    const { width, height } = readWindowFeatures(features);
    const window = this.platform.createWindow({
      width: width ?? CHILD_WINDOW_SIZE.width,
      height: height ?? CHILD_WINDOW_SIZE.height,
      // A "blob:" page draws no title bar of ours.
      frame: !isInternalRoute,
      show: false,
      argument: '--yqt-window=child',
    });
    this.register(window);
    connectPageWindow(window, '[ChildWindow] load failed');
    const kind = isInternalRoute ? 'open internal route' : 'open blob url';
    console.log(`[ChildWindow] ${kind}: ${maskValues(target)}`);
    void this.loadAndShow(window, () => (isInternalRoute ? loadAppRoute(window, target) : window.load(target)));
    return window;
  }

  private async loadAndShow(window: ClientWindow, load: () => Promise<void>): Promise<void> {
    await load().catch(() => {}); // logged, and shown all the same
    if (!window.isDestroyed()) await window.show();
  }

  /**
   * The address under which another program finds a page or file, or undefined when it may not be opened there. Files of
   * a server stand under the client's own origin for its pages, and at the server for everybody else.
   */
  outsideAddress(address: string): string | undefined {
    if (!URL.canParse(address)) return undefined;
    const url = new URL(address);
    if (url.protocol !== 'http:' && url.protocol !== 'https:') return undefined;
    if (!isOwnPage(address)) return url.href;
    const parts = splitServerPath(url.pathname);
    if (!parts) return resolvePackagedServerResourceUrl(address, this.servers.getActive()?.url);
    const server = this.servers.getList().find((entry) => entry.id === parts.serverId);
    return server && server.url + parts.rest + url.search + url.hash;
  }
}

// Not by `origin`: that of a "blob:" page is the client's own.
function isOwnPage(address: string): boolean {
  return URL.canParse(address) && new URL(address).href.startsWith(`${PAGE_ORIGIN}/`);
}
