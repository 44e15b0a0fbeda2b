/*
 * Renders the part of the task form that settles when a task runs: a choice of schedule type, then
 * the inputs that belong to it. The values live in the surrounding antd form, which is watched
 * here for the schedule type and the execution target; the component keeps no state of its own. An
 * input is mounted only for its own type, and antd checks the rules of mounted fields only, so a
 * hidden input can't block saving.
 */
import { Form, Segmented } from 'antd';
import { useTranslation } from 'react-i18next';
import { comesTrue } from '../../kernel/cron';
import type { AutomationTaskRecord } from '../../services/agent/automation';
import { DateControl } from '../../shell/ui/form/DateControl';
import { NumberInput } from '../../shell/ui/form/NumberInput';
import { isNumber } from '../../shell/ui/form/StyledDynamicForm';
import { CronFields } from '../../shell/ui/schedule/CronFields';
import { runTimeProblem, SCHEDULE_TYPES, type TaskForm } from './task';

/** When it runs. `task`: as it is stored; absent for a new one. */
export function TaskTimes({ task }: { task?: AutomationTaskRecord }) {
  const { t } = useTranslation('pages/automation');
  const form = Form.useFormInstance<TaskForm>();
  const schedule = Form.useWatch('schedule_type', form);
  // Set in another part of the same form. It decides by whose clock the cron fields are read: the
  // machine's for a client task, otherwise the server's.
  const target = Form.useWatch('execution_target', form);
  return (
    <>
      <Form.Item name="schedule_type" label={t('fields.schedule')}>
        <Segmented options={SCHEDULE_TYPES.map((value) => ({ value, label: t(`schedules.${value}`) }))} />
      </Form.Item>
      {schedule === 'cron' && (
        <Form.Item
          name="cron_expr"
          rules={[
            {
              async validator(_rule, text: string) {
                // There is no separate `required` rule, so a missing expression is checked here as
                // an empty string.
                if (!comesTrue(text ?? '')) throw new Error(t('required.cron'));
              },
            },
          ]}
        >
          <CronFields
            clock={target === 'client' ? 'machine' : 'server'}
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
                // `getFieldsValue(true)` returns the whole store, fields without a mounted input
                // included. The time under check is laid over it, and the problem comes back as a
                // key below `required.`, or falsy if there is none.
                const key = runTimeProblem({ ...getFieldsValue(true), run_at: time }, task);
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
                  // The two are compared as strings, which orders times only while both have the
                  // same fixed-width format, largest unit first. An end equal to the start is
                  // refused; if either is missing, the range is open and passes.
                  if (start && end && end <= start) throw new Error(t('required.later'));
                },
              }),
            ]}
          >
            <DateControl kind="datePicker" showTime style={{ width: '100%' }} />
          </Form.Item>
        </div>
      )}
    </>
  );
}
