import type { LocalToolConfirmation, LocalToolConfirmationChange, Outcome } from '../../../bridge/records';
import { runAt } from '../clock';
import type { LocalExecutionContext, LocalTool, LocalToolInvocation } from '../contracts';
import { type DeviceApi, type DeviceSession, errorText, invocationPath } from './DeviceApi';
import { parametersOf, sanitizeConfirmationArguments } from './sanitizeArguments';

interface WaitingConfirmation {
  value: LocalToolConfirmation;
  session: DeviceSession;
  fencingToken: unknown;
  settle(agreed: boolean): void;
}

/** What the user is asked about: this tool, in these folders. */
export interface AskedCall {
  invocation: LocalToolInvocation;
  tool: Pick<LocalTool, 'parameters'>;
  context: Pick<LocalExecutionContext, 'cwd' | 'write_root'>;
  replaces?: LocalToolConfirmation['replaces'];
}

const OVER = '本地工具确认已失效或已处理';

/** The questions that the user has not answered yet: may this tool run on this device? */
export class Confirmations {
  private readonly pendingConfirmations = new Map<string, WaitingConfirmation>();

  constructor(
    private readonly api: DeviceApi,
    private readonly announce: (change: LocalToolConfirmationChange) => void,
  ) {}

  getPending(): LocalToolConfirmation[] {
    return [...this.pendingConfirmations.values()].map(({ value }) => value);
  }

  /** Waits for the user; true when the tool may run. An abort and the expiry of the question count as a refusal. */
  requestConfirmation(call: AskedCall, session: DeviceSession, signal: AbortSignal): Promise<boolean> {
    if (signal.aborted) return Promise.resolve(false);
    const { invocation, context } = call;
    const { id } = invocation;
    const parameters = parametersOf(call.tool);
    return new Promise((resolve, reject) => {
      const takeOut = () => {
        expiry.stop();
        signal.removeEventListener('abort', refuse);
        this.pendingConfirmations.delete(id);
      };
      const settle = (agreed: boolean) => {
        if (this.pendingConfirmations.get(id) !== waiting) return;
        takeOut();
        this.announce({ type: 'remove', invocation_id: id });
        resolve(agreed && !signal.aborted);
      };
      const refuse = () => settle(false);
      const expiry = runAt(endOf(invocation.expires_at), refuse);
      signal.addEventListener('abort', refuse, { once: true });
      const waiting: WaitingConfirmation = {
        value: {
          invocation_id: id,
          conversation_id: invocation.conversation_id ?? '',
          run_id: invocation.run_id ?? '',
          tool_name: invocation.tool_name,
          arguments: sanitizeConfirmationArguments(invocation.arguments, parameters),
          parameters,
          cwd: context.cwd,
          write_root: context.write_root,
          replaces: call.replaces,
          expires_at: invocation.expires_at ?? '',
          version: invocation.version ?? 0,
          status: 'pending',
        },
        session,
        fencingToken: invocation.fencing_token,
        settle,
      };
      this.pendingConfirmations.set(id, waiting);
      try {
        this.announce({ type: 'upsert', item: waiting.value });
      } catch (error) {
        // One that no window can be told would stay, and hide those after it.
        takeOut();
        reject(error);
      }
    });
  }

  /** The user's answer: "confirmed" agrees, anything else refuses. Only the server keeps a grant for the conversation. */
  async decideConfirmation(invocationId: string, decision: string, grantForConversation = false): Promise<Outcome> {
    const waiting = this.pendingConfirmations.get(String(invocationId));
    if (waiting && Date.now() >= endOf(waiting.value.expires_at)) {
      waiting.settle(false); // the machine slept through the end of the question
      return { ok: false, error: OVER };
    }
    // While one window's answer is on its way, another's would overtake it.
    if (waiting?.value.status !== 'pending') return { ok: false, error: OVER };
    const agreed = decision === 'confirmed';
    this.setStatus(waiting, 'submitting');
    if (agreed && grantForConversation) {
      const error = await this.saveGrant(waiting);
      if (error !== undefined) {
        this.setStatus(waiting, 'pending');
        return { ok: false, error };
      }
    }
    waiting.settle(agreed);
    return { ok: true };
  }

  /** The reason why the server did not keep the grant; undefined when it did. */
  private async saveGrant({ value, session, fencingToken }: WaitingConfirmation): Promise<string | undefined> {
    const path = invocationPath(value.invocation_id, 'grant-for-conversation');
    const answer = await this.api.call(session, path, { body: { fencing_token: fencingToken } }).catch(() => undefined);
    return answer?.ok ? undefined : ((answer && errorText(answer)) ?? '保存会话工具授权失败');
  }

  private setStatus(waiting: WaitingConfirmation, status: LocalToolConfirmation['status']): void {
    const id = waiting.value.invocation_id;
    if (this.pendingConfirmations.get(id) !== waiting) return;
    waiting.value = { ...waiting.value, status };
    this.announce({ type: 'upsert', item: waiting.value });
  }
}

/** When a question ends; one without a readable time is over at once. */
function endOf(expiresAt: string | undefined): number {
  return Date.parse(expiresAt ?? '') || 0;
}
