/*
 * Sends one request and reports its upload progress in one of two ways. Where the desktop bridge
 * offers a network part, the request goes through `fetch` under a random id, and progress messages
 * with that id become percentages. Otherwise its parts go into an `XMLHttpRequest`, whose answer
 * is rebuilt as a `Response`, so that callers read both alike.
 */
import { UPLOAD_HEADER } from '../../../bridge/addresses';
import { desktopBridge } from './bridge';

/** Sends a request to the user's server, and tells in whole percent how much of it has gone there. */
export async function sendFollowed(request: Request, onSent: (percent: number) => void): Promise<Response> {
  const tell = (sent: number, total: number) => onSent(Math.floor((100 * sent) / total));
  const network = desktopBridge()?.network;
  if (!network) return sendFromBrowser(request, tell);
  const id = crypto.randomUUID();
  request.headers.set(UPLOAD_HEADER, id);
  const end = network.onUploadProgress((progress) => progress.id === id && tell(progress.sent, progress.total));
  try {
    return await fetch(request);
  } finally {
    end();
  }
}

/** In a browser, as on a phone, the older kind of request is the one that can tell. */
async function sendFromBrowser(request: Request, tell: (sent: number, total: number) => void): Promise<Response> {
  const { method, url, headers, signal } = request;
  const body = await request.blob();
  // Reading the body takes time, and a signal that was aborted meanwhile doesn't fire the event
  // awaited below: without this check the request would still go out.
  signal.throwIfAborted();
  return new Promise((resolve, reject) => {
    const sent = new XMLHttpRequest();
    sent.open(method, url);
    sent.responseType = 'arraybuffer';
    for (const [name, value] of headers) sent.setRequestHeader(name, value);
    sent.upload.onprogress = ({ loaded, total }) => tell(loaded, total);
    sent.onload = () => {
      const lines = sent.getAllResponseHeaders().trim().split('\r\n').filter(Boolean);
      const answered = lines.map((line): [string, string] => {
        const colon = line.indexOf(':');
        return [line.slice(0, colon), line.slice(colon + 1).trim()];
      });
      // `Response` throws when it is given a body with one of these statuses, even an empty one.
      const hasBody = ![204, 205, 304].includes(sent.status);
      resolve(new Response(hasBody ? sent.response : null, { status: sent.status, headers: answered }));
    };
    sent.onerror = () => reject(new TypeError('Failed to fetch'));
    sent.onabort = () => reject(signal.reason);
    signal.addEventListener('abort', () => sent.abort(), { once: true });
    sent.send(body);
  });
}
