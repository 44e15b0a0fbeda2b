import isEqual from 'lodash/isEqual';
import { type RefObject, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocSetting } from '../../../contracts/workspace';
import { getReport, type ReportRecord, updateReport } from '../../../services/bi';
import { feedback } from '../../../shell/core/feedback';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { joinAnalyses } from '../workspace/join';
import { normalizeAdHocSetting } from '../workspace/setting';
import type { useWorkspace } from './useWorkspace';

export type Kept = Pick<ReportRecord, 'setting'>;

/** Some servers give the setting as text. */
const parsed = (setting: unknown): unknown => (typeof setting === 'string' ? JSON.parse(setting) : setting);
const isSame = (one: unknown, other: unknown): boolean => isEqual(parsed(one), parsed(other));

/**
 * Saves an analysis, one write at a time. What a colleague has done to other pages meanwhile is joined with it; what he has
 * done to the same ones goes only if the author wants that.
 */
export function useSaving(
  report: ReportRecord,
  /** What the server had when this window last read or wrote the analysis. */
  server: RefObject<Kept>,
  analysis: ReturnType<typeof useWorkspace>,
) {
  const { isChanged } = analysis;
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  const [hasFailed, setFailed] = useState(false);
  const [isSaving, save] = useSingleRun(async () => {
    if (!isChanged) return void feedback?.message.success(t('nothingToSave'));
    const { current: known } = server;
    const read = async (): Promise<Kept> => ({ setting: (await getReport(report.id)).setting });
    /** With the other pages as a colleague has saved them meanwhile. */
    const joined = async (): Promise<AdHocSetting> => {
      const { setting: stored } = await read();
      if (!known.setting || isSame(stored, known.setting)) return analysis.setting;
      const latest = normalizeAdHocSetting(stored);
      const before = { before: analysis.saved, known: normalizeAdHocSetting(known.setting) };
      const work = joinAnalyses({ ...before, own: analysis.setting, latest });
      if (!work) return analysis.setting;
      server.current = { setting: stored };
      feedback?.message.info(t('joined'));
      return analysis.join(work, latest);
    };
    let isLost = false;
    const saved = await (async () => {
      const setting = await joined();
      const stored = await saveChanges<Kept>({
        ...{ known: server.current, value: { setting }, read, isSame },
        write: (changes) => updateReport({ id: report.id, params: changes }),
      });
      return stored && { stored, setting };
    })().catch(() => {
      isLost = true; // the shared client has told why
      return undefined;
    });
    setFailed(isLost);
    if (!saved) return;
    server.current = saved.stored;
    analysis.markSaved(saved.setting);
    feedback?.message.success(t('common:baocunchenggong'));
  });
  return { isSaving, save, hasFailed: hasFailed && isChanged };
}
