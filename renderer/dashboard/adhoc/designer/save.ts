import isEqual from 'lodash/isEqual';
import { type RefObject, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocSetting } from '../../../contracts/workspace';
import { getReport, type ReportRecord, updateReport } from '../../../services/bi';
import { feedback } from '../../../shell/core/feedback';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';

export type Kept = Pick<ReportRecord, 'setting'>;

/** Some servers give the setting as text. */
const parsed = (setting: unknown): unknown => (typeof setting === 'string' ? JSON.parse(setting) : setting);

/** Saves an analysis, one write at a time. What a colleague has saved meanwhile goes only if the author wants that. */
export function useSaving(
  report: ReportRecord,
  /** What the server had when this window last read or wrote the analysis. */
  known: RefObject<Kept>,
  { setting, isChanged, onSaved }: { setting: AdHocSetting; isChanged: boolean; onSaved(setting: AdHocSetting): void },
) {
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  const [hasFailed, setFailed] = useState(false);
  const [isSaving, save] = useSingleRun(async () => {
    if (!isChanged) return void feedback?.message.success(t('nothingToSave'));
    let isLost = false;
    const saved = await saveChanges<Kept>({
      known: known.current,
      value: { setting },
      read: async () => ({ setting: (await getReport(report.id)).setting }),
      write: (changes) => updateReport({ id: report.id, params: changes }),
      isSame: (one, other) => isEqual(parsed(one), parsed(other)),
    }).catch(() => {
      isLost = true; // the shared client has told why
      return undefined;
    });
    setFailed(isLost);
    if (!saved) return;
    known.current = saved;
    onSaved(setting);
    feedback?.message.success(t('common:baocunchenggong'));
  });
  return { isSaving, save, hasFailed: hasFailed && isChanged };
}
