import isEqual from 'lodash/isEqual';
import { type RefObject, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getReport, type ReportRecord, updateReport } from '../../../services/bi';
import { feedback } from '../../../shell/core/feedback';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useSaveQueue } from '../../../shell/ui/saving/useSaveQueue';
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
  /** Hands on what is being typed. */
  finishing: RefObject<(() => void) | undefined>,
) {
  const place = `analysis ${report.id}`;
  const isUnsure = useLostAnswer(place);
  const isChanged = analysis.isChanged || isUnsure;
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  const [hasFailed, setFailed] = useState(false);
  const [isSaving, save] = useSaveQueue(async () => {
    if (!isChanged) return void feedback?.message.success(t('nothingToSave'));
    const { current: known } = server;
    const { setting } = analysis;
    let sent = setting;
    let isLost = false;
    const saved = await saveChanges<Kept, ReportRecord>({
      record: place,
      known,
      value: { setting },
      read: () => getReport(report.id),
      partsOf: (latest) => ({ setting: latest.setting }),
      write: (changes) => updateReport({ id: report.id, params: changes }),
      nameOf: { setting: t('pages') },
      join: {
        setting(before, held, other) {
          if (!before) return { value: held, clashes: [''] };
          const [first, own] = [normalizeAdHocSetting(before), normalizeAdHocSetting(held)];
          const theirs = joinAnalyses({
            ...{ before: before === known.setting ? analysis.saved : first, own },
            ...{ known: first, latest: normalizeAdHocSetting(other) },
          });
          return { value: analysis.joined(own, theirs), clashes: theirs.clashes };
        },
      },
      takeIn: {
        setting(stored) {
          const latest = normalizeAdHocSetting(stored);
          finishing.current?.(); // who writes on has changed that page, too
          if (!analysis.join(setting, latest)) return false;
          sent = latest;
          return true;
        },
      },
      isSame,
    }).catch(() => {
      isLost = true; // the shared client has told why
      return undefined;
    });
    setFailed(isLost);
    if (!saved) return isLost; // whoever has called it off is asked no second time
    server.current = saved;
    analysis.markSaved(sent);
    feedback?.message.success(t('common:baocunchenggong'));
    return true;
  });
  return { isSaving, save, isChanged, hasFailed: hasFailed && isChanged };
}
