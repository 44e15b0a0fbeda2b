/**
 * For the scripts that `authorFrame` gives to a confined page. They run the page's own scripts, and begin in this order:
 * the pictures of the page load, then it can load nothing more, and only then it gets to know anything.
 */
import './noCalls';
import { listen } from '../base/events';
import { connectFrame, type FrameKey, type FrameMessage } from './frameDocument';
import { runPageScripts } from './pageScripts';

const client = parent.parent;

/** A picture that comes later than this stays away if its site sends the page elsewhere for it. */
const LATE_MS = 1000;

const NOTHING_FROM_OUTSIDE = [
  "default-src 'none'; img-src data: blob:; font-src data:; media-src data: blob:",
  "style-src 'unsafe-inline'; script-src 'unsafe-eval'",
].join('; ');

function closeToOthers(): void {
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = NOTHING_FROM_OUTSIDE;
  document.head.append(policy);
}

/**
 * Settles when the page's scripts have run. Before them `begin` gets the line to the client, which ends with the page, and
 * can bring what these scripts need.
 */
export function connectToClient(begin: (line: MessagePort) => Promise<void>): Promise<void> {
  const loaded = new Promise((resolve) => listen(window, 'load', resolve));
  listen(
    document,
    'DOMContentLoaded',
    async () => {
      await Promise.race([loaded, new Promise((resolve) => setTimeout(resolve, LATE_MS))]);
      closeToOthers();
      client.postMessage({ sandboxedHtml: { waits: true } } satisfies FrameMessage, '*');
    },
    { once: true },
  );
  return new Promise((resolve) => {
    const release = listen(window, 'message', async ({ source, data, ports }: MessageEvent<FrameKey | null>) => {
      const [line] = ports;
      if (source !== client || !data || !('sandboxedKey' in data) || !line) return;
      release();
      connectFrame('', data.sandboxedKey, true);
      await begin(line);
      runPageScripts();
      // They have missed both.
      document.dispatchEvent(new Event('DOMContentLoaded', { bubbles: true }));
      window.dispatchEvent(new Event('load'));
      resolve();
    });
  });
}
