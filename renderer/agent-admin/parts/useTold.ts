import { useCallback } from 'react';
import { failureText, isCalledOff, leadToLogin } from '../../shell/core/failures';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';

interface Words {
  success?: string;
  /** For a refusal that gives no reason of its own. */
  failure?: string;
}

/**
 * Does something and tells the user how it went; whatever it calls stays quiet. Gives whether it worked;
 * an action that gives false was called off, and needs no word.
 *
 *   if (await told(() => quietAgentApi.deleteMemory(id), { success: t('deleted') })) await refresh();
 */
export function useTold() {
  const message = useMessage();
  return useCallback(
    async (action: () => unknown, { success, failure }: Words = {}): Promise<boolean> => {
      try {
        if ((await action()) === false) return false;
      } catch (error) {
        if (isCalledOff(error) || (await leadToLogin(error))) return false;
        message.error(await failureText(error, failure));
        return false;
      }
      if (success) message.success(success);
      return true;
    },
    [message],
  );
}
