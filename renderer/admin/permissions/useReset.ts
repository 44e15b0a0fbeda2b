import { useCallback, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ExplicitPermission } from '../../contracts/grants';
import type { EffectivePermission } from '../../services/permission';
import { clearExplicitPermissions } from '../../shell/core/explicitPermissions';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import type { Grants } from './useGrants';
import { resetStateOf } from './verdicts';

interface ResetOptions<Row> {
  module: string;
  grants: Grants<unknown>;
  /** What was set in a row itself. Memoised, as all cells hang on it. */
  ownOn(row: Row): ExplicitPermission[];
  /** Of users, who also take over what was set for them on a folder above. */
  verdictOf?(row: Row): EffectivePermission | undefined;
  /** Whose grants go. */
  whoOf(row?: Row): string;
}

const ALL = 'all';

/** Takes grants away, after a question, so that a row gets what holds without them again. */
export function useReset<Row extends { key: string }>(options: ResetOptions<Row>) {
  const { module, grants, ownOn, verdictOf, whoOf } = options;
  const { t } = useTranslation('pages/permissions');
  const message = useMessage();
  const [running, run] = useSingleRuns();

  const reset = useCallback(
    (key: string, who: string, permissions: ExplicitPermission[]) => {
      const isAll = key === ALL;
      async function clear(): Promise<void> {
        const [first] = permissions;
        if (!first) return;
        const { principal_type: principalType, principal_id: principalId } = first;
        await clearExplicitPermissions({ module, principalType, principalId, permissions });
      }
      showConfirm({
        title: t(isAll ? 'confirm.restoreAllTitle' : 'confirm.restoreNodeTitle', { who }),
        content: t(isAll ? 'confirm.restoreAllContent' : 'confirm.restoreNodeContent'),
        okText: t('labels.resetToInherited'),
        type: 'error',
        onOk: () =>
          run(key, async () => {
            const isReset = permissions.length === 0 || (await grants.change(clear, t('messages.restoreFail')));
            if (isReset) message.success(t('messages.restoreSuccess'));
          }),
      });
    },
    [module, grants, run, message, t],
  );
  const column = useMemo(
    () => ({
      stateOf: (row: Row) => resetStateOf(ownOn(row).length > 0, verdictOf?.(row)),
      isRunning: ({ key }: Row) => running.has(key) || running.has(ALL),
      run: (row: Row) => reset(row.key, whoOf(row), ownOn(row)),
    }),
    [ownOn, verdictOf, whoOf, reset, running],
  );
  return {
    /** The last column of a table. */
    column,
    resetAll: (permissions: ExplicitPermission[]) => reset(ALL, whoOf(), permissions),
    isResettingAll: running.has(ALL),
  };
}
