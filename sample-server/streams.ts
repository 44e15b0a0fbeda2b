import type { ServerResponse } from 'node:http';

const HEARTBEAT_MS = 10_000;

/** One open answer of server-sent events. */
export class EventStream {
  readonly #beat: NodeJS.Timeout;
  readonly #ends: (() => void)[] = [];

  constructor(
    readonly path: string,
    readonly token: string,
    private readonly response: ServerResponse,
  ) {
    response.writeHead(200, { 'content-type': 'text/event-stream; charset=utf-8', 'cache-control': 'no-cache' });
    response.flushHeaders();
    this.#beat = setInterval(() => this.send({ type: 'heartbeat' }), HEARTBEAT_MS);
    response.on('close', () => {
      clearInterval(this.#beat);
      for (const end of this.#ends) end();
    });
  }

  get closed(): boolean {
    return this.response.destroyed || this.response.writableEnded;
  }

  /** Sends one event; its type also goes out as an "event:" line, for readers of either kind. */
  send(data: { type?: string; [field: string]: unknown }): void {
    const name = data.type ? `event: ${data.type}\n` : '';
    this.write(`${name}data: ${JSON.stringify(data)}\n\n`);
  }

  /** Raw bytes, for tests that cut frames in pieces. */
  write(bytes: string | Uint8Array): void {
    if (!this.closed) this.response.write(bytes);
  }

  onClose(callback: () => void): void {
    this.#ends.push(callback);
  }

  close(): void {
    this.response.end();
  }

  /** Drops the connection in the middle, as a lost network does. */
  cut(): void {
    this.response.destroy();
  }
}
