import { MAX_TOOL_OUTPUT_BYTES } from '../../limits';
import { httpFetch } from '../../platform/http';
import { type LocalTool, textResult } from '../contracts';
import { cutText } from '../cutText';
import { requiredText } from './arguments';
import { stripHtml } from './stripHtml';

const TEXT_LIMIT = 20_000;

export function createWebFetchTool(): LocalTool {
  return {
    name: 'WebFetch',
    label: 'WebFetch',
    description: 'Fetch a web address and return its readable text.',
    parameters: {
      type: 'object',
      properties: {
        url: { type: 'string', description: 'Address to fetch' },
        raw: { type: 'boolean', description: 'Return the body as received, with its markup' },
      },
      required: ['url'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const url = requiredText(input.url, 'url');
      const answer = await followOnHost(url, signal);
      if ('elsewhere' in answer) {
        const { elsewhere } = answer;
        const text = `${url} leads to another site, which the user was not asked about. Nothing was fetched from there. To read it, fetch this address:\n${elsewhere}`;
        return textResult(text, { url, status: answer.status, redirect: elsewhere });
      }
      const { response } = answer;
      const body = await readText(response);
      const text = input.raw === true || !isMarkup(response, body) ? body : stripHtml(body);
      return textResult(text.length > TEXT_LIMIT ? `${cutText(text, TEXT_LIMIT)}\n... [truncated]` : text, {
        url,
        status: response.status,
        contentLength: body.length,
      });
    },
  };
}

const MOST_REDIRECTS = 10;

/**
 * The user has agreed to one address. Its site may move its pages, but not send the client on to other sites, such as the
 * services of this machine.
 */
async function followOnHost(
  address: string,
  signal?: AbortSignal,
): Promise<{ response: Response } | { elsewhere: string; status: number }> {
  let url = new URL(address);
  for (let step = 0; step <= MOST_REDIRECTS; step++) {
    const response = await httpFetch(url.href, { signal, redirect: 'manual' });
    const location = response.status >= 300 && response.status < 400 && response.headers.get('location');
    if (!location || !URL.canParse(location, url)) return { response };
    await response.body?.cancel();
    const next = new URL(location, url);
    const isSafer = url.protocol === 'http:' && next.protocol === 'https:' && next.hostname === url.hostname;
    if (next.origin !== url.origin && !(isSafer && !url.port && !next.port)) {
      return { elsewhere: next.href, status: response.status };
    }
    url = next;
  }
  throw new Error(`${address} redirects without end`);
}

/** Data and plain text hold no markup, whatever stands between their angle brackets. */
function isMarkup(response: Response, body: string): boolean {
  const type = response.headers.get('content-type');
  return type ? /html|xml/i.test(type) : /^\s*</.test(body);
}

async function readText(response: Response): Promise<string> {
  let decoder = new TextDecoder();
  let text = '';
  let read = 0;
  for await (const part of response.body ?? []) {
    if (!read) decoder = decoderFor(response, part);
    text += decoder.decode(part, { stream: true });
    read += part.length;
    if (read >= MAX_TOOL_OUTPUT_BYTES) break;
  }
  return text + decoder.decode();
}

/** Older Chinese pages name their encoding only in themselves. */
function decoderFor(response: Response, beginning: Uint8Array): TextDecoder {
  const head = Buffer.from(beginning.subarray(0, 1024)).toString('latin1');
  const named =
    /charset=["']?([\w-]+)/i.exec(response.headers.get('content-type') ?? '') ??
    /<meta[^>]+charset=["']?([\w-]+)/i.exec(head);
  try {
    return new TextDecoder(named?.[1]);
  } catch {
    return new TextDecoder();
  }
}
