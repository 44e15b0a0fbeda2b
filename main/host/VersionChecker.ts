import { YBI_BASE } from '../../bridge/addresses';
import type { UpdateInfo } from '../../bridge/records';
import { SERVER_CHECK_TIMEOUT_MS } from '../limits';
import { httpFetch } from '../platform/http';
import type { ClientWindow } from '../platform/types';
import type { ServerManager } from './ServerManager';

interface VersionAnswer {
  version?: unknown;
  download_url?: unknown;
  release_notes?: unknown;
}

/** Asks the active server which client version is current. */
export class VersionChecker {
  constructor(
    private readonly servers: Pick<ServerManager, 'getActive'>,
    private readonly currentVersion: string,
  ) {}

  getCurrentVersion(): string {
    return this.currentVersion;
  }

  /** Never fails: a server that can't say means that there is no update. */
  async checkForUpdates(): Promise<UpdateInfo> {
    const currentVersion = this.currentVersion;
    const answer = await this.ask().catch(() => undefined);
    if (!answer) return { latestVersion: currentVersion, currentVersion, hasUpdate: false };
    const latestVersion = text(answer.version) ?? currentVersion;
    return {
      latestVersion,
      currentVersion,
      hasUpdate: isNewerVersion(latestVersion, currentVersion),
      downloadUrl: text(answer.download_url),
      releaseNotes: text(answer.release_notes),
    };
  }

  notifyRenderer(window: ClientWindow | undefined, info: UpdateInfo): void {
    if (info.hasUpdate && window && !window.isDestroyed()) window.send('app:update-available', info);
  }

  private async ask(): Promise<VersionAnswer | undefined> {
    const server = this.servers.getActive();
    if (!server) return undefined;
    const address = `${server.url}${YBI_BASE}/system/client-version/`;
    const response = await httpFetch(address, { timeout: SERVER_CHECK_TIMEOUT_MS });
    const body: unknown = response.ok ? await response.json() : undefined;
    return typeof body === 'object' && body !== null ? body : undefined;
  }
}

export function isNewerVersion(latest: string, current: string): boolean {
  const [newer, older] = [numbers(latest), numbers(current)];
  for (let place = 0; place < Math.max(newer.length, older.length); place++) {
    const difference = (newer[place] ?? 0) - (older[place] ?? 0);
    if (difference) return difference > 0;
  }
  return false;
}

function numbers(version: string): number[] {
  return version
    .replace(/^v/, '')
    .split('.')
    .map((part) => Number(part) || 0);
}

function text(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined;
}
