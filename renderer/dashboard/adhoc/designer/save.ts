import isEqual from 'lodash/isEqual';
import { type RefObject, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getReport, type ReportRecord, updateReport } from '../../../services/bi';
import { feedback } from '../../../shell/core/feedback';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { type Joined, joinAnalyses } from '../workspace/join';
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
    let latest: Kept | undefined;
    let theirs: Joined | undefined;
    let sent = analysis.setting;
    let isLost = false;
    const saved = await saveChanges<Kept>({
      known,
      value: { setting: analysis.setting },
      async read() {
        latest = { setting: (await getReport(report.id)).setting };
        return latest;
      },
      async write(changes) {
        await updateReport({ id: report.id, params: changes });
        latest = { setting: JSON.stringify(changes.setting) }; // should reading it fail
      },
      nameOf: { setting: t('pages') },
      join: {
        setting(before, own, other) {
          if (!before) return { value: own, clashes: [''] };
          theirs = joinAnalyses({
            ...{ before: analysis.saved, own: analysis.setting },
            ...{ known: normalizeAdHocSetting(before), latest: normalizeAdHocSetting(other) },
          });
          sent = analysis.joined(theirs);
          return { value: sent, clashes: theirs.clashes };
        },
      },
      isSame,
    }).catch(() => {
      isLost = true; // the shared client has told why
      return undefined;
    });
    setFailed(isLost);
    if (!saved) return;
    if (theirs) analysis.join(theirs);
    // With the work of a colleague, which shows here from now on.
    server.current = latest ?? saved;
    analysis.markSaved(sent);
    feedback?.message.success(t('common:baocunchenggong'));
  });
  return { isSaving, save, hasFailed: hasFailed && isChanged };
}
