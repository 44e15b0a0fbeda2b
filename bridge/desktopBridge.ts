import {
  type Action,
  type ChannelGroup,
  type Messages,
  type RequestChannel,
  type Requests,
  requestChannels,
  subscriptions,
} from './channels';
import type { WindowKind } from './records';

/** The version group of the host is reached as `app`. */
type BridgeGroup<Group extends ChannelGroup> = Group extends 'version' ? 'app' : Group;

type Remote<Operation> = Operation extends (...args: infer Args) => infer Answer
  ? (...args: Args) => Promise<Answer>
  : never;

type Operations<Group extends ChannelGroup> = {
  [Name in Action<Group>]: `${Group}:${Name}` extends RequestChannel ? Remote<Requests[`${Group}:${Name}`]> : never;
};

type Subscriptions = {
  [Group in keyof typeof subscriptions]: {
    [Name in keyof (typeof subscriptions)[Group]]: (typeof subscriptions)[Group][Name] extends keyof Messages
      ? (callback: (payload: Messages[(typeof subscriptions)[Group][Name]]) => void) => () => void
      : never;
  };
};

/** Plain values that a page reads without a request. */
export interface BridgeValues {
  kind: WindowKind;
  /** False when the system draws the window's title bar, so that the page leaves out its own buttons. */
  frameless: boolean;
}

/** The object through which a page reaches the host. Only the client's own pages have it. */
export type DesktopBridge = {
  [Group in ChannelGroup as BridgeGroup<Group>]: Operations<Group> &
    (BridgeGroup<Group> extends keyof Subscriptions ? Subscriptions[BridgeGroup<Group>] : unknown) &
    (Group extends 'window' ? BridgeValues : unknown) &
    (Group extends 'platform' ? { isDesktop: true } : unknown);
};

/** What the platform layer gives a page before its first script runs. */
export interface BridgeTransport {
  invoke(channel: string, args: unknown[]): Promise<unknown>;
  /** Returns the function that ends the subscription. */
  on(channel: string, callback: (payload: unknown) => void): () => void;
}

declare global {
  interface Window {
    DesktopBridge?: DesktopBridge;
  }
}

type ChannelTable = Record<string, readonly string[]>;
type SubscriptionTable = Record<string, Record<string, string>>;

/**
 * Builds the page object. It runs inside the page as text, so it must stand alone: no imports, no outer names.
 */
function buildBridge(
  transport: BridgeTransport,
  values: BridgeValues,
  channels: ChannelTable,
  messages: SubscriptionTable,
): unknown {
  const startTime = 60_000; // on a busy machine
  const bridge: Record<string, Record<string, unknown>> = {};
  for (const [group, actions] of Object.entries(channels)) {
    const operations: Record<string, unknown> = {};
    for (const action of actions) {
      operations[action] = (...args: unknown[]) => transport.invoke(`${group}:${action}`, args);
    }
    bridge[group === 'version' ? 'app' : group] = operations;
  }
  for (const [group, entries] of Object.entries(messages)) {
    for (const [name, channel] of Object.entries(entries)) {
      // While a page starts, a message may come before the part that listens to it: its first subscriber gets the last one.
      const early: unknown[] = [];
      const endWaiting = transport.on(channel, (payload) => {
        if (performance.now() < startTime) early[0] = payload;
      });
      Object.assign(bridge[group] ?? {}, {
        [name]: (callback: (payload: unknown) => void) => {
          endWaiting();
          const end = transport.on(channel, callback);
          for (const payload of early.splice(0)) callback(payload);
          return end;
        },
      });
    }
  }
  Object.assign(bridge.window ?? {}, values);
  Object.assign(bridge.platform ?? {}, { isDesktop: true });
  for (const operations of Object.values(bridge)) Object.freeze(operations);
  return Object.freeze(bridge);
}

/**
 * The script that sets `window.DesktopBridge`. `transport` is an expression that gives a `BridgeTransport` in the page.
 */
export function bridgeScript(transport: string, values: BridgeValues): string {
  const tables = [values, requestChannels, subscriptions].map((table) => JSON.stringify(table)).join(',');
  return `Object.defineProperty(window,'DesktopBridge',{value:(${buildBridge})(${transport},${tables}),enumerable:true});`;
}

/** The same object, for tests and for pages that bring a transport of their own. */
export function createDesktopBridge(transport: BridgeTransport, values: BridgeValues): DesktopBridge {
  return buildBridge(transport, values, requestChannels, subscriptions) as DesktopBridge;
}
