import { failureText } from '../../../shell/core/failures';
import type { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';

/** What has failed, and the server's reason, in one message. */
export async function tellRefusal(
  message: ReturnType<typeof useMessage>,
  what: string,
  failure: unknown,
): Promise<void> {
  const reason = await failureText(failure, '');
  message.error([what, reason].filter(Boolean).join(' · '));
}
