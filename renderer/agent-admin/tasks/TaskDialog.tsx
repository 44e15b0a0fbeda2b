/*
 * Edits a task in a drawer, creating it on the first save and changing it on later ones. Opening
 * fills the form from the task or with the defaults. A save checks the form, builds the payload,
 * stores the task and then binds its folder; both footer actions go through this path, one closing
 * the drawer, the other opening the plan. The plan dialog hands its changes back into
 * localEditing, so the next save starts from them.
 */
import { Alert, Button, Form, Input, Segmented, Switch } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { stateToCron } from '../../kernel/cron';
import type { AutomationTaskRecord, TaskMode } from '../../services/agent/automation';
import { quietAgentApi } from '../../services/agent/quietApi';
import { desktopBridge } from '../../shell/core/bridge';
import { failureText } from '../../shell/core/failures';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { useLeftForm } from '../../shell/ui/saving/useLeftForm';
import { EditorDrawer } from '../parts/EditorDrawer';
import { isFilledIn } from '../parts/isFilledIn';
import { AssistantFields } from './AssistantFields';
import { ContextFields } from './ContextFields';
import { PlanDialog } from './PlanDialog';
import { changeTask, persistLocalWorkspace } from './saveTask';
import { TaskPlace } from './TaskPlace';
import { TaskTimes } from './TaskTimes';
import { buildPayload, newTaskForm, TASK_MODES, type TaskForm, taskForm } from './task';
import './tasks.css';

interface TaskDialogProps {
  open: boolean;
  /** Absent for a new one. */
  task?: AutomationTaskRecord;
  /**
   * Called after each stored save and each change by the plan, while the dialog may still be open.
   */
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
  // Set by edits in the form, by the fields for the place and by values brought back from an
  // earlier visit; cleared on opening and once the task is stored.
  const [isChanged, setChanged] = useState(false);
  const [error, setError] = useState<string>();
  const [isPlanOpen, setPlanOpen] = useState(false);
  // Stays empty until the desktop client answers, and without its bridge for good. A save does not
  // wait for it.
  const [deviceId, setDeviceId] = useState('');
  // The mode's field is not always mounted. With preserve the watch also sees a value that has no
  // field, so the condition that shows the field can rest on it.
  const mode = Form.useWatch('task_mode', { form, preserve: true });
  const hasPlan = Boolean(localEditing?.active_task_skill_version);

  // Depends on the task's id, not on the object: a refreshed record of the same task, as after
  // onSaved, must not wipe what the user is typing.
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
  // Values brought back are not saved yet, so they mark the form as changed.
  useLeftForm(form, open && `task ${task?.id ?? 'new'}`, { isChanged, onLeft: () => setChanged(true) });

  // antd passes just the fields that changed, so schedule_type is undefined while the user types
  // elsewhere.
  function onChange({ schedule_type }: Partial<TaskForm>): void {
    setChanged(true);
    setError(undefined);
    // Switching to cron with no expression fills in the default of stateToCron; an expression
    // entered before is kept.
    if (schedule_type === 'cron' && !form.getFieldValue('cron_expr')) form.setFieldValue('cron_expr', stateToCron());
  }

  /** Settles with the saved task, also where only its folder could not be bound. */
  async function save(mode?: TaskMode): Promise<{ task?: AutomationTaskRecord; isComplete: boolean }> {
    setError(undefined);
    if (!(await isFilledIn(form))) {
      setError(t('taskConfirmationCompleteRequired'));
      return { isComplete: false };
    }
    // With true, antd returns the whole store, including values without a mounted field, such as a
    // hidden task_mode. The assistant entry is taken out here and does not reach the payload.
    const { assistant: _shown, ...values }: TaskForm & { assistant?: unknown } = form.getFieldsValue(true);
    const payload = buildPayload(values, mode, deviceId);
    let saved: AutomationTaskRecord;
    try {
      // Asks localEditing, not the task prop: a new task that was saved while the dialog stayed
      // open is changed the second time, not created twice.
      const changed = localEditing
        ? await changeTask(localEditing, payload, deviceId, t)
        : await quietAgentApi.createAutomationTask(payload);
      // Without a result nothing was saved. The form keeps its values and still counts as changed.
      if (!changed) return { isComplete: false };
      saved = changed;
    } catch (failure) {
      setError(await failureText(failure, t('taskSkillConfirmationLoadFailed')));
      return { isComplete: false };
    }
    // Set before the folder is bound, so that a retry after a refused folder changes this task.
    setLocalEditing(saved);
    // The dialog may stay open: it goes on with what the colleagues have done.
    form.setFieldsValue({ ...taskForm(saved), task_mode: payload.task_mode });
    setChanged(false);
    void onSaved();
    // A folder chosen earlier is not passed on when the task runs elsewhere than on the client.
    const refusal = await persistLocalWorkspace(saved, payload.execution_target === 'client' ? folder : undefined);
    if (refusal) setError(t('folderRefused', { reason: refusal }));
    else setFolder(undefined);
    // After a refused folder the task is stored but isComplete is false: the dialog stays open
    // with the reason, folder keeps the choice, and the next save tries it again.
    return { task: saved, isComplete: !refusal };
  }

  const [isSaving, saveAndClose] = useSingleRun(async () => {
    if (!(await save()).isComplete) return;
    message.success(t('common:baocunchenggong'));
    onClose();
  });
  const [isPlanning, saveAndPlan] = useSingleRun(async () => {
    // The plan needs a stored task, so it opens after a complete save. A refused folder holds it
    // back too.
    if ((await save('planned')).isComplete) setPlanOpen(true);
  });
  // Either run blocks both buttons, so two saves do not overlap.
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
        <Form form={form} layout="vertical" onValuesChange={onChange}>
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
          <TaskTimes task={localEditing} />
          <TaskPlace
            task={localEditing}
            deviceId={deviceId}
            folder={folder}
            onFolder={setFolder}
            onChange={() => setChanged(true)}
          />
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
          // Without this the next save would start from a record with outdated plan versions. It
          // also lets hasPlan turn true once a plan is published.
          setLocalEditing(changed);
          void onSaved();
        }}
        onClose={() => setPlanOpen(false)}
      />
    </>
  );
}
