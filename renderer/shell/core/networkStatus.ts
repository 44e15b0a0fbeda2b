/** Whether the active server can be reached, as the host sees it. One subscription to the host serves the whole page. */
import { desktopBridge } from './bridge';

type Listener = (online: boolean) => void;

const listeners = new Set<Listener>();
let online = true;
let initialised = false;

function initialise(): void {
  if (initialised) return;
  initialised = true;
  const network = desktopBridge()?.network;
  network?.onStatusChange(announce);
  network?.getStatus().then(announce, () => {});
}

function announce(status: boolean): void {
  online = status;
  for (const listener of listeners) listener(status);
}

export const networkStatus = {
  get isOnline(): boolean {
    initialise();
    return online;
  },

  /** Returns the function that ends the subscription. */
  subscribe(listener: Listener): () => void {
    initialise();
    listeners.add(listener);
    return () => listeners.delete(listener);
  },

  /** Asks the host to check now. Other listeners hear of a change from the host's own message. */
  async forceCheck(): Promise<boolean> {
    online = (await desktopBridge()?.network.forceCheck()) ?? true;
    return online;
  },
};

/** Calls when the server answers again after it was lost, for what could not be read meanwhile. */
export function onBackOnline(listener: () => void): () => void {
  let wasOnline = networkStatus.isOnline;
  return networkStatus.subscribe((isOnline) => {
    if (isOnline && !wasOnline) listener();
    wasOnline = isOnline;
  });
}
