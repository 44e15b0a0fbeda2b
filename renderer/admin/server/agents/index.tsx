/*
 * Shows the server's agents in a table, from which an operator creates, edits, switches on or off
 * and deletes them. One dialog serves both creating and editing: the `agent` in the state decides
 * which, and it is set together with the choices for the fields before the dialog is shown. On
 * saving, the form's values are turned into a config, which is sent as a new agent or handed to
 * `changeWhole` together with the agent that was opened. Saving and deleting reload the list,
 * whereas the switch patches one field and then alters the loaded list in place.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, Switch, Tag, Typography } from 'antd';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { joinValues } from '../../../kernel/join';
import { withoutNulls } from '../../../kernel/records';
import type { Say } from '../../../locales/texts';
import { agentApi } from '../../../services/agent';
import {
  type AgentConfig,
  createAgentConfig,
  deleteAgentConfig,
  getAgentConfigs,
  patchUpdateAgentConfig,
  updateAgentConfig,
} from '../../../services/serverConsole';
import { loadOnce } from '../../../shell/core/loadOnce';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { PageContainer } from '../../../shell/ui/page/PageContainer';
import { PageTabs } from '../../../shell/ui/page/PageTabs';
import { changeWhole } from '../../../shell/ui/saving/changeWhole';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { inConsole } from '../frame/inConsole';
import { type AgentValues, isAgentic, toConfig, toValues } from './agentForm';
import { type AgentChoices, agentFields } from './fields';

/**
 * Used until the dialog is first opened. Both lists are there from the start, so `agentFields`
 * gets the same shape on the first render as later.
 */
const NOTHING: AgentChoices = { tools: [], knowledgeBases: [] };

/** The agents of the server: what they are for, what they may use, and whether they are in service. */
function AdministeredAgentManage() {
  const { t } = useTranslation(['pages/agentManage', 'components/tip', 'common']);
  const message = useMessage();
  const { value: agents = [], hasFailed, loading, reload, update } = useLoaded('agents', getAgentConfigs);
  // The id of the agent whose switch is being saved, or undefined when none is. It is one value
  // for the whole table, so one save at a time holds back the switches of all rows.
  const [saving, setSaving] = useState<Id>();
  // Without an `agent` the dialog creates; with one it edits that agent. Both parts are set in one
  // step, so the fields are never built from one agent and the choices of another opening.
  const [{ agent, choices }, setEditing] = useState<{ agent?: AgentConfig; choices: AgentChoices }>({
    choices: NOTHING,
  });
  // The empty dependency list keeps one loader for as long as the component is mounted. A loader
  // made anew on each render would know nothing of what an earlier one had fetched.
  const loadChoices = useMemo(
    () =>
      loadOnce(async () => {
        // Both requests run side by side. If either fails the whole load fails, so the dialog
        // doesn't open with half of its choices.
        const [tools, knowledgeBases] = await Promise.all([agentApi.getTools(), agentApi.getKnowledgeBases()]);
        return { tools, knowledgeBases };
      }),
    [],
  );

  const editor = useBasicModal({
    // A failing request throws out of here before the success message and the reload, so both only
    // follow a save that went through.
    async onOk(values: AgentValues) {
      const config = toConfig(values, agent);
      if (!agent) await createAgentConfig(config);
      else {
        // `known` is the agent as the dialog was opened with it, while `read` fetches the list
        // afresh and picks the same id from it. It gives undefined when the agent has been deleted
        // meanwhile.
        const isSaved = await changeWhole({
          record: `agent ${agent.id}`,
          known: agent,
          payload: config,
          // Takes a stored agent through the form's values and back, the same conversions that the
          // edited payload went through. Both payloads thus have the same shape, and what differs
          // between them is content, not a trace of the conversion.
          payloadOf: (one) => toConfig(toValues(one), one),
          read: async () => (await getAgentConfigs()).find(({ id }) => id === agent.id),
          write: (latest) => updateAgentConfig(agent.id, latest),
          join: { tools: joinValues, actions: joinValues, knowledge_bases: joinValues },
          nameOf: {
            name: t('agent.mingcheng'),
            role: t('agent.juese'),
            goal: t('agent.mubiao'),
            persona: t('agent.persona'),
            instructions: t('agent.instructions'),
            knowledge_bases: t('agent.zhishiku'),
            response_format: t('agent.jiegouhuashuchu'),
            tools: t('agent.gongju'),
          },
        });
        if (!isSaved) return false;
      }
      message.success(t(agent ? 'common:gengxinchenggong' : 'common:chuangjianchenggong'));
      // Not awaited, so the dialog's result doesn't hang on the list being read again.
      void reload();
      return true;
    },
  });
  const { show } = editor;
  // Called without an agent it prepares for creating; as a row's action it gets the agent of that
  // row. The choices are awaited before anything is set, so when they fail to load, the state
  // stays as it was and `show` isn't reached.
  const open = async (edited?: AgentConfig) => {
    setEditing({ agent: edited, choices: await loadChoices() });
    show();
  };
  const [isOpening, add] = useSingleRun(() => open().catch(() => {})); // the user has been told

  // Asks first and saves only on confirmation. A click is ignored while another switch is being
  // saved or when the agent has no id. Switching off asks with the type "error", switching on with
  // "warning".
  function handleToggleAgentField(field: 'is_active', value: boolean, { id, name = '' }: AgentConfig): void {
    if (saving !== undefined || !id) return;
    const action = t(value ? 'common:qiyong' : 'common:jinyong');
    showConfirm({
      title: action,
      content: t('agent.confirmToggleActive', { action, name }),
      okText: action,
      type: value ? 'warning' : 'error',
      async onOk() {
        setSaving(id);
        // `finally` frees the switches after a failure too; otherwise `saving` would keep its id
        // and every switch would stay disabled. The list changes only after the server has taken
        // the patch, so a failed one leaves the row as it was.
        try {
          await patchUpdateAgentConfig(id, { [field]: value });
          update((list) => list.map((one) => (one.id === id ? { ...one, [field]: value } : one)));
          message.success(t('components/tip:bianjichengggong'));
        } finally {
          setSaving(undefined);
        }
      },
    });
  }

  const columns: DynamicColumn<AgentConfig>[] = [
    { key: 'name', title: t('agent.mingcheng'), dataIndex: 'name', width: 150 },
    { key: 'role', title: t('agent.juese'), dataIndex: 'role', width: 240 },
    { key: 'tools', title: t('agent.gongju'), width: 240, render: (_value, one) => <Tools agent={one} t={t} /> },
    {
      key: 'is_active',
      title: t('common:qiyong'),
      width: 80,
      // An agent that doesn't say whether it is active counts as active. `checked` follows the
      // list and not the click, so a switch stays where it was when the operator cancels the
      // question.
      render: (_value, one) => (
        <Switch
          size="small"
          aria-label={`${t('common:qiyong')} ${one.name}`}
          checked={one.is_active ?? true}
          loading={saving === one.id}
          disabled={saving !== undefined}
          onChange={(isOn) => handleToggleAgentField('is_active', isOn, one)}
        />
      ),
    },
  ];
  const actions: TableAction<AgentConfig>[] = [
    { key: 'edit', label: t('common:bianji'), onClick: open },
    {
      key: 'delete',
      label: t('common:shanchu'),
      danger: true,
      // A missing flag counts as false, so the action is hidden only for agents that are marked as
      // the system's.
      hidden: ({ is_system }) => Boolean(is_system),
      onClick: ({ id }) =>
        showConfirm({
          title: t('agent.shanchuzhinengti'),
          content: t('agent.querenshanchuzhinengti'),
          type: 'error',
          async onOk() {
            await deleteAgentConfig(id);
            message.success(t('components/tip:shanchuchenggong'));
            void reload();
          },
        }),
    },
  ];
  return (
    <PageContainer
      title={t('xitongshezhi')}
      actions={
        <Button type="primary" icon={<PlusOutlined />} loading={isOpening} onClick={() => void add()}>
          {t('agent.add')}
        </Button>
      }
      afterHeader={<PageTabs activeKey="agents" items={[{ key: 'agents', label: `🤖 ${t('tabs.agents')}` }]} />}
    >
      <DynamicTable<AgentConfig>
        columns={columns}
        dataSource={agents}
        loading={loading}
        onRetry={hasFailed ? reload : undefined}
        actions={actions}
        actionColumnWidth={120}
      />
      <FormModal<AgentValues>
        width={640}
        title={t(agent ? 'agent.edit' : 'agent.add')}
        fields={useMemo(() => agentFields(t, choices, agent), [t, choices, agent])}
        formData={useMemo(() => agent && toValues(agent), [agent])}
        {...editor.modalProps}
      />
    </PageContainer>
  );
}

/**
 * Shows the tools of an agent as tags, or a text when there are none, which differs for agentic
 * and other agents. The default `[]` only stands in for undefined, not for null, hence
 * `withoutNulls` before it.
 */
function Tools({ agent, t }: { agent: AgentConfig; t: Say<'pages/agentManage'> }) {
  const { tools = [] } = withoutNulls(agent);
  if (tools.length)
    return tools.map((tool) => (
      <Tag key={tool} color="green">
        {tool}
      </Tag>
    ));
  return <Typography.Text type="secondary">{t(isAgentic(agent) ? 'agent.defaultTools' : 'agent.wu')}</Typography.Text>;
}
/**
 * Wrapped once, when the module loads. `inConsole` makes a new component type on each call, and
 * calling it during a render would mount the page anew and lose its state.
 */
export default memo(inConsole(AdministeredAgentManage));
