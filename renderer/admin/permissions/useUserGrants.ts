/*
 * Takes away the grants set for a user, and asks the questions that come before grants are lost. A
 * confirmed reset goes through the change queue of the grants passed in, which reads the rights
 * again once that queue is empty, so no rights are updated here. The question about limits stands
 * apart: it resolves to yes or no and changes nothing itself.
 */
import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { ExplicitPermission } from '../../contracts/grants';
import type { Id } from '../../contracts/widget';
import { clearExplicitPermissions } from '../../shell/core/explicitPermissions';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import type { Grants } from './useGrants';

export const RESET_ALL = 'all';

/** Takes the own grants of users away, after a question, so that they get what holds for others again. */
export function useReset(module: string, grants: Grants<unknown>) {
  const { t } = useTranslation('pages/permissions');
  const message = useMessage();
  const [running, run] = useSingleRuns();

  const reset = useCallback(
    (key: string, user: Id, permissions: ExplicitPermission[]) => {
      const isAll = key === RESET_ALL;
      const clear = () => clearExplicitPermissions({ module, principalType: 'user', principalId: user, permissions });
      showConfirm({
        title: t(isAll ? 'confirm.restoreAllTitle' : 'confirm.restoreNodeTitle'),
        content: t(isAll ? 'confirm.restoreAllContent' : 'confirm.restoreNodeContent'),
        okText: t('labels.resetToInherited'),
        onOk: () =>
          run(key, async () => {
            // With an empty list there is nothing to send, so it counts as done and still reports
            // success. Otherwise the change waits for those queued before it; when it fails,
            // grants.change shows the reason itself and gives false, so no second message is
            // needed.
            const isReset = permissions.length === 0 || (await grants.change(clear, t('messages.restoreFail')));
            if (isReset) message.success(t('messages.restoreSuccess'));
          }),
      });
    },
    [module, grants, run, message, t],
  );
  return { reset, isResetting: (key: string) => running.has(key) };
}

/** Asks before limits on rows and columns go with the grants that hold them, and names the sheets. */
export function useQuestionAboutLimits(): (sheets: readonly string[]) => Promise<boolean> {
  const { t } = useTranslation('pages/permissions');
  return useCallback(
    (sheets) =>
      new Promise((resolve) => {
        // Without sheets there is no question, and the caller may go on at once.
        if (sheets.length === 0) return resolve(true);
        showConfirm({
          title: t('confirm.limitsTitle'),
          content: t('confirm.limitsContent', { names: sheets.join(t('labels.separator')) }),
          onOk: () => resolve(true),
          onCancel: () => resolve(false),
        });
      }),
    [t],
  );
}
