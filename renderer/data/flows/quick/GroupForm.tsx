import { Alert, Button, Spin } from 'antd';
import isEmpty from 'lodash/isEmpty';
import isEqual from 'lodash/isEqual';
import omit from 'lodash/omit';
import omitBy from 'lodash/omitBy';
import pick from 'lodash/pick';
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema, FlowStep, Verification } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { dy_fields, getNodeById, type NodeGroup, selectDataAPIPromise, verifyNode } from '../../../services/flowNode';
import { failureText } from '../../../shell/core/failures';
import type { Draft } from '../designer/FlowSession';
import { loadNodeChoices } from '../form/choices';
import { getFormFatory } from '../form/factory';
import { NodeForm } from '../form/NodeForm';
import type { NodeFormHandle } from '../form/types';
import { saveStep } from '../saveStep';
import { stepTitle } from '../steps';
import { fieldKey, ownKey, quickFields, quickValues, valuesOfStep } from './fields';

export interface GroupFormHandle {
  /** Saves and tests the steps one after the other. False when the form isn't valid or a step has failed. */
  save(): Promise<boolean>;
}

interface GroupFormProps {
  ref?: Ref<GroupFormHandle>;
  group: NodeGroup;
  disabled: boolean;
  /** What was typed and not yet saved. */
  typed: Draft | undefined;
  /** Asked once the form is valid. */
  maySave(): Promise<boolean>;
  onChange(change: (typed: Draft | undefined) => Draft | undefined): void;
  onResult(node: number, result: Verification): void;
  describe(field: FieldSchema): void;
  children?: ReactNode;
}

const quiet = { skipErrorMessage: true };

/** The chosen fields of several steps as one form. */
export function GroupForm(props: GroupFormProps) {
  const { ref, group, disabled, typed, maySave, onChange, onResult, describe, children } = props;
  const { t } = useTranslation('pages/flowForm');
  const [steps, setSteps] = useState<Record<number, FlowStep>>();
  const [problem, setProblem] = useState<{ title: string; reason: string }>();
  const [turn, setTurn] = useState(0);
  const form = useRef<NodeFormHandle>(null);

  useEffect(() => {
    const task = new AbortController();
    const read = async () => {
      const answers = await Promise.allSettled(
        group.node_ids.map((id) => getNodeById(id, { ...quiet, signal: task.signal })),
      );
      const failed = answers.find((answer) => answer.status === 'rejected');
      const reason = failed && (await failureText(failed.reason));
      if (task.signal.aborted) return;
      setProblem(reason ? { title: t('quick.unread'), reason } : undefined);
      const found = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []));
      setSteps(Object.fromEntries(found.map((step) => [step.id, step])));
    };
    void read();
    return () => task.abort();
  }, [group, turn]);

  const fields = useMemo(() => quickFields(group.fields, steps ?? {}), [group, steps]);

  const stored = useMemo(() => quickValues(steps ?? {}), [steps]);
  /** The form as it opens when nothing is typed. */
  const untouched = useMemo(() => getFormFatory({ fields, params: stored }).form, [fields, stored]);

  /** Only what was typed: in other fields of the same steps another group, or a colleague, may save something else. */
  const keep = (values: Json) =>
    onChange((before) => {
      const own = omitBy(values, (value, key) => isEqual(value, untouched[key]));
      return draftOf(own, { ...stored, ...before?.known }, fields);
    });

  /** What came while the step was saved is still to be saved. */
  const drop = (sent: Json, saved: FlowStep) =>
    onChange((now) => {
      const ownKeys = new Set(group.fields.map(({ key }) => fieldKey(saved.id, key)));
      const later = omitBy(now?.params, (value, key) => ownKeys.has(key) && isEqual(value, sent[key]));
      return draftOf(later, { ...now?.known, ...quickValues({ [saved.id]: saved }) }, fields);
    });

  /** Gives the result of its test; nothing when a colleague's work in the step shall stay. */
  async function tryStep(step: FlowStep, values: Json, labels: Json): Promise<Verification | undefined> {
    const shown = group.fields.filter(({ node_id }) => node_id === step.id);
    const params: Json = { ...step.params };
    for (const { key } of shown) delete params[key]; // what was cleared is gone
    Object.assign(params, valuesOfStep(values, step.id));
    const drives = shown.some(({ key }) =>
      step.input_fields?.some((field) => field.key === key && field.alters_dynamic_fields),
    );
    const dynamic_fields = drives ? await dy_fields(step.id, params, quiet) : undefined;
    const dyCache = { ...(step.meta?.dyCache as Json | undefined), ...valuesOfStep(labels, step.id) };
    const data = { params, meta: { ...step.meta, dyCache }, ...(dynamic_fields && { dynamic_fields }) };
    const others = omit(step.params, Object.keys(valuesOfStep(typed?.params ?? {}, step.id)));
    const known = { ...others, ...valuesOfStep(typed?.known ?? {}, step.id) };
    const saved = await saveStep({ ...step, params: known }, data, quiet);
    if (!saved) return undefined;
    drop(typed?.params ?? {}, saved);
    setSteps((known) => ({ ...known, [step.id]: saved }));
    return selectDataAPIPromise(await verifyNode(step.id, false, quiet), step.id);
  }

  useImperativeHandle(ref, () => ({
    async save() {
      // What could not be read can't be saved; the page says so, and offers to try again.
      if (!steps || group.node_ids.some((id) => !steps[id])) return false;
      const filled = await form.current?.validate();
      if (!filled || !(await maySave())) return false;
      setProblem(undefined);
      for (const id of group.node_ids) {
        const step = steps[id]!;
        try {
          const result = await tryStep(step, filled.params, filled.labels);
          if (!result) return false;
          onResult(id, result);
          if (result.state === 1 || result.state === 2) continue;
          setProblem({ title: stepTitle(step), reason: result.message || t('quick.failed') });
        } catch (failure) {
          setProblem({ title: stepTitle(step), reason: await failureText(failure) });
        }
        return false;
      }
      return true;
    },
  }));

  if (!steps) return <Spin className="yqt-quick-spin" />;
  // Without its saved values a form would look empty, and what is typed there would take their place.
  const isUnread = group.node_ids.some((id) => !steps[id]);
  return (
    <>
      {children}
      {problem && (
        <Alert
          className="yqt-quick-problem"
          type="error"
          showIcon
          title={problem.title}
          description={problem.reason}
          action={
            isUnread && (
              <Button size="small" onClick={() => setTurn(turn + 1)}>
                {t('retry')}
              </Button>
            )
          }
        />
      )}
      {!isUnread && (
        <NodeForm
          ref={form}
          nodeId={0}
          disabled={disabled}
          fields={fields}
          dynamicFields={NO_FIELDS}
          params={{ ...stored, ...typed?.params }}
          labels={quickValues(steps, ({ meta }) => meta?.dyCache)}
          loadDynamicFields={noFields}
          loadChoices={(field, values, signal) => {
            const nodeId = field.node_id ?? 0;
            return loadNodeChoices({
              nodeId,
              field: { ...field, key: ownKey(field.key) },
              values: { ...steps[nodeId]?.params, ...valuesOfStep(values, nodeId) },
              earlier: [],
              signal,
            });
          }}
          onChange={keep}
          describe={describe}
        />
      )}
    </>
  );
}

const draftOf = (params: Json, known: Json, fields: readonly FieldSchema[]): Draft | undefined =>
  isEmpty(params) ? undefined : { params, known: pick(known, Object.keys(params)), fields };

const NO_FIELDS: FieldSchema[] = [];
/** Those that follow from the fields here are worked out when a step is saved. */
const noFields = async () => NO_FIELDS;
