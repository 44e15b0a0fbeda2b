import { Alert, Button, Form, Input, Segmented, Select, Switch, TreeSelect } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { chooseAgent } from '../../agent';
import { comesTrue, stateToCron } from '../../kernel/cron';
import { agentApi } from '../../services/agent';
import type { AutomationTaskRecord, AutomationTaskValues, TaskMode } from '../../services/agent/automation';
import { quietAgentApi } from '../../services/agent/quietApi';
import type { Id } from '../../services/agent/request';
import { desktopBridge } from '../../shell/core/bridge';
import { failureText } from '../../shell/core/failures';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { DateControl } from '../../shell/ui/form/DateControl';
import { NumberInput } from '../../shell/ui/form/NumberInput';
import { isNumber } from '../../shell/ui/form/StyledDynamicForm';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { StatusTag } from '../../shell/ui/list/StatusTag';
import { changeWhole } from '../../shell/ui/saving/changeWhole';
import { useLeftForm } from '../../shell/ui/saving/useLeftForm';
import { CronFields } from '../../shell/ui/schedule/CronFields';
import { findDefaultModel } from '../models/defaultModel';
import { EditorDrawer } from '../parts/EditorDrawer';
import { isFilledIn } from '../parts/isFilledIn';
import { orNone } from '../parts/orNone';
import { ContextFields } from './ContextFields';
import { FolderSelect } from './FolderSelect';
import { PlanDialog } from './PlanDialog';
import {
  ACCESS_MODES,
  type Assistant,
  buildPayload,
  getTaskAssistantFields,
  joinContexts,
  joinParts,
  newTaskForm,
  partsOf,
  runTimeProblem,
  SCHEDULE_TYPES,
  TASK_MODES,
  type TaskForm,
  type TaskParts,
  taskForm,
} from './task';
import './tasks.css';

interface TaskDialogProps {
  open: boolean;
  /** Absent for a new one. */
  task?: AutomationTaskRecord;
  onSaved(): unknown;
  onClose(): void;
}

/** What an agent does by itself: what, who, when, where, and whether by a plan. */
export function TaskDialog({ open, task, onSaved, onClose }: TaskDialogProps) {
  const { t } = useTranslation(['pages/automation', 'common']);
  const message = useMessage();
  const [form] = Form.useForm<TaskForm>();
  /** The task as it was saved last: another save changes this one. */
  const [localEditing, setLocalEditing] = useState<AutomationTaskRecord>();
  /** The user's choice of a folder; undefined leaves the present one. */
  const [folder, setFolder] = useState<string>();
  const [isChanged, setChanged] = useState(false);
  const [error, setError] = useState<string>();
  const [isPlanOpen, setPlanOpen] = useState(false);
  const [deviceId, setDeviceId] = useState('');
  const schedule = Form.useWatch('schedule_type', form);
  const target = Form.useWatch('execution_target', form);
  const access = Form.useWatch('access_mode', form);
  const device = Form.useWatch('device_id', { form, preserve: true });
  const mode = Form.useWatch('task_mode', { form, preserve: true });
  const hasPlan = Boolean(localEditing?.active_task_skill_version);
  const isClient = target === 'client';
  const isElsewhere = isClient && Boolean(device && deviceId) && device !== deviceId;

  useEffect(() => {
    if (!open) return;
    form.resetFields();
    form.setFieldsValue(task ? taskForm(task) : newTaskForm());
    setLocalEditing(task);
    setFolder(undefined);
    setChanged(false);
    setError(undefined);
    setPlanOpen(false);
    desktopBridge()
      ?.automation.getStatus()
      .then(
        (status) => setDeviceId(status.deviceId),
        () => {}, // the host names its device itself when it is asked to run the task
      );
  }, [open, task?.id, form]);
  useLeftForm(form, open && `task ${task?.id ?? 'new'}`, { isChanged, onLeft: () => setChanged(true) });

  function onChange({ schedule_type }: Partial<TaskForm>): void {
    setChanged(true);
    setError(undefined);
    if (schedule_type === 'cron' && !form.getFieldValue('cron_expr')) form.setFieldValue('cron_expr', stateToCron());
  }

  /** Settles with the saved task, also where only its folder could not be bound. */
  async function save(mode?: TaskMode): Promise<{ task?: AutomationTaskRecord; isComplete: boolean }> {
    setError(undefined);
    if (!(await isFilledIn(form))) {
      setError(t('taskConfirmationCompleteRequired'));
      return { isComplete: false };
    }
    const { assistant: _shown, ...values }: TaskForm & { assistant?: unknown } = form.getFieldsValue(true);
    const payload = buildPayload(values, mode, deviceId);
    let saved: AutomationTaskRecord;
    try {
      const changed = localEditing
        ? await changeTask(localEditing, payload, deviceId, t)
        : await quietAgentApi.createAutomationTask(payload);
      if (!changed) return { isComplete: false };
      saved = changed;
    } catch (failure) {
      setError(await failureText(failure, t('taskSkillConfirmationLoadFailed')));
      return { isComplete: false };
    }
    setLocalEditing(saved);
    // The dialog may stay open: it goes on with what the colleagues have done.
    form.setFieldsValue({ ...taskForm(saved), task_mode: payload.task_mode });
    setChanged(false);
    void onSaved();
    const refusal = await persistLocalWorkspace(saved, payload.execution_target === 'client' ? folder : undefined);
    if (refusal) setError(t('folderRefused', { reason: refusal }));
    else setFolder(undefined);
    return { task: saved, isComplete: !refusal };
  }

  const [isSaving, saveAndClose] = useSingleRun(async () => {
    if (!(await save()).isComplete) return;
    message.success(t('common:baocunchenggong'));
    onClose();
  });
  const [isPlanning, saveAndPlan] = useSingleRun(async () => {
    if ((await save('planned')).isComplete) setPlanOpen(true);
  });
  const isBusy = isSaving || isPlanning;

  return (
    <>
      <EditorDrawer
        open={open}
        title={t(task ? 'editTask' : 'newTask')}
        size={760}
        isChanged={isChanged}
        isSaving={isBusy}
        onSave={saveAndClose}
        onClose={onClose}
        footer={
          <Button loading={isPlanning} disabled={isBusy} onClick={() => void saveAndPlan()}>
            {t('saveAndPlan')}
          </Button>
        }
      >
        {error && <Alert type="error" showIcon title={error} className="yqt-task-error" />}
        <Form form={form} layout="vertical" disabled={isBusy} onValuesChange={onChange}>
          <Form.Item
            name="name"
            label={t('fields.name')}
            rules={[{ required: true, whitespace: true, message: t('required.name') }]}
          >
            <Input maxLength={60} autoFocus />
          </Form.Item>
          <Form.Item
            name="prompt"
            label={t('fields.prompt')}
            rules={[{ required: true, whitespace: true, message: t('required.prompt') }]}
          >
            <Input.TextArea autoSize={{ minRows: 4, maxRows: 12 }} placeholder={t('fields.promptHint')} />
          </Form.Item>
          <AssistantFields isNew={!localEditing} />
          {(hasPlan || mode === 'planned') && (
            <Form.Item name="task_mode" label={t('fields.mode')} extra={!hasPlan && t('noPlan')}>
              <Segmented options={TASK_MODES.map((value) => ({ value, label: t(`modes.${value}`) }))} />
            </Form.Item>
          )}
          <Form.Item name="schedule_type" label={t('fields.schedule')}>
            <Segmented options={SCHEDULE_TYPES.map((value) => ({ value, label: t(`schedules.${value}`) }))} />
          </Form.Item>
          {schedule === 'cron' && (
            <Form.Item
              name="cron_expr"
              rules={[
                {
                  async validator(_rule, text: string) {
                    if (!comesTrue(text ?? '')) throw new Error(t('required.cron'));
                  },
                },
              ]}
            >
              <CronFields
                clock={isClient ? 'machine' : 'server'}
                stored={{ text: task?.cron_expr, nextRunAt: task?.next_run_at }}
              />
            </Form.Item>
          )}
          {schedule === 'interval' && (
            <Form.Item name="interval_minutes" rules={[{ required: true, message: t('required.interval') }, isNumber]}>
              <NumberInput
                tellsUnread
                min={1}
                precision={0}
                prefix={t('every')}
                suffix={t('minutes')}
                aria-label={t('minutes')}
                style={{ width: 180 }}
              />
            </Form.Item>
          )}
          {schedule === 'once' && (
            <Form.Item
              name="run_at"
              dependencies={['effective_start', 'effective_end']}
              rules={[
                { required: true, message: t('required.runAt') },
                ({ getFieldsValue }) => ({
                  async validator(_rule, time: string | null) {
                    const key = runTimeProblem({ ...getFieldsValue(true), run_at: time }, localEditing);
                    if (key) throw new Error(t(`required.${key}`));
                  },
                }),
              ]}
            >
              <DateControl kind="datePicker" showTime aria-label={t('schedules.once')} />
            </Form.Item>
          )}
          {schedule !== 'manual' && (
            <div className="yqt-admin-columns">
              <Form.Item name="effective_start" label={t('fields.from')}>
                <DateControl kind="datePicker" showTime style={{ width: '100%' }} />
              </Form.Item>
              <Form.Item
                name="effective_end"
                label={t('fields.until')}
                dependencies={['effective_start']}
                rules={[
                  ({ getFieldValue }) => ({
                    async validator(_rule, end: string | null) {
                      const start: string | null = getFieldValue('effective_start');
                      if (start && end && end <= start) throw new Error(t('required.later'));
                    },
                  }),
                ]}
              >
                <DateControl kind="datePicker" showTime style={{ width: '100%' }} />
              </Form.Item>
            </div>
          )}
          <Form.Item name="execution_target" label={t('fields.target')} extra={isClient && t('clientHint')}>
            <Segmented
              options={(['client', 'server'] as const).map((value) => ({ value, label: t(`targets.${value}`) }))}
            />
          </Form.Item>
          {isElsewhere && (
            <Alert
              type="info"
              showIcon
              className="yqt-task-error"
              title={t('runsElsewhere', { name: task?.device_name || t('otherComputer') })}
              action={
                <Button
                  size="small"
                  onClick={() => {
                    form.setFieldValue('device_id', deviceId);
                    setChanged(true);
                  }}
                >
                  {t('moveHere')}
                </Button>
              }
            />
          )}
          {isClient && (
            <div className="yqt-admin-columns">
              {!isElsewhere && (
                <Form.Item label={t('fields.folder')}>
                  <FolderSelect
                    taskId={localEditing?.id}
                    value={folder}
                    onChange={(path) => {
                      setFolder(path);
                      setChanged(true);
                    }}
                  />
                </Form.Item>
              )}
              <Form.Item
                name="access_mode"
                label={
                  <>
                    {t('fields.access')}
                    {access === 'full' && (
                      <span className="yqt-task-access">
                        <StatusTag type="warning">{t('fullAccess')}</StatusTag>
                      </span>
                    )}
                  </>
                }
              >
                <Select options={ACCESS_MODES.map((value) => ({ value, label: t(`accessModes.${value}`) }))} />
              </Form.Item>
            </div>
          )}
          <ContextFields />
          <Form.Item name="enable_thinking" label={t('fields.thinking')} valuePropName="checked">
            <Switch />
          </Form.Item>
        </Form>
      </EditorDrawer>
      <PlanDialog
        open={open && isPlanOpen}
        task={localEditing}
        onTaskChanged={(changed) => {
          setLocalEditing(changed);
          void onSaved();
        }}
        onClose={() => setPlanOpen(false)}
      />
    </>
  );
}

/** Saves what is new in a task, whom the server takes whole. Nothing when a colleague's work in it shall stay. */
async function changeTask(
  known: AutomationTaskRecord,
  values: AutomationTaskValues,
  deviceId: string,
  t: (key: string) => string,
): Promise<AutomationTaskRecord | undefined> {
  let saved = known;
  const isSaved = await changeWhole<AutomationTaskRecord, TaskParts>({
    record: `task ${known.id}`,
    known,
    payload: partsOf(values),
    payloadOf: (task) => partsOf(buildPayload(taskForm(task) as TaskForm, undefined, deviceId)),
    read: async () => (await quietAgentApi.getAutomationTasks()).find(({ id }) => id === known.id),
    async write(parts) {
      saved = await quietAgentApi.updateAutomationTask(known.id, joinParts(parts));
      return saved;
    },
    nameOf: {
      name: t('fields.name'),
      prompt: t('fields.prompt'),
      assistant: t('fields.assistant'),
      schedule: t('fields.schedule'),
      place: t('fields.target'),
      thinking: t('fields.thinking'),
      mode: t('fields.mode'),
    },
    join: { context: joinContexts(t) },
  });
  return isSaved ? saved : undefined;
}

/** Gives the reason when the host refuses the folder. The path never reaches the server. */
async function persistLocalWorkspace({ id }: AutomationTaskRecord, folder: string | undefined): Promise<string> {
  const automation = desktopBridge()?.automation;
  if (folder === undefined || !automation) return '';
  try {
    const outcome = await automation.bindWorkspace(String(id), folder);
    return outcome.ok ? '' : outcome.error;
  } catch (failure) {
    return failureText(failure);
  }
}

/** An agent with a model, or a digital employee, who brings his own. */
function AssistantFields({ isNew }: { isNew: boolean }) {
  const { t } = useTranslation('pages/automation');
  const form = Form.useFormInstance<TaskForm>();
  const agent = Form.useWatch('agent', { form, preserve: true });
  const employee = Form.useWatch('digital_employee', { form, preserve: true });
  const { value } = useLoaded('assistants', () =>
    Promise.all([
      orNone(agentApi.getSelectableAgentConfigs()),
      orNone(agentApi.getDigitalEmployeesForWorkbench()),
      orNone(agentApi.getLLMModelsTree()),
    ]),
  );
  const [agents, employees, models] = value ?? [[], [], []];
  const defaultModel = useMemo(() => findDefaultModel(models)?.value, [models]);
  const chosen = employee ? `digitalEmployee:${employee}` : agent === undefined ? undefined : `agent:${agent}`;

  // A new task goes to the agent with whom a new conversation begins too.
  useEffect(() => {
    if (!isNew || form.getFieldValue('agent') || form.getFieldValue('digital_employee')) return;
    const usual = chooseAgent(agents, null);
    if (usual !== null) form.setFieldsValue({ agent: usual, llm_model: defaultModel });
  }, [isNew, value]);

  function choose(key: string): void {
    const [type = '', id] = key.split(/:(.*)/s);
    const list: { id: Id }[] = type === 'digitalEmployee' ? employees : agents;
    const item = list.find((one) => String(one.id) === id);
    form.setFieldsValue({ ...getTaskAssistantFields({ type, item } as Assistant, defaultModel) });
    void form.validateFields(['assistant']);
  }
  return (
    <div className="yqt-admin-columns">
      <Form.Item
        name="assistant"
        label={t('fields.assistant')}
        required
        rules={[
          {
            async validator() {
              if (!form.getFieldValue('agent') && !form.getFieldValue('digital_employee')) {
                throw new Error(t('required.assistant'));
              }
            },
          },
        ]}
        valuePropName="unused"
      >
        <Select
          showSearch={{ optionFilterProp: 'label' }}
          loading={!value}
          value={chosen}
          labelRender={({ label }) => label ?? (value ? t('assistantGone') : '')}
          onChange={choose}
          options={[
            { label: t('agents'), options: agents.map(({ id, name }) => ({ value: `agent:${id}`, label: name })) },
            {
              label: t('employees'),
              options: employees.map(({ id, name, nickname }) => ({
                value: `digitalEmployee:${id}`,
                label: nickname || name,
              })),
            },
          ]}
        />
      </Form.Item>
      {!employee && (
        <Form.Item name="llm_model" label={t('fields.model')}>
          <TreeSelect allowClear treeDefaultExpandAll treeData={models} />
        </Form.Item>
      )}
    </div>
  );
}
