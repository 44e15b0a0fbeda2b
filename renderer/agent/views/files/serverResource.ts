import { isOwnServer, serverAddress } from '../../../shell/core/serverAddress';
import { AGENT_BASE, service } from '../../../shell/core/service';
import { storage } from '../../../shell/core/storage';
import type { ChatConfig, FileLink } from '../../core/types';

export interface ResourceRequest {
  url: string;
  headers: Record<string, string>;
}

type ResourceConfig = Pick<
  ChatConfig,
  'serverAgentsBase' | 'serverAuthHeaders' | 'sseHeaders' | 'resolveServerResourceUrl'
>;

/** Address and headers of a file on the agent service. The user's token goes to no other server. */
export function getServerResourceRequest(config: ResourceConfig | null | undefined, path: string): ResourceRequest {
  const joined = joinUrl(config?.serverAgentsBase, path);
  const resolved = config?.resolveServerResourceUrl?.(path, joined);
  const url = serverAddress(resolved || joined);
  return {
    url,
    headers: resolved || isOwnServer(url, config?.serverAgentsBase?.replace(AGENT_BASE, '')) ? authHeaders(config) : {},
  };
}

function authHeaders(config: ResourceConfig | null | undefined): Record<string, string> {
  if (config?.serverAuthHeaders) return config.serverAuthHeaders;
  if (config?.sseHeaders && Object.keys(config.sseHeaders).length) return config.sseHeaders;
  const token = storage.get('token');
  return token ? { Authorization: `token ${token}` } : {};
}

/** An address of its own stays as it is. */
export function joinUrl(base: string | undefined, path: string): string {
  if (!base || /^([a-z][a-z0-9+.-]*:|\/\/)/i.test(path)) return path;
  // Some paths begin at the server itself.
  if (/^\/(api|media)\//.test(path)) return base.replace(/\/$/, '').replace(AGENT_BASE, '') + path;
  return `${base.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`;
}

/** The agent service's base address for views outside a chat. */
export const defaultResourceConfig = (): ResourceConfig => ({
  serverAgentsBase: service.defaults.baseURL.replace(/\/$/, '') + AGENT_BASE,
});

/** Where the file of a link can be fetched; undefined for a file that lies on a device. */
export function fileLinkPath(link: FileLink, conversationId: string | null | undefined): string | undefined {
  if (link.storage === 'local_device') return undefined;
  if (link.download_url) return link.download_url;
  if (!link.relative_path || !conversationId) return undefined;
  return `/conversations/${encodeURIComponent(conversationId)}/files/?${new URLSearchParams({ path: link.relative_path })}`;
}
