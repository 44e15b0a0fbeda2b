/** What the assistant of the form designer proposes: a form of its own, or a change of the one that it is shown. */
import type { FormField, FormSchema } from '../../renderer/contracts/form';
import { begin, finish, type Script } from './stage';

const leaveForm: FormSchema = {
  type: 'object',
  title: '请假单',
  displayType: 'column',
  column: 2,
  properties: {
    applicant: {
      type: 'string',
      title: '申请人',
      widget: 'employeePicker',
      required: true,
      'x-meta-build': { defaultValueBuild: { mode: 'quick', quickPreset: 'currentUser' } },
    },
    leave_type: {
      type: 'string',
      title: '请假类型',
      widget: 'select',
      required: true,
      enum: ['年假', '事假', '病假', '其他'],
    },
    period: { type: 'range', title: '请假时间', widget: 'dateRange', format: 'date', required: true },
    days: {
      type: 'number',
      title: '天数',
      widget: 'inputNumber',
      readOnly: true,
      reactions: {
        dependencies: [{ source: 'period', property: 'value', name: 'period' }],
        fulfill: { state: { value: '{{ $deps.period ? $fn.DAYS($deps.period[1], $deps.period[0]) + 1 : null }}' } },
      },
    },
    certificate: {
      type: 'array',
      title: '病假证明',
      widget: 'imageUpload',
      reactions: {
        dependencies: [{ source: 'leave_type', property: 'value', name: 'leave_type' }],
        fulfill: { state: { visible: "{{ $deps.leave_type === '病假' ? true : false }}" } },
      },
    },
    reason: { type: 'string', title: '请假事由', widget: 'textArea', width: '100%' },
  },
};

const phone: FormField = {
  type: 'string',
  title: '手机号',
  widget: 'input',
  placeholder: '11 位手机号',
  rules: [{ pattern: '^1\\d{10}$', message: '请输入 11 位手机号' }],
};

function propose(message: string, present: FormSchema | undefined): [FormSchema, string] | undefined {
  if (message.includes('请假单'))
    return [leaveForm, '请假单已生成：选择病假时会要求上传证明，天数按请假时间自动计算。'];
  if (!message.includes('手机号')) return undefined;
  const schema = present ?? { type: 'object', properties: {} };
  return [{ ...schema, properties: { ...schema.properties, phone } }, '已在表单末尾加上手机号。'];
}

export const formDesigner: Script = async (run, { message, contextCode }) => {
  const step = await begin(run);
  const proposal = propose(message, contextCode ? JSON.parse(contextCode) : undefined);
  if (!proposal) {
    await run.type(step, '演示中的助手会生成“请假单”，也会“加一个手机号”。');
    return finish(run, step);
  }
  const [form_config, summary] = proposal;
  const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
  const artifacts = [{ type: 'form_config_preview', form_config }];
  await run.emit({ type: 'tool_start', ...call, tool_name: 'preview_form_config', purpose: '生成表单预览' });
  await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.6, artifacts });
  await run.type(step, `${summary}\n\n`);
  await run.write(step, `\`\`\`json\n${JSON.stringify(form_config, null, 2)}\n\`\`\`\n`);
  return finish(run, step);
};
