import { type LocalTool, textResult } from '../contracts';
import { stripHtml } from './stripHtml';

const TEXT_LIMIT = 20_000;
/** An endless body must not fill the memory. */
const BODY_LIMIT = 16 * 1024 * 1024;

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
      const url = String(input.url ?? '');
      const response = await fetch(url, { signal });
      const body = await readText(response);
      const text = input.raw === true || !isMarkup(response, body) ? body : stripHtml(body);
      return textResult(text.length > TEXT_LIMIT ? `${text.slice(0, TEXT_LIMIT)}\n... [truncated]` : text, {
        url,
        status: response.status,
        contentLength: body.length,
      });
    },
  };
}

/** Data and plain text hold no markup, whatever stands between their angle brackets. */
function isMarkup(response: Response, body: string): boolean {
  const type = response.headers.get('content-type');
  return type ? /html|xml/i.test(type) : /^\s*</.test(body);
}

async function readText(response: Response): Promise<string> {
  const charset = /charset="?([\w-]+)/i.exec(response.headers.get('content-type') ?? '')?.[1] ?? 'utf-8';
  const decoder = decoderFor(charset);
  let text = '';
  let read = 0;
  for await (const part of response.body ?? []) {
    text += decoder.decode(part, { stream: true });
    read += part.length;
    if (read >= BODY_LIMIT) break;
  }
  return text + decoder.decode();
}

function decoderFor(charset: string): TextDecoder {
  try {
    return new TextDecoder(charset);
  } catch {
    return new TextDecoder();
  }
}
