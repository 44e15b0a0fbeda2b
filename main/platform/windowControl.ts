import { APP_NAME } from './appName';
import type { Session } from './cdp';
import type { WindowOptions } from './types';
import type { X11Desktop } from './x11';

export interface SizeLimits {
  minWidth: number;
  minHeight: number;
  maxWidth: number;
  maxHeight: number;
}

/** What the browser can't do with its windows: each system has its own way, or a makeshift. */
export interface WindowControl {
  show(): Promise<void>;
  hide(): Promise<void>;
  activate(): Promise<void>;
  /** Stops the user from sizing the window further. */
  limitSize(limits: SizeLimits): Promise<void>;
  /** Calls the listener when the window may have been moved, sized, minimised or maximised. */
  watch(listener: () => void): () => void;
}

const WATCH_INTERVAL_MS = 1000;

/** Linux: a hidden window is gone from the screen and the task bar, and its page runs on. */
export function x11Control(
  desktop: X11Desktop,
  window: number,
  /** Points of the screen for one pixel of a page. */
  scale: number,
  { frame, alwaysOnTop }: WindowOptions,
): WindowControl {
  desktop.setClass(window, APP_NAME);
  return {
    async show() {
      if (frame === false) await desktop.removeFrame(window);
      desktop.show(window);
      if (alwaysOnTop) await desktop.keepAbove(window);
    },
    async hide() {
      desktop.hide(window);
    },
    activate: () => desktop.activate(window),
    async limitSize(limits) {
      desktop.setSizeLimits(window, limits, scale);
    },
    watch: (listener) => desktop.watch(window, listener),
  };
}

/** Other systems: a hidden window is minimised. Without a display there is nothing to hide, and the page runs on. */
export function plainControl(page: Session, windowId: number, headless: boolean): WindowControl {
  let limits: SizeLimits | undefined;
  const setState = async (windowState: 'normal' | 'minimized') => {
    if (!headless) await page.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  };

  async function enforceLimits(): Promise<void> {
    const { bounds } = await page.send('Browser.getWindowBounds', { windowId });
    const { width = 0, height = 0, windowState } = bounds;
    if (!limits || windowState !== 'normal') return;
    const allowed = {
      width: Math.min(Math.max(width, limits.minWidth), limits.maxWidth),
      height: Math.min(Math.max(height, limits.minHeight), limits.maxHeight),
    };
    const fits = allowed.width === width && allowed.height === height;
    if (!fits) await page.send('Browser.setWindowBounds', { windowId, bounds: allowed });
  }

  return {
    show: () => setState('normal'),
    hide: () => setState('minimized'),
    activate: async () => {},
    async limitSize(next) {
      limits = next;
    },
    watch(listener) {
      const look = () => enforceLimits().then(listener, () => {}); // closed meanwhile
      const timer = setInterval(look, WATCH_INTERVAL_MS).unref();
      return () => clearInterval(timer);
    },
  };
}
