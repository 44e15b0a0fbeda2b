import { PAGE_ORIGIN } from '../../bridge/addresses';
import type { Session } from './cdp';
import type { LoopbackServer } from './loopbackServer';
import { FROM_HOST, type HostMessage, LARGE_MESSAGE, type LargeMessage, type PageMessage, TO_HOST } from './pageScript';

/** The host's line to one page. Only the client's own top page is heard and gets messages, whatever else the window shows. */
export class PageConnection {
  /** The script world of the client's own page, while the window shows one. */
  private ownContext: number | undefined;

  constructor(
    private readonly page: Session,
    mainFrameId: string,
    private readonly server: LoopbackServer,
    /** `reply` reaches the very document that sent the message, or nobody. */
    listener: (message: PageMessage, reply: (answer: HostMessage) => void) => void,
  ) {
    page.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = context.auxData as { frameId: string; isDefault: boolean };
      if (frameId !== mainFrameId || !isDefault) return;
      this.ownContext = context.origin === PAGE_ORIGIN ? context.id : undefined;
    });
    page.on('Runtime.executionContextsCleared', () => {
      this.ownContext = undefined;
    });
    page.on('Runtime.bindingCalled', ({ name, payload, executionContextId: context }) => {
      if (name === TO_HOST && context === this.ownContext) {
        listener(this.read(payload), (answer) => this.post(answer, context));
      }
    });
  }

  /** Whether the window shows a page of the client. */
  isOwnPage(): boolean {
    return this.ownContext !== undefined;
  }

  /** Sends to the client's own page. False when the window shows none. */
  post(message: HostMessage, context = this.ownContext): boolean {
    if (context === undefined) return false;
    const expression = `${FROM_HOST}(${JSON.stringify(this.write(message))})`;
    this.page.send('Runtime.evaluate', { expression, contextId: context }).catch(() => {}); // the page has left
    return true;
  }

  private write(message: HostMessage): string {
    const leave = (text: string, answerTo?: number) =>
      JSON.stringify({ largeMessage: this.server.putBody(text), answerTo } satisfies LargeMessage);
    // The text of a file goes as it is: to wrap it would take as long as to send it.
    if ('id' in message && typeof message.result === 'string' && message.result.length >= LARGE_MESSAGE) {
      return leave(message.result, message.id);
    }
    const text = JSON.stringify(message);
    return text.length < LARGE_MESSAGE ? text : leave(text);
  }

  private read(payload: string): PageMessage {
    const message = JSON.parse(payload) as PageMessage | LargeMessage;
    if (!('largeMessage' in message)) return message;
    return JSON.parse(this.server.takeBody(message.largeMessage).content.toString()) as PageMessage;
  }
}
