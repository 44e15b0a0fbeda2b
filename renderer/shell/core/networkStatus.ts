/** Whether the active server can be reached, as the host sees it. One subscription to the host serves the whole page. */
import { YBI_BASE } from '../../../bridge/addresses';
import { desktopBridge } from './bridge';
import { httpConfig } from './service';

type Listener = (online: boolean) => void;
/** Learns since when the server was lost. */
type ReturnListener = (lostAt: number) => void;

const RETRY_MS = 2000;

const listeners = new Set<Listener>();
const returnListeners = new Set<ReturnListener>();
let online = true;
let lostAt = 0;
let initialised = false;

function initialise(): void {
  if (initialised) return;
  initialised = true;
  const network = desktopBridge()?.network;
  network?.onStatusChange(announce);
  network?.getStatus().then(announce, () => {});
}

function announce(status: boolean): void {
  if (status === online) return;
  online = status;
  for (const listener of listeners) listener(status);
  if (isAsking) return;
  if (online) announceReturn();
  else lostAt = Date.now();
}

function announceReturn(): void {
  for (const listener of returnListeners) listener(lostAt);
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

  /** Asks the host to check now. */
  async forceCheck(): Promise<void> {
    announce((await desktopBridge()?.network.forceCheck()) ?? true);
  },
};

/** Calls when the server answers again after it was lost, for what could not be read meanwhile. */
export function onBackOnline(listener: ReturnListener): () => void {
  initialise();
  returnListeners.add(listener);
  return () => returnListeners.delete(listener);
}

let isAsking = false;

/**
 * For a call that got no answer. The host's own checks are far apart: a short loss would escape them, and a long one
 * show late. So this page asks until the server answers, and lets the host look each time.
 */
export async function checkConnection(): Promise<void> {
  if (isAsking) return;
  isAsking = true;
  if (online) lostAt = Date.now();
  let wasLost = false;
  while (!(await answers())) {
    wasLost = true;
    await Promise.all([hostCheck(), new Promise((resolve) => setTimeout(resolve, RETRY_MS))]);
  }
  if (wasLost) await hostCheck();
  isAsking = false;
  if (wasLost) announceReturn();
}

const hostCheck = () => networkStatus.forceCheck().catch(() => {});

function answers(): Promise<boolean> {
  return fetch(new Request(`${httpConfig.getBaseUrl()}${YBI_BASE}/system/ping/`)).then(
    () => true,
    () => false,
  );
}
