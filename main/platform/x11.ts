import x11, { type X11Client, type X11Event } from 'x11';
import type { SizeLimits } from './windowControl';

const { PropertyChange, StructureNotify, SubstructureNotify } = x11.eventMask;
const WM_NORMAL_HINTS = 40;
const WM_SIZE_HINTS = 41;
const WM_CLASS = 67;
const STRING = 31;
// Parts of the size hints. Without a position the window manager would choose one each time the window is shown.
const USER_POSITION = 1;
const MINIMUM = 16;
const MAXIMUM = 32;
const GRAVITY = 512;
const STATIC_GRAVITY = 10;
const ANY_TYPE = 0;
const OFF_SCREEN = -20_000;
const MAX_SIZE = 32_767;
const DROPPED_AFTER_MS = 500;

/** What the browser's own protocol can't do with a window: hide and show it, take its frame off, keep it on top. */
export class X11Desktop {
  private readonly atoms = new Map<string, Promise<number>>();
  private readonly expected = new Map<string, (window: number) => void>();
  private readonly diverted = new Map<number, () => void>();
  private readonly listeners = new Map<number, () => void>();

  private constructor(
    private readonly client: X11Client,
    private readonly root: number,
  ) {
    client.on('event', (event) => this.handle(event));
    client.on('error', () => {}); // a window that closed meanwhile
  }

  static connect(): Promise<X11Desktop> {
    return new Promise((resolve, reject) => {
      x11.createClient((error, display) => {
        if (error) reject(error);
        else resolve(new X11Desktop(display.client, display.screen[0]!.root));
      });
    });
  }

  /**
   * Waits for the window whose class holds `name` and hides it before it is seen: it passes by the window manager, appears
   * far off the screen and is taken down at once. To be called before the browser is told to open it.
   */
  catchWindow(name: string): Promise<number> {
    this.client.ChangeWindowAttributes(this.root, { eventMask: SubstructureNotify });
    return new Promise((resolve) => this.expected.set(name, resolve));
  }

  giveUp(name: string): void {
    this.expected.delete(name);
    if (this.expected.size === 0) this.client.ChangeWindowAttributes(this.root, { eventMask: 0 });
  }

  show(window: number): void {
    this.client.MapWindow(window);
  }

  hide(window: number): void {
    this.client.UnmapWindow(window);
    // The window manager forgets a window only when it is told so, too.
    const event = words(8, { 1: this.root, 2: window });
    event[0] = 18; // UnmapNotify
    this.sendToRoot(event);
  }

  activate(window: number): Promise<void> {
    return this.message(window, '_NET_ACTIVE_WINDOW', [2]);
  }

  async keepAbove(window: number): Promise<void> {
    await this.message(window, '_NET_WM_STATE', [1, await this.atom('_NET_WM_STATE_ABOVE'), 0, 1]);
  }

  async removeFrame(window: number): Promise<void> {
    const hints = await this.atom('_MOTIF_WM_HINTS');
    this.client.ChangeProperty(0, window, hints, hints, 32, words(5, { 0: 2, 2: 0 }));
  }

  setSizeLimits(window: number, limits: SizeLimits, scale: number): void {
    const sizes = [limits.minWidth, limits.minHeight, limits.maxWidth, limits.maxHeight];
    const [minWidth, minHeight, maxWidth, maxHeight] = sizes.map((size) =>
      Math.min(Math.round(size * scale), MAX_SIZE),
    );
    const hints = words(18, {
      0: USER_POSITION | MINIMUM | MAXIMUM | GRAVITY,
      5: minWidth!,
      6: minHeight!,
      7: maxWidth!,
      8: maxHeight!,
      17: STATIC_GRAVITY,
    });
    this.client.ChangeProperty(0, window, WM_NORMAL_HINTS, WM_SIZE_HINTS, 32, hints);
  }

  /** Windows of one class stand together in the task bar. */
  setClass(window: number, name: string): void {
    const text = Buffer.from(`${name.toLowerCase()}\0${name}\0`);
    this.client.ChangeProperty(0, window, WM_CLASS, STRING, 8, text);
  }

  /** Calls the listener whenever the window was moved, sized, or changed its state. */
  watch(window: number, listener: () => void): () => void {
    this.listeners.set(window, listener);
    this.client.ChangeWindowAttributes(window, { eventMask: StructureNotify | PropertyChange });
    return () => this.listeners.delete(window);
  }

  close(): void {
    this.client.terminate();
  }

  private handle({ name, wid }: X11Event): void {
    if (name === 'CreateNotify' && this.expected.size > 0) {
      this.client.ChangeWindowAttributes(wid, { eventMask: PropertyChange });
      void this.divert(wid); // it may have its class already
    } else if (name === 'PropertyNotify' && this.expected.size > 0) {
      void this.divert(wid);
    } else if (name === 'MapNotify') {
      this.diverted.get(wid)?.();
    }
    if (name === 'ConfigureNotify' || name === 'PropertyNotify') this.listeners.get(wid)?.();
  }

  private async divert(window: number): Promise<void> {
    const className = (await this.getProperty(window, WM_CLASS)).toString('latin1');
    const name = [...this.expected.keys()].find((expected) => className.includes(expected));
    const caught = name && this.expected.get(name);
    if (!caught) return;
    this.giveUp(name);
    this.client.ChangeWindowAttributes(window, { overrideRedirect: 1, eventMask: StructureNotify });
    this.client.MoveWindow(window, OFF_SCREEN, OFF_SCREEN);
    this.diverted.set(window, () => {
      this.diverted.delete(window);
      this.client.UnmapWindow(window);
      this.client.ChangeWindowAttributes(window, { overrideRedirect: 0 });
      caught(window);
    });
    // Had the browser asked to show it before, the window manager either has done so or has now dropped the request.
    this.client.GetWindowAttributes(window, (_error, attributes) => {
      if (attributes?.mapState) this.diverted.get(window)?.();
    });
    setTimeout(() => this.diverted.has(window) && this.client.MapWindow(window), DROPPED_AFTER_MS);
  }

  private atom(name: string): Promise<number> {
    let found = this.atoms.get(name);
    if (!found) {
      found = new Promise((resolve, reject) => {
        this.client.InternAtom(false, name, (error, atom) => (error ? reject(error) : resolve(atom)));
      });
      this.atoms.set(name, found);
    }
    return found;
  }

  private getProperty(window: number, property: number): Promise<Buffer> {
    return new Promise((resolve) => {
      this.client.GetProperty(0, window, property, ANY_TYPE, 0, 4096, (error, found) =>
        resolve(error ? Buffer.alloc(0) : found.data),
      );
    });
  }

  private async message(window: number, type: string, values: number[]): Promise<void> {
    const event = words(8, {
      1: window,
      2: await this.atom(type),
      ...Object.fromEntries(values.map((value, index) => [index + 3, value])),
    });
    event[0] = 33; // ClientMessage
    event[1] = 32;
    this.sendToRoot(event);
  }

  private sendToRoot(event: Buffer): void {
    this.client.SendEvent(this.root, 0, 0x180000, event);
  }
}

/** A buffer of 32-bit numbers, zero where none is given. */
function words(count: number, values: Record<number, number>): Buffer {
  const buffer = Buffer.alloc(count * 4);
  for (const [index, value] of Object.entries(values)) buffer.writeUInt32LE(value >>> 0, Number(index) * 4);
  return buffer;
}
