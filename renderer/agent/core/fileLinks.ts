import { isRecord } from '../../kernel/records';
import type { FileLink, Message } from './types';

/** Live messages hold their files themselves, stored ones often in their metadata. */
export function fileLinksOf({ file_links, metadata }: Pick<Message, 'file_links' | 'metadata'>): FileLink[] {
  const lists: unknown[] = [file_links, metadata?.file_links];
  const found = lists.find((list): list is unknown[] => Array.isArray(list) && list.length > 0) ?? [];
  return found.filter(isRecord) as FileLink[];
}

/** Empty for a link that can't be told from others. */
export function fileLinkKey(link: FileLink): string {
  if (link.storage === 'local_device' && link.artifact_id) return `artifact:${link.artifact_id}`;
  const path = link.relative_path || link.download_url;
  if (path) return `path:${path}`;
  const name = link.filename?.trim().toLowerCase();
  return name ? `filename:${name}` : '';
}

/** The files of both lists, each once: a newer link of the same file takes the older one's place. */
export function mergeFileLinks(existing: readonly FileLink[] = [], incoming: readonly FileLink[] = []): FileLink[] {
  const links: FileLink[] = [];
  const positions = new Map<string, number>();
  for (const link of [...existing, ...incoming]) {
    if (typeof link !== 'object' || link === null) continue;
    const key = fileLinkKey(link);
    const known = positions.get(key);
    if (known !== undefined) {
      links[known] = link;
    } else {
      if (key) positions.set(key, links.length);
      links.push(link);
    }
  }
  return links;
}

const HIDDEN_EXTENSIONS = ['py', 'pkl'];

/**
 * The files that an answer's card shows: one for each name, in any letter case, and none of the agent's own scripts. (The
 * chat state tells files apart by their place first.)
 */
export function deduplicateFileLinks(links: unknown): FileLink[] {
  if (!Array.isArray(links)) return [];
  const shown: FileLink[] = [];
  const positions = new Map<string, number>();
  for (const link of links as (FileLink | null)[]) {
    if (typeof link !== 'object' || link === null) continue;
    const name = link.filename?.trim() ?? '';
    const path = link.relative_path || link.download_url || link.artifact_id || '';
    const [file = ''] = (name || link.relative_path || link.download_url || '').split(/[?#]/);
    const extension = file.includes('.') ? file.slice(file.lastIndexOf('.') + 1).toLowerCase() : '';
    if (HIDDEN_EXTENSIONS.includes(extension)) continue;
    const key = name ? `filename:${name.toLowerCase()}` : path && `path:${path}`;
    const known = key ? positions.get(key) : undefined;
    if (known !== undefined) {
      shown[known] = link;
    } else {
      if (key) positions.set(key, shown.length);
      shown.push(link);
    }
  }
  return shown;
}
