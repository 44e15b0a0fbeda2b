/*
 * Edits one bot of an agent in a drawer, or creates one. useBotEditor fills the form by
 * normalizeConfigValues and calls save with its values, which buildChannelPayload turns into what
 * the server takes. A new bot is created straight away; a stored one goes through changeWhole,
 * which also gets a way to read its latest state. The models load on their own, so the default one
 * may reach a new form after it has opened.
 */
import { Alert, Form, Select, TreeSelect } from 'antd';
import { useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../services/agent';
import type { ChannelConfig } from '../../services/agent/channels';
import type { SelectableAgent } from '../../services/agent/models';
import { quietAgentApi } from '../../services/agent/quietApi';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { changeWhole } from '../../shell/ui/saving/changeWhole';
import { ChannelFields } from '../bots/ChannelFields';
import { botChange, buildChannelPayload, normalizeConfigValues, PLATFORMS } from '../bots/channel';
import { useBotEditor } from '../bots/useBotEditor';
import { findDefaultModel } from '../models/defaultModel';
import { EditorDrawer } from '../parts/EditorDrawer';

interface ChannelEditorProps {
  open: boolean;
  /** Absent for a new one. */
  channel?: ChannelConfig;
  agents: readonly SelectableAgent[];
  onSaved(): unknown;
  onClose(): void;
}

export function ChannelEditor({ open, channel, agents, onSaved, onClose }: ChannelEditorProps) {
  const { t } = useTranslation('pages/agentChannels');
  const { drawer, formProps } = useBotEditor({
    open,
    bot: channel,
    valuesOf: normalizeConfigValues,
    async save(values) {
      const payload = buildChannelPayload(values, channel);
      if (!channel) return quietAgentApi.createChannelConfig(payload);
      const shared = botChange(t);
      return changeWhole({
        record: `bot ${channel.id}`,
        known: channel,
        payload,
        // A stored bot takes the same way through the form as the edited one, so both have the
        // same shape and filled-in defaults do not look like changes. A missing card_content_key
        // of a DingTalk bot, say, is 'content' on both sides.
        payloadOf: (one) => buildChannelPayload(normalizeConfigValues(one), one),
        // Reads the whole list and picks the bot by its id; the result is undefined when it is no
        // longer there.
        read: async () => (await quietAgentApi.getChannelConfigs()).find(({ id }) => id === channel.id),
        write: (values) => quietAgentApi.updateChannelConfig(channel.id, values),
        nameOf: { ...shared.nameOf, agent: t('columns.agent'), llm_model: t('model') },
        join: shared.join,
      });
    },
    onSaved,
    onClose,
  });
  const { form } = formProps;
  const { value: models } = useLoaded('models', () => agentApi.getLLMModelsTree());
  const defaultModel = useMemo(() => findDefaultModel(models ?? [])?.value, [models]);
  const isManaged = Boolean(channel?.managed_by_digital_employee);

  // Has to stay below useBotEditor: effects run in the order they are declared, and the one in
  // there resets the form on opening. It runs again when the default model arrives, and leaves
  // alone a model that is already chosen and the form of a stored bot.
  useEffect(() => {
    if (open && !channel && form.getFieldValue('llm_model') === undefined)
      form.setFieldValue('llm_model', defaultModel);
  }, [open, channel, defaultModel, form]);

  return (
    <EditorDrawer {...drawer}>
      <Form {...formProps}>
        {isManaged && (
          <Alert
            type="info"
            showIcon
            style={{ marginBottom: 16 }}
            title={t('managedHint', { name: channel?.digital_employee?.name ?? '' })}
          />
        )}
        {!channel && <p className="yqt-admin-note">{t('newHint')}</p>}
        <div className="yqt-admin-columns">
          <Form.Item name="agent" label={t('columns.agent')} rules={[{ required: true, message: t('required.agent') }]}>
            <Select
              showSearch={{ optionFilterProp: 'label' }}
              options={agents.map(({ id, name }) => ({ value: id, label: name }))}
            />
          </Form.Item>
          <Form.Item name="llm_model" label={t('model')}>
            <TreeSelect allowClear treeDefaultExpandAll disabled={isManaged} treeData={models ?? []} />
          </Form.Item>
        </div>
        <ChannelFields platforms={PLATFORMS} bot={channel} isManaged={isManaged} />
      </Form>
    </EditorDrawer>
  );
}
