import isEqual from 'lodash/isEqual';
import { type RefObject, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { openAddress } from '../../../platform/openAddress';
import { getReport, type ReportRecord, updateReport } from '../../../services/bi';
import { setSheet } from '../../../services/sheet';
import { feedback } from '../../../shell/core/feedback';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { assertV2Config, detectFormat } from '../../template/detect';
import type { Design } from '../engine/Design';
import type { ReportRefProblem } from '../toolbar/check/messages';
import { validateReportRefs } from '../toolbar/check/walkers';
import { asDesigned, joinReports, type ReportParts } from './join';
import { showRefProblemsModal } from './ReferenceProblems';
import { extractRelatedData, type ReportSetting, readSetting, settingOf } from './records';

const SPREADSHEET = { type: 20, version: 2 };

type Saved = Pick<ReportRecord, 'name' | 'setting' | 'link_reports' | 'link_sheets' | 'tasks'>;

const savedPart = ({ name, setting, link_reports, link_sheets, tasks }: Saved): Saved => ({
  name,
  setting,
  link_reports,
  link_sheets,
  tasks,
});

/** Two people may have changed the name or the report itself; the rest follows from it. */
const isSame = (one: unknown, other: unknown, member: keyof Saved) => {
  if (member === 'setting') return isEqual(readSetting(one), readSetting(other));
  return member !== 'name' || one === other;
};

export function dataOf(engine: Design): ReturnType<Design['getData']> | undefined {
  try {
    return engine.getData();
  } catch (error) {
    console.error(error);
    return undefined;
  }
}

/** The author can always save: a check that fails says nothing of his report. */
function refProblems(...report: Parameters<typeof validateReportRefs>): ReportRefProblem[] {
  try {
    return validateReportRefs(...report);
  } catch (error) {
    console.error('[validateReportRefs] 校验异常，已跳过', error);
    return [];
  }
}

const isV2 = (setting: ReportSetting): setting is ReportSetting & ReportParts => detectFormat(setting.config) === 'v2';

/** What its author has not saved yet. */
interface BegunReport extends ReportSetting {
  name: string;
}

/** The report as the server has it, and what was not saved when the last login ended. */
export function useKnownReport(
  report: ReportRecord | undefined,
  id: Id | undefined,
  read: () => { engine?: Design; name: string; isChanged: boolean },
) {
  /** What the server had when this window last read or wrote the report. */
  const known = useRef<Saved | undefined>(report && savedPart(report));
  const left: { work: BegunReport; isOutdated: boolean; before?: unknown } | undefined = useLeftDesign<BegunReport>(
    `report ${id ?? 'new'}`,
    report?.setting,
    () => {
      const { engine, name, isChanged } = read();
      const from = known.current?.setting;
      if (!engine) return left && { work: left.work, from };
      engine.finishEditing();
      const data = isChanged || engine.isChanged ? dataOf(engine) : undefined;
      return data && { work: { name, ...data }, from };
    },
  );
  useState(() => {
    // The first save asks then.
    if (left?.isOutdated && known.current) known.current = { ...known.current, setting: null };
  });
  return { known, left: left?.work, before: left?.before };
}

interface SavingOptions {
  report: ReportRecord | undefined;
  known: RefObject<Saved | undefined>;
  /** The same as the designer would save it, had nobody changed anything. */
  begun: RefObject<ReportParts | undefined>;
  design(): Design | undefined;
  name: string;
  /** With the assistant; a new report takes it along. */
  conversation: RefObject<unknown>;
  /** Hears of the id of a new report. */
  created(id: Id): void;
}

/** Saves the report; a new one gets its record with the first time. `then`: what is done with the saved report. */
export function useSaving({ report, known, begun, design, name, conversation, created }: SavingOptions) {
  const { t } = useTranslation(['pages/reportDesigner', 'common']);
  const id = useRef<Id | undefined>(report?.id);
  const [savedName, setSavedName] = useState(report?.name);

  const store = async (): Promise<boolean> => {
    const engine = design();
    if (!engine?.finishEditing()) return false;
    const { state } = engine;
    const data = dataOf(engine);
    if (!data) {
      feedback?.message.error(t('notReady'));
      return false;
    }
    const { config, datasets } = data;
    const problems = refProblems(config, datasets);
    if (problems.length > 0 && !(await showRefProblemsModal(problems))) return false;
    assertV2Config(config);
    const partsOf = (parts: ReportParts) => ({
      setting: settingOf(parts.config, parts.datasets),
      ...extractRelatedData(parts.config, parts.datasets),
    });
    const value: Saved = { name, ...partsOf(data) };
    if (id.current === undefined) {
      const ai_conversation_id = conversation.current || undefined;
      const made = await setSheet<ReportRecord>({ ...value, ...SPREADSHEET, ai_conversation_id });
      id.current = made.id;
      known.current = { ...value, ...savedPart(made) };
      created(made.id);
    } else {
      const own = id.current;
      let latest: Saved | undefined;
      let joined: ReportParts | undefined;
      const stored = await saveChanges<Saved>({
        known: known.current!,
        // What nobody has touched here is not written over the work of somebody else.
        value: engine.isChanged ? value : { ...known.current!, name },
        async read() {
          latest = savedPart(await getReport(own));
          return latest;
        },
        write: (params) => updateReport({ id: own, params: { ...params, ...(joined && partsOf(joined)) } }),
        nameOf: { name: t('name'), setting: t('design') },
        join: {
          setting(before, _own, other) {
            const theirs = readSetting(other);
            if (!before || !begun.current || !isV2(theirs)) return { value: value.setting, clashes: [''] };
            const others = asDesigned(theirs, readSetting(before), begun.current);
            const both = joinReports(begun.current, data, others);
            joined = both.value;
            return { value: settingOf(joined.config, joined.datasets), clashes: both.clashes };
          },
        },
        isSame,
      });
      if (!stored) return false;
      known.current = stored;
      if (joined && engine.state === state) {
        // The work of the colleague shows here from now on.
        known.current = { ...stored, ...latest };
        const { shownIndex } = engine.spreadSheet;
        engine.load(joined.config, joined.datasets as ReportDatasetEntry[]);
        engine.spreadSheet.selectSheet(shownIndex);
        begun.current = dataOf(engine);
        setSavedName(name);
        return true;
      }
    }
    begun.current = data;
    engine.markSaved(state);
    setSavedName(name);
    return true;
  };

  const preview = useRef(false);
  const [isSaving, run] = useSingleRun(async () => {
    try {
      if (!(await store())) return;
    } catch (error) {
      console.error(error);
      feedback?.message.error(t('notSaved'));
      return;
    }
    feedback?.message.success(t('common:baocunchenggong'));
    if (preview.current) openAddress(`/report-preview?id=${encodeURIComponent(String(id.current))}`);
  });
  const save = (isPreview = false) => {
    preview.current = isPreview;
    return run();
  };
  return { isSaving, save, isRenamed: name !== savedName };
}
