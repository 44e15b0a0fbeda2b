/*
 * Draws a run with its steps and lets a user with the permission retry or terminate it. A stack of
 * cards decides which run is read: opening an inner run from a step pushes it, going back drops
 * it. The label, the step numbers and the step names come from the run that was opened first,
 * however deep the stack is. Card holds the reading and the chosen step and hands both down; after
 * an action it reports the change and reads again, so the picture follows the server.
 */
import { ArrowLeftOutlined, CheckCircleFilled, CloseCircleFilled, PauseOutlined } from '@ant-design/icons';
import { Alert, Button, Empty, Spin } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { RunStep } from '../../../../contracts/flowRun';
import type { Id } from '../../../../contracts/widget';
import { retryFlowRunAPI, runTerminateAPI } from '../../../../services/flowRun';
import { failureText } from '../../../../shell/core/failures';
import { useFeaturePermission } from '../../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../../shell/core/permissions';
import { showConfirm } from '../../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../../shell/ui/feedback/LoadFailed';
import { useSingleRun } from '../../../../shell/ui/hooks/useSingleRun';
import { formatTime } from '../../../../shell/ui/list/formatTime';
import { durationText } from '../../../jobs/log/logColumns';
import { getLogText, getStateTextDetail, stateIsFailed } from '../../../parts/taskStatus';
import { StepIcon, useStepName } from '../../canvas/StepFace';
import { JsonDataView } from '../../JsonDataView';
import { relabel } from '../../relabel';
import { useActionFields } from '../../useActionFields';
import { noteText } from '../note';
import { flowOf, isUnderWay, type RunRecord } from '../runs';
import { type RunCard, useRun, useStepData } from './useRun';
import '../../../../shell/ui/plainButtons.css';

interface RunDetailProps {
  run: RunRecord;
  /** Something was done that the list of runs doesn't know yet. */
  onChange(): void;
}

/** A run, and on top of it the runs that were started by it and opened from there. */
export function RunDetail({ run, onChange }: RunDetailProps) {
  // The last card is the one shown. The stack starts with `run` and never gets empty, because the
  // way back is offered from a depth of two on; that is what the `!` below relies on. `run` is
  // taken at mounting, so another run needs a new mount, which the drawer gives by destroying its
  // content when hidden.
  const [cards, setCards] = useState<RunCard[]>([run]);
  // Its run id is the key of Card, so going to another run mounts a new Card, with no chosen step
  // and no data left from the one before.
  const card = cards.at(-1)!;
  return (
    <Card
      key={card.dag_run_id}
      run={run}
      opened={card}
      depth={cards.length}
      onChange={onChange}
      onOpen={(inner) => setCards([...cards, inner])}
      onBack={() => setCards(cards.slice(0, -1))}
    />
  );
}

/**
 * A state that matches none of the three tests gets the moving dots, so a state added on the
 * server looks like work in progress until it is handled here.
 */
function RunPicture({ state }: { state: string | undefined }) {
  if (state === 'success') return <CheckCircleFilled className="yqt-run-success" />;
  if (stateIsFailed(state)) return <CloseCircleFilled className="yqt-run-failure" />;
  if (state === 'interrupted') return <PauseOutlined className="yqt-run-interrupted" />;
  return (
    <span className="yqt-run-dots">
      <i />
      <i />
      <i />
      <i />
    </span>
  );
}

interface CardProps extends RunDetailProps {
  /**
   * The run that is read and acted on; `run` beside it gives the label and the steps of the flow.
   */
  opened: RunCard;
  depth: number;
  onOpen(run: RunCard): void;
  onBack(): void;
}

function Card({ run, opened, depth, onChange, onOpen, onBack }: CardProps) {
  const { t } = useTranslation('pages/flows');
  const message = useMessage();
  const mayRun = useFeaturePermission().hasFeature(PERMISSIONS.m_kr.f_kr_flow_run);
  // `opened` is just the starting point: `card` is replaced by what each successful reading
  // brings, and the state, times and note below are taken from it.
  const { card, entries, problem, read } = useRun(opened);
  const [chosen, setChosen] = useState<Id>();
  const { dag_id, dag_run_id, state } = card;
  const key = { dag_id, dag_run_id };
  const id = flowOf(dag_id);

  // Shared by retry and terminate. It catches a failed action and shows its text, so the callers
  // get a promise that isn't rejected by that. The promise lasts until the run has been read
  // again, which lets a button stay busy until the new state is there.
  async function act(action: () => Promise<unknown>) {
    try {
      await action();
      // After success the view goes back to the default step, since a new attempt may fail
      // elsewhere; after a failure the user's choice stays.
      setChosen(undefined);
    } catch (failure) {
      message.error(await failureText(failure));
    }
    onChange(); // also without an answer the server may have done it
    await read();
  }
  const [isRetrying, retry] = useSingleRun(() =>
    act(() => retryFlowRunAPI({ id, data: { dag_id, dag_run_ids: [dag_run_id] } })),
  );
  const terminate = () =>
    showConfirm({
      title: t('run.terminate'),
      content: t('run.confirmTerminate'),
      okText: t('run.terminate'),
      type: 'error',
      // The dialog gets the promise of the whole action, including the reading after it.
      onOk: () => act(() => runTerminateAPI({ id, data: key })),
    });

  // The user's choice comes first, then the first failed step, then the first step. With steps 3
  // (success), 4 (failed) and 5 (failed) and nothing chosen, step 4 is shown. It is looked up
  // again in every new list, so the data shown belongs to the latest reading, and an untouched
  // view moves to a step once that fails. Without steps it is undefined.
  const step = useMemo(
    () =>
      entries?.find(({ task_id }) => task_id === chosen) ??
      entries?.find((entry) => stateIsFailed(entry.state)) ??
      entries?.[0],
    [entries, chosen],
  );
  // `entries` is missing until a first reading succeeds. A later failure keeps the old ones, so a
  // short loss of the network doesn't replace the run by an error page. This has to stay below the
  // hooks, which must run in every render.
  if (!entries) return problem ? <LoadFailed title={problem} onRetry={read} /> : <Spin className="yqt-run-wait" />;
  // An empty text drops out, and the dash with it.
  const time = [formatTime(card.start_date), formatTime(card.end_date)].filter(Boolean).join(' — ');
  return (
    <div className="yqt-run">
      <header>
        {depth > 1 && (
          <Button icon={<ArrowLeftOutlined />} onClick={onBack}>
            {t('run.back')}
          </Button>
        )}
        <RunPicture state={state} />
        <div>
          <h2>{run.label}</h2>
          <span>
            {getStateTextDetail(state)} · {time}
          </span>
        </div>
        {!mayRun ? null : isUnderWay(state) ? (
          <Button danger onClick={terminate}>
            {t('run.terminate')}
          </Button>
        ) : (
          <Button type="primary" loading={isRetrying} onClick={() => void retry()}>
            {t('run.retry')}
          </Button>
        )}
      </header>
      {noteText(card.note) && (
        <Alert type={stateIsFailed(state) ? 'error' : 'info'} showIcon title={noteText(card.note)} />
      )}
      {entries.length === 0 && <Empty description={t('run.nothingYet')} />}
      {step && (
        <div className="yqt-run-body">
          <StepList run={run} entries={entries} chosen={step} onChoose={setChosen} />
          <StepData run={run} card={card} entry={step} onOpen={onOpen} />
        </div>
      )}
    </div>
  );
}

interface StepListProps {
  run: RunRecord;
  entries: RunStep[];
  /**
   * Has to be an object out of `entries`: the list marks it by identity, not by id.
   */
  chosen: RunStep;
  onChoose(id: Id): void;
}

/**
 * In seconds, and undefined while either time is missing: from 10:00:00 to 10:01:30 gives 90.
 */
const secondsOf = ({ start_date: start, end_date: end }: RunStep) =>
  start && end ? (new Date(end).getTime() - new Date(start).getTime()) / 1000 : undefined;

function StepList({ run, entries, chosen, onChoose }: StepListProps) {
  const { t } = useTranslation('pages/flows');
  const nameOf = useStepName();
  return (
    <ol className="yqt-run-steps yqt-plain-buttons">
      {entries.map((entry) => {
        // The map has strings as keys, whatever type the server gives an id. A step that isn't in
        // the flow as it was read on opening has neither number nor name, so its id is shown in
        // their place.
        const known = run.nodeList.get(String(entry.task_id));
        return (
          <li key={entry.task_id}>
            <button type="button" aria-pressed={entry === chosen} onClick={() => onChoose(entry.task_id)}>
              {known && <StepIcon step={known.step} />}
              <span>{known ? `${known.num}.${nameOf(known.step)}` : t('run.goneStep', { id: entry.task_id })}</span>
              <small data-failed={stateIsFailed(entry.state) || undefined}>
                {getLogText(entry.state)} {durationText(secondsOf(entry))}
              </small>
            </button>
          </li>
        );
      })}
    </ol>
  );
}

interface StepDataProps {
  run: RunRecord;
  /**
   * Says from which run the data is read; `run` is there for the names.
   */
  card: RunCard;
  entry: RunStep;
  /**
   * Puts a run that this step started on top of the stack.
   */
  onOpen(run: RunCard): void;
}

/** What went into a step and what came out, under the names that people know. */
function StepData({ run, card, entry, onOpen }: StepDataProps) {
  const { t } = useTranslation('pages/flows');
  const nameOf = useStepName();
  const known = run.nodeList.get(String(entry.task_id));
  // `value` and `problem` are both missing while the data is being read, and that is when the
  // spinner below shows.
  const { value, problem, retry } = useStepData(card, entry);
  const fields = useActionFields(known?.step);
  // With a step that the flow doesn't know, or without its fields, the list of names is empty. The
  // result is drawn once `value` is there.
  const input = useMemo(() => relabel(value?.input, fields?.input_fields ?? []), [value, fields]);
  const output = useMemo(() => relabel(value?.output, fields?.output_fields ?? []), [value, fields]);
  const note = noteText(entry.note);
  return (
    <section className="yqt-run-data" aria-label={known && nameOf(known.step)}>
      {known && (
        <h3>
          {known.num}.{nameOf(known.step)}
        </h3>
      )}
      {note && <Alert type={stateIsFailed(entry.state) ? 'error' : 'info'} showIcon title={note} />}
      {entry.runs && (
        <div className="yqt-run-inner">
          {t('run.started')}
          {entry.runs.map((inner, place) => (
            <Button
              key={inner.dag_run_id}
              size="small"
              danger={stateIsFailed(inner.state)}
              onClick={() => onOpen(inner)}
            >
              {t('run.inner', { number: place + 1, state: getLogText(inner.state) })}
            </Button>
          ))}
        </div>
      )}
      {problem && (
        <Alert
          type="warning"
          showIcon
          title={problem}
          action={
            <Button size="small" onClick={retry}>
              {t('common:chongshi')}
            </Button>
          }
        />
      )}
      {!value && !problem && <Spin className="yqt-run-wait" />}
      {value && (
        <>
          <JsonDataView title={t('run.input')} jsonData={input} height={260} />
          <JsonDataView title={t('run.output')} jsonData={output} height={260} />
        </>
      )}
    </section>
  );
}
