import pick from 'lodash/pick';
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, PreviewAnswer } from '../../contracts/data';
import type { Id, Json } from '../../contracts/widget';
import { previewVisualSteps } from '../../services/dataProcessing';
import { getColmunById } from '../../services/datasheet';
import { failureStatus, failureText } from '../../shell/core/failures';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../../shell/core/leftWork';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { previousStep, validateVisualNode } from './analysis';
import { useDiagnosticText } from './diagnosticText';
import { stepKind } from './kinds';
import {
  addStep,
  applyAnswer,
  changeSource,
  changeStep,
  discardStep,
  emptyState,
  indexOf,
  inputFields,
  landingPlace,
  loadState,
  markInvalid,
  moveStep,
  type Step,
  setEnabled,
  toConfig,
  type VisualState,
} from './state';

const PREVIEW_ROWS = 100;

interface ShownPreview {
  /** The last step that ran; null for the source alone. */
  until: string | null;
  answer: PreviewAnswer;
}

type TableWork = Partial<Pick<DataAssetTable, 'name' | 'processing_source' | 'visual_config'>>;

interface LeftTable {
  /** What the server had when the work began. */
  before: TableWork;
  table: TableWork;
}

const readSheet = (id: Id): Promise<DataAssetTable> => getColmunById(id, { skipErrorMessage: true });

/** A visual table while it is edited: its steps with all that changes them, and the rows that they give. */
export function useVisualTable({ id, source, folder }: { id?: Id; source?: Id; folder?: Id }) {
  const { t } = useTranslation(['pages/visualTable', 'common']);
  const message = useMessage();
  const textOf = useDiagnosticText();
  const [state, setState] = useState<VisualState>(emptyState);
  const [name, setName] = useState('');
  /** The table as the server had it when the work on it began, perhaps before the last login ended. */
  const [stored, setStored] = useState<DataAssetTable>();
  const [isDirty, setDirty] = useState(false);
  const [loading, setLoading] = useState<'busy' | 'done' | { error: string }>('busy');
  const [preview, setPreview] = useState<ShownPreview>();
  const [isPreviewing, setPreviewing] = useState(false);
  /** The step whose dialog is open. */
  const [dialogId, setDialogId] = useState<string>();
  /** OK has handed over settings that could not be applied. */
  const hasFailedDialog = useRef(false);
  const latest = useRef(state);
  const turn = useRef(0);
  const sourceTurn = useRef(0);

  /** What users change goes through here, also from a wait that began earlier. */
  const update = (change: (current: VisualState) => VisualState, { isOwn = true } = {}): VisualState => {
    const next = change(latest.current);
    if (next === latest.current) return next;
    latest.current = next;
    setState(next);
    if (isOwn) setDirty(true);
    return next;
  };

  const place = `visual table ${id ?? `new in ${folder} of ${source}`}`;
  const leave = useEffectEvent((): LeftTable | undefined => {
    if (!isDirty) return undefined;
    const { source: sheet } = latest.current;
    const table = { name, processing_source: sheet?.id, visual_config: toConfig(latest.current) };
    return { before: pick(stored, Object.keys(table)), table };
  });
  useEffect(() => leaveOnExpiry(place, () => leave()), [place]);
  async function load(): Promise<void> {
    turn.current += 1;
    const own = turn.current;
    setLoading('busy');
    try {
      const record = id === undefined ? undefined : await readSheet(id);
      const { table: left, before } = (readLeftWork(place) ?? {}) as Partial<LeftTable>;
      const origin = left ? left.processing_source : record ? record.processing_source : source;
      let isGone = false;
      const sheet =
        origin === undefined
          ? undefined
          : await readSheet(origin).catch((error: unknown) => {
              isGone = (record ?? left) !== undefined && [403, 404].includes(Number(failureStatus(error)));
              if (!isGone) throw error;
              return undefined; // another sheet can take its place, and the steps are still there
            });
      if (own !== turn.current) return;
      dropLeftWork(place); // not before: without its source the page has to be read again
      if (left) message.info(t('common:unsaved.left'));
      if (isGone) message.warning(t('sourceGone'));
      latest.current = loadState(left ? ({ ...record, ...left } as DataAssetTable) : record, sheet);
      setState(latest.current);
      setName((left?.name !== before?.name && left?.name) || record?.name || '');
      setStored(record && { ...record, ...before });
      setDirty(left !== undefined);
      setLoading('done');
      if (sheet) void applyPreview(previousStep(latest.current.steps, latest.current.steps.length)?.id ?? null);
    } catch (error) {
      const reason = await failureText(error, t('loadFailed'));
      if (own === turn.current) setLoading({ error: reason });
    }
  }

  useEffect(() => {
    void load();
    return () => {
      turn.current += 1; // the page has been left
    };
  }, [id, source]);

  /** Runs the steps up to one. Tells whether that one could be applied; a step that can't run is opened if `opensFailed`. */
  async function applyPreview(until: string | null, { opensFailed = true } = {}): Promise<boolean> {
    const sent = latest.current;
    if (!sent.source) {
      message.warning(t('sourceRequired'));
      return false;
    }
    turn.current += 1;
    const own = turn.current;
    setPreviewing(true);
    try {
      const { nodes } = toConfig(sent);
      const request = { processing_source: sent.source.id, nodes, until, preview_rows: PREVIEW_ROWS };
      const { schemas = {}, diagnostics, ...answer } = await previewVisualSteps(request);
      const next = update((current) => applyAnswer(current, sent, { schemas, diagnostics }, until), { isOwn: false });
      const failed = next.steps.find(({ status }) => status === 'error');
      if (own === turn.current && answer.data) setPreview({ until, answer });
      if (failed?.diagnostics[0] && failed.id in (diagnostics ?? {})) {
        message.error(textOf(failed.diagnostics[0]));
        if (opensFailed) update((current) => ({ ...current, activeId: failed.id }), { isOwn: false });
        return false;
      }
      return true;
    } catch (error) {
      const reason = await failureText(error, t('previewFailed'));
      if (own === turn.current) message.error(reason); // a newer request has its own word, and nobody waits on a page that was left
      return false;
    } finally {
      if (own === turn.current) setPreviewing(false);
    }
  }

  const activeStep = (): Step | undefined => latest.current.steps[indexOf(latest.current, latest.current.activeId)];

  /** One step at a time has changes that were not applied. */
  function isBlocked(next?: string): boolean {
    const active = activeStep();
    if (active?.status !== 'idle' || active.id === next) return false;
    message.warning(t('applyFirst'));
    return true;
  }

  const inputOf = (stepId: string) => previousStep(latest.current.steps, indexOf(latest.current, stepId))?.id ?? null;

  /** A step is applied as it stands, unless something is missing that the page can see. */
  async function apply(stepId: string): Promise<boolean> {
    const place = indexOf(latest.current, stepId);
    const step = latest.current.steps[place];
    if (!step) return false;
    const { valid, diagnostics } = validateVisualNode(step, inputFields(latest.current, place), {
      validateFieldReferences: false,
    });
    if (valid) return applyPreview(stepId);
    update((current) => markInvalid(current, stepId, diagnostics), { isOwn: false });
    if (diagnostics[0]) message.warning(textOf(diagnostics[0]));
    return false;
  }

  const actions = {
    update,
    load,
    apply,
    applyPreview,
    setName(text: string) {
      setName(text);
      setDirty(true);
    },
    async chooseSource(sheet: Id): Promise<void> {
      sourceTurn.current += 1;
      const own = sourceTurn.current;
      try {
        const record = await readSheet(sheet);
        if (own !== sourceTurn.current) return; // another one has been chosen since
        update((current) => changeSource(current, record));
        void applyPreview(null);
      } catch (error) {
        message.error(await failureText(error, t('loadFailed')));
      }
    },
    add(code: string, position?: number): void {
      if (isBlocked()) return;
      const { activeId } = update((current) => addStep(current, code, position));
      if (stepKind(code)?.inDialog) setDialogId(activeId);
      if (activeId) void applyPreview(inputOf(activeId), { opensFailed: false }); // it offers values of these rows
    },
    select(stepId: string): void {
      if (isBlocked(stepId)) return;
      const { steps } = update((current) => ({ ...current, activeId: stepId }), { isOwn: false });
      const step = steps[indexOf(latest.current, stepId)];
      if (!step) return;
      if (stepKind(step.type)?.inDialog) setDialogId(stepId);
      showInput(stepId);
    },
    change: (stepId: string, config: Json) => void update((current) => changeStep(current, stepId, { config })),
    discard: (stepId: string) => void update((current) => discardStep(current, stepId)),
    move(stepId: string, position: number): void {
      if (isBlocked()) return;
      const target = landingPlace(latest.current, stepId, position);
      if (target === 'group') message.warning(t('staysInGroup'));
      else if (target !== 'same') update((current) => moveStep(current, stepId, target));
    },
    async enable(stepId: string, isOn: boolean): Promise<void> {
      update((current) => setEnabled(current, stepId, isOn));
      await applyPreview(isOn ? stepId : inputOf(stepId));
    },
    requestInput: (stepId: string) => void applyPreview(inputOf(stepId)),
    /** The dialog hands over what was set there; it stays open when that can't be applied. */
    async confirmDialog(config: Json): Promise<boolean> {
      const stepId = dialogId;
      if (!stepId) return true;
      update((current) => changeStep(current, stepId, { config }));
      const isApplied = await apply(stepId);
      hasFailedDialog.current = !isApplied;
      if (isApplied) setDialogId(undefined);
      return isApplied;
    },
    /** What never worked goes with its dialog: a step that was only begun, or settings that OK could not apply. */
    cancelDialog(): void {
      const stepId = dialogId;
      setDialogId(undefined);
      const hasFailed = hasFailedDialog.current;
      hasFailedDialog.current = false;
      if (stepId && (hasFailed || !latest.current.snapshots[stepId])) {
        update((current) => discardStep(current, stepId));
      }
    },
    openDialog: setDialogId,
    saved: () => setDirty(false),
    state: () => latest.current,
  };
  /** The fields that reach a step have to be known before it can be edited. */
  function showInput(stepId: string): void {
    const { steps, schemas, source: sheet } = latest.current;
    const place = indexOf(latest.current, stepId);
    const input = previousStep(steps, place);
    const isKnown = !input || (schemas[input.id] && input.status !== 'stale');
    if (sheet && (steps[place]?.type === 'assign_column' || !isKnown)) {
      void applyPreview(input?.id ?? null, { opensFailed: false }); // the user has just chosen this step, not the failed one
    }
  }

  const newest = useRef(actions);
  newest.current = actions;
  /** The same functions as long as the page lives, so that a step is drawn again only when it has changed. */
  const steady = useMemo(
    () =>
      Object.fromEntries(
        Object.keys(newest.current).map((key) => [
          key,
          (...args: never[]) => (newest.current[key as keyof typeof actions] as (...args: never[]) => unknown)(...args),
        ]),
      ) as typeof actions,
    [],
  );

  const fieldsAt = (stepId: string | undefined) => inputFields(state, indexOf(state, stepId));
  return {
    record: stored,
    state,
    name,
    isDirty,
    loading,
    preview,
    isPreviewing,
    dialogId,
    actions: steady,
    fieldsAt,
    inputOf,
  };
}

export type VisualActions = ReturnType<typeof useVisualTable>['actions'];
