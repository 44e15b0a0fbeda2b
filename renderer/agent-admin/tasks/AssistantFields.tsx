/*
 * Lets the user choose who carries out a task, an agent or a digital employee, and a model unless
 * an employee is chosen. The form fields agent, digital_employee and llm_model hold the choice;
 * the select derives its value from the first two, and choose writes them back. The lists are
 * loaded together, and both the labels and the preset for a new task depend on them.
 */
import { Form, Select, TreeSelect } from 'antd';
import { useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { chooseAgent } from '../../agent';
import { agentApi } from '../../services/agent';
import type { Id } from '../../services/agent/request';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { findDefaultModel } from '../models/defaultModel';
import { orNone } from '../parts/orNone';
import { type Assistant, getTaskAssistantFields, type TaskForm } from './task';

/** An agent with a model, or a digital employee, who brings his own. */
export function AssistantFields({ isNew }: { isNew: boolean }) {
  const { t } = useTranslation('pages/automation');
  const form = Form.useFormInstance<TaskForm>();
  // No Form.Item here registers agent or digital_employee, so preserve is needed for the watch to
  // see their values.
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
  // The prefix keeps agent 7 and employee 7 apart, as 'agent:7' and 'digitalEmployee:7'. An
  // employee comes first if both are set.
  const chosen = employee ? `digitalEmployee:${employee}` : agent === undefined ? undefined : `agent:${agent}`;

  // A new task goes to the agent with whom a new conversation begins too.
  useEffect(() => {
    // Leaves existing tasks and earlier choices alone. The effect runs again when value arrives,
    // since the list of agents is empty before that.
    if (!isNew || form.getFieldValue('agent') || form.getFieldValue('digital_employee')) return;
    const usual = chooseAgent(agents, null);
    if (usual !== null) form.setFieldsValue({ agent: usual, llm_model: defaultModel });
  }, [isNew, value]);

  function choose(key: string): void {
    // Splits at the first colon only: 'agent:a:b' gives 'agent' and 'a:b'.
    const [type = '', id] = key.split(/:(.*)/s);
    const list: { id: Id }[] = type === 'digitalEmployee' ? employees : agents;
    // Ids became text in the key, so they are compared as text; a numeric 7 matches '7'.
    const item = list.find((one) => String(one.id) === id);
    form.setFieldsValue({ ...getTaskAssistantFields({ type, item } as Assistant, defaultModel) });
    // Comes after the fields are written, because the rule reads them and would otherwise still
    // see the old choice.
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
            // Looks at the two fields that hold the choice and ignores the value of the item
            // itself, which valuePropName also keeps away from the select's own value.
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
