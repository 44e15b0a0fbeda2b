import { useTranslation } from 'react-i18next';
import type { AdHocSetting } from '../../../contracts/workspace';
import { type ReportRecord, updateReport } from '../../../services/bi';
import { feedback } from '../../../shell/core/feedback';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';

/** Saves an analysis, one write at a time. What changes meanwhile stays unsaved. */
export function useSaving(
  { id }: ReportRecord,
  { setting, isChanged, onSaved }: { setting: AdHocSetting; isChanged: boolean; onSaved(setting: AdHocSetting): void },
) {
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  return useSingleRun(async () => {
    if (!isChanged) return void feedback?.message.success(t('nothingToSave'));
    try {
      await updateReport({ id, params: { setting } });
    } catch {
      return; // the shared client has told why
    }
    onSaved(setting);
    feedback?.message.success(t('common:baocunchenggong'));
  });
}
