/*
 * Keeps one handler for each channel, registered through `handle` and run by `answer`, which
 * passes the message of a thrown error and the text of a returned `ok: false` answer through
 * `say`.
 */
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

  /**
   * An arrow function, so it can be handed on alone and still find `handlers`. Registering a
   * channel again replaces its handler.
   */
  readonly handle: Handle = (channel, handler) => {
    this.handlers.set(channel, handler as (sender: ClientWindow, ...args: unknown[]) => unknown);
  };

  /** `say` gives a text in the language of the pages. */
  constructor(private readonly say: (text: string) => string) {}

  async answer(sender: ClientWindow, channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel);
    if (!handler) throw new Error(`No handler for "${channel}"`);
    try {
      // Awaited inside the `try`, so that a rejected promise is caught like a direct throw.
      const answer = await handler(sender, ...args);
      return isFailure(answer) ? { ...answer, error: this.say(answer.error) } : answer;
    } catch (error) {
      throw new Error(this.say(error instanceof Error ? error.message : String(error)), { cause: error });
    }
  }
}

function isFailure(answer: unknown): answer is { ok: false; error: string } {
  // The empty object lets a handler answer null or undefined.
  const { ok, error } = (answer ?? {}) as { ok?: unknown; error?: unknown };
  return ok === false && typeof error === 'string';
}
