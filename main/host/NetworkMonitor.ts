import type { ServerEntry } from '../../bridge/records';
import { NETWORK_CHECK_INTERVAL_MS, NETWORK_FAILURE_THRESHOLD } from '../limits';
import type { ServerManager } from './ServerManager';

/** Knows whether the active server can be reached. Several failed checks in a row turn it offline, one good one online. */
export class NetworkMonitor {
  private online = true;
  private failures = 0;
  private timer: NodeJS.Timeout | undefined;

  constructor(
    private readonly servers: Pick<ServerManager, 'getActive' | 'reach'>,
    private readonly onChange: (online: boolean) => void,
  ) {}

  start(): void {
    this.timer ??= setInterval(() => void this.check(), NETWORK_CHECK_INTERVAL_MS);
    void this.check();
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  isOnline(): boolean {
    return this.online;
  }

  async check(): Promise<boolean> {
    const server = this.servers.getActive();
    const reachable = await this.pingServer(server);
    // The answer of a server that is no longer the active one says nothing.
    if (server?.url === this.servers.getActive()?.url) this.record(reachable);
    return this.online;
  }

  private async pingServer(server: ServerEntry | undefined): Promise<boolean> {
    if (!server) return true;
    try {
      await this.servers.reach(server);
      return true;
    } catch {
      return false;
    }
  }

  private record(reachable: boolean): void {
    this.failures = reachable ? 0 : this.failures + 1;
    const online = reachable || (this.online && this.failures < NETWORK_FAILURE_THRESHOLD);
    if (online === this.online) return;
    this.online = online;
    this.onChange(online);
  }
}
