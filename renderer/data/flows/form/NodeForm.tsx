import { Alert, Button, Spin } from 'antd';
import {
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { deepCopy, isRecord } from '../../../kernel/records';
import { dy_fields } from '../../../services/flowNode';
import { failureText } from '../../../shell/core/failures';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { whenReleased } from '../../../shell/ui/saving/whenReleased';
import { loadNodeChoices } from './choices';
import { FormContext, type FormContextValue, type OptionLabels } from './FieldHost';
import { FieldRows, problemText } from './FieldRows';
import { getFormFatory } from './factory';
import { DynamicFields, FormState } from './formState';
import { findProblems } from './problems';
import { filterEmpty } from './prune';
import type { FieldHost, NodeFormHandle, StepOutput } from './types';
import { drivesOthers } from './values';
import './form.css';

interface NodeFormProps {
  ref?: Ref<NodeFormHandle>;
  /** The step whose form it is; 0 for one that belongs to no step. */
  nodeId: number;
  fields: readonly FieldSchema[];
  /** Those that the server works out from the values. Without them a form that has any asks for them at once. */
  dynamicFields?: readonly FieldSchema[];
  /** The saved values, or those that were typed and not yet saved. */
  params?: Json | null;
  /** `params` were typed: other fields than the given ones may follow from them. */
  isUnsaved?: boolean;
  /** `meta.dyCache` of the step: the names of chosen options. */
  labels?: unknown;
  earlier?: readonly StepOutput[];
  /** Three fields stand side by side. */
  columns?: boolean;
  disabled?: boolean;
  /** Hears of each change, with all values as they can be handed back as `params`, and with the fields that they fill. */
  onChange?(values: Json, fields: readonly FieldSchema[]): void;
  /** By default the server answers for the step. */
  loadChoices?(field: FieldSchema, values: Json, signal: AbortSignal): ReturnType<FieldHost['loadChoices']>;
  loadDynamicFields?(values: Json, signal: AbortSignal): Promise<FieldSchema[]>;
  /** For a page with a description panel; otherwise descriptions stand below their fields. */
  describe?(field: FieldSchema): void;
  /** Stands above the fields. */
  children?: ReactNode;
}

const NO_STEPS: StepOutput[] = [];

/**
 * A form whose fields the server describes: of a step, an account, a scene or a manual run. It reads `params` when it
 * opens and holds the values from then on; give it the step's id as `key`.
 *
 *   const form = useRef<NodeFormHandle>(null);
 *   <NodeForm key={step.id} ref={form} nodeId={step.id} {...splitFields(step)} params={step.params} earlier={…} />
 *   const filled = await form.current?.validate();
 */
export function NodeForm(props: NodeFormProps) {
  const { ref, nodeId, fields, columns = false, disabled = false, earlier = NO_STEPS, children } = props;
  const { t } = useTranslation('pages/flowForm');
  const message = useMessage();
  const box = useRef<HTMLDivElement>(null);
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });

  const [{ state, dynamic, labels }] = useState(() => openForm(latest));
  useSyncExternalStore(dynamic.subscribe, () => dynamic.version);
  useEffect(() => dynamic.stop, [dynamic]);
  useEffect(() => {
    const { dynamicFields, isUnsaved, loadDynamicFields } = latest.current;
    const hasSource = nodeId > 0 || loadDynamicFields;
    if ((!dynamicFields || isUnsaved) && hasSource && fields.some(drivesOthers)) void dynamic.renew();
  }, [dynamic, nodeId, fields]);

  const renewDynamicFields = useCallback(() => {
    state.drive();
    dynamic.renewSoon();
  }, [state, dynamic]);
  const hasPanel = Boolean(props.describe);
  const context = useMemo<FormContextValue>(() => {
    const host: FieldHost = {
      nodeId,
      values: () => state.values,
      earlier: earlier as StepOutput[],
      loadChoices: (field, signal) => {
        const values = filterEmpty(state.values, [...latest.current.fields, ...dynamic.fields]);
        const load = latest.current.loadChoices;
        return load ? load(field, values, signal) : loadNodeChoices({ nodeId, field, values, earlier, signal });
      },
      describe: (field) => latest.current.describe?.(field),
    };
    return { t, state, host, renewDynamicFields, labels, isDisabled: disabled, hasColumns: columns, hasPanel };
  }, [t, state, dynamic, labels, nodeId, earlier, disabled, columns, hasPanel, renewDynamicFields]);

  useImperativeHandle(ref, () => ({
    async validate() {
      const known = await dynamic.settled();
      if (!known) {
        void message.error({ content: dynamic.reason, key: 'flowForm' });
        box.current?.querySelector('.yqt-flow-unread')?.scrollIntoView({ block: 'nearest' });
        return undefined;
      }
      const all = [...latest.current.fields, ...known];
      const problems = findProblems(all, state.values, (place) => t('element', { number: place + 1 }));
      state.setProblems(problems);
      const [first] = problems;
      if (first) {
        void message.error({ content: problemText(t, first), key: 'flowForm' });
        showField(box.current, first.path);
        return undefined;
      }
      return {
        params: deepCopy(filterEmpty(withoutFormer(state.values, all, dynamic), all)),
        dynamic_fields: [...known],
        labels: deepCopy(labels),
      };
    },
  }));

  return (
    <FormContext value={context}>
      <div ref={box} className="yqt-flow-form">
        {children}
        <FieldRows fields={fields} path={TOP} />
        {dynamic.reason === undefined ? (
          <Spin spinning={dynamic.isLoading} delay={200}>
            <FieldRows fields={dynamic.fields} path={TOP} />
          </Spin>
        ) : (
          <Alert
            className="yqt-flow-unread"
            type="error"
            showIcon
            title={dynamic.reason}
            description={t('fieldsUnread')}
            action={
              <Button size="small" loading={dynamic.isLoading} onClick={() => void dynamic.renew()}>
                {t('retry')}
              </Button>
            }
          />
        )}
      </div>
    </FormContext>
  );
}

const TOP: (string | number)[] = [];

/** The values stand before the first field is drawn. */
function openForm(latest: { current: NodeFormProps }) {
  const { fields, dynamicFields = [], params, labels: saved } = latest.current;
  const state = new FormState(getFormFatory({ fields: [...fields, ...dynamicFields], params }).form);
  state.onChange = (values) => latest.current.onChange?.(values, [...latest.current.fields, ...dynamic.fields]);
  const dynamic = new DynamicFields(
    dynamicFields,
    async (signal) => {
      const { nodeId, fields: fixed, loadDynamicFields } = latest.current;
      const values = filterEmpty(state.values, [...fixed, ...dynamic.fields]);
      const load = loadDynamicFields ?? ((params) => dy_fields(nodeId, params, { skipErrorMessage: true, signal }));
      const answer = await load(values, signal);
      const found = Array.isArray(answer) ? answer : [];
      // Those that were there before keep what the user has made of them.
      const added = found.filter(({ key }) => !dynamic.former.has(key));
      if (!signal.aborted) state.add(getFormFatory({ fields: added, params: state.values }).form);
      return found;
    },
    (failure) => failureText(failure),
  );
  const labels: OptionLabels = isRecord(saved) ? (deepCopy(saved) as OptionLabels) : {};
  return { state, dynamic, labels };
}

/** Values of fields that the server no longer has for this step stay in the form, and out of what is saved. */
function withoutFormer(values: Json, fields: readonly FieldSchema[], { former }: DynamicFields): Json {
  const keys = new Set(fields.map(({ key }) => key));
  return Object.fromEntries(Object.entries(values).filter(([key]) => keys.has(key) || !former.has(key)));
}

function showField(form: HTMLElement | null, path: readonly (string | number)[]): void {
  const shown = [...(form?.querySelectorAll<HTMLElement>('[data-field]') ?? [])];
  for (let length = path.length; length > 0; length--) {
    const name = JSON.stringify(path.slice(0, length));
    const field = shown.find(({ dataset }) => dataset.field === name);
    if (!field) continue;
    field.scrollIntoView({ block: 'center' });
    const control = field.querySelector<HTMLElement>('input, textarea, button, [tabindex]');
    whenReleased(() => control?.focus({ preventScroll: true }));
    return;
  }
}

/** The fields of a step as its record has them. */
export function splitFields({ input_fields }: { input_fields?: readonly FieldSchema[] | null }) {
  const all = input_fields ?? [];
  return {
    fields: all.filter(({ is_dynamic }) => !is_dynamic),
    dynamicFields: all.filter(({ is_dynamic }) => is_dynamic),
  };
}
