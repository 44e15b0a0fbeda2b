/*
 * Moves, sizes and changes the state of one browser window, and keeps a copy of where it stands.
 * Commands go to the browser over the page's session, size limits to the window control. What is
 * stored afterwards is what the browser reports: every path ends in refresh, which replaces the
 * copy and tells listeners what differs.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import type { Bounds } from '../../bridge/records';
import type { Session } from './cdp';
import { readDisplays } from './displays';
import type { WindowEvents, WindowOptions } from './types';
import type { WindowControl } from './windowControl';

export type WindowState = NonNullable<Protocol.Browser.Bounds['windowState']>;

type PlacementEvent = 'boundsChanged' | 'maximizedChanged';

const STATE_WAIT_MS = 500;
const STATE_CHECK_MS = 20;
const SETTLE_MS = 30;
const NO_LIMIT = 1_000_000;

/** Where a window stands on the screen, and whether it is normal, minimised or maximised. */
export class WindowPlacement {
  state: WindowState = 'normal';
  bounds: Bounds;
  private refreshing: Promise<void> | undefined;

  constructor(
    private readonly page: Session,
    private readonly windowId: number,
    private readonly control: WindowControl,
    private readonly options: WindowOptions,
    private readonly tell: <Name extends PlacementEvent>(name: Name, ...values: WindowEvents[Name]) => void,
  ) {
    // Without a given position the copy says 0, 0 until the first refresh.
    const { x = 0, y = 0, width, height } = options;
    this.bounds = { x, y, width, height };
  }

  /** Follows what the user does with the window. Returns the function that ends it. */
  watch(): () => void {
    // Many changes come at once while a window is dragged.
    return this.control.watch(() => {
      // The first change starts a wait of 30 ms and those that follow share it. The field is
      // emptied before the refresh, so a change that comes while the browser is being asked starts
      // another round.
      this.refreshing ??= sleep(SETTLE_MS).then(() => {
        this.refreshing = undefined;
        return this.refresh().catch(() => {}); // closed meanwhile
      });
    });
  }

  async set(bounds: Partial<Bounds>): Promise<void> {
    // The browser refuses a new position or size unless the window is normal. This also has to
    // come before the merge below, as it refreshes the bounds that fill in what the caller left
    // out.
    if (this.state !== 'normal') await this.setState('normal');
    const { x: left, y: top, width, height } = { ...this.bounds, ...bounds };
    await this.page.send('Browser.setWindowBounds', { windowId: this.windowId, bounds: { left, top, width, height } });
    const { minWidth = 0, minHeight = 0, resizable } = this.options;
    // A window of fixed size gets equal lower and upper limits, so they must be set anew with each
    // size.
    const limits =
      resizable === false
        ? { minWidth: width, minHeight: height, maxWidth: width, maxHeight: height }
        : { minWidth, minHeight, maxWidth: NO_LIMIT, maxHeight: NO_LIMIT };
    await this.control.limitSize(limits);
    await this.refresh();
  }

  async center(): Promise<void> {
    const [display] = await readDisplays(this.page);
    const { x, y, width, height } = display?.workArea ?? this.bounds;
    // With a start of 0, a room of 1920 and a size of 800 this gives 560; a window larger than the
    // room begins at its start.
    const middle = (start: number, room: number, size: number) => Math.round(start + Math.max(0, room - size) / 2);
    await this.set({ x: middle(x, width, this.bounds.width), y: middle(y, height, this.bounds.height) });
  }

  /**
   * Does not fail if the state is not reached in time: it returns after about 500 ms with whatever
   * was read last.
   */
  async setState(state: WindowState): Promise<void> {
    await this.page.send('Browser.setWindowBounds', { windowId: this.windowId, bounds: { windowState: state } });
    // The system takes its time, and the next question may be whether it is done.
    const deadline = Date.now() + STATE_WAIT_MS;
    await this.refresh();
    while (this.state !== state && Date.now() < deadline) {
      await sleep(STATE_CHECK_MS);
      await this.refresh();
    }
  }

  async refresh(): Promise<void> {
    const { bounds } = await this.page.send('Browser.getWindowBounds', { windowId: this.windowId });
    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState = 'normal' } = bounds;
    // Compared as text, because each refresh makes a new object even when nothing has moved.
    const before = { state: this.state, bounds: JSON.stringify(this.bounds) };
    this.bounds = { x, y, width, height };
    this.state = windowState;
    const isMaximized = windowState === 'maximized';
    // Going from normal to minimised tells nothing here; only entering or leaving the maximised
    // state does.
    if (isMaximized !== (before.state === 'maximized')) this.tell('maximizedChanged', isMaximized);
    if (JSON.stringify(this.bounds) !== before.bounds) this.tell('boundsChanged', this.bounds);
  }
}
