import { createHash } from 'node:crypto';

/** By which a client tells what it has seen of a page that others change too. */
export const contentHash = (content: unknown): string =>
  createHash('sha256')
    .update(JSON.stringify(content) ?? '')
    .digest('hex')
    .slice(0, 16);
