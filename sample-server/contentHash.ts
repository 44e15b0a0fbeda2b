import { createHash } from 'node:crypto';
import { Reply } from './http';

/** By which a client tells what it has seen of a page that others change too. */
export const contentHash = (content: unknown): string =>
  createHash('sha256')
    .update(JSON.stringify(content) ?? '')
    .digest('hex')
    .slice(0, 16);

/** Refuses to replace what its sender has not seen. */
export const conflict = (current: string | undefined) =>
  new Reply(409, { code: 'content_conflict', message: '内容已被更新，请刷新后重试', current_content_hash: current });
