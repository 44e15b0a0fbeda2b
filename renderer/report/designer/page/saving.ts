import isEqual from 'lodash/isEqual';
import { type RefObject, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { openAddress } from '../../../platform/openAddress';
import { getReport, type ReportRecord, updateReport } from '../../../services/bi';
import { setSheet } from '../../../services/sheet';
import { feedback } from '../../../shell/core/feedback';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { useSaveQueue } from '../../../shell/ui/saving/useSaveQueue';
import { assertV2Config, detectFormat } from '../../template/detect';
import type { Design } from '../engine/Design';
import type { ReportRefProblem } from '../toolbar/check/messages';
import { validateReportRefs } from '../toolbar/check/walkers';
import { asDesigned, joinReports, type ReportParts } from './join';
import { showRefProblemsModal } from './ReferenceProblems';
import { extractRelatedData, type ReportSetting, readSetting, settingOf } from './records';

const SPREADSHEET = { type: 20, version: 2 };

/** Two people may have changed the name or the report itself; the rest follows from it. */
type Saved = Pick<ReportRecord, 'name' | 'setting'>;

const savedPart = ({ name, setting }: Saved): Saved => ({ name, setting });

const isSame = (one: unknown, other: unknown, member: keyof Saved) =>
  member === 'setting' ? isEqual(readSetting(one), readSetting(other)) : one === other;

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

const isV2 = <Setting extends Pick<ReportSetting, 'config'>>(setting: Setting): setting is Setting & ReportParts =>
  detectFormat(setting.config) === 'v2';

/** A setting with what the server keeps beside it. */
function withRelated(params: Partial<Saved>) {
  const parts = readSetting(params.setting);
  return { ...params, ...(isV2(parts) && extractRelatedData(parts.config, parts.datasets)) };
}

const placeOf = (id: Id | undefined) => `report ${id ?? 'new'}`;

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
    placeOf(id),
    report?.setting,
    (isEnd) => {
      const { engine, name, isChanged } = read();
      const from = known.current?.setting;
      if (!engine) return left && { work: left.work, from };
      if (isEnd) engine.finishEditing();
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
    const value: Saved = { name, setting: settingOf(config, datasets) };
    let begins: ReportParts | undefined = data;
    let saved = state;
    if (id.current === undefined) {
      const ai_conversation_id = conversation.current || undefined;
      const made = await setSheet<ReportRecord>({ ...withRelated(value), ...SPREADSHEET, ai_conversation_id });
      id.current = made.id;
      known.current = { ...value, ...savedPart(made) };
      created(made.id);
    } else {
      const own = id.current;
      const stored = await saveChanges<Saved, ReportRecord>({
        record: placeOf(own),
        known: known.current!,
        // What nobody has touched here is not written over the work of somebody else.
        value: engine.isChanged ? value : { ...known.current!, name },
        read: () => getReport(own),
        partsOf: savedPart,
        write: (params) => updateReport({ id: own, params: withRelated(params) }),
        nameOf: { name: t('name'), setting: t('design') },
        join: {
          setting(before, held, other) {
            const [first, mine, theirs] = [before, held, other].map(readSetting) as [ReportSetting, ...ReportSetting[]];
            // What this designer has written needs no reading.
            const designed = before === known.current?.setting ? begun.current : first;
            if (!before || !designed || !isV2(designed) || !mine || !isV2(mine) || !theirs || !isV2(theirs))
              return { value: held, clashes: [''] };
            const both = joinReports(designed, mine, asDesigned(theirs, first, designed));
            return { value: settingOf(both.value.config, both.value.datasets), clashes: both.clashes };
          },
        },
        takeIn: {
          setting(latest) {
            if (engine.state !== state) return false; // the next save joins it with what is being done
            const parts = readSetting(latest);
            const { shownIndex } = engine.spreadSheet;
            engine.load(parts.config, parts.datasets);
            engine.spreadSheet.selectSheet(shownIndex);
            begins = dataOf(engine);
            saved = engine.state;
            return true;
          },
        },
        isSame,
      });
      if (!stored) return false;
      known.current = stored;
    }
    begun.current = begins;
    engine.markSaved(saved);
    setSavedName(name);
    return true;
  };

  const [isSaving, run] = useSaveQueue(async (isPreview: boolean) => {
    try {
      if (!(await store())) return false;
    } catch (error) {
      console.error(error);
      return void feedback?.message.error(t('notSaved'));
    }
    feedback?.message.success(t('common:baocunchenggong'));
    if (isPreview) openAddress(`/report-preview?id=${encodeURIComponent(String(id.current))}`);
    return true;
  });
  return {
    isSaving,
    save: (isPreview = false) => run(isPreview),
    isRenamed: name !== savedName,
    isUnsure: useLostAnswer(placeOf(id.current)),
  };
}
