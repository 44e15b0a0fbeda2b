/*
 * Saves a dashboard together with its name, and keeps unsaved work over the end of a login. Work
 * left from before is joined with the stored report at the first render and offered as the design
 * to begin with. Saves and previews go through one queue into store, which ends pending edits,
 * collects the setting, lets saveChanges compare and join it with what the server has, and then
 * marks the engine as saved. The ref known holds the last state read from or written to the
 * server; the comparisons start from it.
 */
import isEqual from 'lodash/isEqual';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DashboardConfig } from '../../../contracts/dashboard';
import { isRecord } from '../../../kernel/records';
import { openAddress } from '../../../platform/openAddress';
import { getReport, type ReportRecord, updateReport } from '../../../services/bi';
import { feedback } from '../../../shell/core/feedback';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { useSaveQueue } from '../../../shell/ui/saving/useSaveQueue';
import { joinDashboards } from '../../canvas/edits/join';
import { getSaveData } from '../../records/save';
import type { Designer } from '../engine/Designer';
import { type Conversations, openReport, parsed } from './load';

type Kept = Pick<ReportRecord, 'name' | 'setting' | 'ai_conversation_id'>;

const keptPart = ({ name, setting, ai_conversation_id }: ReportRecord): Kept => ({ name, setting, ai_conversation_id });

/** Two people may have changed the name or the dashboard itself. */
const isSame = (one: unknown, other: unknown, member: keyof Kept) => {
  // Compared by content after parsing, so a setting stored as text equals the same setting given
  // as an object.
  if (member === 'setting') return isEqual(parsed(one), parsed(other));
  return member !== 'name' || one === other;
};

interface SavingOptions {
  report: ReportRecord;
  designer(): Designer | undefined;
  conversations(): Conversations;
  /** The assistant's proposals belong to the dashboard now. */
  onSaved(): void;
}

/** The work of one sitting. Without a typed name, the report keeps its own. */
interface Begun {
  config: DashboardConfig;
  name?: string;
}

/** With the bar above the page. */
const PHONE_WINDOW = { width: 400, height: 860 };

type Task = { preview?: 'pc' | 'app' };

/** Saves the dashboard and its name. */
export function useSaving({ report, designer, conversations, onSaved }: SavingOptions) {
  const { t } = useTranslation(['pages/dashboardDesigner', 'common']);
  const place = `dashboard ${report.id}`;
  // The callback uses known and typed, which are declared further down, so it must not be called
  // before this render has got past them.
  const left: { work: Begun; isOutdated: boolean; before?: unknown } | undefined = useLeftDesign<Begun>(
    place,
    report.setting,
    (isEnd): { work: Begun; from: unknown } | false | undefined => {
      const engine = designer();
      const from = known.current.setting;
      // Without an engine there is nothing new to collect, so work left from before is handed on
      // and not lost.
      if (!engine) return left && { work: left.work, from };
      if (isEnd) engine.finishEditing();
      const { draft } = engine;
      // A draft that is another object than the engine's config counts as a change, and so does a
      // typed name, even an empty one.
      const isChanged = engine.isChanged || draft !== engine.config || typed !== undefined;
      return isChanged && { work: { config: draft, name: typed }, from };
    },
  );
  const readDesign = (setting: unknown) => openReport({ ...report, setting });
  /** With what a colleague has saved since. Where he has changed the same, the first save asks. */
  const [begun] = useState((): { config: DashboardConfig; mustAsk: boolean } | undefined => {
    // Runs once, as the initial state: later renders neither repeat the join nor see a report that
    // has changed since.
    if (!left) return undefined;
    const { config } = left.work;
    // A join needs the common starting point. Where that is missing, the left design is taken as
    // it is, and an outdated one has to ask.
    if (!left.isOutdated || !left.before) return { config, mustAsk: left.isOutdated };
    const { value, clashes } = joinDashboards(readDesign(left.before), config, readDesign(report.setting));
    return { config: value, mustAsk: clashes.length > 0 };
  });
  /** What the server had when this window last read or wrote the report. */
  const known = useRef({ ...keptPart(report), ...(begun?.mustAsk && { setting: null }) });
  const [savedName, setSavedName] = useState(report.name ?? '');
  /** As long as nobody has typed one, the name is that of the report. */
  const [typed, setTyped] = useState(left?.work.name);
  // Renewed at each render, so that a save that has waited in the queue reads the latest name and
  // not that of the render it was started in.
  const field = useRef({ savedName, typed });
  field.current = { savedName, typed };

  // An ordinary save puts the name into the setting where the setting has one already. A preview
  // puts it there in any case, along with the type of the report.
  const settingOf = (config: DashboardConfig, name: string, isPreview: boolean): DashboardConfig => ({
    ...config,
    ...((isPreview || config.name !== undefined) && { name }),
    ...(isPreview && { config: { ...config.config, reportType: report.type } }),
  });

  async function store({ preview }: Task): Promise<boolean> {
    const engine = designer();
    if (!engine) {
      feedback?.message.warning(t('notReady'));
      return false;
    }
    const { savedName: before, typed: own } = field.current;
    // A name of blanks counts as none: with "  " typed over "Sales", "Sales" is saved.
    const name = own?.trim() || before;
    if (preview && !name) {
      feedback?.message.warning(t('nameless'));
      return false;
    }
    // Has to come before the config is read, or an edit still open in a field would be missing
    // from what is saved.
    engine.finishEditing();
    // Kept as the state this save stands for. The engine can be edited further while the server
    // writes, and markSaved and join need to know where the save began.
    const state = engine.config;
    let setting: unknown;
    try {
      // What nobody has touched here is not written over the work of somebody else.
      setting = engine.isChanged ? settingOf(engine.getSaveData(), name, preview !== undefined) : known.current.setting;
    } catch (error) {
      console.error(error);
      feedback?.message.error(t('notCollected'));
      return false;
    }
    const ids = conversations();
    let saved = state;
    const stored = await saveChanges<Kept, ReportRecord>({
      record: place,
      known: known.current,
      value: { name, setting, ...(ids && !preview && { ai_conversation_id: ids }) },
      read: () => getReport(report.id),
      partsOf: keptPart,
      // A preview leaves out the version and, above, the conversations, so it doesn't touch either
      // in the report.
      write: (changes) =>
        updateReport({ id: report.id, params: { type: report.type, ...changes, ...(!preview && { version: 2 }) } }),
      nameOf: { name: t('name'), setting: t('design') },
      join: {
        // Joins three states: the last known one, the own one and that of the server. If one of
        // them is missing or the own one is no record, a join is impossible and counts as a clash.
        // The two stored ones pass through readDesign and getSaveData first, so that they have the
        // same form as the own one and differences of format don't look like edits.
        setting(before, own, other) {
          if (!isRecord(own) || !before || !other) return { value: own, clashes: [''] };
          return joinDashboards(getSaveData(readDesign(before)), own as never, getSaveData(readDesign(other)));
        },
      },
      takeIn: {
        // Brings the changes of others into the open designer. If the engine can't join them,
        // saved stays the state from before, and the false result reports that.
        setting(latest) {
          const joined = engine.join(readDesign(latest), state);
          saved = joined ?? state;
          return joined !== undefined;
        },
      },
      isSame,
    });
    if (!stored) return false;
    // From here on the save has succeeded. The new starting point has to be set before the next
    // task of the queue compares against it.
    known.current = stored;
    engine.markSaved(saved);
    setSavedName(name);
    // What was typed while the server wrote is still to be saved.
    setTyped((now) => (now === own ? undefined : now));
    onSaved();
    return true;
  }

  // A refusal inside store has shown its own message already and gives false; an exception is
  // reported here and gives undefined.
  const [isSaving, run] = useSaveQueue(async (task: Task) => {
    const { preview } = task;
    try {
      if (!(await store(task))) return false;
    } catch (error) {
      console.error(error);
      return void feedback?.message.error(t(preview ? 'notPreviewed' : 'notSaved'));
    }
    const query = new URLSearchParams({ id: String(report.id) });
    if (!preview) feedback?.message.success(t('common:baocunchenggong'));
    else if (preview === 'app') openAddress(`/pcAppShow?${query}&mode=app`, '_blank', PHONE_WINDOW);
    else openAddress(`/pcAppShow?${query}`);
    return true;
  });

  // An emptied field shows as empty, because the saved name steps in for undefined and not for "".
  // It doesn't count as a renaming, though, and neither does " Sales " where "Sales" is saved.
  return {
    /** What was not saved when the last login ended. */
    left: begun?.config,
    name: typed ?? savedName,
    setName: setTyped,
    isUnsure: useLostAnswer(place),
    isRenamed: typed !== undefined && typed.trim() !== '' && typed.trim() !== savedName,
    isSaving,
    save: () => run({}),
    preview: (preview: 'pc' | 'app' = 'pc') => run({ preview }),
  };
}
