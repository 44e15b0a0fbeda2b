import type { RequestChannel, Requests } from '../../bridge/channels';
import type { ClientWindow } from '../platform/types';

type Handler<Channel extends RequestChannel> = (
  sender: ClientWindow,
  ...args: Parameters<Requests[Channel]>
) => ReturnType<Requests[Channel]> | Promise<ReturnType<Requests[Channel]>>;

export type Handle = <Channel extends RequestChannel>(channel: Channel, handler: Handler<Channel>) => void;

/** What the host does for each request of a page. A failure reaches the page with its message. */
export class RequestTable {
  private readonly handlers = new Map<string, (sender: ClientWindow, ...args: unknown[]) => unknown>();

  readonly handle: Handle = (channel, handler) => {
    this.handlers.set(channel, handler as (sender: ClientWindow, ...args: unknown[]) => unknown);
  };

  async answer(sender: ClientWindow, channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel);
    if (!handler) throw new Error(`No handler for "${channel}"`);
    return handler(sender, ...args);
  }
}
