/*
 * Shows the editor for a schedule that runs imports in a chosen order, for a new one or a stored
 * one. The record and the list of available imports are loaded separately; the record is turned
 * into the shape of the form, and useJobEditor then holds what is typed, what is missing and how
 * it is saved. On save the form is turned back into a record, which is either added or merged with
 * what the server holds by now. JobEditor draws the two steps and the summary from the same
 * values.
 */
import { Alert, Form, Input, Switch } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { Id } from '../../../contracts/widget';
import { scheduleText, writeSchedule } from '../../../kernel/schedule';
import { addEtlTask, getEtlTaskById, getEtlTaskSimp, updateEtlTask } from '../../../services/etlTask';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { ScheduleFields, scheduleMistake } from '../../../shell/ui/schedule/ScheduleFields';
import { JobEditor, type Missing } from '../parts/JobEditor';
import { useJobEditor } from '../parts/useJobEditor';
import {
  joinSequences,
  newSchedule,
  readSequence,
  type ScheduleForm,
  scheduleForm,
  scheduleRecord,
  taskOptions,
} from './record';
import { ScheduleConfigPanel } from './ScheduleConfigPanel';
import './schedules.css';

/** The page at /dataspace/schedules/:id. */
export default function SchedulePage() {
  const { id = 'new' } = useParams();
  // The key makes React build the editor anew when the address changes to another schedule.
  // useJobEditor keeps its first initial values in state, so without the key the form would go on
  // showing the schedule before.
  return <JobScheduleDetail key={id} id={id === 'new' ? undefined : id} />;
}

interface JobScheduleDetailProps {
  /** Absent for a new one. */
  id?: Id;
  /** Called after a save instead of going back. */
  onSuccess?(): void;
}

/** Makes or changes a schedule that runs several imports. */
export function JobScheduleDetail({ id, onSuccess }: JobScheduleDetailProps) {
  const { t } = useTranslation(['pages/dataGovernance', 'common', 'components/schedule', 'components/sortable']);
  const message = useMessage();
  const stored = useLoaded(id, getEtlTaskById);
  const tasks = useLoaded('tasks', getEtlTaskSimp);
  const options = useMemo(() => taskOptions(tasks.value), [tasks.value]);
  // A new schedule has its values at once; a stored one gives undefined until it is loaded, and
  // the editor shows no form and can't save until then.
  const initial = useMemo(
    () => (id === undefined ? newSchedule() : stored.value && scheduleForm(stored.value)),
    [id, stored.value],
  );

  // There are three cases: a known import gives its label, one that the loaded list lacks gives a
  // text that says so with its id, and while the list is still loading the bare id is shown.
  const nameOf = (task: Id) =>
    options.find(({ value }) => value === task)?.label ??
    (tasks.value ? t('dataGovernance.yishixiao', { name: task }) : String(task));

  function missingIn({ name, schedule, sequence }: ScheduleForm): Missing[] {
    const wrongTimes = scheduleMistake(schedule, t);
    // Empty places in the order are skipped, and nothing counts as gone before the list is there.
    // With the order 5, empty, 9 and only 5 on offer, this gives 9.
    const gone = sequence.order.filter((task) => task && tasks.value && !options.some(({ value }) => value === task));
    // A save that is refused opens the step of the first entry that isn't a hint, so the order
    // matters. A blank name or a wrong time blocks saving; an empty order or a vanished import is
    // only mentioned.
    return [
      ...(name.trim() ? [] : [{ step: 'basic', text: t('dataGovernance.missing.name') }]),
      ...(wrongTimes ? [{ step: 'basic', text: wrongTimes }] : []),
      ...(sequence.order.some(Boolean)
        ? []
        : [{ step: 'tasks', text: t('dataGovernance.missing.tasks'), isHint: true }]),
      ...gone.map((task) => ({ step: 'tasks', text: nameOf(task!), isHint: true })),
    ];
  }

  const { values, editor } = useJobEditor<ScheduleForm>({
    place: `schedule ${id ?? 'new'}`,
    isNew: id === undefined,
    initial,
    firstStep: 'basic',
    missingIn,
    async save(form, keep) {
      if (id === undefined) await addEtlTask(scheduleRecord(form));
      else {
        // Reading, comparing and writing all happen in the shape of the form, so scheduleForm and
        // scheduleRecord must stay each other's counterpart. The sequence has its own join.
        const isKept = await keep({
          read: () => getEtlTaskById(id),
          partsOf: scheduleForm,
          write: (changes) => updateEtlTask(id, scheduleRecord(changes)),
          nameOf: {
            name: t('common:job.name'),
            note: t('common:job.note'),
            schedule: t('common:job.schedule'),
            activate: t('common:job.enabled'),
            sequence: t('dataGovernance.steps.tasks'),
          },
          join: { sequence: joinSequences },
        });
        // Tells useJobEditor that nothing was saved: the form stays open with what was typed, and
        // no success is announced.
        if (!isKept) return false;
      }
      message.success(t(id === undefined ? 'dataGovernance.chuangjianchenggong' : 'dataGovernance.gengxinchenggong'));
      return true;
    },
    onSaved: onSuccess,
  });
  // Judged by the record as it was loaded, not by the form, so the warning stays while the user
  // puts the order together again.
  const isBroken = stored.value && !readSequence(stored.value.schedule_config);

  // In the summary, empty places are dropped before numbering, so the order 5, empty, 9 is listed
  // as 1 and 2. The panel gets undefined instead of an empty list while the imports load, which
  // lets it tell the two apart.
  return (
    <JobEditor
      title={t('dataGovernance.scheduleTitle')}
      facts={stored.value?.name}
      steps={[
        {
          key: 'basic',
          title: t('dataGovernance.steps.basic'),
          hint: t('dataGovernance.hints.schedule'),
          content: (
            <>
              <Form.Item
                name="name"
                label={t('common:job.name')}
                rules={[{ required: true, whitespace: true, message: t('dataGovernance.missing.name') }]}
              >
                <Input maxLength={100} />
              </Form.Item>
              <Form.Item name="note" label={t('common:job.note')}>
                <Input.TextArea rows={2} maxLength={500} />
              </Form.Item>
              <Form.Item name="schedule" label={t('dataGovernance.renwuzhixingfangshi')}>
                <ScheduleFields />
              </Form.Item>
              <Form.Item name="activate" label={t('common:job.enabled')} valuePropName="checked" layout="horizontal">
                <Switch />
              </Form.Item>
            </>
          ),
        },
        {
          key: 'tasks',
          title: t('dataGovernance.steps.tasks'),
          hint: t('dataGovernance.hints.tasks'),
          content: (
            <>
              {isBroken && <Alert type="warning" showIcon title={t('dataGovernance.xuliesunhuai')} />}
              <Form.Item name="sequence">
                <ScheduleConfigPanel tasks={tasks.value && options} />
              </Form.Item>
            </>
          ),
        },
      ]}
      summary={[
        {
          key: 'schedule',
          label: t('dataGovernance.renwuzhixingfangshi'),
          value: values && scheduleText(writeSchedule(values.schedule), t, 'summary'),
        },
        {
          key: 'tasks',
          label: t('dataGovernance.steps.tasks'),
          value: values?.sequence.order
            .filter((task) => task !== undefined)
            .map((task, place) => `${place + 1}. ${nameOf(task)}`)
            .join('\n'),
        },
      ]}
      problem={stored.hasFailed && <LoadFailed onRetry={stored.reload} />}
      {...editor}
    />
  );
}
