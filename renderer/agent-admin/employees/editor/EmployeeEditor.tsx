/*
 * Creates or edits a digital employee in a drawer with several steps that share one form. The form
 * is filled when the drawer opens and keeps its contents when the parent hands in a newer record
 * of the same employee, so that typing is not lost. Saving checks all the steps, leads to the
 * first field that fails, and then either closes the drawer or goes on with the stored record.
 * Bots are the exception: they need an employee that exists, save themselves one by one and lie
 * outside the form. Refs hold what must survive rendering without causing it: which record is
 * shown, what the form was filled with, and which opening is current.
 */
import { LoadingOutlined, UploadOutlined } from '@ant-design/icons';
import { Button, Form, Input, Switch, TreeSelect, Upload } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import type { DigitalEmployee } from '../../../services/agent/people';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { uploadImage } from '../../../services/datasheet';
import { DigitalEmployeeAvatar } from '../../../shell/ui/DigitalEmployeeAvatar';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { StepBar } from '../../../shell/ui/form/StepBar';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useLeftForm } from '../../../shell/ui/saving/useLeftForm';
import { whenReleased } from '../../../shell/ui/saving/whenReleased';
import { ChoicesSelect } from '../../parts/ChoicesSelect';
import { EditorDrawer } from '../../parts/EditorDrawer';
import { useTold } from '../../parts/useTold';
import { changeEmployee, type EmployeeForm, employeeForm, employeePayload, STEPS, stepOf } from '../employee';
import { DigitalEmployeeChannelsStep } from './DigitalEmployeeChannelsStep';
import './editor.css';

interface EmployeeEditorProps {
  open: boolean;
  /** Absent for a new one. */
  employee?: DigitalEmployee;
  /** The record that is edited from now on, as the server has it. */
  onEdited(employee: DigitalEmployee): void;
  /**
   * Called after each successful save, also when the drawer has already been told to close, and
   * after changes to the bots.
   */
  onSaved(): unknown;
  onClose(): void;
}

/**
 * The index of the last step, 4 with the five steps there are. The code relies on the bots being
 * last: cutting the list here must leave the form's steps untouched.
 */
const CHANNELS = STEPS.length - 1;

/** A digital employee, step by step. */
export function EmployeeEditor({ open, employee, onEdited, onSaved, onClose }: EmployeeEditorProps) {
  const { t } = useTranslation(['pages/digitalEmployees', 'common']);
  const told = useTold();
  const message = useMessage();
  const [form] = Form.useForm<EmployeeForm>();
  const [step, setStep] = useState(0);
  // Keys of the steps in which the last attempt to save found errors. Any input clears them, as
  // they may no longer hold.
  const [failed, setFailed] = useState<string[]>([]);
  const [isChanged, setChanged] = useState(false);
  // The record the form was last filled for: undefined when none has been since the editor opened
  // or closed, an empty string for a new employee, otherwise the id.
  const shown = useRef<DigitalEmployee['id'] | undefined>(undefined);
  /** As the form was filled: the record may be read again meanwhile, with the work of others. */
  const known = useRef<DigitalEmployee>(undefined);
  // Goes up whenever `open` changes, on closing too. An upload compares the number it started with
  // to the present one.
  const opening = useRef(0);
  // A new employee has no id that a bot could be attached to, so the step for bots appears only
  // once the employee is stored.
  const steps = employee ? STEPS : STEPS.slice(0, CHANNELS);

  // Has to stand before the effect that fills the form. Effects run in the order they are written,
  // so on opening the shown record is forgotten first and the form is then filled anew, even for
  // the same employee as last time.
  useEffect(() => {
    opening.current += 1; // an avatar on its way belongs to the editor before
    shown.current = undefined;
    if (!open) return;
    setStep(0);
    setFailed([]);
  }, [open]);
  useEffect(() => {
    // The saved record of the one that is being edited takes nothing from the user.
    if (!open || (employee && shown.current === employee.id)) return;
    // Still the empty string while an employee has now arrived: the new one was just saved with
    // the wish to go on. `saveEmployee` has filled the form already, so only the id is noted. A
    // change from one stored employee to another does fill the form.
    const wasSaved = shown.current === '';
    shown.current = employee?.id ?? '';
    if (!wasSaved) fill(employee);
  }, [open, employee, form]);
  // A form for a new employee goes under 'employee new', a stored one under its id, and a closed
  // editor passes false. `onLeft` marks the form as changed.
  useLeftForm(form, open && `employee ${employee?.id ?? 'new'}`, { isChanged, onLeft: () => setChanged(true) });
  // Besides the form, this sets the base that a later save compares with. The two must be set
  // together, or the user's changes would be measured against a record he never saw.
  function fill(record: DigitalEmployee | undefined): void {
    known.current = record;
    form.resetFields();
    form.setFieldsValue(employeeForm(record));
    setChanged(false);
  }

  // Does nothing without a field, so callers may pass on the first error without checking that
  // there is one.
  const scrollTo = (field: (string | number)[] | undefined) =>
    field && whenReleased(() => form.scrollToField(field, { focus: true }));

  // Only the fields of the present step are checked, so gaps in later steps do not hold the user
  // back. On a failure the step stays and the first faulty field gets the focus.
  async function next(): Promise<void> {
    try {
      await form.validateFields(STEPS[step]?.fields);
      setFailed([]);
      setStep(step + 1);
    } catch (failure) {
      scrollTo((failure as { errorFields?: { name: (string | number)[] }[] }).errorFields?.[0]?.name);
    }
  }

  // `continueEditing` decides what follows a successful save: going on with the stored record, or
  // closing.
  async function saveEmployee(continueEditing: boolean): Promise<void> {
    try {
      // Checks every step at once. This works because the steps are merely hidden and not removed,
      // so their fields stay registered with the form.
      await form.validateFields();
    } catch (failure) {
      const names = ((failure as { errorFields?: { name: (string | number)[] }[] }).errorFields ?? []).map(
        ({ name }) => name,
      );
      // Error names are paths such as ['role'], of which the first part finds the step. Missing
      // name and role give the steps 'person' and 'role' as failed; the set keeps a step with
      // several errors from being listed twice.
      setFailed([...new Set(names.map(([field]) => STEPS[stepOf(field)]?.key ?? ''))]);
      // The step has to change before the scrolling, as a field in a hidden step cannot be brought
      // into view.
      setStep(stepOf(names[0]?.[0]));
      return void scrollTo(names[0]);
    }
    // With `true` the form returns its whole store, not only the values of registered fields.
    const payload = employeePayload(form.getFieldsValue(true));
    let saved: DigitalEmployee | undefined;
    await told(
      async () => {
        // The base is what the form was filled with, not the `employee` of now, which may have
        // been read again since. Comparing with the newer one would make a colleague's changes
        // look like the user's own reversals.
        if (employee) saved = await changeEmployee(known.current ?? employee, payload, t);
        else saved = await quietAgentApi.createDigitalEmployee(payload);
        // False tells `told` that nothing was saved, which happens when `changeEmployee` comes
        // back empty. The success text is given for an existing employee only; a new one is
        // announced below, where its status is known.
        return saved !== undefined;
      },
      employee && { success: t('messages.updated') },
    );
    // Without a stored record the editor stays open with everything that was typed.
    if (!saved) return;
    if (!employee) {
      // The answer of the server decides, as the form has no field for the status. The longer
      // notice about an employee that starts switched off stays for 8 seconds.
      const isOff = saved.status !== 'enabled';
      message.success({
        content: t(isOff ? 'messages.createdOff' : 'messages.created'),
        duration: isOff ? 8 : undefined,
      });
    }
    setFailed([]);
    setChanged(false);
    if (continueEditing) {
      const { id } = saved;
      // The save has succeeded by now, so a failure to read again must not look like a failed
      // save; the record returned by saving is used instead.
      const latest = await quietAgentApi.getDigitalEmployee(id).catch(() => saved as DigitalEmployee);
      fill(latest);
      // Comes after `fill`. The parent hands the record back as `employee`, and the effect above
      // then recognises it and leaves the form alone.
      onEdited(latest);
      // A new employee goes straight on to the bots, the step that has just become available. An
      // existing one stays where the user was.
      setStep(employee ? step : CHANNELS);
    } else onClose();
    await onSaved();
  }
  // Each way of saving has its own run, so that only the pressed button shows it. `isLocked` joins
  // them, so that one blocks the other's button as well.
  const [isSaving, save] = useSingleRun(() => saveEmployee(false));
  const [isKeeping, saveAndStay] = useSingleRun(() => saveEmployee(true));
  const isLocked = isSaving || isKeeping;
  const isChannels = step === CHANNELS;

  return (
    <EditorDrawer
      open={open}
      title={t(employee ? 'editor.edit' : 'editor.create')}
      size={820}
      isChanged={isChanged}
      isSaving={isLocked}
      unsaved={{ title: t('editor.unsavedTitle'), content: t('editor.unsavedContent'), okText: t('editor.discard') }}
      onSave={save}
      onClose={onClose}
      footer={
        <>
          {step > 0 && (
            <Button disabled={isLocked} onClick={() => setStep(step - 1)}>
              {t('common:shangyibu')}
            </Button>
          )}
          {step < steps.length - 1 && (
            <Button disabled={isLocked} onClick={() => void next()}>
              {t('common:xiayibu')}
            </Button>
          )}
          {!isChannels && (
            <Button type="link" loading={isKeeping} disabled={isLocked} onClick={() => void saveAndStay()}>
              {t('editor.saveAndContinue')}
            </Button>
          )}
        </>
      }
    >
      <StepBar
        steps={steps.map(({ key }) => ({ key, title: t(`steps.${key}`) }))}
        current={step}
        reached={employee ? CHANNELS : undefined}
        failed={failed}
        onChange={(key) => setStep(STEPS.findIndex((one) => one.key === key))}
      />
      <Form
        form={form}
        layout="vertical"
        onValuesChange={() => {
          // The form calls this for input by the user, not for values set by code. Filling
          // therefore does not count as a change, while the avatar, which is set by code, has to
          // report itself.
          setChanged(true);
          setFailed([]);
        }}
        className="yqt-employee-form"
      >
        <div hidden={step !== 0}>
          <PersonStep opening={opening} onChange={() => setChanged(true)} />
        </div>
        <div hidden={step !== 1}>
          <RoleStep />
        </div>
        <div hidden={step !== 2}>
          <AbilitiesStep />
        </div>
        <div hidden={step !== 3}>
          <Form.Item name="welcome_text" label={t('fields.welcomeText')}>
            <Input.TextArea autoSize={{ minRows: 3, maxRows: 8 }} maxLength={500} showCount />
          </Form.Item>
          <Form.Item
            name="suggested_questions_text"
            label={t('fields.suggestedQuestions')}
            extra={t('fields.suggestedQuestionsHint')}
          >
            <Input.TextArea autoSize={{ minRows: 4, maxRows: 10 }} />
          </Form.Item>
        </div>
      </Form>
      {isChannels && employee && (
        <DigitalEmployeeChannelsStep
          employee={employee}
          onChanged={async () => {
            // If the reading fails, the employee already known is passed on and `onSaved` still
            // follows. The new record has the same id, so unsaved input in the other steps is
            // kept.
            onEdited(await quietAgentApi.getDigitalEmployee(employee.id).catch(() => employee));
            await onSaved();
          }}
        />
      )}
    </EditorDrawer>
  );
}

interface PersonStepProps {
  /** Counts the openings of the editor. */
  opening: { current: number };
  onChange(): void;
}

/**
 * Works on the form around it through its context. The avatar has no visible input: a hidden item
 * holds its value, and the picture follows the watched fields while the user types.
 */
function PersonStep({ opening, onChange }: PersonStepProps) {
  const { t } = useTranslation('pages/digitalEmployees');
  const form = Form.useFormInstance<EmployeeForm>();
  const message = useMessage();
  const [isUploading, setUploading] = useState(false);
  const name = Form.useWatch('name', form);
  const nickname = Form.useWatch('nickname', form);
  const avatar = Form.useWatch('avatar', form);

  async function upload(file: File): Promise<void> {
    // Taken before the wait, so that it still names the opening in which the file was chosen.
    const own = opening.current;
    setUploading(true);
    try {
      const { image } = await uploadImage(file);
      // The drawer may have been closed or opened for someone else during the upload. Without this
      // the picture would land in the form of another employee.
      if (own !== opening.current) return;
      form.setFieldValue('avatar', image);
      onChange();
    } catch {
      // A failure is told only in the editor it belongs to; whoever has opened another one since
      // learns nothing of it.
      if (own === opening.current) message.error(t('messages.avatarUploadFailed'));
    } finally {
      // Runs for an outdated upload too, as the button would otherwise stay disabled in the next
      // editor.
      setUploading(false);
    }
  }

  return (
    <>
      <div className="yqt-employee-avatar">
        <DigitalEmployeeAvatar employee={{ name: name || '?', nickname, avatar }} size={64} />
        <Form.Item name="avatar" hidden>
          <Input />
        </Form.Item>
        <Upload
          accept="image/*"
          showUploadList={false}
          beforeUpload={(file) => {
            void upload(file);
            // False keeps the upload component from sending the file by itself; `upload` has
            // already taken it over.
            return false;
          }}
        >
          <Button icon={isUploading ? <LoadingOutlined /> : <UploadOutlined />} disabled={isUploading}>
            {t('fields.uploadAvatar')}
          </Button>
        </Upload>
        {avatar && (
          <Button
            type="text"
            onClick={() => {
              // An empty string, not undefined, is what the payload carries for an employee
              // without a picture. The button vanishes with it.
              form.setFieldValue('avatar', '');
              onChange();
            }}
          >
            {t('fields.removeAvatar')}
          </Button>
        )}
      </div>
      <div className="yqt-admin-columns">
        <Form.Item
          name="name"
          label={t('fields.name')}
          rules={[{ required: true, whitespace: true, message: t('required.name') }]}
        >
          <Input maxLength={50} autoFocus />
        </Form.Item>
        <Form.Item name="nickname" label={t('fields.nickname')} tooltip={t('fields.nicknameHint')}>
          <Input maxLength={20} />
        </Form.Item>
        <Form.Item
          name="position"
          label={t('fields.position')}
          rules={[{ required: true, whitespace: true, message: t('required.position') }]}
        >
          <Input maxLength={50} />
        </Form.Item>
        <Form.Item name="employee_no" label={t('fields.employeeNo')}>
          <Input maxLength={30} />
        </Form.Item>
        <Form.Item name="display_category" label={t('fields.category')}>
          <Input maxLength={20} />
        </Form.Item>
      </div>
      <Form.Item label={t('fields.tags')}>
        <div className="yqt-employee-tags">
          {[0, 1, 2].map((place) => (
            <Form.Item key={place} name={['capability_tags', place]} noStyle>
              <Input maxLength={10} aria-label={`${t('fields.tags')} ${place + 1}`} />
            </Form.Item>
          ))}
        </div>
      </Form.Item>
      <Form.Item name="description" label={t('fields.description')}>
        <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} maxLength={300} />
      </Form.Item>
    </>
  );
}

/**
 * The text fields that shape the answers, and the model. While the models are loading the tree is
 * empty, but the field keeps its stored value.
 */
function RoleStep() {
  const { t } = useTranslation('pages/digitalEmployees');
  const { value: models } = useLoaded('models', () => agentApi.getLLMModelsTree());
  return (
    <>
      <Form.Item
        name="role"
        label={t('fields.role')}
        extra={t('fields.roleHint')}
        rules={[{ required: true, whitespace: true, message: t('required.role') }]}
      >
        <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} />
      </Form.Item>
      <Form.Item name="goal" label={t('fields.goal')}>
        <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} />
      </Form.Item>
      <Form.Item name="persona" label={t('fields.persona')} extra={t('fields.personaHint')}>
        <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} />
      </Form.Item>
      <Form.Item name="instructions" label={t('fields.instructions')} extra={t('fields.instructionsHint')}>
        <Input.TextArea autoSize={{ minRows: 4, maxRows: 12 }} />
      </Form.Item>
      <Form.Item name="default_llm_model" label={t('fields.model')}>
        <TreeSelect allowClear treeDefaultExpandAll treeData={models ?? []} placeholder={t('fields.modelHint')} />
      </Form.Item>
    </>
  );
}

/**
 * The `read` functions are handed over without being called and without their object, so they must
 * work without `this`.
 */
function AbilitiesStep() {
  const { t } = useTranslation('pages/digitalEmployees');
  return (
    <>
      <Form.Item
        name="default_tools_enabled"
        label={t('fields.defaultTools')}
        extra={t('fields.defaultToolsHint')}
        valuePropName="checked"
      >
        <Switch />
      </Form.Item>
      <Form.Item name="knowledge_bases" label={t('fields.knowledge_bases')}>
        <ChoicesSelect read={agentApi.getUsableKnowledgeBases} />
      </Form.Item>
      <Form.Item name="skills" label={t('fields.skills')}>
        <ChoicesSelect read={agentApi.getSkillConfigs} />
      </Form.Item>
      <Form.Item name="connectors" label={t('fields.connectors')}>
        <ChoicesSelect read={agentApi.getAvailableConnectors} />
      </Form.Item>
    </>
  );
}
