import type { UpdateInfo } from '../../../../bridge/records';
import { desktopBridge } from '../../core/bridge';

type Listener = (update: UpdateInfo) => void;

const listeners = new Set<Listener>();

/** Newer versions of the client: from the host's messages and from checks that a page asks for. */
export const updates = {
  /** Returns the function that ends the subscription. */
  subscribe(listener: Listener): () => void {
    listeners.add(listener);
    const end = desktopBridge()?.app.onUpdateAvailable(listener);
    return () => {
      listeners.delete(listener);
      end?.();
    };
  },

  async check(): Promise<UpdateInfo | undefined> {
    const answer = await desktopBridge()?.app.checkForUpdates();
    if (answer?.hasUpdate) for (const listener of listeners) listener(answer);
    return answer;
  },
};
